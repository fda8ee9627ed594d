/*
 * Finds the person behind an e-mail and password, and then either names his business or files an
 * access request for the device he holds. Each call goes through parseRequest and identify first,
 * so nothing about a business is answered before a password has matched. Managers are looked up
 * first and checked against their account; everybody else is checked against the hash in the staff
 * record. Both ways read their records through readPeople and count as one attempt in the limits
 * that the object keeps.
 */
import { cashierAppTextOf } from "#access/signIn/cashierAppRules";
import { normalizeEmail } from "#core/emailRules";
import type { Origin } from "../addresses";
import type { Database } from "../database/database";
import type { Servers } from "../servers";
import { type Attempt, AttemptLimits, passwordLimits } from "../signIn/attemptLimits";
import type { PasswordQueue } from "../signIn/passwordQueue";
import { verifyStaffPassword } from "../signIn/passwords";
import type { SignInService } from "../signIn/signInService";
import { type Caller, runWithServerRights } from "../tables/caller";
import { RequestError } from "../tables/requestError";

/** A staff record, as the tills share it. */
interface StaffMember extends Record<string, unknown> {
  /**
   * These fields mirror the list in readPeople, which reads just those and cuts each to 200
   * characters. A field added here stays undefined until it is added there too.
   */
  readonly id: string;
  readonly tenantId: string;
  readonly name: string | null;
  readonly role: string;
  readonly passwordHash: string | null;
  readonly salt: string | null;
}

interface Credentials {
  readonly email: string;
  readonly password: string;
  readonly origin: Origin;
}

/**
 * Lets a person ask for access on a device that belongs to nobody yet. Cashiers have no account here, so
 * their password is checked against the hash in their staff record.
 */
export class DeviceAccessCheck {
  private readonly tries = new AttemptLimits(passwordLimits);

  constructor(
    private readonly database: Database,
    private readonly signIn: SignInService,
    private readonly queue: PasswordQueue,
    private readonly siteUrl: () => string,
    servers: Servers,
  ) {
    this.tries.shareWith(servers, "staff passwords");
  }

  /** Step "check" only names the person's business; "request" puts the request before its managers. */
  async answer(caller: Caller, origin: Origin, body: unknown) {
    const { step, email, password, ...device } = parseRequest(body);
    const person = await this.identify({ email, password, origin });
    if (!person) {
      return { ok: false, error: "Correo o contraseña incorrectos.", code: "credentials" };
    }
    if (step === "request") {
      // Of a browser only waiters make a device of the store.
      const { platform } = Object(device.deviceInfo);
      // The password was right at this point, so the refusal carries a text for the person but not
      // the code "credentials".
      return platform === "WEB" && person.role !== "WAITER"
        ? { ok: false, error: cashierAppTextOf(this.siteUrl()) }
        : this.requestAccess(caller, person, device);
    }
    const [business] = await this.database.query<{ root: string }>(
      "select private.business_root($1) as root",
      [person.tenantId],
    );
    return { ok: true, businessId: business?.root, tenantId: person.tenantId };
  }

  private async requestAccess(caller: Caller, person: StaffMember, device: AskingDevice) {
    // The database builds the whole answer as JSON text, which is parsed below; without a row the
    // result is null.
    const [ticket] = await runWithServerRights(this.database, caller, (connection) =>
      connection.query<{ answer: string }>(
        `select json_build_object('ok', true, 'requestId', request_id, 'expiresAt', expires_at)::text
          as answer from private.request_access($1::jsonb, $2, $3, $4::jsonb)`,
        [
          JSON.stringify(person),
          device.deviceName,
          device.nonce,
          JSON.stringify(device.deviceInfo),
        ],
      ),
    );
    return JSON.parse(ticket?.answer ?? "null");
  }

  /** The staff record that e-mail and password belong to. */
  private async identify(credentials: Credentials): Promise<StaffMember | undefined> {
    const { email, origin } = credentials;
    // The same attempt goes to the limits and to the password queue, so both see one request by
    // this e-mail and origin.
    const attempt = await this.signIn.attemptOf(email, origin);
    // The whole search is one attempt, whether it compares one password or twenty. The order
    // matters for who has both kinds of record: with a matching account he is answered as manager,
    // and the staff records are tried only when that gives nothing.
    return this.tries.attempt(
      attempt,
      async () =>
        (await this.findManager(credentials)) ?? (await this.findStaff(attempt, credentials)),
    );
  }

  /** A manager's record counts only in a business of which his account is a member. */
  private async findManager(credentials: Credentials): Promise<StaffMember | undefined> {
    const { email, password, origin } = credentials;
    // The join keeps a record only if it lies in an open store of the business in which the e-mail
    // is a member, either the main store or one of its branches. With several businesses the
    // oldest membership wins.
    const [manager] = await this.readPeople(
      `select person from public.tenant_members m, private.staff_of_stores($1, array(
        select id from public.tenants
        where coalesce(parent_tenant_id, id) = m.tenant_id and closed_at is null)) person
      where m.email = $1 and person ->> 'role' in ('SUPERADMIN', 'ADMIN', 'AREA_MANAGER', 'SUPERVISOR')
      order by m.created_at limit 1`,
      email,
    );
    // Without such a record the account's password isn't even looked at: an account alone gives no
    // access to a device.
    if (!manager) return undefined;
    const account = await this.signIn.checkPassword(email, password, origin).catch((error) => {
      // A wrong password becomes null so that identify can go on to the staff records. Other
      // errors must pass, or a failing database would look like a wrong password.
      if (error instanceof RequestError && error.code === "invalid_credentials") return null;
      throw error;
    });
    return account ? manager : undefined;
  }

  private async findStaff(attempt: Attempt, { email, password }: Credentials) {
    // Manager roles are left out here, so a hash in a manager's staff record can't stand in for
    // his account's password. The coalesce keeps people without a role: NULL NOT IN (...) is NULL
    // in SQL and would drop them. The limit bounds the hashing that one request can cause.
    const people = await this.readPeople(
      `select person from private.staff_by_email($1) person
      where coalesce(person ->> 'role', '') not in ('SUPERADMIN', 'ADMIN', 'AREA_MANAGER', 'SUPERVISOR')
      limit 20`,
      email,
    );
    for (const person of people) {
      // One e-mail can stand in several records with different passwords. They are compared one
      // after the other, and the first match decides the store.
      const isRight = await this.queue.run(attempt, () => verifyStaffPassword(password, person));
      if (isRight) return person;
    }
    return undefined;
  }

  /** No more of the records than is needed: whoever wrote them may have made them huge. */
  private readPeople(select: string, email: string): Promise<StaffMember[]> {
    // The names become part of the SQL text itself, so they may come only from the fixed list
    // below; the e-mail travels as parameter $1.
    const field = (name: string) => `left(person ->> '${name}', 200) as "${name}"`;
    const fields = ["id", "tenantId", "name", "role", "passwordHash", "salt"].map(field);
    return this.database.query<StaffMember>(`select ${fields} from (${select}) found`, [email]);
  }
}

interface AskingDevice {
  readonly deviceName: string;
  readonly nonce: string;
  readonly deviceInfo: unknown;
}

function parseRequest(body: unknown) {
  const fields = (typeof body === "object" && body !== null ? body : {}) as Record<string, unknown>;
  // A missing field, or one that isn't a string, is read as empty text. Only an unknown step is
  // refused here.
  const text = (name: string) => (typeof fields[name] === "string" ? fields[name] : "");
  const step = text("step");
  if (step !== "check" && step !== "request") {
    throw new RequestError(400, "bad_json", "La nube no entendió la solicitud.");
  }
  return {
    step,
    email: normalizeEmail(text("email")).slice(0, 254),
    password: text("password"),
    deviceName: text("deviceName"),
    nonce: text("nonce"),
    deviceInfo: fields.deviceInfo ?? {},
  };
}

import type { Database } from "../database/database";
import { AttemptLimiter, GuessLimiter } from "../signIn/attemptLimiter";
import { verifyStaffPassword } from "../signIn/passwords";
import type { SignInService } from "../signIn/signInService";
import { type Caller, runForCaller } from "../tables/caller";
import { RequestError } from "../tables/requestError";

/** A staff record, as the tills share it. */
interface StaffMember {
  readonly id: string;
  readonly tenantId: string;
  readonly role: string;
  readonly passwordHash?: string;
  readonly salt?: string;
}

interface Credentials {
  readonly email: string;
  readonly password: string;
  /** Where they are typed in, for counting attempts. */
  readonly from: string;
}

const minute = 60_000;
const isManager = ({ role }: StaffMember) =>
  ["SUPERADMIN", "ADMIN", "AREA_MANAGER", "SUPERVISOR"].includes(role);

/**
 * Lets a person ask for access on a device that belongs to nobody yet. Cashiers have no account here, so
 * their password is checked against the hash in their staff record.
 */
export class DeviceAccessCheck {
  private readonly wrongPasswords = new GuessLimiter(
    new AttemptLimiter(10, 5 * minute),
    new AttemptLimiter(100, 60 * minute),
  );

  constructor(
    private readonly database: Database,
    private readonly signIn: SignInService,
  ) {}

  /** Step "check" only names the person's business; "request" puts the request before its managers. */
  async answer(caller: Caller, from: string, body: unknown) {
    const { step, email, password, ...device } = parseRequest(body);
    const person = await this.identify({ email, password, from });
    if (!person) {
      return { ok: false, error: "Correo o contraseña incorrectos.", code: "credentials" };
    }
    if (step === "request") return this.requestAccess(caller, person, device);
    const [business] = await this.database.query<{ root: string }>(
      "select private.business_root($1) as root",
      [person.tenantId],
    );
    return { ok: true, businessId: business?.root, tenantId: person.tenantId };
  }

  private async requestAccess(caller: Caller, person: StaffMember, device: AskingDevice) {
    const [ticket] = await runForCaller(this.database, caller, (connection) =>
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

  /** The staff record that e-mail and password belong to; of several, the oldest. */
  private async identify(credentials: Credentials): Promise<StaffMember | undefined> {
    const { email, password, from } = credentials;
    if (this.wrongPasswords.isBlocked(email, from)) {
      const message = "Demasiados intentos. Espere unos minutos.";
      throw new RequestError(429, "over_request_rate_limit", message);
    }
    const rows = await this.database.query<{ person: string }>(
      "select person::text from private.staff_by_email($1) person limit 20",
      [email],
    );
    const people = rows.map(({ person }) => JSON.parse(person) as StaffMember);
    const person =
      (await this.findManager(people.filter(isManager), credentials)) ??
      (await findStaff(
        people.filter((one) => !isManager(one)),
        password,
      ));
    if (person) this.wrongPasswords.clear(email, from);
    else this.wrongPasswords.count(email, from);
    return person;
  }

  /** A manager's record counts only in a business of which his account is a member. */
  private async findManager(
    managers: readonly StaffMember[],
    { email, password, from }: Credentials,
  ): Promise<StaffMember | undefined> {
    if (managers.length === 0) return undefined;
    const account = await this.signIn.checkPassword(email, password, from).catch((error) => {
      if (error instanceof RequestError && error.code === "invalid_credentials") return null;
      throw error;
    });
    if (!account) return undefined;
    const stores = await this.database.query<{ id: string }>(
      `select s.id from public.tenants s join public.tenant_members m
        on m.tenant_id = coalesce(s.parent_tenant_id, s.id) where m.account_id = $1`,
      [account.id],
    );
    return managers.find(({ tenantId }) => stores.some(({ id }) => id === tenantId));
  }
}

async function findStaff(people: readonly StaffMember[], password: string) {
  for (const person of people) {
    if (await verifyStaffPassword(password, person)) return person;
  }
  return undefined;
}

interface AskingDevice {
  readonly deviceName: string;
  readonly nonce: string;
  readonly deviceInfo: unknown;
}

function parseRequest(body: unknown) {
  const fields = (typeof body === "object" && body !== null ? body : {}) as Record<string, unknown>;
  const text = (name: string) => (typeof fields[name] === "string" ? fields[name] : "");
  const step = text("step");
  if (step !== "check" && step !== "request") {
    throw new RequestError(400, "bad_json", "La nube no entendió la solicitud.");
  }
  return {
    step,
    email: text("email").trim().toLowerCase(),
    password: text("password"),
    deviceName: text("deviceName"),
    nonce: text("nonce"),
    deviceInfo: fields.deviceInfo ?? {},
  };
}

/*
 * Lets a manager into a business by mail, or gives a test account its password directly. A request
 * is parsed, the sender's rights are checked, and only then does its method choose the way. Both
 * ways call findManager inside a transaction, which ties the invitation or membership to the staff
 * record as it stands at that moment. By mail only an invitation is noted, and the person's own
 * yes makes him a member; the direct way writes the membership itself, for trial businesses alone.
 */
import type { Origin } from "../addresses";
import type { Connection, Database } from "../database/database";
import type { Mail } from "../mail/mailer";
import type { Settings } from "../settings";
import { changeAccount, ensureAccount, findAccount } from "../signIn/accounts";
import type { Attempt } from "../signIn/attemptLimits";
import type { PasswordQueue } from "../signIn/passwordQueue";
import { hashPassword } from "../signIn/passwords";
import { linkAddress, readEmail } from "../signIn/signInRoutes";
import type { SignInService } from "../signIn/signInService";
import { type Caller, runWithServerRights } from "../tables/caller";
import { RequestError } from "../tables/requestError";
import { accessMail, invitationMail } from "./accessMails";

/** The manager who is let in, as his staff record in the store has him. */
interface Manager {
  /**
   * Comes from the request, not from the query; findManager adds it to the row it read.
   */
  readonly email: string;
  /** The highest that he has in the business. */
  readonly role: string;
  /** The business's main store. */
  readonly business: string;
  readonly businessName: string;
  /**
   * Decided by the main store, even when the request names a branch.
   */
  readonly isTrial: boolean;
  readonly isMember: boolean;
}

/**
 * Lets the managers of a business in, who are known there as staff. Nobody is tied to a business without his yes: he gets
 * an e-mail, and answers when he signs in next.
 */
export class InviteAdmin {
  constructor(
    private readonly database: Database,
    private readonly signIn: SignInService,
    private readonly queue: PasswordQueue,
    private readonly settings: Pick<Settings, "testEmailDomain">,
    private readonly siteUrl: () => string,
  ) {}

  async answer(
    caller: Caller,
    origin: Origin,
    body: unknown,
  ): Promise<{ readonly status: string }> {
    const request = parseRequest(body);
    // The rights come first, so somebody who may not invite learns nothing about the address and
    // isn't counted as an attempt on it.
    const sender = await runWithServerRights(this.database, caller, (connection) =>
      requireRights(connection, request),
    );
    const attempt = await this.signIn.attemptOf(request.email, origin);
    return request.method === "direct"
      ? this.createTestAccount(request, attempt)
      : this.invite(request, attempt, sender);
  }

  private async invite(request: InviteRequest, attempt: Attempt, sender: string) {
    const { manager, send } = await this.database.transaction(async (connection) => {
      const found = await findManager(connection, request);
      // This stands after findManager, so an address the store doesn't know uses up no mail, and
      // before the invitation is noted, so that an error here leaves none behind.
      const sendMail = this.signIn.countMail(attempt);
      if (!found.isMember) await noteInvitation(connection, found, sender);
      return { manager: found, send: sendMail };
    });
    const { status, mail } = await this.write(manager, sender);
    // The mail leaves after the commit: whoever reads it finds his invitation. If sending fails
    // the invitation stays, and asking again just renews it.
    await send(mail);
    return { status };
  }

  private async write(manager: Manager, sender: string): Promise<{ status: string; mail: Mail }> {
    const { email, businessName, isMember } = manager;
    const site = this.siteUrl();
    // A member gets a reminder of how to enter, and no new invitation was noted for him.
    if (isMember) return { status: "sent", mail: accessMail(email, businessName, site) };
    const account = await findAccount(this.database, "email", email);
    // A password or a Google sign-in means that the person can enter by himself. An account with
    // neither, or no account at all, gets a link for choosing a password.
    if (account?.passwordHash || account?.provider === "google") {
      return { status: "linked", mail: invitationMail(email, businessName, sender, site) };
    }
    const toLink = (secret: string) => linkAddress(site, "invite", secret, site);
    return { status: "invited", mail: await this.signIn.newPasswordMail(email, toLink) };
  }

  /** For trying out a trial business: the address has no mailbox, so the account gets its password here. */
  private async createTestAccount(request: InviteRequest, attempt: Attempt) {
    const { email, password } = request;
    const { testEmailDomain: domain } = this.settings;
    if (!domain) throw refusal("Esta instalación no tiene un dominio para accesos de prueba.");
    if (!email.endsWith(`@${domain}`)) {
      throw refusal(`El correo de un acceso de prueba termina en @${domain}.`);
    }
    // The lower bound counts characters and the upper one bytes: 40 times "é" is 40 characters but
    // 80 bytes, and is refused.
    if (password.length < 8 || Buffer.byteLength(password) > 72) {
      throw refusal("La contraseña necesita de 8 a 72 caracteres.");
    }
    // Hashing waits its turn in the queue, so it happens before the transaction; otherwise the
    // store would stay locked meanwhile.
    const passwordHash = await this.queue.run(attempt, () => hashPassword(password));
    // A refusal inside undoes everything, so neither a new account nor a changed password remains
    // when the person can't join.
    await this.database.transaction(async (connection) => {
      const manager = await findManager(connection, request);
      if (!manager.isTrial) throw refusal("Solo un negocio de prueba recibe accesos directos.");
      const { id } = await ensureAccount(connection, email);
      // This also locks the account: of two businesses that want it at once, one gets it.
      await changeAccount(connection, id, { passwordHash, isConfirmed: true });
      // This has to follow the change of the account. A second business waits for that lock, and
      // then finds the membership that the first one wrote.
      await joinBusiness(connection, id, manager);
    });
    return { status: "created" };
  }
}

/** Answers the address of who asks. */
async function requireRights(
  connection: Connection,
  { tenantId, method }: InviteRequest,
): Promise<string> {
  const [caller] = await connection.query<{ isAdmin: boolean; isOwner: boolean; email: string }>(
    `select private.is_caller_admin($1) as "isAdmin", private.caller_is_platform_owner() as "isOwner",
      private.caller_email() as email`,
    [tenantId],
  );
  // An administrator may send "credentials"; "invite" and "direct" also take the platform's owner.
  if (caller?.isAdmin && (method === "credentials" || caller.isOwner)) {
    // The result isn't read, so a missing code can stop the request only by an error from the
    // database.
    await connection.query("select private.require_code()");
    return caller.email;
  }
  const message =
    method === "credentials"
      ? "Solo un administrador del negocio envía accesos. Si lo es, salga y vuelva a entrar en este equipo."
      : "Solo la plataforma invita al administrador de un negocio.";
  throw new RequestError(403, "not_allowed", message);
}

/** Until the transaction ends, nobody changes the store's staff. */
async function findManager(connection: Connection, request: InviteRequest): Promise<Manager> {
  const { tenantId, email, method } = request;
  const isForAdmin = method === "invite";
  await connection.query("select private.next_write_time(id) from public.tenants where id = $1", [
    tenantId,
  ]);
  // The staff record must be in the named store, while role, name and membership are those of the
  // main store. Somebody who is SUPERVISOR in a branch and ADMIN in the main store can be invited
  // through the branch by "credentials", and gets the higher role. For "invite" he must be ADMIN
  // in the named store itself. A closed store gives no row.
  const [manager] = await connection.query<Omit<Manager, "email">>(
    `select private.manager_role_of(main.id, $2) as role, main.id as business,
      main.trade_name as "businessName", main.is_sandbox as "isTrial",
      exists (select from public.tenant_members where tenant_id = main.id and email = $2) as "isMember"
    from public.tenants store
    join public.tenants main on main.id = coalesce(store.parent_tenant_id, store.id)
    where store.id = $1 and store.closed_at is null and exists (
      select from private.staff_of_stores($2, array[store.id]) person
      where person ->> 'role' = 'ADMIN'
        or (not $3::boolean and person ->> 'role' in ('AREA_MANAGER', 'SUPERVISOR')))`,
    [tenantId, email, isForAdmin],
  );
  if (manager) return { email, ...manager };
  throw refusal(`Ese correo no es de un administrador ${isForAdmin ? "" : "o jefe "}de la tienda.`);
}

/**
 * There is one invitation for each business and address. Asking again replaces its role, sender
 * and time, so the newest request counts.
 */
const noteInvitation = (
  connection: Connection,
  { business, email, role }: Manager,
  sender: string,
) =>
  connection.query(
    `insert into private.tenant_invites (tenant_id, email, role, invited_by) values ($1, $2, $3, $4)
    on conflict (tenant_id, email) do update
      set role = excluded.role, invited_by = excluded.invited_by, invited_at = now()`,
    [business, email, role, sender],
  );

async function joinBusiness(connection: Connection, accountId: string, manager: Manager) {
  const { business, email, role } = manager;
  // Looks for memberships in other businesses only, so repeating the request for the same one
  // passes and just refreshes the role.
  const others = await connection.query(
    "select tenant_id from public.tenant_members where account_id = $1 and tenant_id <> $2",
    [accountId, business],
  );
  if (others.length > 0) throw refusal("Ese correo ya es de otro negocio.");
  await connection.query(
    `insert into public.tenant_members (tenant_id, account_id, email, role) values ($1, $2, $3, $4)
    on conflict (tenant_id, account_id) do update set role = excluded.role`,
    [business, accountId, email, role],
  );
}

interface InviteRequest {
  readonly tenantId: string;
  readonly email: string;
  readonly method: "invite" | "credentials" | "direct";
  readonly password: string;
}

function parseRequest(body: unknown): InviteRequest {
  const fields = (typeof body === "object" && body !== null ? body : {}) as Record<string, unknown>;
  // The defaults apply to fields that are absent. A method sent as null is not absent, and is
  // refused like an unknown word.
  const { tenantId, method = "invite", password = "" } = fields;
  const isKnown = method === "invite" || method === "credentials" || method === "direct";
  if (typeof tenantId !== "string" || !isKnown) {
    throw new RequestError(400, "bad_json", "La nube no entendió la solicitud.");
  }
  return {
    tenantId,
    email: readEmail(fields),
    method,
    password: typeof password === "string" ? password : "",
  };
}

/**
 * For requests that are well formed but ask for something the rules forbid; the message is shown
 * as it stands.
 */
const refusal = (message: string) => new RequestError(422, "validation_failed", message);

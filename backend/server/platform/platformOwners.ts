import type { Connection, Database } from "../database/database";
import { isHosted } from "../database/migrations";
import { hasMails, type Settings } from "../settings";
import { ensureAccount, findAccount } from "../signIn/accounts";
import { linkAddress } from "../signIn/signInRoutes";
import type { SignInService } from "../signIn/signInService";

/** Lets those into the platform's own company whom the setting names, and shuts out whoever it names no more. */
export async function settlePlatformOwners(
  database: Database,
  { platformOwners, platformCompanyId }: Settings,
): Promise<void> {
  const hasOwnAccounts = !(await isHosted(database));
  await database.transaction(async (connection) => {
    if (platformOwners.length > 0) {
      await connection.query("select private.keep_platform_company($1)", [platformCompanyId]);
    }
    const former = await connection.query<{ id: string }>(
      `select id from private.set_platform_owners(array(
        select jsonb_array_elements_text($1::jsonb))) id`,
      [JSON.stringify(platformOwners)],
    );
    for (const { id } of hasOwnAccounts ? former : []) {
      await connection.query("delete from auth.sessions where user_id = $1", [id]);
    }
    for (const email of platformOwners) {
      if (hasOwnAccounts) await ensureAccount(connection, email);
      await letIn(connection, email);
    }
  });
}

/** Nobody without an account gets in: a hosted instance makes its own. */
const letIn = (connection: Connection, email: string) =>
  connection.query(
    `select private.let_platform_owner_in(id::text, $1) from auth.users where lower(email) = $1`,
    [email],
  );

/** Who runs the platform only looks over the shoulder of every shop, also of her own. */
export async function warnOwnersOfShops(
  database: Database,
  { platformOwners, platformCompanyId }: Pick<Settings, "platformOwners" | "platformCompanyId">,
): Promise<string[]> {
  const managed = await database.query<{ email: string; name: string }>(
    `select distinct m.email, coalesce(nullif(s.trade_name, ''), s.business_name) as name
     from tenant_members m
     join tenants t on t.id = m.tenant_id
     join tenants s on s.id = coalesce(t.parent_tenant_id, t.id)
     where m.email in (select jsonb_array_elements_text($1::jsonb)) and t.closed_at is null and s.id <> $2`,
    [JSON.stringify(platformOwners), platformCompanyId],
  );
  return managed.map(
    ({ email, name }) =>
      `${email} administra ${name}, y ahora ahí solo puede mirar. Pon en PLATFORM_OWNERS un correo que no administre ninguna tienda.`,
  );
}

/** Whoever has no password yet gets an e-mail to choose one. */
export async function invitePlatformOwners(
  database: Database,
  settings: Settings,
  signIn: SignInService,
  siteUrl: string,
): Promise<void> {
  if (!hasMails(settings) || (await isHosted(database))) return; // the start says so where no mail goes out
  for (const email of settings.platformOwners) {
    const account = await findAccount(database, "email", email);
    if (account?.passwordHash) continue;
    try {
      const send = signIn.countMail(await signIn.attemptOf(email, { sender: "", device: "" }));
      const toLink = (secret: string) => linkAddress(siteUrl, "invite", secret, siteUrl);
      await send(await signIn.newPasswordMail(email, toLink));
    } catch (error) {
      console.error(
        `La invitación para ${email} no se envió. Sale otra vez con el próximo inicio.`,
        error,
      );
    }
  }
}

import { type Answer, failed } from "#core/answer";
import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { storeGroupIds } from "#core/db/storeGroup";
import { type BackendClient, backendClient } from "#core/device/backendClient";
import { normalizeEmail } from "#core/emailRules";
import { planWholePush } from "#core/sync/pushPlan";
import { syncStore } from "#core/sync/syncCycle";

// Managers sign in with an account of the backend, which ties them to their business.

/** What came of it, and the address as it is known from now on. */
export type InviteAnswer = Answer<{ readonly status: InviteStatus; readonly email: string }>;

/** "invited": he chooses a password first. "linked": he has an account. "sent": he was let in before. */
export type InviteStatus = (typeof inviteStatuses)[number];

const inviteStatuses = ["invited", "linked", "created", "sent"] as const;

const offline = failed(
  "Sin conexión con la nube. Conecte el equipo a internet e intente de nuevo.",
);

/** The platform's owner lets the administrator of a business in. */
export const inviteTenantAdmin = (storeId: TenantId, email: string, db?: LocalDatabase) =>
  callInviteAdmin(storeId, email, {}, db);

/** An administrator lets another manager of his business in. */
export const sendAdminCredentials = (storeId: TenantId, email: string, db?: LocalDatabase) =>
  callInviteAdmin(storeId, email, { method: "credentials" }, db);

/** An account with a typed password, for trying out a trial business. */
export const createDirectTestAccess = (
  storeId: TenantId,
  email: string,
  password = "",
  db?: LocalDatabase,
) => callInviteAdmin(storeId, email, { method: "direct", password }, db);

/** What waits here is sent first: the backend has to know the store and the person. */
export async function callInviteAdmin(
  storeId: TenantId,
  typedEmail: string,
  method: { readonly method?: "credentials" | "direct"; readonly password?: string },
  db: LocalDatabase = localDb,
  client: Pick<BackendClient, "callFunction"> = backendClient,
  sync: typeof syncStore = syncStore,
): Promise<InviteAnswer> {
  const email = normalizeEmail(typedEmail);
  const waiting = await planWholePush(db, await storeGroupIds(db, storeId));
  if (waiting.changes.length + waiting.held > 0) {
    const synced = await sync(storeId, db);
    if (!synced.success) {
      if (synced.isNetworkError) return offline;
      return failed(`El negocio no se pudo subir a la nube: ${synced.error ?? ""}`);
    }
  }
  try {
    const body = { tenantId: storeId, email, ...method };
    return readAnswer(await client.callFunction("invite-admin", body), email);
  } catch {
    return offline;
  }
}

async function readAnswer(response: Response, email: string): Promise<InviteAnswer> {
  const answer: unknown = await response.json().catch(() => null);
  const { status, error } = (answer ?? {}) as Readonly<Record<string, unknown>>;
  const known = inviteStatuses.find((one) => one === status);
  if (response.ok && known) return { ok: true, value: { status: known, email } };
  if (typeof error === "string" && error) return failed(error);
  if (response.status === 404) {
    return failed("La nube no tiene la función invite-admin. Avise a quien la administra.");
  }
  return failed(
    response.ok ? "Respuesta inesperada de la nube" : `La nube falló (error ${response.status}).`,
  );
}

import { mainStoreOf, storeGroupOf } from "#admin/stores/storeScopeRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import { checkLockout, clearLockout, lockoutKey, recordFailedAttempt } from "#core/device/lockout";
import { syncManager } from "#core/sync/syncManager";
import { type Administrator, assertAdminOf } from "./administrators";
import { type Authorizer, authorizedByCode, type VoidCodeUse } from "./approvalRules";
import { checkVoidCode } from "./voidCode";

/** The secret behind the codes of the store's business, or null while nobody has made one. */
export async function findVoidCodeSecret(
  db: LocalDatabase,
  storeId: TenantId,
): Promise<string | null> {
  return (await findSecretHolder(db, storeId))?.voidCodeSecret ?? null;
}

export async function storeVoidCodeSecret(
  db: LocalDatabase,
  storeId: TenantId,
  secret: string,
  issuer: Administrator,
): Promise<void> {
  await assertAdminOf(db, issuer, storeId);
  const group = storeGroupOf(storeId, await db.tenants.toArray());
  const now = new Date().toISOString();
  const updated = await db.tenants.update(mainStoreOf(storeId, group)?.id ?? storeId, {
    voidCodeSecret: secret,
    voidCodeIssuedBy: issuer.id,
    voidCodeIssuedByName: issuer.name,
    voidCodeIssuedAt: now,
    updatedAt: now,
  });
  if (!updated) throw new Error("No se encontro la empresa para guardar el codigo de anulacion.");
}

/**
 * Accepts the 4 digits that an administrator read out. Wrong ones lock the store's entry on this device. The operation's
 * transaction uses them up: see `consumeApproval`.
 */
export async function verifyVoidCode(
  db: LocalDatabase,
  storeId: TenantId,
  typed: string,
): Promise<Authorizer> {
  const key = lockoutKey("void-code", storeId);
  const locked = await checkLockout(key, Date.now(), db);
  if (locked) throw new Error(locked);

  let match = await matchVoidCode(db, storeId, typed);
  if (!match?.voidCode) {
    // The administrator may have made the codes anew a moment ago.
    await syncManager.lookForNews(5_000);
    match = await matchVoidCode(db, storeId, typed);
  }
  if (!match) throw new Error(syncManager.getStatus().isOnline ? noCodeText : noCodeHereText);
  const { holder, voidCode } = match;
  if (!voidCode) throw new Error(await recordFailedAttempt(key, Date.now(), db));
  await assertUnused(db, voidCode);
  await clearLockout(key, db);
  const { voidCodeIssuedBy, voidCodeIssuedByName } = holder;
  return {
    id: voidCodeIssuedBy || "void-code",
    name: authorizedByCode(voidCodeIssuedByName),
    voidCode,
  };
}

const noCodeText = "El administrador aun no genero el codigo de anulacion. Pidaselo en Personal.";

/** Without a connection nobody knows whether there is one. */
const noCodeHereText = `${noCodeText} Si ya tiene uno, conecte este equipo a internet una vez para que lo reciba.`;

/** Whose secret the business goes by, and which of its codes was typed. Null while there is no secret. */
async function matchVoidCode(db: LocalDatabase, storeId: TenantId, typed: string) {
  const holder = await findSecretHolder(db, storeId);
  if (!holder) return null;
  const step = await checkVoidCode(holder.voidCodeSecret, typed);
  const issue = { storeId: holder.id, issuedAt: holder.voidCodeIssuedAt };
  return { holder, voidCode: step === null ? null : { ...issue, step } };
}

/** A code serves one operation on each device. Call it inside the operation's transaction, with `appMeta` in it. */
export async function spendVoidCode(db: LocalDatabase, used: VoidCodeUse): Promise<void> {
  await assertUnused(db, used);
  const updatedAt = new Date().toISOString();
  await db.appMeta.put({ key: lastStepKey(used), value: String(used.step), updatedAt });
}

/** Older codes than the last one end with it, so that no clock that is set back makes them good again. */
async function assertUnused(db: LocalDatabase, used: VoidCodeUse): Promise<void> {
  const last = await db.appMeta.get(lastStepKey(used));
  if (last && used.step <= Number(last.value)) {
    throw new Error(
      "Ese código ya se usó en este equipo. Pida el siguiente: sale solo, en 5 minutos como máximo.",
    );
  }
}

const lastStepKey = ({ storeId, issuedAt = "" }: VoidCodeUse) =>
  `void-code-step:${storeId}:${issuedAt}`;

type SecretHolder = Tenant & { readonly voidCodeSecret: string };

/** The main store, as a rule; a branch only where the main store has no secret. */
async function findSecretHolder(
  db: LocalDatabase,
  storeId: TenantId,
): Promise<SecretHolder | undefined> {
  const group = storeGroupOf(storeId, await db.tenants.toArray());
  const mainStore = mainStoreOf(storeId, group);
  const holdsSecret = (store: Tenant): store is SecretHolder => Boolean(store.voidCodeSecret);
  return mainStore && holdsSecret(mainStore) ? mainStore : group.find(holdsSecret);
}

import { mainStoreOf, storeGroupOf } from "#admin/stores/storeScopeRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import { checkLockout, clearLockout, lockoutKey, recordFailedAttempt } from "#core/device/lockout";
import { type Administrator, assertAdminOf } from "./administrators";
import type { Authorizer } from "./approvalRules";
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

/** Accepts the 4 digits that an administrator read out. Wrong ones lock the store's entry on this device. */
export async function verifyVoidCode(
  db: LocalDatabase,
  storeId: TenantId,
  typed: string,
): Promise<Authorizer> {
  const key = lockoutKey("void-code", storeId);
  const locked = await checkLockout(key, Date.now(), db);
  if (locked) throw new Error(locked);

  const holder = await findSecretHolder(db, storeId);
  if (!holder) {
    throw new Error("El administrador aun no genero el codigo de anulacion. Pidaselo en Personal.");
  }
  if (!(await checkVoidCode(holder.voidCodeSecret, typed))) {
    throw new Error(await recordFailedAttempt(key, Date.now(), db));
  }
  await clearLockout(key, db);
  return {
    id: holder.voidCodeIssuedBy || "void-code",
    name: holder.voidCodeIssuedByName || "Codigo de anulacion",
  };
}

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

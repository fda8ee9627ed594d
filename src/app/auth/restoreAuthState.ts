import { deviceStoreFor } from "#access/deviceState/deviceStore";
import { hostedEmail } from "#access/session/hostedSession";
import { currentSessionUserId, worksForStore } from "#access/session/localSession";
import { isManagerRole } from "#admin/staff/roleRules";
import { initLocalData } from "#admin/startup/initLocalData";
import { mainTenantId } from "#admin/stores/protectedCompany";
import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { normalizeEmail } from "#core/emailRules";

export interface RestoredAuth {
  readonly tenants: readonly Tenant[];
  readonly user: User | null;
  readonly activeStoreId: TenantId;
}

/** Brings the stored data up to date and finds out who was signed in when the page was closed. */
export async function restoreAuthState(
  rememberedStoreId: TenantId,
  db: LocalDatabase = localDb,
): Promise<RestoredAuth> {
  await initLocalData(undefined, db);
  const tenants = await db.tenants.toArray();
  const user = await findSignedIn(db);
  const wanted = [rememberedStoreId, mainTenantId, tenants[0]?.id];
  const known = wanted.find((id) => tenants.some((tenant) => tenant.id === id));
  const activeStoreId = user && (await storeOf(user, rememberedStoreId, tenants, db));
  return { tenants, user, activeStoreId: activeStoreId || (known ?? mainTenantId) };
}

/** He goes on in the store where he was, as long as he may work there. */
async function storeOf(
  user: User,
  rememberedStoreId: TenantId,
  tenants: readonly Tenant[],
  db: LocalDatabase,
): Promise<TenantId> {
  // The platform's owner only looks into stores, and begins at her console.
  const goesOn = user.role !== "SUPERADMIN" && rememberedStoreId !== "";
  if (goesOn && (await worksForStore(user.id, rememberedStoreId, db))) return rememberedStoreId;
  return firstStoreOf(user, tenants);
}

/**
 * Where somebody starts who signs in: at a till in the till's store, elsewhere in his own. Also while that one's record
 * is missing here: he must not sell for another one.
 */
export const firstStoreOf = (user: User, tenants: readonly Tenant[]): TenantId =>
  deviceStoreFor(user, tenants) ?? user.tenantId;

/** A manager stays signed in only as long as the backend knows him here; the others work without it. */
async function findSignedIn(db: LocalDatabase): Promise<User | null> {
  const userId = await currentSessionUserId(db);
  const user = userId && (await db.users.get(userId));
  if (!user) return null;
  const isKnown = !isManagerRole(user.role) || hostedEmail() === normalizeEmail(user.email);
  return isKnown ? user : null;
}

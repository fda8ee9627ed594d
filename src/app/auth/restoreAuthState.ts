import { hostedEmail } from "#access/session/hostedSession";
import { currentSessionUserId } from "#access/session/localSession";
import { isManagerRole } from "#admin/staff/roleRules";
import { initLocalData } from "#admin/startup/initLocalData";
import { mainTenantId } from "#admin/stores/protectedCompany";
import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";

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
  // Also while his store's record is missing here: he must not sell for another one.
  return { tenants, user, activeStoreId: user?.tenantId || (known ?? mainTenantId) };
}

/** A manager stays signed in only as long as the backend knows him here; the others work without it. */
async function findSignedIn(db: LocalDatabase): Promise<User | null> {
  const userId = await currentSessionUserId(db);
  const user = userId && (await db.users.get(userId));
  if (!user) return null;
  const isKnown = !isManagerRole(user.role) || hostedEmail() === user.email.trim().toLowerCase();
  return isKnown ? user : null;
}

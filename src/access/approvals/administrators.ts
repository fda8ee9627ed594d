import { isAdminUser } from "#admin/staff/roleRules";
import { administersStore } from "#admin/stores/storeScopeRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";

export type Administrator = Pick<User, "id" | "name" | "role" | "tenantId">;

/** Refuses whoever is no administrator of the store's business. */
export async function assertAdminOf(
  db: LocalDatabase,
  user: Administrator,
  storeId: TenantId,
): Promise<void> {
  if (!isAdminUser(user)) throw new Error("Solo un administrador puede hacer esto.");
  if (!administersStore(user, storeId, await db.tenants.toArray())) {
    throw new Error("La tienda no pertenece a su empresa.");
  }
}

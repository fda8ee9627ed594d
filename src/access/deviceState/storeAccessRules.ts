import { chainRootId } from "#admin/stores/storeScopeRules";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";

type Store = Pick<Tenant, "id" | "parentTenantId">;
type Person = Pick<User, "role" | "tenantId">;

/** Do both stores belong to one business? */
export const sameStoreGroup = (
  storeId: TenantId,
  otherId: TenantId,
  stores: readonly Store[],
): boolean => chainRootId(storeId, stores) === chainRootId(otherId, stores);

/** May this person work on a device of the store? */
export function canOperateStore(
  user: Person,
  storeId: TenantId | null | undefined,
  stores: readonly Store[],
): boolean {
  if (user.role === "SUPERADMIN") return true;
  return Boolean(storeId) && sameStoreGroup(user.tenantId, storeId ?? "", stores);
}

/** May this person make the store the active one? Everybody may with his own, cashiers too. */
export function canAdministerStore(
  user: Person | null | undefined,
  storeId: TenantId | null | undefined,
  stores: readonly Store[],
): boolean {
  if (!user || !storeId) return false;
  if (user.role === "SUPERADMIN" || user.tenantId === storeId) return true;
  const areKnown = [user.tenantId, storeId].every((id) => stores.some((store) => store.id === id));
  return user.role === "ADMIN" && areKnown && sameStoreGroup(user.tenantId, storeId, stores);
}

export const storeRefusedText = "No tiene autorización para operar esta tienda.";
export const otherBusinessText = "Este equipo está autorizado para otro negocio.";

import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { isAdminUser } from "../staff/roleRules";

type Store = Pick<Tenant, "id" | "parentTenantId">;
type StaffMember = Pick<User, "role" | "tenantId" | "storeIds">;

/** The main store of the business. A store that isn't in the list counts as its own. */
export function chainRootId(storeId: TenantId, tenants: readonly Store[]): TenantId {
  return tenants.find((store) => store.id === storeId)?.parentTenantId || storeId;
}

/** Every store of the business that this device knows, as records. */
export function storeGroupOf<S extends Store>(storeId: TenantId, tenants: readonly S[]): S[] {
  const rootId = chainRootId(storeId, tenants);
  return tenants.filter((store) => store.id === rootId || store.parentTenantId === rootId);
}

/** The store that keeps what the whole business shares. */
export const mainStoreOf = <S extends Store>(
  storeId: TenantId,
  group: readonly S[],
): S | undefined =>
  group.find((store) => !store.parentTenantId) ??
  group.find((store) => store.id === storeId) ??
  group[0];

/** Every store of the business, the main one first, also when its record isn't here. */
export function chainStoreIds(storeId: TenantId, tenants: readonly Store[]): TenantId[] {
  const members = storeGroupOf(storeId, tenants).map((store) => store.id);
  return [...new Set([chainRootId(storeId, tenants), ...members])];
}

/** What a store is called among those of its business. */
export const storeCardName = (store: Tenant): string =>
  store.storeName || store.tradeName || store.businessName;

/** The stores that someone may see or act on. */
export function userStoreScope(user: StaffMember, tenants: readonly Store[]): TenantId[] {
  if (isAdminUser(user)) return chainStoreIds(user.tenantId, tenants);
  if (user.role === "SUPERVISOR") return [user.tenantId];
  if (user.role !== "AREA_MANAGER") return [];
  const chain = chainStoreIds(user.tenantId, tenants);
  const looksAfter = (user.storeIds ?? []).filter((storeId) => chain.includes(storeId));
  return [...new Set([user.tenantId, ...looksAfter])];
}

/** The stores of the business being shown that someone may see. */
export function visibleStoreIds(
  user: StaffMember,
  targetStoreId: TenantId,
  tenants: readonly Store[],
): TenantId[] {
  const shown = chainStoreIds(targetStoreId, tenants);
  if (user.role === "SUPERADMIN") return shown;
  const scope = userStoreScope(user, tenants);
  return shown.filter((storeId) => scope.includes(storeId));
}

/** Does this administrator answer for the store? The platform's owner does for every one. */
export const administersStore = (
  user: StaffMember,
  storeId: TenantId,
  tenants: readonly Store[],
): boolean =>
  user.role === "SUPERADMIN" ||
  (user.role === "ADMIN" && chainStoreIds(user.tenantId, tenants).includes(storeId));

import { visibleStoreIds } from "#admin/stores/storeScopeRules";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import type { StoreScope } from "./exportDefinitionRules";

export const canExportAllStores = ({ role }: Pick<User, "role">): boolean =>
  role === "ADMIN" || role === "SUPERADMIN" || role === "AREA_MANAGER";

/** Who exports what: his own store, or every store that he may see. */
export interface ExportScope {
  readonly user: User;
  readonly store: Tenant;
  readonly scope: StoreScope;
}

/** The stores whose records he gets, out of those of the business. */
export const exportedStoreIds = (
  { user, store, scope }: ExportScope,
  stores: readonly Tenant[],
): TenantId[] =>
  scope === "ALL" && canExportAllStores(user)
    ? visibleStoreIds(user, store.id, stores)
    : [store.id];

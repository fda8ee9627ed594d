import { visibleStoreIds } from "#admin/stores/storeScopeRules";
import { storeDisplayName } from "#app/widgets/displayNameRules";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import type { StoreScope } from "#documents/excelExport/exportDefinitionRules";
import type { ExportRange } from "#documents/excelExport/exportPeriodRules";

export const canExportAllStores = ({ role }: Pick<User, "role">): boolean =>
  role === "ADMIN" || role === "SUPERADMIN" || role === "AREA_MANAGER";

/** Who exports what: his own store, or every store that he may see. */
export interface AuditScope {
  readonly user: User;
  readonly store: Tenant;
  readonly scope: StoreScope;
}

const meansAllStores = ({ user, scope }: AuditScope): boolean =>
  scope === "ALL" && canExportAllStores(user);

/** What to ask of the audit service. */
export const auditQuery = (audited: AuditScope, { from, to }: ExportRange) => ({
  rootId: audited.store.parentTenantId || audited.store.id,
  storeIds: meansAllStores(audited) ? undefined : [audited.store.id],
  from: from.toISOString(),
  to: to.toISOString(),
});

/** The names of the stores whose records somebody may see, out of those of the business. */
export function auditedStoreNames(
  audited: AuditScope,
  stores: readonly Tenant[],
): Map<TenantId, string> {
  const { user, store } = audited;
  const visible = meansAllStores(audited) ? visibleStoreIds(user, store.id, stores) : [store.id];
  return new Map(
    stores
      .filter(({ id }) => visible.includes(id))
      .map((each) => [each.id, storeDisplayName(each, each.id)]),
  );
}

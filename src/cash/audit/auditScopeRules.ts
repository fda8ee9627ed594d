import { storeDisplayName } from "#app/widgets/displayNameRules";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { ExportRange } from "#documents/excelExport/exportPeriodRules";
import { type ExportScope, exportedStoreIds } from "#documents/excelExport/exportScopeRules";

/** What to ask of the audit service. Of what it answers, only the stores below are exported. */
export const auditQuery = ({ store, scope }: ExportScope, { from, to }: ExportRange) => ({
  rootId: store.parentTenantId || store.id,
  storeIds: scope === "ALL" ? undefined : [store.id],
  from: from.toISOString(),
  to: to.toISOString(),
});

/** The names of the stores whose records somebody exports, out of those of the business. */
export function auditedStoreNames(
  audited: ExportScope,
  stores: readonly Tenant[],
): Map<TenantId, string> {
  const exported = exportedStoreIds(audited, stores);
  return new Map(
    stores
      .filter(({ id }) => exported.includes(id))
      .map((each) => [each.id, storeDisplayName(each, each.id)]),
  );
}

import { mainStoreOf, storeGroupOf } from "#admin/stores/storeScopeRules";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { canOperateStore } from "../deviceState/storeAccessRules";

/** Why this person's business has no say over the device, which another one pinned; null where it has. */
export function foreignKioskText(
  pinnedBy: TenantId | null,
  person: Pick<User, "tenantId"> & Partial<Pick<User, "role">>,
  stores: readonly Tenant[],
): string | null {
  const { role = "CASHIER", tenantId } = person;
  if (!pinnedBy || canOperateStore({ role, tenantId }, pinnedBy, stores)) return null;
  const store = mainStoreOf(pinnedBy, storeGroupOf(pinnedBy, stores));
  return `Esta tablet la fijó ${store?.tradeName || store?.businessName || "otro negocio"}.`;
}

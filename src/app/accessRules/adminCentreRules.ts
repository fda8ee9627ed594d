import { grantsModule, type ModuleId } from "#admin/modules/modulePermissionRules";
import { isModuleEnabledForTenant } from "#admin/modules/storeModuleRules";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";

/** May this person use an entry of the administration centre? `requiredRole` is the entry's own level. */
export function canOpenAdminItem(
  requiredRole: "CASHIER" | "ADMIN",
  module: ModuleId | undefined,
  user: Pick<User, "role" | "allowedModules">,
  store: Pick<Tenant, "businessType" | "activeModules"> | null | undefined,
): boolean {
  const isEnabled = isModuleEnabledForTenant(module, store);
  if ((module === "SALON" || module === "SERVICE_ORDERS") && !isEnabled) return false;
  if (user.role === "SUPERADMIN") return true;

  const list = user.allowedModules ?? [];
  const isGranted = module !== undefined && grantsModule(list, module);
  if (requiredRole === "ADMIN" && user.role !== "ADMIN" && !isGranted) return false;
  if (module && list.length > 0 && !isGranted) return false; // an administrator's list counts here too
  return isEnabled;
}

import { deviceAllowsView, hasModulePermission } from "#admin/modules/modulePermissionRules";
import type { User } from "#core/db/records/user";
import { cachedDeviceClass } from "#core/device/deviceState";
import { moduleRegistry } from "./moduleRegistry";

/** May this person open the view on this device? The home needs no yes, and nothing but a module gets one. */
export function canOpenView(id: string, user: User): boolean {
  const view = moduleRegistry.get(id);
  if (!view || !deviceAllowsView(cachedDeviceClass(), id)) return false;
  return hasModulePermission(user, view.id) && view.isAllowed(user);
}

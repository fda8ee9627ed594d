import {
  deviceAllowsView,
  everydayModules,
  grantsOrImplies,
  hasModulePermission,
} from "#admin/modules/modulePermissionRules";
import {
  hasSalonModule,
  hasServiceOrdersModule,
  isModuleActive,
  isTenantGated,
} from "#admin/modules/storeModuleRules";
import { isAdminUser } from "#admin/staff/roleRules";
import { isBakery } from "#admin/stores/businessTypeRules";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import type { ViewId } from "./viewRules";

/** What the rules need to know of a tile. One that opens no view only does something. */
export interface LauncherTile {
  readonly id: string;
  readonly targetView?: ViewId;
}

/** Is a tile that is shown enabled for this person on this device? */
export function canOpenLauncherApp(
  { id, targetView }: LauncherTile,
  user: Pick<User, "role" | "allowedModules">,
  deviceClass: "POS" | "WAITER" | null | undefined,
): boolean {
  if (!deviceAllowsView(deviceClass, targetView ?? "")) return false;
  if (id === "cash_movement") return hasModulePermission(user, "CASH_MOVEMENT");
  if (isAdminUser(user) || id === "cash_shift") return true;
  if (!targetView) return false;
  const list = user.allowedModules ?? [];
  if (list.length === 0) return everydayModules.includes(targetView);
  return grantsOrImplies(list, targetView);
}

/** The tiles that the store shows, enabled or not. */
export const filterAppsForTenant = <Tile extends LauncherTile>(
  tiles: readonly Tile[],
  user: Pick<User, "role">,
  store: Pick<Tenant, "businessType" | "activeModules"> | null | undefined,
): Tile[] =>
  tiles.filter(({ id, targetView }) => {
    const { businessType, activeModules } = store ?? {};
    if (id === "superadmin") return user.role === "SUPERADMIN";
    if (targetView === "SALON") return hasSalonModule(businessType, activeModules);
    if (targetView === "SERVICE_ORDERS") return hasServiceOrdersModule(businessType, activeModules);
    if (targetView === "PRODUCTION" && !isBakery(store?.businessType)) return false;
    // A list that is there but empty hides all of them, unlike everywhere else.
    if (activeModules && isTenantGated(targetView))
      return isModuleActive(activeModules, targetView);
    return true;
  });

import {
  canManageTerminals,
  hasModulePermission,
  type ModuleId,
} from "#admin/modules/modulePermissionRules";
import { isAdminUser } from "#admin/staff/roleRules";
import type { User } from "#core/db/records/user";

// One of three rules that look alike and differ on purpose. This one guards: by it `canOpenView` keeps people out of a
// module. launcherRules and adminCentreRules offer: what somebody was granted, or what his level works with. Homes ask
// this one, too, so that no open door leads to a refusal. A module for administrators alone needs its line in `ownRules`,
// the level "ADMIN" in adminAreas, and its place among those that staffModuleRules leaves out.

/** What can stand on the screen: a module, the home, or the platform owner's console. */
export type ViewId = ModuleId | "APPS" | "SUPERADMIN";

type Person = Pick<User, "role" | "allowedModules">;

/** Who may open the module's screen. Most modules ask for the person's permission and nothing else. */
export const canOpenModule = (user: Person, module: ModuleId): boolean =>
  ownRules[module]?.(user) ?? hasModulePermission(user, module);

const ownRules: Partial<Record<ModuleId, (user: Person) => boolean>> = {
  USERS: isAdminUser,
  MANAGE_STORES: isAdminUser,
  SETTINGS: isAdminUser,
  TERMINALS: (user) => user.role === "SUPERADMIN" || canManageTerminals(user),
  SALES_GOALS: (user) => user.role === "SUPERVISOR" || hasModulePermission(user, "SALES_GOALS"),
  COMBOS: (user) => user.role !== "CASHIER" && hasModulePermission(user, "COMBOS"),
};

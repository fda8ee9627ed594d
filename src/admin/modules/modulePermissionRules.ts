import type { User } from "#core/db/records/user";
import { isAdminUser } from "../staff/roleRules";

/** The modules that open as a view. Users' and stores' module lists hold the same ids. */
export type ModuleId =
  | "POS"
  | "SALES"
  | "INVOICES"
  | "SALES_ANALYTICS"
  | "SHIFT_AUDIT"
  | "PRODUCTS"
  | "INVENTORY"
  | "RECEPTION"
  | "PRODUCTION"
  | "WASTE"
  | "TRANSFERS"
  | "SUPPLIERS"
  | "PURCHASE_ORDERS"
  | "PHYSICAL_INVENTORY"
  | "CRM"
  | "FIADOS"
  | "REPORTS"
  | "USERS"
  | "MANAGE_STORES"
  | "TERMINALS"
  | "AUDIT_HUB"
  | "ACCOUNTING"
  | "SETTINGS"
  | "SALES_GOALS"
  | "COMBOS"
  | "SALON"
  | "SERVICE_ORDERS";

/** Taking cash out of the drawer is a permission, but no view. */
export type PermissionId = ModuleId | "CASH_MOVEMENT";

export type ModuleList = readonly string[] | null | undefined;

/** Whoever holds the module on the right may open the one on the left too. */
const moduleAliases: Readonly<Record<string, PermissionId>> = {
  FIADOS: "CRM",
  SALON: "POS",
  SUPPLIERS: "INVENTORY",
  PURCHASE_ORDERS: "INVENTORY",
};

/** The same, but not in the administration centre. */
const impliedModules: Readonly<Record<string, PermissionId>> = {
  INVOICES: "SALES",
  TRANSFERS: "INVENTORY",
  PHYSICAL_INVENTORY: "INVENTORY",
};

/** Does the list hold the module or its alias? */
export const grantsModule = (list: ModuleList, module: string): boolean =>
  holdsEither(list, module, moduleAliases[module]);

/** As `grantsModule`, and modules that follow from another count as granted. */
export const grantsOrImplies = (list: ModuleList, module: string): boolean =>
  grantsModule(list, module) || holdsEither(list, module, impliedModules[module]);

const holdsEither = (list: ModuleList, module: string, other: string | undefined): boolean =>
  Boolean(list?.includes(module) || (other && list?.includes(other)));

/** May this person open the module? Someone without a list gets what his role needs every day. */
export function hasModulePermission(
  user: Pick<User, "role" | "allowedModules">,
  module: PermissionId,
): boolean {
  if (isAdminUser(user)) return true;
  const ownList = user.allowedModules?.length ? user.allowedModules : null;
  const everydayList = user.role === "WAITER" ? waiterModules : defaultStaffModules;
  return grantsOrImplies(ownList ?? everydayList, module);
}

/** What new staff may open until someone chooses. */
export const defaultStaffModules: readonly PermissionId[] = [
  "POS",
  "SALES",
  "SHIFT_AUDIT",
  "CASH_MOVEMENT",
];

/** Those that open as a view. */
export const everydayModules: readonly string[] = defaultStaffModules.filter(
  (id) => id !== "CASH_MOVEMENT",
);

const waiterModules: readonly PermissionId[] = ["SALON"];

/** May this person activate, pause and move the cash registers of his stores? */
export function canManageTerminals(
  user: Pick<User, "role" | "allowedModules"> | null | undefined,
): boolean {
  if (user?.role === "ADMIN") return true;
  if (user?.role !== "AREA_MANAGER" && user?.role !== "SUPERVISOR") return false;
  return Boolean(user.allowedModules?.includes("TERMINALS"));
}

export const cannotManageTerminals = (
  user: Pick<User, "role" | "allowedModules"> | null | undefined,
): boolean => Boolean(user) && !canManageTerminals(user);

export const waiterDeviceText = "Este equipo es de mesero: aquí solo se abre el Salón.";

/** A waiter's phone opens the salon and nothing else, whoever holds it. */
export const deviceAllowsView = (
  deviceClass: "POS" | "WAITER" | null | undefined,
  view: string,
): boolean => deviceClass !== "WAITER" || view === "SALON";

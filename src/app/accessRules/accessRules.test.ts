/*
 * Checks what a person may reach: the screens that open, the launcher tiles that are shown or
 * enabled, and the entries of the administration centre. Most cases are tables of role, list of
 * granted modules and expected outcome, run against the real module registry and the real tile
 * list. The rule sets answer differently for the same person, so the rows of one table can't be
 * derived from those of another. The lists at the top are shared by the tests and only read.
 */
import { expect, test } from "vitest";
import type { ModuleId } from "#admin/modules/modulePermissionRules";
import type { Tenant } from "#core/db/records/tenant";
import type { UserRole } from "#core/db/records/user";
import { testShift, testTenant, testUser } from "../../../testing/records";
import { buildAdminAreas } from "../desktop/adminAreas";
import { moduleRegistry } from "../views/moduleRegistry";
import { canOpenAdminItem } from "./adminCentreRules";
import { buildLauncherApps } from "./launcherApps";
import { canOpenLauncherApp, filterAppsForTenant } from "./launcherRules";
import { canOpenModule } from "./viewRules";

const modules = moduleRegistry.getAll().map(({ id }) => id);

/**
 * onRequestAddStore has to be here, because without it the add_store tile is missing from the
 * list; the cash_movement tile is built even without its callback. The open shift changes only the
 * name and action of cash_shift, never its id.
 */
const apps = buildLauncherApps({
  hasOpenShift: true,
  onNavigate: () => {},
  onRequestOpenShift: () => {},
  onRequestAddStore: () => {},
});
const allTiles = apps.map((app) => app.id);

/**
 * Keeps two cases apart: no list leaves allowedModules out altogether, while "" gives an empty
 * array, since filter(Boolean) drops the one empty string that split returns.
 */
const person = (role: UserRole, list?: string) => ({
  role,
  ...(list !== undefined && { allowedModules: list.split(" ").filter(Boolean) }),
});

const everydayViews = "POS SALES INVOICES SHIFT_AUDIT SALON";
const everydayTiles = "pos sales cash_shift cash_movement";
/**
 * What a cashier's full list opens, apart from COMBOS: the last row takes that out again, because
 * viewRules refuses it to cashiers whatever their list says.
 */
const allButAdministration = modules
  .filter((module) => !["USERS", "MANAGE_STORES", "SETTINGS", "TERMINALS"].includes(module))
  .join(" ");

/** Who, with which list: the screens that open, and the tiles that are enabled on a till. */
test.each<[UserRole, string | undefined, string, string]>([
  ["CASHIER", undefined, everydayViews, everydayTiles],
  ["CASHIER", "", everydayViews, everydayTiles],
  ["BAKER", "", everydayViews, everydayTiles],
  ["AREA_MANAGER", "", everydayViews, everydayTiles],
  ["SUPERVISOR", "", `${everydayViews} SALES_GOALS`, everydayTiles],
  ["WAITER", "", "SALON", "pos sales cash_shift"],
  ["CASHIER", "SALES", "SALES INVOICES", "sales invoices cash_shift"],
  ["CASHIER", "CRM", "CRM FIADOS", "crm fiados cash_shift"],
  ["CASHIER", "SALES CASH_MOVEMENT", "SALES INVOICES", "sales invoices cash_shift cash_movement"],
  ["CASHIER", "POS COMBOS", "POS SALON", "pos salon combos cash_shift"],
  [
    "BAKER",
    "INVENTORY COMBOS",
    "INVENTORY TRANSFERS PHYSICAL_INVENTORY SUPPLIERS PURCHASE_ORDERS COMBOS",
    "inventory transfers physical_inventory suppliers purchase-orders combos cash_shift",
  ],
  ["CASHIER", "TERMINALS", "", "terminals cash_shift"],
  ["SUPERVISOR", "TERMINALS", "TERMINALS SALES_GOALS", "terminals cash_shift"],
  ["CASHIER", "USERS SETTINGS", "", "users settings cash_shift"],
  ["ADMIN", "SALES", modules.join(" "), allTiles.join(" ")],
  ["ADMIN", undefined, modules.join(" "), allTiles.join(" ")],
  ["SUPERADMIN", undefined, modules.join(" "), allTiles.join(" ")],
  ["CASHIER", modules.join(" "), allButAdministration.replace(" COMBOS", ""), ""],
])("%s with the list %j", (role, list, views, tiles) => {
  const user = person(role, list);
  // A list can open more or less than it names: SALES opens INVOICES too, while USERS and SETTINGS
  // open nothing for a cashier, though their tiles are enabled.
  const opened = modules.filter((module) => canOpenModule(user, module));
  expect(opened.sort()).toEqual(views.split(" ").filter(Boolean).sort());
  // An empty column leaves the launcher unchecked; it doesn't mean that no tile is enabled, as
  // cash_shift is for everybody on a till.
  if (!tiles) return;
  const enabled = apps.filter((app) => canOpenLauncherApp(app, user, "POS"));
  expect(enabled.map((app) => app.id).sort()).toEqual(tiles.split(" ").sort());
});

test.each<[UserRole, string, string[]]>([
  ["ADMIN", "", ["salon"]],
  ["WAITER", "SALON", ["salon"]],
  ["CASHIER", "POS", ["salon"]],
  ["WAITER", "", []],
])("a waiter's phone held by %s with the list %j shows %j", (role, list, expected) => {
  // The device is asked first, so even an administrator gets nothing but the salon here. The
  // waiter without a list has no tile at all, because SALON isn't among the everyday modules,
  // although canOpenModule lets him into that screen.
  const enabled = apps.filter((app) => canOpenLauncherApp(app, person(role, list), "WAITER"));
  expect(enabled.map((app) => app.id)).toEqual(expected);
});

/**
 * These depend on the store's activeModules once there is such a list, and [] hides all of them.
 * Without a list only production can go, by the kind of business.
 */
const gatedTiles = [
  ..."inventory reception suppliers purchase-orders waste crm fiados accounting".split(" "),
  ..."production transfers physical_inventory audit_hub sales_analytics sales_goals combos".split(
    " ",
  ),
];

/** Which tiles a store hides from its administrator, beside the platform's own. */
test.each<[string, Partial<Tenant> | null, string[]]>([
  ["without a record", null, ["salon", "service-orders"]],
  ["that never said what it is", {}, ["salon", "service-orders"]],
  ["that is a grocery", { businessType: "BODEGA" }, ["salon", "service-orders", "production"]],
  ["that is a restaurant", { businessType: "RESTAURANTE" }, ["service-orders", "production"]],
  ["that repairs phones", { businessType: "TECNOLOGIA" }, ["salon", "production"]],
  [
    "that is a restaurant with an empty list",
    { businessType: "RESTAURANTE", activeModules: [] },
    ["service-orders", ...gatedTiles],
  ],
  [
    "that is a grocery with suppliers and an oven, but no inventory",
    { businessType: "BODEGA", activeModules: ["SUPPLIERS", "PRODUCTION", "SALON", "CRM"] },
    ["service-orders", ...gatedTiles.filter((id) => id !== "crm")],
  ],
])("a store %s", (_case, store, hidden) => {
  const shown = filterAppsForTenant(apps, person("ADMIN"), store).map((app) => app.id);
  // Compares what is missing, so a row names only the exceptions; superadmin is among them each
  // time, as the person is an administrator. In the last row SUPPLIERS and PRODUCTION are listed
  // and still hidden: the one lacks INVENTORY, the other a bakery.
  expect(allTiles.filter((id) => !shown.includes(id)).sort()).toEqual(
    ["superadmin", ...hidden].sort(),
  );
});

test("only the platform's owner sees its tile, and every tile has its own place", () => {
  const shown = filterAppsForTenant(apps, person("SUPERADMIN"), { businessType: "PANADERIA" });
  expect(shown.map((app) => app.id)).toContain("superadmin");
  expect(new Set(allTiles).size).toBe(allTiles.length);
});

test("every module has its tile and its entry in the administration centre", () => {
  const tileViews = apps.map(({ targetView }) => targetView);
  expect(modules.filter((module) => !tileViews.includes(module))).toEqual([]);

  // Gathers the views that the entries ask for when pressed. The other callbacks do nothing, so an
  // entry that only requests something leaves no trace here.
  const opened: string[] = [];
  const frame = {
    currentShift: testShift(),
    onNavigate: (view: string) => opened.push(view),
    onRequestOpenShift: () => {},
    onRequestCashMovement: () => {},
    onRequestAddStore: () => {},
  };
  const session = {
    user: testUser(),
    store: testTenant({ activeModules: modules }),
  };
  const entries = buildAdminAreas(frame, session, "POS").flatMap(({ items }) => items);
  for (const { onClick } of entries) onClick();
  expect(modules.filter((module) => !opened.includes(module))).toEqual([]);

  const onWaitersPhone = buildAdminAreas(frame, session, "WAITER").flatMap(({ items }) => items);
  const enabled = onWaitersPhone.filter(({ isAllowed }) => isAllowed);
  expect(enabled.map(({ id }) => id)).toEqual(["salon"]);
});

const bakery = { businessType: "PANADERIA" } as const;

/** An entry of the administration centre: its level and module, and who may use it. */
test.each<[UserRole, string, "CASHIER" | "ADMIN", ModuleId | undefined, boolean]>([
  ["CASHIER", "", "CASHIER", "INVOICES", true],
  ["CASHIER", "", "ADMIN", "REPORTS", false],
  ["WAITER", "", "CASHIER", "POS", true],
  ["CASHIER", "SALES", "CASHIER", "SALES", true],
  ["CASHIER", "SALES", "CASHIER", undefined, true],
  ["CASHIER", "SALES", "CASHIER", "INVOICES", false],
  ["CASHIER", "INVENTORY", "ADMIN", "SUPPLIERS", true],
  ["CASHIER", "INVENTORY", "ADMIN", "TRANSFERS", false],
  ["CASHIER", "REPORTS", "ADMIN", undefined, false],
  ["ADMIN", "SALES", "ADMIN", "REPORTS", false],
  ["ADMIN", "SALES", "ADMIN", undefined, true],
  ["ADMIN", "", "ADMIN", "REPORTS", true],
  ["ADMIN", "", "CASHIER", "SALON", false],
  ["SUPERADMIN", "SALES", "ADMIN", "REPORTS", true],
  ["SUPERADMIN", "", "CASHIER", "SERVICE_ORDERS", false],
])("%s with the list %j, entry of level %s for %s: %s", (role, list, level, module, expected) => {
  // The bakery has no activeModules, so the person decides most rows. An ADMIN with the list SALES
  // fails at REPORTS, which it doesn't grant, but passes an entry without a module. INVENTORY
  // grants SUPPLIERS here and not TRANSFERS, though the same list enables both tiles in the
  // launcher. SERVICE_ORDERS fails even for the platform's owner, as the store is asked before her
  // role.
  expect(canOpenAdminItem(level, module, person(role, list), bakery)).toBe(expected);
});

test("the administration centre shows what an empty list hides in the launcher", () => {
  const admin = person("ADMIN");
  const emptyList = { ...bakery, activeModules: [] };
  const closed = { ...bakery, activeModules: ["POS"] };
  // An empty list restricts nothing here. ["POS"] closes WASTE to the administrator, but not to
  // the platform's owner, whose role is asked before the list counts; PRODUCTS stays open because
  // it doesn't depend on the list.
  expect(canOpenAdminItem("ADMIN", "WASTE", admin, emptyList)).toBe(true);
  expect(canOpenAdminItem("ADMIN", "WASTE", admin, closed)).toBe(false);
  expect(canOpenAdminItem("ADMIN", "WASTE", person("SUPERADMIN"), closed)).toBe(true);
  expect(canOpenAdminItem("ADMIN", "PRODUCTS", admin, closed)).toBe(true);
});

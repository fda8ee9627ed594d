import { expect, test } from "vitest";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { permissionErrorTexts } from "#core/sync/permissionErrorRules";
import { testStoreId, testTenant, testUser } from "../../../testing/records";
import {
  dismissalRefusal,
  hiringRefusal,
  type StaffChangeContext,
  type UserChanges,
  updateRefusal,
} from "./staffChangeRules";

const person = (id: string, role: User["role"], fields: Partial<User> = {}) =>
  testUser({ id, role, email: `${id}@sanmartin.pe`, ...fields });

// The business has a main store, the branches "north" and "south", and a neighbour.
const staff = {
  owner: person("owner", "SUPERADMIN", { tenantId: "platform" }),
  boss: person("boss", "ADMIN"),
  zone: person("zone", "AREA_MANAGER", {
    storeIds: ["north", "foreign"],
    allowedModules: ["POS", "INVENTORY"],
  }),
  chief: person("chief", "SUPERVISOR", { allowedModules: ["POS"] }),
  chief2: person("chief2", "SUPERVISOR"),
  cashier: person("cashier", "CASHIER", { allowedModules: ["POS", "CRM"] }),
  northBoss: person("northBoss", "ADMIN", { tenantId: "north" }),
  northCashier: person("northCashier", "CASHIER", { tenantId: "north" }),
  southCashier: person("southCashier", "CASHIER", { tenantId: "south" }),
  foreignBoss: person("foreignBoss", "ADMIN", { tenantId: "foreign" }),
};
type Name = keyof typeof staff;

const branch = { parentTenantId: testStoreId };
const tenants = [
  testTenant(),
  testTenant({ id: "north", ...branch }),
  testTenant({ id: "south", ...branch }),
  testTenant({ id: "foreign" }),
];

/** Who acts on whom, at the screen of which store. Each store has one administrator. */
const contextOf = (who: Name, whom: User, storeId: TenantId): StaffChangeContext => ({
  actor: staff[who],
  storeId,
  isLastAdmin: whom.role === "ADMIN",
  tenants,
});

const otherBusiness = "Violacion de seguridad multi-tenant: el usuario no pertenece a esta empresa";
const noMove = "Violacion de seguridad multi-tenant: no se puede mover el usuario de empresa";
const ownAddress = "Su propio correo se cambia con un código que llega al nuevo.";
const needsAdmin = "La empresa debe tener al menos un administrador.";
const { USER_MODULES, USER_RANK, USER_STORE, USER_STORES } = permissionErrorTexts;

test.each<[Name, Name, UserChanges, string | null]>([
  ["boss", "cashier", { role: "ADMIN" }, null],
  ["boss", "cashier", { role: "SUPERADMIN" }, "Solo el SuperAdmin puede asignar ese rol."],
  ["owner", "cashier", { role: "SUPERADMIN" }, null],
  ["boss", "boss", { role: "CASHIER" }, "No puede cambiar su propio rol."],
  ["boss", "boss", { role: "ADMIN", name: "Elena" }, null],
  ["boss", "boss", { email: "otra@x.pe" }, ownAddress],
  ["boss", "northBoss", { role: "CASHIER" }, needsAdmin],
  ["owner", "northBoss", { tenantId: "south" }, needsAdmin],
  ["boss", "northBoss", { name: "Luis" }, null],
  ["boss", "cashier", { tenantId: "north" }, noMove],
  ["owner", "cashier", { tenantId: "north" }, null],
  ["foreignBoss", "cashier", { name: "Eva" }, USER_STORE],
  ["chief", "cashier", { name: "Eva", allowedModules: ["CRM"] }, null],
  ["chief", "cashier", { allowedModules: ["CRM", "POS", "REPORTS"] }, USER_MODULES],
  ["chief", "cashier", { role: "SUPERVISOR" }, USER_RANK],
  ["chief", "cashier", { role: "ADMIN", email: "chief@sanmartin.pe" }, USER_RANK],
  ["zone", "cashier", { role: "SUPERVISOR" }, null],
  ["chief", "chief2", { name: "Eva" }, USER_RANK],
  ["chief", "chief", { name: "Eva", allowedModules: ["POS"] }, null],
  [
    "chief",
    "chief",
    { allowedModules: ["POS", "REPORTS"] },
    "No puede cambiar sus propios permisos.",
  ],
  ["chief", "chief", { allowedModules: undefined }, "No puede cambiar sus propios permisos."],
  ["zone", "zone", { storeIds: ["north", "foreign", "south"] }, USER_STORES],
  ["zone", "northCashier", { name: "Eva" }, null],
  ["zone", "southCashier", { name: "Eva" }, USER_STORE],
  ["chief", "northCashier", { name: "Eva" }, USER_STORE],
  ["cashier", "cashier", { passwordHash: "ab", salt: "cd" }, null],
  ["cashier", "cashier", { name: "Eva" }, USER_STORE],
  ["cashier", "southCashier", { passwordHash: "ab", salt: "cd" }, USER_STORE],
])("%s changes %s to %o: %s", (who, whom, changes, refusal) => {
  const stored = staff[whom];
  expect(updateRefusal(contextOf(who, stored, stored.tenantId), stored, changes)).toBe(refusal);
});

test("a change from another store's screen is refused, except the platform owner's", () => {
  const rename = (who: Name) =>
    updateRefusal(contextOf(who, staff.cashier, "north"), staff.cashier, { name: "Eva" });
  expect(rename("boss")).toBe(otherBusiness);
  expect(rename("owner")).toBeNull();
});

test.each<[Name, Name, string, string | null]>([
  ["boss", "cashier", testStoreId, null],
  ["boss", "boss", testStoreId, "No puede eliminar su propia cuenta."],
  ["boss", "northBoss", "north", needsAdmin],
  ["owner", "cashier", "north", otherBusiness],
  ["chief", "cashier", testStoreId, null],
  ["chief", "chief2", testStoreId, USER_RANK],
  ["foreignBoss", "cashier", testStoreId, USER_STORE],
])("%s dismisses %s from the screen of %s: %s", (who, whom, storeId, refusal) => {
  expect(dismissalRefusal(contextOf(who, staff[whom], storeId), staff[whom])).toBe(refusal);
});

test.each<[Name, Partial<User>, string | null]>([
  ["boss", { role: "ADMIN", tenantId: "south" }, null],
  ["boss", { tenantId: "foreign" }, USER_STORE],
  ["boss", { role: "SUPERADMIN" }, "Solo el SuperAdmin puede asignar ese rol."],
  ["chief", { allowedModules: ["POS"] }, null],
  ["chief", { allowedModules: ["POS", "SALES"] }, USER_MODULES],
  ["chief", { role: "SUPERVISOR" }, USER_RANK],
  ["zone", { role: "SUPERVISOR", storeIds: ["south"] }, USER_STORES],
  ["cashier", {}, USER_STORE],
])("%s hires %o: %s", (who, fields, refusal) => {
  const hired = person("new", "CASHIER", fields);
  expect(hiringRefusal(contextOf(who, hired, hired.tenantId), hired)).toBe(refusal);
});

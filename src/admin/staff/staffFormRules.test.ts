import { expect, test } from "vitest";
import type { Tenant } from "#core/db/records/tenant";
import type { User, UserRole } from "#core/db/records/user";
import { testStoreId, testTenant, testUser } from "../../../testing/records";
import { defaultStaffModules } from "../modules/modulePermissionRules";
import { getsAccessOnSaving } from "./accessEmailRules";
import { offeredModules } from "./moduleAccessRules";
import {
  buildInitialCashShift,
  newStaffMember,
  offeredRoles,
  type StaffForm,
  staffChanges,
  staffFormOf,
  staffFormProblem,
  withRole,
} from "./staffFormRules";
import { staffModuleCatalogue } from "./staffModuleRules";

const filled: StaffForm = {
  ...staffFormOf(null),
  name: " Rosa Quispe ",
  email: " Rosa@SanMartin.pe ",
  password: "pan con mantequilla",
};
const hash = { passwordHash: "ab", salt: "cd" };
const given = {
  id: "user-1",
  tenantId: testStoreId,
  createdAt: "2026-07-01T13:00:00.000Z",
  ...hash,
};

test("bakers need a bakery and waiters a salon, but whoever is one can stay it", () => {
  const rolesFor = (person: User | null, store: Partial<Tenant>) =>
    offeredRoles("ADMIN", testTenant(store), person).join(" ");
  expect(rolesFor(null, { activeModules: ["POS"] })).toBe(
    "CASHIER BAKER SUPERVISOR AREA_MANAGER ADMIN",
  );
  expect(rolesFor(null, { businessType: "RESTAURANTE" })).toBe(
    "CASHIER WAITER SUPERVISOR AREA_MANAGER ADMIN",
  );
  expect(rolesFor(testUser({ role: "WAITER" }), { businessType: "BODEGA" })).toBe(
    "CASHIER SUPERVISOR AREA_MANAGER ADMIN WAITER",
  );
});

test("a new waiter may open the salon and nothing else", () => {
  expect(withRole(filled, "WAITER").allowedModules).toEqual(["SALON"]);
});

test.each<[string, Partial<User> | null, Partial<User>, boolean]>([
  ["a new manager of a store", null, { role: "SUPERVISOR" }, true],
  ["a new administrator", null, { role: "ADMIN" }, true],
  ["a new cashier", null, { role: "CASHIER" }, false],
  ["a cashier who is promoted", { role: "CASHIER" }, { role: "AREA_MANAGER" }, true],
  ["a manager with a new name", { role: "SUPERVISOR" }, { role: "SUPERVISOR" }, false],
  [
    "a manager with a new address",
    { email: "a@x.pe", role: "SUPERVISOR" },
    { role: "SUPERVISOR" },
    true,
  ],
])("%s gets an access with the saving: %s, %s", (_case, before, after, getsIt) => {
  expect(getsAccessOnSaving(before && testUser(before), testUser(after))).toBe(getsIt);
});

const fund = { assignInitialCash: true, initialCashAmount: "50.55" };
const unclear = "Escriba el fondo de caja en soles, sin céntimos sueltos.";

test.each<[string, Partial<StaffForm>, Partial<User> | null, string | null]>([
  ["a new cashier", {}, null, null],
  ["nobody", { name: " " }, null, "Complete el nombre y correo del colaborador."],
  ["a cashier with a blank password", { password: "  " }, null, "Escriba la contraseña de acceso."],
  ["a cashier who keeps his password", { password: "" }, {}, null],
  [
    "a manager who becomes a cashier",
    { password: "" },
    { role: "SUPERVISOR" },
    "Escriba la contraseña de acceso.",
  ],
  ["a manager", { role: "ADMIN", password: "" }, { role: "ADMIN" }, null],
  ["a cashier without an address", { email: "rosa" }, null, "Escriba un correo válido."],
  ["a cashier with a fund", { ...fund, initialCashAmount: "50,5" }, null, null],
  ["a cashier with a fund that is no amount", { ...fund, initialCashAmount: "5o" }, null, unclear],
  ["a cashier with 1,200 as fund", { ...fund, initialCashAmount: "1,200" }, null, unclear],
  ["a cashier with a fund without coins for it", fund, null, unclear],
])("the form of %s: %s", (_case, typed, person, problem) => {
  expect(staffFormProblem({ ...filled, ...typed }, person && testUser(person))).toBe(problem);
});

test("a person is stored as typed, without what his role doesn't have", () => {
  expect(newStaffMember(filled, given)).toEqual({
    ...given,
    name: "Rosa Quispe",
    email: "rosa@sanmartin.pe",
    role: "CASHIER",
    allowedModules: defaultStaffModules,
  });
  const zone = withRole({ ...filled, storeIds: ["north"] }, "AREA_MANAGER");
  expect(newStaffMember(zone, given)).toMatchObject({
    allowedModules: [...defaultStaffModules, "SALES_GOALS"],
    storeIds: ["north"],
  });
  expect(newStaffMember({ ...filled, role: "ADMIN" }, given)).not.toHaveProperty("allowedModules");
});

const all = staffModuleCatalogue.map(({ id }) => id);

test("an administrator who becomes a manager starts with everything he had", () => {
  const admin = testUser({ role: "ADMIN" });
  const demoted = withRole(staffFormOf(admin), "SUPERVISOR");
  expect(staffChanges(demoted, admin, false).allowedModules).toEqual(all);
});

test("of himself nobody changes more than his name in the form, and a waiter's PIN goes with the role", () => {
  const pin = { waiterPinHash: "ab", waiterPinSalt: "cd" };
  const waiter = testUser({ name: "Rosa", email: "rosa@x.pe", role: "WAITER", ...pin });
  const fields = { name: "Rosa Quispe", email: "rosa@sanmartin.pe" };
  expect(staffChanges(filled, waiter, true)).toEqual({ name: "Rosa Quispe" });

  const changes = staffChanges(filled, waiter, false);
  expect(Object.keys(changes)).toContain("waiterPinHash");
  expect(changes).toEqual({
    ...fields,
    role: "CASHIER",
    allowedModules: defaultStaffModules,
  });
});

test.each<[UserRole, boolean, string, number | undefined]>([
  ["CASHIER", true, "50,5", 50.5],
  ["CASHIER", true, "", undefined],
  ["CASHIER", true, "0", undefined],
  ["CASHIER", false, "50", undefined],
  ["BAKER", true, "50", undefined],
])("a %s with the fund ticked (%s) as %j starts with %s", (role, assignInitialCash, text, cash) => {
  const form = { ...filled, role, assignInitialCash, initialCashAmount: text };
  const shift = buildInitialCashShift(form, testUser({ role }), "shift-1", given.createdAt);
  expect(shift?.initialCash).toBe(cash);
  if (shift)
    expect(shift).toMatchObject({ status: "OPEN", expectedCash: cash, cashierId: "user-1" });
});

const listed = (store: Partial<Tenant>, grantable: string[] | null, chosen: string[] = []) =>
  offeredModules(testTenant(store), grantable, chosen).map(({ id }) => id);

test("the form lists what the store uses and the person at it may grant", () => {
  expect(listed({}, null)).toEqual(all.filter((id) => id !== "SALON"));
  expect(listed({ businessType: "BODEGA" }, null)).not.toContain("PRODUCTION");
  expect(listed({ activeModules: ["POS", "INVENTORY"] }, null)).toEqual([
    "POS",
    "CASH_MOVEMENT",
    "INVENTORY",
    "TERMINALS",
  ]);
  expect(listed({}, ["POS"], ["CRM"])).toEqual(["POS", "CRM"]);
});

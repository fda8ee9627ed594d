/*
 * Checks the rules for opening a branch without a database: the form's starting values, its
 * required fields, the resulting store record and its administrator. The time is a constant, so
 * ids and timestamps can be compared exactly.
 */
import { expect, test } from "vitest";
import { testStoreId, testTenant, testUser } from "../../../testing/records";
import { branchAdministrator, branchFormOf, branchFormProblem, newBranch } from "./newBranchRules";

const now = "2026-07-01T13:00:00.000Z";
/**
 * Padded and blank on purpose: name and address are trimmed, the blank city becomes "Lima" and the
 * empty phone gives way to the parent's.
 */
const typed = { storeName: " Sede Norte ", address: " Av. Grau 120 ", city: "  ", phone: "" };

test("a branch takes over how its business looks, and settles the rest for itself", () => {
  // The parent is itself a branch. Besides shared settings such as ticketSlogan it has some that
  // must stay behind, such as appName and voidCodeSecret; toEqual fails if one of them comes
  // through.
  const parent = testTenant({
    id: "south",
    parentTenantId: testStoreId,
    phone: "987654321",
    ticketSlogan: "Pan caliente",
    activeModules: ["POS"],
    appName: "Mi pan",
    negativeStockPolicy: "BLOCK",
    voidCodeSecret: "ab",
    sunatEnvironment: "PRODUCCION",
    sunatBillingMode: "LIVE",
  });
  expect(newBranch({ ...branchFormOf(parent), ...typed }, parent, "north", now)).toEqual({
    id: "north",
    parentTenantId: testStoreId, // the main store, not the branch where the form was opened
    isBranch: true,
    businessName: parent.businessName,
    tradeName: parent.tradeName,
    storeName: "Sede Norte",
    taxId: parent.taxId,
    address: "Av. Grau 120",
    city: "Lima",
    phone: "987654321",
    paperWidth: "80mm",
    businessType: "PANADERIA",
    ticketSlogan: "Pan caliente",
    activeModules: ["POS"],
    createdAt: now,
    updatedAt: now,
  });
});

test.each([
  [{}, null],
  [{ storeName: " " }, "El nombre de la nueva tienda o sucursal es obligatorio."],
  [{ address: " " }, "La direccion de la nueva sucursal es obligatoria."],
])("a branch with %j: %s", (changes, problem) => {
  const form = { ...branchFormOf(testTenant()), ...typed, ...changes };
  expect(branchFormProblem(form)).toBe(problem);
});

test("whoever opens it administers it, also where the device doesn't know her password", () => {
  const owner = testUser({
    role: "SUPERADMIN",
    activeSession: { id: "1", startedAt: now, deviceName: "x" },
  });
  const { name, email } = owner;
  // The id is derived from the time alone, so a fixed time gives a known id.
  const id = `user-${Date.parse(now)}-branch`;
  const copy = { id, tenantId: "north", name, email, role: "ADMIN", createdAt: now };
  // Neither the SUPERADMIN role nor the running session passes to the new account.
  expect(branchAdministrator(owner, "north", now)).toEqual(copy);
  const hash = { passwordHash: "ab", salt: "cd" };
  expect(branchAdministrator({ ...owner, ...hash }, "north", now)).toEqual({ ...copy, ...hash });
});

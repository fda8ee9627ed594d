/*
 * Checks which modules a store lacks, given its trade and its own list, and who may manage cash
 * registers. Each table row holds a trade, a list and the modules expected to be off; a fixed set
 * of candidates is filtered through `isModuleEnabledForTenant` and compared with them.
 */
import { expect, test } from "vitest";
import type { BusinessType } from "#core/db/records/tenant";
import { canManageTerminals, cannotManageTerminals } from "./modulePermissionRules";
import { isModuleEnabledForTenant, tenantGatedModules } from "./storeModuleRules";

/** What is off in a store, of everything that can be. */
test.each<[BusinessType | undefined, string[] | undefined, string]>([
  [undefined, undefined, "SALON SERVICE_ORDERS"],
  ["PANADERIA", [], "SALON SERVICE_ORDERS"],
  ["BODEGA", [], "PRODUCTION SALON SERVICE_ORDERS"],
  ["CAFETERIA", undefined, "PRODUCTION SERVICE_ORDERS"],
  ["RESTAURANTE", [], "PRODUCTION SERVICE_ORDERS"],
  ["TECNOLOGIA", [], "PRODUCTION SALON"],
  ["BODEGA", [...tenantGatedModules, "SALON", "SERVICE_ORDERS"], "PRODUCTION"],
  ["RESTAURANTE", ["POS"], `${tenantGatedModules.join(" ")} SALON SERVICE_ORDERS`],
  [
    "PANADERIA",
    [...tenantGatedModules.filter((module) => module !== "INVENTORY")],
    "INVENTORY SUPPLIERS PURCHASE_ORDERS SALON SERVICE_ORDERS",
  ],
])("a %s with the list %j lacks %s", (businessType, activeModules, expected) => {
  // An undefined value leaves its key out altogether, while an empty list is truthy and stays, so
  // both kinds of "no choice" are covered.
  const store = {
    ...(businessType && { businessType }),
    ...(activeModules && { activeModules }),
  };
  // The expected strings must follow this order. `POS`, `REPORTS` and `undefined` appear in no
  // expectation, because they stay on even when a list lacks them.
  const off = [
    ...tenantGatedModules,
    "SALON",
    "SERVICE_ORDERS",
    "POS",
    "REPORTS",
    undefined,
  ].filter((module) => !isModuleEnabledForTenant(module, store));
  expect(off).toEqual(expected.split(" "));
});

test("tills are managed by administrators and by chiefs who were given them", () => {
  const allowedModules = ["TERMINALS"];
  expect(canManageTerminals({ role: "ADMIN" })).toBe(true);
  expect(canManageTerminals({ role: "SUPERVISOR", allowedModules })).toBe(true);
  expect(canManageTerminals({ role: "SUPERVISOR" })).toBe(false);
  expect(canManageTerminals({ role: "CASHIER", allowedModules })).toBe(false);
  expect(canManageTerminals({ role: "SUPERADMIN", allowedModules })).toBe(false);
  // With nobody signed in both answers are false, so one is not simply the negation of the other.
  expect([canManageTerminals(null), cannotManageTerminals(null)]).toEqual([false, false]);
});

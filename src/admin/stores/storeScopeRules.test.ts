/*
 * Runs the scope rules over one small list of stores, first for what belongs to a business and
 * then for what each role may act on or see.
 */
import { expect, test } from "vitest";
import type { UserRole } from "#core/db/records/user";
import {
  chainStoreIds,
  mainStoreOf,
  storeGroupOf,
  userStoreScope,
  visibleStoreIds,
} from "./storeScopeRules";

/**
 * An empty parentTenantId and a missing one both mark a main store. Since b1 stands before root,
 * the expected lists show that the main store is moved to the front.
 */
const stores = [
  { id: "b1", parentTenantId: "root" },
  { id: "root", parentTenantId: "" },
  { id: "b2", parentTenantId: "root" },
  { id: "foreign" },
  { id: "orphan", parentTenantId: "elsewhere" },
];

// The store "elsewhere" has no record, yet its id leads the chain; as a record, the orphan takes
// its place. For "unknown" the group is empty, so there is no main store.
test.each([
  ["b2", ["root", "b1", "b2"], "root"],
  ["root", ["root", "b1", "b2"], "root"],
  ["foreign", ["foreign"], "foreign"],
  ["orphan", ["elsewhere", "orphan"], "orphan"],
  ["elsewhere", ["elsewhere", "orphan"], "orphan"],
  ["unknown", ["unknown"], undefined],
])("the business of %s is %j", (storeId, chain, mainStore) => {
  expect(chainStoreIds(storeId, stores)).toEqual(chain);
  expect(mainStoreOf(storeId, storeGroupOf(storeId, stores))?.id).toBe(mainStore);
});

/** Someone of the store b1: what he acts on, and what he sees of his own business and of another. */
test.each<[UserRole, string[], string[], string[]]>([
  ["SUPERADMIN", ["root", "b1", "b2"], ["root", "b1", "b2"], ["foreign"]],
  ["ADMIN", ["root", "b1", "b2"], ["root", "b1", "b2"], []],
  ["AREA_MANAGER", ["b1", "root"], ["root", "b1"], []],
  ["SUPERVISOR", ["b1"], ["b1"], []],
  ["CASHIER", [], [], []],
  ["WAITER", [], [], []],
])("a %s", (role, scope, own, foreign) => {
  // The area manager doesn't get "foreign", which lies outside his chain, and b1 appears once
  // although it is also his own store.
  const user = { role, tenantId: "b1", storeIds: ["foreign", "root", "b1"] };
  expect(userStoreScope(user, stores)).toEqual(scope);
  expect(visibleStoreIds(user, "b2", stores)).toEqual(own);
  expect(visibleStoreIds(user, "foreign", stores)).toEqual(foreign);
});

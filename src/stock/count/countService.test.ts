/*
 * Checks the stored counts against a test database: the history of finished ones, and the open
 * ones that are kept entry by entry. Both tests use more than one store, since the point is that
 * none sees or loses what belongs to another.
 */
import { expect, test } from "vitest";
import { purgeStoreData } from "#core/sync/purgeStoreData";
import { testProduct, testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { countItem } from "./countRules";
import { CountService } from "./countService";
import { finalizePhysicalInventorySession } from "./finalizeCount";

test("the history has the store's own counts, the newest first, without their lines", async () => {
  const db = openTestDatabase();
  const numbers: string[] = [];
  for (const id of ["main", "branch", "main"]) {
    const count = await finalizePhysicalInventorySession(db, {
      currentTenant: testTenant({ id, parentTenantId: "main" }),
      currentUser: testUser(),
      sessionAuditorName: "",
      countItemsSummary: [countItem(testProduct(), { count: 1, at: "2026-07-01", systemStock: 1 })],
    });
    // Put in front, so the numbers end up in the order the history should have: newest first.
    if (id === "main") numbers.unshift(count.sessionNumber);
    // Keeps the times of two counts apart; with equal ones their order would not be certain.
    await new Promise((done) => setTimeout(done, 2));
  }
  const history = await new CountService(db).getHistory("main");
  expect(history.map(({ sessionNumber }) => sessionNumber)).toEqual(numbers);
  expect(history[0]).not.toHaveProperty("items");
});

test("a store that leaves the device takes its open count along, and no other", async () => {
  const db = openTestDatabase();
  const counts = new CountService(db);
  // One id is the beginning of the other, so deleting by a prefix that didn't mark the end of the
  // id would take both counts.
  for (const storeId of ["store", "store-2"]) {
    await counts.keepEntry(storeId, "milk", { count: 3, at: "2026-07-01", systemStock: 4 });
  }
  await purgeStoreData(db, ["store"]);
  expect((await counts.readOpenCount("store")).entries.size).toBe(0);
  expect((await counts.readOpenCount("store-2")).entries.size).toBe(1);
});

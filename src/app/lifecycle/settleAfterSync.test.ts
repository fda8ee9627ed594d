import { beforeEach, expect, test, vi } from "vitest";
import { arrivalNotes } from "#core/db/arrivedRecords";
import type { LocalDatabase } from "#core/db/localDatabase";
import { hydratingKey } from "#core/db/syncMeta";
import { onRecordsWritten } from "#core/db/writtenRecords";
import { deviceOf, setDeviceOf } from "#core/sync/syncDevice";
import { testCustomer, testSale, testShift, testStoreId } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { settleAfterSync } from "./settleAfterSync";

const known = testCustomer({ currentBalance: 30, creditOpeningBalance: 30 });
/** What he owed before isn't told apart yet: his balance is all that says it. */
const old = testCustomer({ id: "old", currentBalance: 30 });

let db: LocalDatabase;
beforeEach(async () => {
  db = openTestDatabase();
  setDeviceOf(db, { ...deviceOf(db), storeId: () => testStoreId });
  await db.customers.bulkAdd([known, old]);
  const sales = [known, old].map(({ id }) =>
    testSale({
      id: `sale-${id}`,
      customerId: id,
      paymentMethod: "CREDIT",
      payments: [],
      totalAmount: 9,
    }),
  );
  await db.sales.bulkAdd(sales);
  await db.appMeta.bulkAdd(arrivalNotes("sales", sales as never));
});

test("another till's sale on credit counts here, and leaves no time of its own", async () => {
  const hasWritten = vi.fn();
  onRecordsWritten(db, hasWritten);
  await settleAfterSync(db);
  expect(await db.customers.bulkGet([known.id, old.id])).toEqual([
    { ...known, currentBalance: 39 },
    old,
  ]);
  expect(await db.appMeta.count()).toBe(0);
  expect(hasWritten).toHaveBeenCalledTimes(1); // the new balance is sent

  await db.appMeta.bulkAdd(arrivalNotes("customers", [known, old] as never));
  await settleAfterSync(db);
  expect(hasWritten).toHaveBeenCalledTimes(1); // or one cycle would ask for the next, for ever
});

test("what another till sold counts in its shift, but a branch works out its own", async () => {
  const shifts = [testShift(), testShift({ id: "south", tenantId: "branch" })];
  const sales = shifts.map(({ id, tenantId }) =>
    testSale({ id: `sold-${id}`, shiftId: id, tenantId, payments: [] }),
  );
  await db.cashShifts.bulkAdd(shifts);
  await db.sales.bulkAdd(sales);
  await db.appMeta.bulkPut(arrivalNotes("sales", sales as never));
  await settleAfterSync(db);
  expect(await db.cashShifts.bulkGet(["shift-1", "south"])).toMatchObject([
    { cashSales: 9, expectedCash: 109 },
    { cashSales: 0, expectedCash: 100 },
  ]);
  expect(await db.appMeta.count()).toBe(0);
});

test.each<[string, () => Promise<unknown>, () => Promise<unknown>]>([
  [
    "the first download is complete",
    () => db.appMeta.add({ key: hydratingKey(testStoreId), value: "", updatedAt: "" }),
    () => db.appMeta.delete(hydratingKey(testStoreId)),
  ],
  [
    "the device is no waiter's phone",
    async () => setDeviceOf(db, { ...deviceOf(db), isWaiter: () => true }),
    async () => setDeviceOf(db, { ...deviceOf(db), isWaiter: () => false }),
  ],
])("no debt is worked out until %s", async (_case, begin, end) => {
  await begin();
  await settleAfterSync(db);
  expect(await db.customers.get(known.id)).toEqual(known);
  await end();
  await settleAfterSync(db);
  expect((await db.customers.get(known.id))?.currentBalance).toBe(39);
});

/*
 * Runs StoreRecords against a test database, from the first reading to changes, a switch of store,
 * pieces that arrive late and a reading that fails. Each test gets its list from openSales and may
 * replace parts of the source. Awaiting refresh is how a test waits: refreshes queue up, so its
 * promise settles only after the reading that open began.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { Sale } from "#core/db/records/sale";
import { testSale, testStoreId } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { type RecordSource, StoreRecords } from "./storeRecords";

/**
 * What open returned in the running test; each entry stops one watcher and empties the list.
 */
const closing: (() => void)[] = [];
afterEach(() => {
  // Taking the entries out with splice keeps the next test from closing them a second time.
  for (const close of closing.splice(0)) close();
});

function openSales(source: Partial<RecordSource<Sale>> = {}) {
  const db = openTestDatabase();
  // Newest first, as timeOf demands of a whole reading. The mock counts how often the whole list
  // is read.
  const readAll = vi.fn(async (storeId: string) =>
    db.sales.where({ tenantId: storeId }).reverse().sortBy("createdAt"),
  );
  const sales = new StoreRecords<Sale>({
    table: db.sales,
    read: async function* (storeId) {
      yield await readAll(storeId);
    },
    timeOf: (sale) => sale.createdAt,
    ...source,
  });
  const open = (storeId: string) => closing.push(sales.open(storeId));
  const ids = () => sales.list().rows.map((sale) => sale.id);
  return { db, sales, open, ids, readAll };
}

/**
 * All on one day in one format, so comparing the strings compares the times.
 */
const at = (id: string, time: string, fields: Partial<Sale> = {}) =>
  testSale({ id, createdAt: `2026-07-01T${time}:00.000Z`, ...fields });

/**
 * A promise that the test settles by hand. The executor runs at once, so resolve is already the
 * real one when it is returned.
 */
function later<Value>() {
  let resolve = (_value: Value) => {};
  const promise = new Promise<Value>((settle) => {
    resolve = settle;
  });
  return { promise, resolve };
}

test("what is written, changed and deleted follows without reading the whole list again", async () => {
  const { db, sales, open, ids, readAll } = openSales();
  await db.sales.bulkAdd([at("morning", "08:00"), at("noon", "12:00"), at("gone", "09:00")]);
  open(testStoreId);
  await sales.refresh();
  expect(ids()).toEqual(["noon", "gone", "morning"]);

  await db.sales.add(at("evening", "19:00"));
  await db.sales.update("noon", { status: "CANCELLED" });
  await db.sales.delete("gone");
  // The watcher reports this id too, since the stores share a table; the list drops it by its
  // tenantId.
  await db.sales.add(at("elsewhere", "20:00", { tenantId: "tenant-2" }));
  await sales.refresh();
  // 19:00 goes in before 12:00, the cancelled sale keeps its place, and the deleted one is no
  // longer found by its id.
  expect(ids()).toEqual(["evening", "noon", "morning"]);
  expect(sales.list().rows[1]?.status).toBe("CANCELLED");
  expect(readAll).toHaveBeenCalledTimes(1);

  // Comes after the count of readings, because an emptied table may be reported as a range, and
  // that asks for a whole reading.
  await db.sales.clear();
  await sales.refresh();
  expect(ids()).toEqual([]);
});

test("a list in the order of names stays in it, also when something gets another name", async () => {
  const { db, sales, open, ids } = openSales({
    compare: (a, b) => a.cashierName.localeCompare(b.cashierName),
  });
  const by = (id: string, cashierName: string) => testSale({ id, cashierName });
  await db.sales.bulkAdd([by("1", "Rosa"), by("2", "Ana"), by("3", "Luis")]);
  open(testStoreId);
  await sales.refresh();
  expect(ids()).toEqual(["2", "3", "1"]);

  await db.sales.update("2", { cashierName: "Zoe" });
  await db.sales.add(by("4", "Mario"));
  await sales.refresh();
  // Zoe, once Ana, moves from first to last, and Mario lands between Luis and Rosa.
  expect(ids()).toEqual(["3", "4", "1", "2"]);
});

test("an answer for a store that was left meanwhile is dropped", async () => {
  const first = later<Sale[]>();
  const asked: string[] = [];
  const { sales, open, ids } = openSales({
    read: async function* (storeId) {
      asked.push(storeId);
      yield storeId === testStoreId
        ? await first.promise
        : [at("second", "09:00", { tenantId: storeId })];
    },
  });
  open(testStoreId);
  // The first reading must be under way before the switch, or no late answer would be left to
  // drop.
  await vi.waitFor(() => expect(asked).toEqual([testStoreId]), 60_000);
  open("tenant-2");
  // Readings run one after another, so the second store waits until this one is answered.
  first.resolve([at("first", "08:00")]);
  await sales.refresh();
  expect(ids()).toEqual(["second"]);
});

test("the newest records are there before the history is", async () => {
  const history = later<Sale[]>();
  const { sales, open, ids } = openSales({
    read: async function* () {
      yield [at("new", "12:00")];
      yield await history.promise;
    },
  });
  open(testStoreId);
  // Awaiting refresh would hang here, as the history is still held back.
  await vi.waitFor(() => expect(ids()).toEqual(["new"]), 60_000);
  expect(sales.list()).toMatchObject({ hasFirst: true, hasAll: false });
  history.resolve([at("old", "08:00")]);
  await sales.refresh();
  expect(ids()).toEqual(["new", "old"]);
  expect(sales.list().hasAll).toBe(true);
});

test("a list that can't be read fails nobody, and is read again", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  let isBroken = true;
  const { sales, open, ids } = openSales({
    read: async function* () {
      if (isBroken) throw new Error("Sin espacio");
      yield [at("sale", "08:00")];
    },
  });
  open(testStoreId);
  // The failure is caught inside refresh, which also marks the list to be read whole next time.
  await expect(sales.refresh()).resolves.toBeUndefined();
  expect(sales.list().hasFirst).toBe(false);
  isBroken = false;
  await sales.refresh();
  expect(ids()).toEqual(["sale"]);
});

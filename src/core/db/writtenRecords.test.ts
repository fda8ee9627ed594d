import { expect, test, vi } from "vitest";
import { testProduct, testSale } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { onRecordsWritten, writtenRecords } from "./writtenRecords";

test("notes what was stored, but neither what was undone nor what sync wrote", async () => {
  const db = openTestDatabase();
  const written = writtenRecords(db);
  await db.products.bulkAdd([testProduct({ id: "a" }), testProduct({ id: "b" })]);
  await db.appMeta.add({ key: "k", value: "v", updatedAt: "" });
  await db.transaction("rw", db.sales, db.syncState, () => db.sales.add(testSale()));
  const undone = db.transaction("rw", db.sales, async () => {
    await db.sales.put(testSale({ id: "undone" }));
    throw new Error("undone");
  });
  await expect(undone).rejects.toThrow("undone");
  const listed = written.list("products");
  expect([...listed.keys()]).toEqual(["a", "b"]);
  expect(written.list("sales").size).toBe(0);

  await db.products.update("b", { price: 5 });
  for (const [id, lastWrite] of listed) written.forget("products", id, lastWrite);
  expect([...written.list("products").keys()]).toEqual(["b"]);
});

test("tells of what has to be sent, and of nothing else", async () => {
  const db = openTestDatabase();
  const onWritten = vi.fn();
  onRecordsWritten(db, onWritten);
  const calls = async (work: () => Promise<unknown>) => {
    onWritten.mockClear();
    await work();
    return onWritten.mock.calls.length;
  };
  expect(await calls(() => db.products.bulkAdd([testProduct()]))).toBe(1);
  expect(await calls(() => db.products.toCollection().modify({ price: 5 }))).toBe(1);
  expect(await calls(() => db.products.clear())).toBe(1);

  expect(await calls(() => db.products.clear())).toBe(0); // it is empty
  expect(await calls(() => db.products.bulkPut([]))).toBe(0);
  const pulled = () =>
    db.transaction("rw", db.products, db.syncState, () => db.products.add(testProduct()));
  expect(await calls(pulled)).toBe(0);
});

test("another tab's writes arrive, too", async () => {
  const db = openTestDatabase();
  const written = writtenRecords(db);
  const onWritten = vi.fn();
  onRecordsWritten(db, onWritten);
  const otherTab = new BroadcastChannel("zelto-written-records");
  otherTab.postMessage({ database: db.name, entity: "sales", ids: ["1"] });
  otherTab.postMessage({ database: "another", entity: "sales", ids: ["2"] });
  await expect.poll(() => [...written.list("sales").keys()]).toEqual(["1"]);
  expect(onWritten).toHaveBeenCalledTimes(1);
  otherTab.close();
});

import { expect, test } from "vitest";
import { testProduct, testSale } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { writtenRecords } from "./writtenRecords";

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

test("another tab's writes arrive, too", async () => {
  const db = openTestDatabase();
  const written = writtenRecords(db);
  const otherTab = new BroadcastChannel("zelto-written-records");
  otherTab.postMessage({ database: db.name, entity: "sales", ids: ["1"] });
  otherTab.postMessage({ database: "another", entity: "sales", ids: ["2"] });
  await expect.poll(() => [...written.list("sales").keys()]).toEqual(["1"]);
  otherTab.close();
});

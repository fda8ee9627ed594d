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
  expect([...written.list().keys()]).toEqual(["products:a", "products:b"]);

  const listed = written.list();
  await db.products.update("b", { price: 5 });
  for (const [key, lastWrite] of listed) written.forget(key, lastWrite);
  expect([...written.list().keys()]).toEqual(["products:b"]);
});

test("another tab's writes arrive, too", async () => {
  const db = openTestDatabase();
  const written = writtenRecords(db);
  const otherTab = new BroadcastChannel("zelto-written-records");
  otherTab.postMessage({ database: db.name, keys: ["sales:1"] });
  otherTab.postMessage({ database: "another", keys: ["sales:2"] });
  await expect.poll(() => [...written.list().keys()]).toEqual(["sales:1"]);
  otherTab.close();
});

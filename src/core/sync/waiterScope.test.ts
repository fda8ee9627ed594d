import { expect, test } from "vitest";
import { runningBackend } from "../../../testing/backend/runningBackends";
import { testCustomer, testProduct, testSale, testSaleItem } from "../../../testing/records";
import { openTill, type TestTill } from "../../../testing/sync/testTill";
import { deviceOf } from "./syncDevice";

const backend = await runningBackend();

test("a till that becomes a waiter's phone gives up what waiters don't see, and gets it back", async () => {
  const [storeId = ""] = await backend.addBusiness();
  const till = await openTill(backend, storeId);
  const { db } = till;
  const item = testSaleItem();
  await db.products.add(testProduct({ tenantId: storeId }));
  await db.customers.add(testCustomer({ tenantId: storeId }));
  await db.sales.add(testSale({ tenantId: storeId, items: [item] }));
  await db.saleItems.add(item);
  await till.sync();
  await db.sales.add(testSale({ id: "unsent", tenantId: storeId, items: [] }));
  await db.customers.add(testCustomer({ id: "unsent", tenantId: storeId }));

  await setClass(till, "WAITER");
  expect(await till.sync()).toMatchObject({ success: true });
  expect(await db.sales.toCollection().primaryKeys()).toEqual(["unsent"]);
  expect(await db.customers.toCollection().primaryKeys()).toEqual(["unsent"]);
  expect(await db.saleItems.count()).toBe(0);
  expect(await db.syncDeletes.count()).toBe(0);
  expect(await db.products.toArray()).toMatchObject([{ price: 4.5 }]);
  expect(await db.products.toArray()).not.toMatchObject([{ costPrice: 2.1 }]);

  // Sold from the phone, which sends the sale but no products.
  await db.products.update("product-1", { currentStock: 3, updatedAt: "2026-07-03" });
  await till.sync();
  await setClass(till, "POS");
  expect(await till.sync()).toMatchObject({ success: true });
  await till.sync();
  expect(await db.sales.count()).toBe(2);
  expect(await db.saleItems.count()).toBe(1);
  expect(await db.products.toArray()).toMatchObject([{ costPrice: 2.1, currentStock: 10 }]);
  const other = await openTill(backend, storeId);
  await other.sync();
  expect(await other.db.products.toArray()).toMatchObject([{ costPrice: 2.1, currentStock: 10 }]);
  expect(await other.db.customers.count()).toBe(2);
});

async function setClass(till: TestTill, deviceClass: "POS" | "WAITER"): Promise<void> {
  till.isWaiter = deviceClass === "WAITER";
  await backend.database.query("update terminals set device_class = $1 where id = $2", [
    deviceClass,
    deviceOf(till.db).deviceId(),
  ]);
}

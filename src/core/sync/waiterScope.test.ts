import { expect, test } from "vitest";
import { waiterScopeKey } from "#core/db/syncMeta";
import { runningBackend } from "../../../testing/backend/runningBackends";
import { testCustomer, testProduct, testSale, testSaleItem } from "../../../testing/records";
import { testOrder, testOrderLine } from "../../../testing/salonRecords";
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

test("a phone that another waiter gets learns his password, and loses no dish of the first one", async () => {
  const [storeId = ""] = await backend.addBusiness();
  const addWaiter = (email: string) =>
    backend.addStaff(storeId, { role: "WAITER", email, passwordHash: "x", salt: "x" });
  const [lucia, renzo] = [await addWaiter("lucia@x.pe"), await addWaiter("renzo@x.pe")];
  await backend.database.query(
    "update sync_records set updated_at = now() - interval '1 day' where tenant_id = $1",
    [storeId],
  );
  const phone = await openTill(backend, storeId, { deviceClass: "WAITER" });
  const { db } = phone;
  const waitersWithPassword = async () => {
    const waiters = await db.users.filter(({ passwordHash }) => passwordHash !== undefined);
    return waiters.primaryKeys();
  };
  const giveTo = async (waiterId: string) => {
    await backend.giveToWaiter(phone.deviceId, waiterId);
    phone.waiterId = waiterId;
  };
  const place = { tenantId: storeId, storeId };
  await db.openOrders.add(testOrder(place));
  await db.orderLines.add(testOrderLine({ ...place, id: "sent" }));
  await giveTo(lucia);
  await phone.sync();
  expect(await waitersWithPassword()).toEqual([lucia]);
  await phone.sync(); // from here on it asks only for what is new

  await db.orderLines.update("sent", { notes: "Sin ají", updatedAt: "2026-07-01T18:30:00.000Z" });
  await db.orderLines.add(testOrderLine({ ...place, id: "new" }));
  await giveTo(renzo);
  phone.network = "slow";
  await phone.sync();
  expect(await waitersWithPassword()).toEqual([renzo]);
  phone.network = "on";
  expect(await phone.sync()).toMatchObject({ success: true });

  const till = await openTill(backend, storeId);
  await till.sync();
  for (const device of [phone, till]) {
    expect(await device.db.orderLines.orderBy("id").toArray()).toMatchObject([
      { id: "new" },
      { id: "sent", notes: "Sin ají" },
    ]);
  }
});

test("a phone whose waiter the backend doesn't name yet reads its store once, and again when it does", async () => {
  const [storeId = ""] = await backend.addBusiness();
  const phone = await openTill(backend, storeId, { deviceClass: "WAITER" });
  const scopeAfter = async (waiterId: string | null | undefined) => {
    phone.waiterId = waiterId;
    await phone.sync();
    return (await phone.db.appMeta.get(waiterScopeKey(storeId)))?.value;
  };
  const unnamed = await scopeAfter(undefined);
  expect(unnamed).toBeTruthy();
  expect(await scopeAfter(undefined)).toBe(unnamed);
  expect(await scopeAfter("lucia")).toBe("lucia");
  expect(await scopeAfter(undefined)).toBe("lucia");
  expect(await scopeAfter(null)).toBe("");
});

async function setClass(till: TestTill, deviceClass: "POS" | "WAITER"): Promise<void> {
  till.isWaiter = deviceClass === "WAITER";
  await backend.database.query("update terminals set device_class = $1 where id = $2", [
    deviceClass,
    deviceOf(till.db).deviceId(),
  ]);
}

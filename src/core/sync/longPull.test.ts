import { expect, test } from "vitest";
import { startTestBackend } from "../../../testing/backend/testBackend";
import { testCustomer, testProduct } from "../../../testing/records";
import { openTill } from "../../../testing/sync/testTill";

test("what a till holds already keeps its place among thousands of new records", async () => {
  const backend = await startTestBackend();
  const [storeId = ""] = await backend.addBusiness();
  const [a, b] = [await openTill(backend, storeId), await openTill(backend, storeId)];
  const customer = (index: number, fields = {}) =>
    testCustomer({ id: `customer-${index}`, tenantId: storeId, ...fields });
  await a.db.customers.bulkAdd([customer(0), customer(1)]);
  await a.db.products.add(testProduct({ tenantId: storeId }));
  await a.sync();
  await b.sync();

  await a.db.customers.bulkAdd(Array.from({ length: 2_200 }, (_, index) => customer(index + 2)));
  await a.db.customers.update("customer-0", { name: "Ana", phone: "1" });
  await a.sync();
  // b changed a customer, deleted a product, and made a customer by itself that the backend has, too.
  await b.db.customers.update("customer-0", { notes: "Paga los lunes" });
  await b.db.products.delete("product-1");
  await b.db.customers.add(customer(1_500, { name: "Hecho aquí" }));
  expect((await b.sync()).error).toBeUndefined();

  expect(await b.db.customers.count()).toBe(2_202);
  expect(await b.db.products.count()).toBe(0);
  expect(await b.db.customers.get("customer-0")).toMatchObject({
    name: "Ana",
    notes: "Paga los lunes",
  });
  expect(await b.db.customers.get("customer-1500")).toEqual(customer(1_500));
  expect(await b.sync()).toMatchObject({ uploaded: 0, dataChanged: false });
  await backend.stop();
});

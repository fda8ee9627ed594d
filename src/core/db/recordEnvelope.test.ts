import { expect, test } from "vitest";
import {
  testProduct,
  testSale,
  testSaleItem,
  testTenant,
  testUser,
} from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { collectEnvelopes, matchesEnvelope } from "./recordEnvelope";
import { restoreSecrets, stripForWaiter, stripSecrets } from "./secretFields";

const secrets = { password: "p", pin: "1", pinHash: "h", pinSalt: "s" };
const signIn = { passwordHash: "hash", salt: "salt" };

test("envelopes hold the records of the stores in the order in which they are sent", async () => {
  const db = openTestDatabase();
  await db.tenants.bulkAdd([testTenant(), testTenant({ id: "tenant-2" })]);
  await db.products.bulkAdd([testProduct(), testProduct({ id: "other", tenantId: "tenant-2" })]);
  await db.products.add(testProduct({ id: "nowhere", tenantId: undefined as never }));
  await db.sales.bulkAdd([testSale(), testSale({ id: "sale-2", tenantId: "tenant-2" })]);
  await db.saleItems.bulkAdd([testSaleItem(), testSaleItem({ id: "item-2", saleId: "sale-2" })]);

  const envelopes = await collectEnvelopes(db, ["tenant-1"]);
  expect(envelopes.map(({ entity, id }) => `${entity}:${id}`)).toEqual([
    "products:product-1",
    "sales:sale-1",
    "saleItems:item-1",
    "tenants:tenant-1",
  ]);
  expect(envelopes.every((envelope) => envelope.tenant_id === "tenant-1")).toBe(true);
});

test("secrets stay on the device, and come back over what the backend sends", () => {
  const cashier = { ...testUser(), ...secrets, ...signIn };
  const manager = { ...cashier, role: "ADMIN" };
  expect(stripSecrets("users", cashier)).toEqual({ ...testUser(), ...signIn });
  expect(stripSecrets("users", manager)).toEqual({ ...testUser(), role: "ADMIN" });
  expect(stripSecrets("products", { id: "p", pin: "1" })).toEqual({ id: "p", pin: "1" });

  const incoming = { ...testUser({ name: "Nueva" }), role: "ADMIN" };
  expect(restoreSecrets("users", incoming, manager)).toEqual({ ...manager, name: "Nueva" });
  expect(restoreSecrets("users", incoming, undefined)).toBe(incoming);
});

test("a waiter's phone keeps no costs, no codes and of colleagues only who they are", () => {
  const product = { ...testProduct({ supplierId: "s" }) };
  const { costPrice: _cost, supplierId: _supplier, ...sellable } = product;
  expect(stripForWaiter("products", product)).toEqual(sellable);
  expect(stripForWaiter("products", sellable)).toBe(sellable);
  expect(stripForWaiter("users", { ...testUser(), ...signIn, waiterPinHash: "x" })).toEqual(
    testUser(),
  );
  const waiter = { ...testUser({ role: "WAITER" }), ...signIn, waiterPinHash: "x" };
  expect(stripForWaiter("users", { ...waiter, ...secrets })).toEqual(waiter);
});

test.each([
  [null, true],
  [{ id: "1" }, true],
  [{ id: "1", tenantId: "store" }, true],
  [{ id: "2", tenantId: "store" }, false],
  [{ id: "1", tenantId: "another" }, false],
])("content %j fits the envelope of record 1: %s", (data, fits) => {
  expect(matchesEnvelope(data, "store", "1")).toBe(fits);
});

/*
 * Runs the order service against a test database with three tenants: a main store, its branch and
 * a store of nobody they know. The cases follow an order from draft to confirmed, then try what
 * has to be refused and look at the database afterwards to see that nothing was written. The last
 * one loads the data for a reorder suggestion and checks the edges of the period and where sale
 * lines are found.
 */
import { expect, test } from "vitest";
import type { PurchaseOrderLine, PurchaseStatus } from "#core/db/records/purchase";
import { testProduct, testSale, testSaleItem, testTenant } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import type { PurchaseOrderInput } from "./orderInputRules";
import { PurchaseOrderService } from "./purchaseOrderService";

const business = "root";

/**
 * The branch belongs to the business through its parentTenantId; the stranger has no parent and so
 * stands for another business.
 */
async function openOrders() {
  const db = openTestDatabase();
  await db.tenants.bulkAdd([
    testTenant({ id: business }),
    testTenant({ id: "branch", parentTenantId: business }),
    testTenant({ id: "stranger" }),
  ]);
  return { db, orders: new PurchaseOrderService(db) };
}

/**
 * 12 units in a box of 12: one pack, at 2400 centimos.
 */
const line: PurchaseOrderLine = {
  id: "line-rice",
  productId: "rice",
  quantity: 12,
  unitCostCents: 2400,
  packSize: 12,
  packLabel: "Caja x 12",
  suggestedUnits: 12,
};

const input = (fields: Partial<PurchaseOrderInput> = {}): PurchaseOrderInput => ({
  storeId: business,
  supplierId: "supplier",
  lines: [line],
  ...fields,
});

test("all stores of a business share one sequence, and an order can change until it is confirmed", async () => {
  const { db, orders } = await openOrders();
  const first = await orders.save(
    business,
    input({ notes: "Temprano", expectedDate: "2026-07-03" }),
  );
  // The number is counted over all orders of the business, so the branch goes on with 2 instead of
  // starting at 1.
  const second = await orders.save(business, input({ storeId: "branch" }));
  expect([first, second]).toMatchObject([
    { orderNumber: "OC-000001", status: "DRAFT", notes: "Temprano" },
    { orderNumber: "OC-000002", storeId: "branch" },
  ]);

  await orders.setStatus(business, first.id, "RFQ");
  // Asks for another store and supplier too. An edit takes over only lines, day and notes, so
  // those two stay as they were. The branch still has to be a store of the business, as that is
  // checked for edits as well.
  const moved = { storeId: "branch", supplierId: "other", lines: [{ ...line, quantity: 24 }] };
  const edited = await orders.save(business, input(moved), first.id);
  expect(edited).toMatchObject({ storeId: business, supplierId: "supplier", status: "RFQ" });
  expect(edited.lines[0]?.quantity).toBe(24);
  // The input has no notes or day, which takes the stored ones off the order.
  expect(edited).not.toHaveProperty("notes");
  expect(edited).not.toHaveProperty("expectedDate");

  await orders.setStatus(business, first.id, "ORDERED");
  await expect(orders.save(business, input(), first.id)).rejects.toThrow(
    "Este pedido ya no se puede cambiar.",
  );
  expect(await db.purchaseOrders.get(first.id)).toMatchObject({ status: "ORDERED" });
  // For another business the order looks as if it didn't exist: undefined, no error.
  expect(await orders.get("stranger", first.id)).toBeUndefined();
  expect((await orders.list(business)).length).toBe(2);
});

// The first four fail on the input itself, the last on the stores of the business. Both checks
// come before anything is written, so the table stays empty.
test.each<[string, Partial<PurchaseOrderInput>, string]>([
  ["without a supplier", { supplierId: "" }, "Elige el proveedor."],
  ["without products", { lines: [] }, "El pedido no tiene productos."],
  ["with an empty line", { lines: [{ ...line, quantity: Number.NaN }] }, "no es mayor que cero"],
  ["with half a centimo", { lines: [{ ...line, unitCostCents: 0.5 }] }, "Hay un precio invalido."],
  ["for somebody else's store", { storeId: "stranger" }, "La tienda no es de este negocio."],
])("an order %s isn't stored", async (_case, fields, message) => {
  const { db, orders } = await openOrders();
  await expect(orders.save(business, input(fields))).rejects.toThrow(message);
  expect(await db.purchaseOrders.count()).toBe(0);
});

// A draft can't skip the request, and RECEIVED can't be set by hand from any status. The stranger
// fails earlier, on whose order it is.
test.each<[string, PurchaseStatus, string]>([
  [business, "ORDERED", "Ese cambio de estado no esta permitido."],
  [business, "RECEIVED", "Ese cambio de estado no esta permitido."],
  ["stranger", "RFQ", "El pedido no existe en este negocio."],
])("%s doesn't move a draft to %s", async (owner, status, message) => {
  const { orders } = await openOrders();
  const { id } = await orders.save(business, input());
  await expect(orders.setStatus(owner, id, status)).rejects.toThrow(message);
  expect(await orders.get(business, id)).toMatchObject({ status: "DRAFT" });
});

test("what a store sold in a period, without what was cancelled or has no stock", async () => {
  const { db, orders } = await openOrders();
  await db.products.add(testProduct({ id: "rice", tenantId: "branch" }));
  const sell = async (id: string, createdAt: string, fields = {}) => {
    // Two boxes take 24 units out of stock, and it is the 24 that has to come back as units.
    const box = testSaleItem({ id, saleId: id, productId: "rice", quantity: 2, stockUnits: 24 });
    // A dish keeps no stock, so its line must not turn up in the result.
    const dish = testSaleItem({ id: `${id}-dish`, saleId: id, noStock: true });
    const items = [box, dish];
    await db.sales.add(testSale({ id, tenantId: "branch", createdAt, items, ...fields }));
  };
  await sell("first", "2026-07-01T00:00:00.000Z");
  await sell("void", "2026-07-02T00:00:00.000Z", { status: "CANCELLED" });
  await sell("old", "2026-07-20T00:00:00.000Z", { items: [] }); // its lines lie apart
  // This sale carries no items of its own, so its line can only be found in the table of sale
  // items.
  await db.saleItems.add(testSaleItem({ saleId: "old", productId: "rice", quantity: 3 }));
  await sell("after", "2026-08-01T00:00:00.000Z");

  // The start belongs to the period and the end doesn't: the sale at the first instant of July is
  // in, the one at the first instant of August is out.
  const period = { from: new Date("2026-07-01Z"), to: new Date("2026-08-01Z") };
  const data = await orders.loadReorderData(business, "branch", period);
  expect(data.products.map(({ id }) => id)).toEqual(["rice"]);
  expect(data.sales.map(({ id, status }) => [id, status])).toEqual([
    ["first", "COMPLETED"],
    ["void", "CANCELLED"],
    ["old", "COMPLETED"],
  ]);
  expect(data.lines).toEqual([
    { saleId: "first", productId: "rice", units: 24 },
    { saleId: "void", productId: "rice", units: 24 },
    { saleId: "old", productId: "rice", units: 3 },
  ]);
  await expect(orders.loadReorderData(business, "stranger", period)).rejects.toThrow(
    "La tienda no es de este negocio.",
  );
});

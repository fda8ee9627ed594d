import { beforeEach, expect, test } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Combo } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import {
  testProduct,
  testSale,
  testSaleItem,
  testShift,
  testStoreId,
  testTenant,
} from "../../../testing/records";
import { openTestTill } from "../../../testing/testTill";
import { saleTransactionTables } from "./salesService";

let till: ReturnType<typeof openTestTill>;
beforeEach(async () => {
  till = openTestTill();
  await till.db.tenants.add(testTenant());
  await till.db.cashShifts.add(testShift());
  await till.db.products.add(testProduct({ currentStock: 10 }));
});

/** Two empanadas in cash. */
const charge = (fields: Partial<Sale> = {}, validateStock?: boolean) =>
  till.sales.processSaleTransaction({
    sale: testSale(fields),
    tenantId: testStoreId,
    validateStock,
  });

const contentOf = (db: LocalDatabase) =>
  Promise.all(saleTransactionTables.map((table) => db.table(table).toArray()));

test("a sale is numbered, kept, taken out of stock and in the drawer", async () => {
  const { db } = till;
  const preview = testSale({ series: "B001", correlative: 99, isSimulation: true });

  const stored = await till.sales.processSaleTransaction({
    sale: preview,
    tenantId: testStoreId,
    referenceCode: "004512",
  });

  const items = preview.items.map((item) => ({ ...item, unitCost: 2.1 }));
  const sale = { ...preview, correlative: 1, items };
  expect(stored).toEqual({ saleId: "sale-1", receiptNumber: "B001-000001", sale });
  expect(await db.sales.toArray()).toEqual([sale]);
  expect(await db.saleItems.toArray()).toEqual(sale.items);
  expect((await db.products.get("product-1"))?.currentStock).toBe(8);
  expect(await db.cashShifts.get("shift-1")).toMatchObject({ cashSales: 9, expectedCash: 109 });
  const [event] = await db.syncQueue.toArray();
  expect(event).toMatchObject({ eventType: "CREATE_SALE", createdAt: sale.createdAt });
  expect(event?.payload).toMatchObject({
    ...sale,
    referenceCode: "004512",
    idempotencyKey: event?.idempotencyKey,
  });
  expect(await db.sunatOutbox.count()).toBe(0);
});

test("a live document takes its number in the device's series and waits to be sent", async () => {
  till = openTestTill({ seriesRows: [{ tenant_id: testStoreId, code: "4K7", last_boleta: 120 }] });
  await till.deviceSeries.refreshDeviceSeries();
  await till.db.products.add(testProduct());

  await charge({ isSimulation: false, sunatStatus: "PENDIENTE_ENVIO" });

  const entry = { saleId: "sale-1", series: "B4K7", correlative: 121, status: "PENDING" };
  expect(await till.db.sunatOutbox.toArray()).toMatchObject([entry]);
});

test.each<[string, Partial<Sale>, string]>([
  [
    "for lack of stock",
    { items: [testSaleItem({ quantity: 7 }), testSaleItem({ id: "b", quantity: 4 })] },
    'Stock insuficiente para "Empanada de carne". Disponible: 10, Solicitado: 11',
  ],
  ["with an unknown product", { items: [testSaleItem({ productId: "gone" })] }, "no encontrado"],
  ["for a line that doesn't add up", { items: [testSaleItem({ discount: 1 })] }, "no cuadra"],
  ["for lack of a series", { isSimulation: false }, "aun no tiene serie SUNAT registrada"],
  ["that is there already", { id: "before" }, "ConstraintError"],
])("a sale refused %s leaves nothing behind", async (_case, fields, message) => {
  await charge({ id: "before", items: [testSaleItem({ id: "before", quantity: 1 })] });
  await till.db.products.update("product-1", { currentStock: 10 });
  const before = await contentOf(till.db);

  await expect(charge(fields)).rejects.toThrow(message);

  expect(await contentOf(till.db)).toEqual(before);
});

test("charges at the same moment get numbers of their own", async () => {
  const ids = ["a", "b", "c"];
  const charged = ids.map((id) => charge({ id, items: [testSaleItem({ id })] }));
  const numbers = (await Promise.all(charged)).map(({ receiptNumber }) => receiptNumber);

  expect(numbers).toEqual(["B001-000001", "B001-000002", "B001-000003"]);
  expect((await till.db.products.get("product-1"))?.currentStock).toBe(4);
  expect((await till.db.cashShifts.get("shift-1"))?.cashSales).toBe(27);
});

test("a sale inside another operation is kept or lost with it", async () => {
  const { db } = till;
  const chargeOrder = (fail: boolean) =>
    db.transaction("rw", [...saleTransactionTables, "customers"], async () => {
      await charge();
      if (fail) throw new Error("La mesa ya fue cobrada.");
    });
  const before = await contentOf(db);

  await expect(chargeOrder(true)).rejects.toThrow("La mesa ya fue cobrada.");
  expect(await contentOf(db)).toEqual(before);
  await chargeOrder(false);
  expect(await db.sales.count()).toBe(1);
});

test("a store that sells without stock goes below zero", async () => {
  await charge({ items: [testSaleItem({ quantity: 11 })] }, false);
  expect((await till.db.products.get("product-1"))?.currentStock).toBe(-1);
});

test.each([null, "gone", "foreign"])("a sale of shift %s is kept without one", async (shiftId) => {
  const foreign = testShift({ id: "foreign", tenantId: "branch" });
  await till.db.cashShifts.add(foreign);
  await charge({ shiftId });
  expect(await till.db.sales.count()).toBe(1);
  expect(await till.db.cashShifts.toArray()).toEqual([foreign, testShift()]);
});

test("the components of a combo are kept with the sale", async () => {
  const combo: Combo = {
    type: "VIRTUAL",
    components: [{ productId: "product-1", quantity: 3 }],
    sku: "CAJA",
    isActive: true,
    createdBy: "user-1",
    validFrom: null,
    validTo: null,
  };
  await till.db.products.add(testProduct({ id: "box", combo }));

  const { sale } = await charge({ items: [testSaleItem({ productId: "box" })] });

  expect(sale.items).toMatchObject([{ productId: "box" }, { productId: "product-1", quantity: 6 }]);
  expect(await till.db.saleItems.count()).toBe(2);
  expect((await till.db.products.get("product-1"))?.currentStock).toBe(4);
});

test("the list of sales starts with the newest and has all lines", async () => {
  const { db, sales } = till;
  const sold = (id: string, day: number, fields: Partial<Sale> = {}) =>
    testSale({ id, createdAt: `2026-07-0${day}T10:00:00.000Z`, ...fields });
  const line = testSaleItem({ saleId: "bare" });
  await db.saleItems.add(line);
  await db.sales.bulkAdd([
    sold("old", 1, { status: "CANCELLED" }),
    sold("new", 3),
    sold("bare", 2, { items: [] }),
    sold("foreign", 2, { tenantId: "branch" }),
  ]);

  const listed = await sales.getSales(testStoreId);
  expect(listed.map((sale) => sale.id)).toEqual(["new", "bare", "old"]);
  expect(listed[1]?.items).toEqual([line]);
  const bare = sold("bare", 2, { items: [] });
  expect((await sales.populateSaleItems(bare)).items).toEqual([line]);
  expect(bare.items).toEqual([]);
});

test("only what became of the document can be written later", async () => {
  const { db, sales } = till;
  await db.sales.add(testSale());

  await sales.updateSale("sale-1", { sunatStatus: "ACEPTADO" }, testStoreId);
  await sales.updateSale("gone", { sunatStatus: "ACEPTADO" }, testStoreId);

  expect(await db.sales.toArray()).toEqual([testSale({ sunatStatus: "ACEPTADO" })]);
  const patch = { sunatStatus: "RECHAZADO", totalAmount: 1 } as const;
  await expect(sales.updateSale("sale-1", patch, testStoreId)).rejects.toThrow(
    "Campos de la venta no modificables: totalAmount",
  );
  await expect(sales.updateSale("sale-1", { sunatHash: "x" }, "branch")).rejects.toThrow(
    "la venta no pertenece a esta empresa",
  );
});

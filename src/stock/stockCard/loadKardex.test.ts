/*
 * Runs loadKardex against a test database and checks which movements a card gets from sales,
 * counts, purchases, production, packs and transfers. Each test opens its own database, fills it,
 * and mostly compares short text lines made from the movements. Three tests also hand the
 * movements to buildKardexRows, because balances and openings exist only in its rows. The expected
 * lists show the movements as loaded, grouped by their source and not sorted by time, so their
 * order is part of the check.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { SaleItem } from "#core/db/records/sale";
import {
  testProduct,
  testSale,
  testSaleItem,
  testStoreId,
  testTransfer,
  testTransferItem,
} from "../../../testing/records";
import { addStockHistory, countOf, stockAdjustment } from "../../../testing/stockHistory";
import { openTestDatabase } from "../../../testing/testDatabase";
import { InventoryService } from "../inventoryService";
import { buildKardexRows } from "./kardexRules";
import { loadKardex } from "./loadKardex";

const bread = testProduct({ id: "bread", name: "Pan francés", currentStock: 184 });
const other = testProduct({ id: "other", tenantId: "branch" });
const morning = new Date("2026-07-02T13:00:00.000Z");

async function openShelf(): Promise<LocalDatabase> {
  const db = openTestDatabase();
  await db.products.bulkAdd([bread, other]);
  return db;
}

/**
 * Wide enough for the July and August records below. Both ends are midnight in the time zone of
 * the machine that runs the tests.
 */
const year = { from: new Date(2026, 0, 1), to: new Date(2027, 0, 1) };

/**
 * Gives one line per movement. The cost is added only where the movement has one, so an expected
 * line without a fourth part also states that no cost was passed on. A missing card gives
 * undefined and not an empty list.
 */
const movementsOf = async (db: LocalDatabase) =>
  (await loadKardex(testStoreId, bread.id, db))?.movements.map(
    ({ kind, document, quantity, unitCost }) =>
      [kind, document, quantity, ...(unitCost === undefined ? [] : [unitCost])].join(" | "),
  );

test("the card tells all that happened, and ends with what is on the shelf", async () => {
  const db = await openShelf();
  await addStockHistory(db, bread, morning);
  expect(await movementsOf(db)).toEqual([
    "SALE | B001-16 | -6",
    "SALE_CANCEL | B001-16 | 6",
    "SALE | B001-15 | -12",
    "COUNT | INV-2026-0001 | -2",
    "PURCHASE | F001-77 Molinera Inca | 100 | 0.1",
    "WASTE | rotura deterioro | -3",
    "PRODUCTION | Pan francés | 50 | 0.12",
  ]);

  const card = await loadKardex(testStoreId, bread.id, db);
  const rows = buildKardexRows(card?.movements ?? [], bread, year);
  // The seven movements add up to 133, so the card has to open at 184 - 133 = 51. By time that
  // gives 51 + 100 = 151, - 12 = 139, - 6 = 133, + 6 = 139, - 3 = 136, - 2 = 134 and + 50 = 184,
  // which is the stock of the product.
  expect(rows.filter(({ kind }) => kind !== "OPENING").map(({ balance }) => balance)).toEqual([
    151, 139, 133, 139, 136, 134, 184,
  ]);
});

test("the card ends with the cost that the catalogue has, whatever came in", async () => {
  // Only the date is faked. Real timers go on, so whatever the awaited database calls schedule
  // still runs.
  vi.useFakeTimers({ toFake: ["Date"], now: morning });
  // Registered at once, so that the real clock comes back even when an expectation below fails.
  onTestFinished(() => void vi.useRealTimers());
  const db = openTestDatabase();
  const inventory = new InventoryService(db);
  const payload = testProduct({ name: "Gaseosa", currentStock: 6, costPrice: 2 });
  const { id } = await inventory.saveProduct({ productPayload: payload, tenantId: testStoreId });
  const buy = (quantity: number, unitPrice: number, pricesWithoutIgv: boolean) => {
    // Puts a second between one change and the next, so that their order by time is beyond doubt.
    vi.advanceTimersByTime(1000);
    const line = { productId: id, quantity, unitPrice, subtotal: quantity * unitPrice };
    return inventory.registerPurchaseReceipt({
      ...{ effectiveTenantId: testStoreId, supplierName: "Andina", invoiceNumber: "F1-1" },
      currentItems: [{ ...line, itemType: "PRODUCT", unitOfMeasure: "UND" }],
      ...{ pricesWithoutIgv, invoiceTotal: 1 },
    });
  };
  // Pairs the cost in the last row with the cost in the catalogue. The two are worked out
  // separately, and each step below expects them to agree.
  const endOfCard = async () => {
    const card = await loadKardex(testStoreId, id, db);
    const rows = card && buildKardexRows(card.movements, card.product, year);
    return [rows?.at(-1)?.unitCost, card?.product.costPrice];
  };
  expect(await endOfCard()).toEqual([2, 2]);
  // 6 units at 2 and 12 at 2.3 make 39.6 for 18 units, 2.2 each.
  await buy(12, 2.3, false);
  expect(await endOfCard()).toEqual([2.2, 2.2]);
  // These prices lack the 18% tax: 2 becomes 2.36. With 18 units at 2.2 that makes 67.92 for 30
  // units, 2.264 each, rounded to 2.26.
  await buy(12, 2, true);
  expect(await endOfCard()).toEqual([2.26, 2.26]);
  vi.advanceTimersByTime(1000);
  // A cost set by hand replaces the average, and later purchases are averaged with it.
  await inventory.updateProduct(id, { costPrice: 5 }, testStoreId);
  expect(await endOfCard()).toEqual([5, 5]);
  // 30 units at 5 and 10 at 1 make 160 for 40 units, 4 each.
  await buy(10, 1, false);
  expect(await endOfCard()).toEqual([4, 4]);
});

test("of a combo the card has what was taken from the shelf", async () => {
  const db = await openShelf();
  // A VIRTUAL line counts only with a parent, an ARMADO line only without one, and a noStock line
  // not at all. Of the five, the 2 and the 3 remain.
  const lines: Partial<SaleItem>[] = [
    { id: "made when sold", comboType: "VIRTUAL", quantity: 1 },
    { id: "taken for it", comboType: "VIRTUAL", comboParentId: "combo", quantity: 2 },
    { id: "made before", comboType: "ARMADO", quantity: 3 },
    { id: "taken then", comboType: "ARMADO", comboParentId: "combo", quantity: 4 },
    { id: "dish", noStock: true, quantity: 5 },
  ];
  const items = lines.map((line) => testSaleItem({ productId: bread.id, ...line }));
  await db.saleItems.bulkAdd(items);
  await db.sales.add(testSale({ items }));
  // Lines of one product come out of the index by their id, so "made before" precedes "taken for
  // it".
  expect(await movementsOf(db)).toEqual(["SALE | B001-1 | -3", "SALE | B001-1 | -2"]);
});

test("packs made in advance stand in the month in which they were made", async () => {
  const db = await openShelf();
  const move = {
    tenantId: testStoreId,
    productId: "pack",
    productName: "Canasta",
    createdBy: "boss",
  };
  // The first two moves touch the bread in opposite directions, a month apart. The third belongs
  // to the other store and must not show up.
  await db.packMoves.bulkAdd([
    {
      ...move,
      id: "1",
      quantity: 2,
      movedUnits: { bread: -10, pack: 2 },
      createdAt: morning.toISOString(),
    },
    {
      ...move,
      id: "2",
      quantity: -1,
      movedUnits: { bread: 5, pack: -1 },
      createdAt: "2026-08-02T13:00:00.000Z",
    },
    { ...move, id: "3", tenantId: "branch", quantity: 1, movedUnits: { bread: -5 }, createdAt: "" },
  ]);
  expect(await movementsOf(db)).toEqual(["PACKING | Canasta | -10", "UNPACKING | Canasta | 5"]);
  const card = await loadKardex(testStoreId, bread.id, db);
  // Midnight in Lima is 05:00 UTC, so the range covers June, July and August whole.
  const summer = { from: new Date("2026-06-01T05:00:00Z"), to: new Date("2026-09-01T05:00:00Z") };
  const months = buildKardexRows(card?.movements ?? [], bread, summer).filter(
    ({ kind }) => kind === "OPENING",
  );
  // The moves add up to -5, so July opens with 184 + 5 = 189 and August, after the 10 packed in
  // July, with 179.
  expect(months.map(({ balance }) => balance)).toEqual([189, 179]); // the bread is from July
});

test("a surplus is nothing thrown away, also before the record of its count is here", async () => {
  const db = await openShelf();
  const createdAt = morning.toISOString();
  const found = { reason: "OTRO", quantity: 4, isSurplus: true, createdAt };
  await db.stockAdjustments.add(stockAdjustment(bread, found));
  // Without a count record the adjustment speaks for itself: its reason becomes the document, and
  // isSurplus makes it a COUNT and not WASTE.
  expect(await movementsOf(db)).toEqual(["COUNT | otro | 4"]);
  // Both records share the time of the adjustment. Only the store's own may take its place, or the
  // card would show 9 units.
  await db.physicalInventorySessions.bulkAdd([
    countOf(bread, 4, createdAt),
    { ...countOf(bread, 9, createdAt), id: "of the branch", storeId: "branch" },
  ]);
  // Still one line: the count replaces the adjustment and isn't added to it.
  expect(await movementsOf(db)).toEqual(["COUNT | INV-2026-0001 | 4"]);
});
test("goods that went to other stores and came from them", async () => {
  const db = await openShelf();
  const own = testTransferItem({ productId: bread.id, quantitySent: 6 });
  const sent = { items: [own], cancelledAt: "2026-07-03T13:00:00.000Z" };
  // This item has another product id, and its name differs in case and by a leading space. It
  // still has to be found as the bread.
  const item = testTransferItem({
    productId: "theirs",
    productName: " pan francés",
    costPrice: 0.1,
  });
  const here = { originStoreId: "branch", destinationStoreId: testStoreId };
  const received = { ...here, receivedAt: "2026-07-04T13:00:00.000Z" };
  await db.storeTransfers.bulkAdd([
    testTransfer({ ...sent, id: "1", transferNumber: "TRF-1", status: "CANCELADO" }),
    testTransfer({ ...received, id: "2", transferNumber: "TRF-2", items: [item] }),
    testTransfer({
      ...{ ...received, id: "4", transferNumber: "TRF-4" },
      items: [{ ...item, setsCost: true }],
    }),
    testTransfer({
      ...{ ...received, id: "5", transferNumber: "TRF-5" },
      items: [{ ...item, quantityShelved: 4, setsCost: true }],
    }),
    testTransfer({
      ...{ ...received, id: "6", transferNumber: "TRF-6" },
      items: [
        { ...item, barcode: "775", shelvedProductId: bread.id },
        { ...item, shelvedProductId: "its twin" },
        { ...item, barcode: "775" }, // before, this became a product of its own
      ],
    }),
    testTransfer({ ...received, id: "3", items: [{ ...item, quantityReceived: 0 }] }),
    testTransfer({ ...here, id: "still on its way", items: [item] }),
  ]);
  // Nothing comes from the transfer of which 0 units arrived, nor from the one without a time of
  // receipt. In TRF-5, 10 units at 0.1 were shelved as 4, so each costs 1 / 4 = 0.25. Of the three
  // items in TRF-6 only the one shelved as the bread counts.
  expect(await movementsOf(db)).toEqual([
    "TRANSFER_OUT | TRF-1 | -6",
    "TRANSFER_CANCEL | TRF-1 | 6",
    "TRANSFER_IN | TRF-2 | 10", // the store kept its own cost
    "TRANSFER_IN | TRF-4 | 10 | 0.1",
    "TRANSFER_IN | TRF-5 | 4 | 0.25", // counted in another unit there
    "TRANSFER_IN | TRF-6 | 10",
  ]);
});

test("a count is known by its adjustment, without its large record", async () => {
  const db = await openShelf();
  const createdAt = morning.toISOString();
  // No count record is stored here, so the number on the card can only come from this text.
  const notes = "Ajuste por Toma de Inventario INV-2026-0007. caja rota.";
  await db.stockAdjustments.add(stockAdjustment(bread, { quantity: 2, createdAt, notes }));
  expect(await movementsOf(db)).toEqual(["COUNT | INV-2026-0007 | -2"]);
});

test("what is sold or voided while years of sales are being read is on the card, too", async () => {
  const db = await openShelf();
  const sell = async (correlative: number) => {
    const saleId = `sale ${correlative}`;
    const items = [testSaleItem({ id: saleId, saleId, productId: bread.id, quantity: 3 })];
    await db.saleItems.bulkAdd(items);
    await db.sales.add(testSale({ id: saleId, correlative, items }));
  };
  await sell(1);
  const openTransaction = db.transaction.bind(db) as (...scope: unknown[]) => unknown;
  // Runs after the first reading and before the transaction opens. Sale 1 is already remembered as
  // not cancelled, and sale 2 isn't known at all, so the second reading has to correct the one and
  // add the other.
  const meanwhile = async (...scope: unknown[]) => {
    await db.sales.update("sale 1", { status: "CANCELLED", cancelledAt: morning.toISOString() });
    await sell(2);
    return openTransaction(...scope);
  };
  vi.spyOn(db, "transaction").mockImplementationOnce(meanwhile as never);
  expect(await movementsOf(db)).toEqual([
    "SALE | B001-1 | -3",
    "SALE_CANCEL | B001-1 | 3",
    "SALE | B001-2 | -3",
  ]);
});

test("a store reads its own cards only", async () => {
  const db = await openShelf();
  // The line has the store's product, but its sale is of the branch. The store is known only from
  // the sale.
  const items = [testSaleItem({ productId: bread.id })];
  await db.saleItems.bulkAdd(items);
  await db.sales.add(testSale({ tenantId: "branch", items }));
  await db.stockAdjustments.add(stockAdjustment(bread, { tenantId: "branch" }));
  expect(await movementsOf(db)).toEqual([]);
  expect(await loadKardex(testStoreId, other.id, db)).toBeNull();
  expect(await loadKardex(testStoreId, "gone", db)).toBeNull();
  // A blank store id is refused before anything is read, and the error arrives as a rejected
  // promise.
  await expect(loadKardex(" ", bread.id, db)).rejects.toThrow(/^Violacion de seguridad/);
});

/*
 * Runs the combo service against a test database: saving, assembling, taking apart, deleting,
 * store events and the sales history. Each test opens its own database through openCombos, then
 * acts through the service and compares stock, costs, queued events or messages. The default combo
 * takes 1 bread and 2 milk, so the starting 5 and 10 units are exactly enough for five packages.
 * Where a test needs a situation that the service wouldn't produce itself, it writes to the tables
 * directly.
 */
import { expect, test } from "vitest";
import type { Product } from "#core/db/records/product";
import { monthAt, periodRange } from "#documents/excelExport/exportPeriodRules";
import { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import { InventoryService } from "#stock/inventoryService";
import { buildKardexRows } from "#stock/stockCard/kardexRules";
import { loadKardex } from "#stock/stockCard/loadKardex";
import {
  testProduct,
  testSale,
  testSaleItem,
  testShift,
  testStoreId,
  testTenant,
  testUser,
} from "../../testing/records";
import { testServiceLine, testServiceOrder } from "../../testing/serviceRecords";
import { stockAdjustment } from "../../testing/stockHistory";
import { openTestDatabase } from "../../testing/testDatabase";
import { openTestTill } from "../../testing/testTill";
import { type ComboInput, ComboService } from "./comboService";

/**
 * With milk at 0.5, one package costs 1 x 1.2345 + 2 x 0.5 = 2.2345. The four decimals make it
 * visible where a cost is rounded to cents and where it isn't.
 */
const bread = testProduct({ id: "bread", name: "Pan", costPrice: 1.2345, currentStock: 5 });
/**
 * Its own barcode and the one of its packaging are what the refused codes further down collide
 * with. Its stock is the helper's default, 10, as the expectations after taking packages apart
 * show.
 */
const milk = testProduct({
  id: "milk",
  name: "Leche",
  costPrice: 0.5,
  barcode: "7750001",
  packagings: [{ id: "six", name: "Six pack", unitsPerPackage: 6, price: 20, barcode: "7750006" }],
});
/**
 * Lies in the same table under another store, so a lookup by id does find it and the comparison of
 * stores has to refuse it.
 */
const foreign = testProduct({ id: "foreign", tenantId: "other" });

async function openCombos() {
  const db = openTestDatabase();
  await db.products.bulkAdd([bread, milk, foreign]);
  const combos = new ComboService(db);
  // Changes are laid over breakfast, not over what is stored: a second save that doesn't name days
  // or hours sends none, which removes them.
  const save = (changes: Partial<ComboInput> = {}) =>
    combos.saveCombo({ ...breakfast, ...changes });
  // Keyed by name, so a saved combo shows up as "Desayuno" beside "Pan" and "Leche".
  const stocks = async () =>
    Object.fromEntries((await db.products.toArray()).map((one) => [one.name, one.currentStock]));
  return { db, combos, save, stocks };
}

/**
 * The spaces, the lower case code and the half cent are there to be normalized: they come back as
 * "Desayuno", "CMB-001" and 10.
 */
const breakfast: ComboInput = {
  tenantId: testStoreId,
  name: " Desayuno ",
  sku: "cmb-001 ",
  type: "ARMADO",
  components: [
    { productId: "bread", quantity: 1 },
    { productId: "milk", quantity: 2 },
  ],
  promoPrice: 9.995,
  validFrom: null,
  validTo: null,
  isActive: true,
  actorId: "boss",
};
const packs = (combo: Product, quantity: number) => ({
  tenantId: testStoreId,
  comboProductId: combo.id,
  quantity,
  actorId: "boss",
});

test("a combo is a product with the costs of what is in it", async () => {
  const { db, save } = await openCombos();
  const combo = await save({ days: [5], hours: { from: "18:00", to: "02:00" } });
  expect(combo).toMatchObject({
    name: "Desayuno",
    category: "Combos",
    price: 10,
    costPrice: 2.2345,
    currentStock: 0,
    barcode: null,
    combo: { sku: "CMB-001", createdBy: "boss", days: [5] },
  });
  // What the caller gets back is the stored record itself, not an earlier draft of it.
  expect(await db.products.get(combo.id)).toEqual(combo);

  // An empty list of days counts as no days, and the hours are gone because this save doesn't name
  // them. The creator and the creation time survive although somebody else saves.
  const again = await save({ productId: combo.id, actorId: "somebody else", days: [] });
  expect(again.combo).toMatchObject({ createdBy: "boss" });
  expect(again.combo).not.toHaveProperty("days");
  expect(again.combo).not.toHaveProperty("hours");
  expect(again.createdAt).toBe(combo.createdAt);
});

test.each<[string, Partial<ComboInput>, string]>([
  ["no store", { tenantId: "" }, "el combo no pertenece a esta tienda"],
  [
    "a product of another store",
    { components: [{ productId: "foreign", quantity: 1 }] },
    "el combo no pertenece a esta tienda",
  ],
  [
    "another combo inside",
    { sku: "X", components: [{ productId: "first", quantity: 1 }] },
    "otro combo",
  ],
  ["a code that a combo has", { sku: " Cmb-001" }, 'ya lo usa "Desayuno"'],
  ["a barcode that a product has", { sku: "X", barcode: " 7750001" }, 'ya lo usa "Leche"'],
  ["the barcode of a packaging", { sku: "X", barcode: "7750006" }, 'ya lo usa "Leche"'],
])("refuses %s, and stores nothing", async (_case, changes, message) => {
  // The stored combo is put back under the fixed id "first", because the table of cases is written
  // before a generated id exists and one case has to name it as a component.
  const { db, save } = await openCombos();
  const first = await save();
  await db.products.delete(first.id);
  await db.products.add({ ...first, id: "first" });
  await expect(save(changes)).rejects.toThrow(message);
  // Bread, milk, the foreign product and the first combo: a refused save adds no fifth record.
  expect(await db.products.count()).toBe(4);
});

test("what is changed in a form is laid over what another device has saved since", async () => {
  const { combos, save } = await openCombos();
  const { id } = await save();
  // Stands for the other device: it sets a price of 8 and a day after the combo was made.
  await save({ productId: id, promoPrice: 8, days: [5] });
  // The callback receives the combo as it is stored now, so spreading it over breakfast keeps the
  // day and the price, and the name is the one thing that changes.
  await combos.editCombo(testStoreId, id, ({ price, combo }) => ({
    ...breakfast,
    ...combo,
    productId: id,
    promoPrice: price,
    name: "Lonche",
  }));
  expect(await combos.ownedCombo(testStoreId, id)).toMatchObject({
    name: "Lonche",
    price: 8,
    combo: { days: [5] },
  });
});

test("packages are made of what is on the shelf, and every part comes back", async () => {
  const { db, combos, save, stocks } = await openCombos();
  const combo = await save();
  // Five packages take 5 x 1 bread and 5 x 2 milk, which empties both shelves without going below
  // zero.
  await combos.assembleCombo(packs(combo, 5));
  expect(await stocks()).toMatchObject({ Pan: 0, Leche: 0, Desayuno: 5 });
  // Units that come in mark a product as restocked and units that go out don't: assembling marks
  // the pack, taking apart marks the bread.
  expect((await db.products.get(combo.id))?.restockedAt).toBeDefined();
  expect((await db.products.get("bread"))?.restockedAt).toBeUndefined();

  await combos.disassembleCombo(packs(combo, 5));
  expect(await stocks()).toMatchObject({ Pan: 5, Leche: 10, Desayuno: 0 });
  expect((await db.products.get("bread"))?.restockedAt).toBeDefined();
  const events = await db.syncQueue.toArray();
  // Sorted, so the expectation doesn't depend on the order in which the queue returns its events.
  expect(events.map(({ eventType, payload }) => [eventType, payload.type]).sort()).toEqual([
    ["ADJUST_STOCK", "COMBO_ASSEMBLE"],
    ["ADJUST_STOCK", "COMBO_DISASSEMBLE"],
  ]);
});

test("a dish in a package has no stock that could be missing or come back", async () => {
  const { db, combos, save, stocks } = await openCombos();
  // Stock 0 would block five packages if bread were an ordinary product; as a dish it is passed
  // over in both directions.
  await db.products.update("bread", { isMenuItem: true, currentStock: 0 });
  const combo = await save();
  await combos.assembleCombo(packs(combo, 5));
  expect(await stocks()).toMatchObject({ Pan: 0, Leche: 0, Desayuno: 5 });
  await combos.disassembleCombo(packs(combo, 5));
  expect(await stocks()).toMatchObject({ Pan: 0, Leche: 10, Desayuno: 0 });
});

test("packages cost what was in them when they were made, also after the combo is saved again", async () => {
  const { db, combos, save } = await openCombos();
  const combo = await save();
  // Waits for the step and then reads the stored cost, so each line below checks the state that
  // the one before it left behind.
  const costAfter = async (step: Promise<unknown>) => {
    await step;
    return (await db.products.get(combo.id))?.costPrice;
  };
  // The package is made at 2.2345, and the average kept on the product is rounded to 2.23.
  expect(await costAfter(combos.assembleCombo(packs(combo, 1)))).toBe(2.23);
  await db.products.update("milk", { costPrice: 1.5 });
  // At the new milk price the parts cost 1.2345 + 2 x 1.5 = 4.2345, but a package still stands, so
  // saving must not replace its cost.
  expect(await costAfter(save({ productId: combo.id, promoPrice: 12 }))).toBe(2.23);
  // (1 x 2.23 + 3 x 4.2345) / 4 = 3.733, kept as 3.73.
  expect(await costAfter(combos.assembleCombo(packs(combo, 3)))).toBe(3.73); // one at 2.23, three at 4.2345
  expect(await costAfter(combos.disassembleCombo(packs(combo, 4)))).toBe(3.73);
  const moves = await db.packMoves.toArray();
  // Moves keep the unrounded cost of the packages made. Taking apart records none, and sorting
  // puts undefined last.
  expect(moves.map(({ unitCost }) => unitCost).sort()).toEqual([2.2345, 4.2345, undefined]);
});

test("the card of a pack ends with the catalogue's cost, whatever its parts cost later", async () => {
  const { db, combos, save } = await openCombos();
  const { id } = await save();
  // Written past the service, so this one package has no move behind it and is covered by the
  // opening cost of 2.2345 alone.
  await db.products.update(id, { currentStock: 1 }); // as it is copied for a new store
  await db.products.update("milk", { costPrice: 1.5 });
  await combos.assembleCombo(packs(await combos.ownedCombo(testStoreId, id), 3));
  const card = await loadKardex(testStoreId, id, db);
  const thisMonth = periodRange({ kind: "MONTH", ...monthAt(new Date()) });
  const rows = card ? buildKardexRows(card.movements, card.product, thisMonth) : [];
  // The opening unit shows 2.23. After three more at 4.2345 the average is (2.2345 + 12.7035) / 4
  // = 3.7345, and the card must end on the same rounded figure as the product.
  expect(rows.map(({ unitCost }) => unitCost)).toEqual([2.23, card?.product.costPrice]);
});

test("of five packages one stays sold, and every other part comes back", async () => {
  const { db, combos, save, stocks } = await openCombos();
  // The till works on the same database, so its sales lower the stock that the combo service
  // reads.
  const { sales, deviceSeries } = openTestTill({ db });
  const corrections = new SaleCorrectionService(db, sales, deviceSeries);
  const shift = testShift();
  await db.cashShifts.add(shift);
  const combo = await save();
  await combos.assembleCombo(packs(combo, 5));

  for (const id of ["first", "second"]) {
    const item = testSaleItem({ id: `${id}-1`, saleId: id, productId: combo.id, quantity: 1 });
    const sale = testSale({ id, items: [item] });
    await sales.processSaleTransaction({ tenantId: testStoreId, sale });
  }
  // Selling takes the package off the shelf, not its parts: 5 - 2 = 3, with bread and milk still
  // at 0.
  expect(await stocks()).toMatchObject({ Pan: 0, Leche: 0, Desayuno: 3 });
  await corrections.cancelSale({
    saleId: "second",
    reason: "Error",
    currentShift: shift,
    currentUser: testUser({ role: "ADMIN" }),
  });
  // The cancelled sale returned its package, so four can be opened: 4 bread and 8 milk come back,
  // and the parts of the fifth stay sold.
  await combos.disassembleCombo(packs(combo, 4));
  expect(await stocks()).toMatchObject({ Pan: 4, Leche: 8, Desayuno: 0 });
});

test("a move that isn't possible changes nothing", async () => {
  const { db, combos, save, stocks } = await openCombos();
  const combo = await save();
  // Two packages use 4 of these 5 units, which leaves 1 where the next package needs 2.
  await db.products.update("milk", { currentStock: 5 });
  await combos.assembleCombo(packs(combo, 2));
  const before = await stocks();

  // Bread comes first in the list and has already been lowered when milk turns out short, so the
  // unchanged stock below also proves that the transaction was rolled back.
  await expect(combos.assembleCombo(packs(combo, 1))).rejects.toThrow(
    'Stock insuficiente de "Leche". Disponible: 1, necesario: 2',
  );
  await expect(combos.disassembleCombo(packs(combo, 3))).rejects.toThrow(
    "Solo hay 2 paquetes armados",
  );
  for (const quantity of [0, 1.5, -1]) {
    await expect(combos.assembleCombo(packs(combo, quantity))).rejects.toThrow("entero mayor a 0");
  }
  expect(await stocks()).toEqual(before);
  // Just the one successful assembly is queued; the refused moves left no event.
  expect(await db.syncQueue.count()).toBe(1);
  // Needs a code of its own, because the first combo still holds CMB-001.
  const virtual = await save({ sku: "V", type: "VIRTUAL" });
  await expect(combos.assembleCombo(packs(virtual, 1))).rejects.toThrow("Solo los combos armados");
});

test("while packages stand there, what is in them stays, and so does the combo", async () => {
  const { db, combos, save } = await openCombos();
  const combo = await save();
  await combos.assembleCombo(packs(combo, 2));
  const { id: productId } = combo;

  // A new price leaves type and components alone, so it is accepted and both packages stay
  // counted.
  expect(await save({ productId, promoPrice: 7 })).toMatchObject({ price: 7, currentStock: 2 });
  const [first] = breakfast.components;
  const other = { productId, components: first ? [first] : [] };
  await expect(save(other)).rejects.toThrow("Desarma los paquetes armados antes de cambiar");
  const stays = "Desarma los paquetes armados antes de eliminar el combo";
  await expect(combos.deleteCombo(testStoreId, productId)).rejects.toThrow(stays);
  // Deleting through the inventory must not get round the rule, since a combo is an ordinary
  // record of the product table.
  await expect(new InventoryService(db).deleteProduct(productId, testStoreId)).rejects.toThrow(
    stays,
  );

  // With no package left, the same change of components that was refused above goes through.
  await combos.disassembleCombo(packs(combo, 2));
  expect(await save(other)).toMatchObject({ currentStock: 0 });
  await combos.setComboActive(testStoreId, productId, false);
  expect((await combos.ownedCombo(testStoreId, productId)).combo.isActive).toBe(false);
  await combos.deleteCombo(testStoreId, productId);
  // A deleted combo gets the same answer as one of another store, while a product that exists but
  // holds no combo gets its own message.
  await expect(combos.ownedCombo(testStoreId, productId)).rejects.toThrow("no pertenece");
  await expect(combos.ownedCombo(testStoreId, "bread")).rejects.toThrow("no es un combo");
});

test("a combo stays as long as a repair has to charge it", async () => {
  const { db, combos, save } = await openCombos();
  const { id: productId } = await save();
  await db.serviceOrders.add(testServiceOrder({ number: "OS01-000071", status: "LISTO" }));
  // The line points at the combo by its product id; that reference is what blocks the deletion.
  await db.serviceOrderLines.add(testServiceLine({ kind: "PRODUCT", productId }));
  await expect(combos.deleteCombo(testStoreId, productId)).rejects.toThrow(
    "es parte de la orden OS01-000071",
  );
  expect(await db.products.get(productId)).toBeDefined();
});

test("events without a name or a day are left out", async () => {
  const { db, combos } = await openCombos();
  await db.tenants.add(testTenant());
  // The spaces around the name are trimmed on saving. Of the two variants below, one has a name of
  // spaces alone and the other a date without leading zeros.
  const event = { id: "1", name: " Peru vs Brasil ", date: "2026-07-01", kind: "PARTIDO" };
  await combos.saveComboEvents(testStoreId, [
    event,
    { ...event, name: " " },
    { ...event, date: "2026-7-1" },
  ]);
  expect((await db.tenants.get(testStoreId))?.comboEvents).toEqual([
    { ...event, name: "Peru vs Brasil" },
  ]);
  // No store has this id, so there is no record to update, and the call must fail instead of
  // passing silently.
  await expect(combos.saveComboEvents("gone", [event])).rejects.toThrow("no pertenece");
});

test("the history has the sales that stand, with their lines, and what was thrown away", async () => {
  const { db, combos } = await openCombos();
  const since = "2026-07-02T00:00:00.000Z";
  const sale = testSale({ id: "bare", createdAt: since });
  // One sale lies exactly on the limit and counts; the others fall out by a millisecond, by being
  // cancelled and by belonging to another store.
  await db.sales.bulkAdd([
    { ...sale, items: [] },
    testSale({ id: "before", createdAt: "2026-07-01T23:59:59.999Z" }),
    testSale({ id: "void", createdAt: since, status: "CANCELLED" }),
    testSale({ id: "elsewhere", createdAt: since, tenantId: "other" }),
  ]);
  // The sale itself is stored without items, so its lines can come back only from their own table.
  const lines = sale.items.map((item) => ({ ...item, saleId: "bare" }));
  await db.saleItems.bulkAdd(lines);
  await db.stockAdjustments.bulkAdd([
    stockAdjustment(bread, { id: "now", createdAt: since }),
    stockAdjustment(bread, { id: "material", createdAt: since, itemType: "RAW_MATERIAL" }),
    stockAdjustment(bread, { id: "then", createdAt: "2026-07-01T00:00:00.000Z" }),
  ]);

  const { sales, waste } = await combos.loadHistory(testStoreId, since);
  expect(sales).toEqual([{ ...sale, items: lines }]);
  // The limit counts here too. The raw material is left out although its moment fits, and so is
  // the older adjustment.
  expect(waste.map(({ id }) => id)).toEqual(["now"]);
});

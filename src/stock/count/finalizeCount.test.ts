/*
 * Runs the finishing of a count against a test database and checks the stock, the adjustments and
 * the session record it leaves. Most tests take the same path: products are stored, the database
 * is changed behind the screen's back, and the old copies are then finished with counts made at
 * `at`. What decides the outcome is whether a movement came before or after that moment. The last
 * test also follows an open count from its first entry to its removal.
 */
import { expect, test } from "vitest";
import { ComboService } from "#combos/comboService";
import type { Product } from "#core/db/records/product";
import {
  testProduct,
  testSale,
  testSaleItem,
  testStoreId,
  testTenant,
  testTransfer,
  testTransferItem,
  testUser,
} from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { type CountEntry, countItem } from "./countRules";
import { CountService } from "./countService";
import { finalizePhysicalInventorySession } from "./finalizeCount";
import type { FinishedCount } from "./finishedCountRules";
import { RunningCount } from "./runningCount";

/**
 * The moment of every count made with `found`. Sales, transfers and other counts in the tests are
 * placed before or after it.
 */
const at = "2026-07-01T15:00:00.000Z";

/** Somebody found `count` of a product when the books said `systemStock`. */
const found = (product: Product, count: number, fields: Partial<CountEntry> = {}) =>
  countItem(product, { count, at, systemStock: product.currentStock, ...fields });

/**
 * The blank auditor name is deliberate: records then carry the signed-in user's name, as the first
 * test expects in `authorizedBy`.
 */
const finished = (
  countItemsSummary: FinishedCount["countItemsSummary"],
  fields: Partial<FinishedCount> = {},
): FinishedCount => ({
  currentTenant: testTenant(),
  currentUser: testUser(),
  sessionAuditorName: " ",
  countItemsSummary,
  ...fields,
});

/**
 * Stores the products as the screen knows them. Tests that need newer books change the rows
 * afterwards and still pass the old copies to `finalize`.
 */
async function openStore(products: readonly Product[]) {
  const db = openTestDatabase();
  await db.products.bulkAdd(products);
  return { db, finalize: (count: FinishedCount) => finalizePhysicalInventorySession(db, count) };
}

test("what was found replaces the stock, and what moved since then stays moved", async () => {
  const milk = testProduct({ id: "milk", name: "Leche", costPrice: 1.5 });
  const { db, finalize } = await openStore([milk]);
  // Two hours pass: a till sells three, and the price goes up.
  await db.products.update("milk", { currentStock: 7, price: 5.2 });
  // Sold two hours after the count, so the books stood at 7 + 3 = 10 when 8 were found. The
  // difference is -2, and today's 7 becomes 5.
  await db.sales.add(saleOf("milk", 3, "2026-07-01T17:00:00.000Z"));

  const notes = "caja rota";
  const session = await finalize(
    finished([found(milk, 8, { reason: "ROTURA_ACCIDENTAL", notes })]),
  );

  // The new price survives because the stored row is the base of the write, not the copy from the
  // screen. `lastCount` keeps the 8 that were found, not the 5 that are left now.
  expect(await db.products.get("milk")).toEqual({
    ...milk,
    currentStock: 5,
    price: 5.2,
    lastCount: { id: session.id, at, stock: 8 },
    updatedAt: session.createdAt,
  });
  // The adjustment holds the size of the loss as a positive number: 2 units at a cost of 1.5 make
  // 3. The session below shows the same loss with a minus.
  expect(await db.stockAdjustments.toArray()).toMatchObject([
    {
      itemId: "milk",
      quantity: 2,
      costImpact: 3,
      reason: "ROTURA_ACCIDENTAL",
      notes: `Ajuste por Toma de Inventario ${session.sessionNumber}. caja rota`,
      authorizedBy: "Rosa Quispe",
      createdAt: session.createdAt,
    },
  ]);
  expect(session.items).toMatchObject([{ systemStock: 10, difference: -2, discrepancyCost: -3 }]);
  expect(await db.physicalInventorySessions.toArray()).toEqual([session]);
});

const saleOf = (productId: string, quantity: number, createdAt: string) =>
  testSale({ id: createdAt, createdAt, items: [testSaleItem({ productId, quantity })] });

test("what another till counted or sold before, and is known by now, is no loss once more", async () => {
  const bread = testProduct({ id: "bread", currentStock: 118 });
  const milk = testProduct({ id: "milk", currentStock: 20 });
  const { db, finalize } = await openStore([bread, milk]);
  // Both were counted here before the other till's count of the bread and its earlier sale of milk arrived.
  const lastCount = { id: "other", at: "2026-07-01T14:59:00.000Z", stock: 110 };
  // The other count is a minute older than this one, so its 110 is what the books should have said
  // here, not the 118 on the screen.
  await db.products.update("bread", { currentStock: 110, lastCount });
  // This sale came before the count, so it isn't added back: the books stood at 17, and finding 16
  // lacks one. Against the screen's 20 it would have looked like four.
  await db.sales.add(saleOf("milk", 3, "2026-07-01T14:00:00.000Z"));
  await db.products.update("milk", { currentStock: 17 });

  const reason = "MERMA_NATURAL";
  const session = await finalize(
    finished([found(bread, 110, { reason }), found(milk, 16, { reason })]),
  );
  expect(session).toMatchObject({
    totalDiscrepancyUnits: 1,
    items: [
      { productId: "bread", systemStock: 110, difference: 0 },
      { productId: "milk", systemStock: 17, difference: -1, reason },
    ],
  });
  // The bread was given a reason too, but with no difference left there is nothing to explain and
  // the reason is dropped.
  expect(session.items[0]).not.toHaveProperty("reason");
  expect(await db.stockAdjustments.toArray()).toMatchObject([{ itemId: "milk", quantity: 1 }]);
  const stocks = (await db.products.toArray()).map(({ currentStock }) => currentStock);
  expect(stocks).toEqual([110, 16]);
});

test("goods that came from and went to another store after the count are no difference", async () => {
  const milk = testProduct({ id: "milk", name: "Leche" });
  const { db, finalize } = await openStore([milk]);
  const later = "2026-07-01T17:00:00.000Z";
  // The incoming line carries the other store's product id, so it can't be tied to the milk here
  // by id.
  const item = testTransferItem({ productId: "theirs", productName: "Leche", quantitySent: 12 });
  const here = { originStoreId: "branch", destinationStoreId: testStoreId };
  await db.storeTransfers.bulkAdd([
    testTransfer({
      ...{ ...here, id: "in", receivedAt: later },
      items: [{ ...item, quantityReceived: 2, quantityShelved: 12 }], // two boxes there, 12 pieces here
    }),
    testTransfer({
      id: "out",
      items: [{ ...item, productId: "milk", quantitySent: 4 }],
      sentAt: later,
    }),
  ]);
  // Ten were there at the count, 12 came in and 4 went out. Taking both back, 18 - 12 + 4 = 10, so
  // nothing differs. Reckoning with the 2 boxes received instead of the 12 pieces shelved would
  // give 20.
  await db.products.update("milk", { currentStock: 18 });

  const session = await finalize(finished([found(milk, 10)]));
  expect(session.items).toMatchObject([{ systemStock: 10, difference: 0 }]);
  expect((await db.products.get("milk"))?.currentStock).toBe(18);
});

test("packs made while somebody counts explain what then lacks and what there is more of", async () => {
  const croissant = testProduct({ id: "croissant", currentStock: 30 });
  const box = testProduct({
    id: "box",
    currentStock: 3,
    combo: {
      ...{ type: "ARMADO", sku: "CMB-001", isActive: true, createdBy: "boss" },
      ...{ validFrom: null, validTo: null },
      components: [{ productId: "croissant", quantity: 4 }],
    },
  });
  const { db, finalize } = await openStore([croissant, box]);
  const move = { tenantId: testStoreId, comboProductId: "box", quantity: 1, actorId: "user-1" };
  // One box uses up four croissants: the stored stocks go from 30 to 26 and from 3 to 4.
  await new ComboService(db).assembleCombo(move);
  const session = await finalize(finished([found(croissant, 30), found(box, 3)]));
  // The counts of 30 and 3 fit the books from before the assembly, so the finish must leave 26 and
  // 4 alone rather than set the old numbers again.
  expect(session.items.map(({ difference }) => difference)).toEqual([0, 0]);
  const stock = async (id: string) => (await db.products.get(id))?.currentStock;
  expect([await stock("croissant"), await stock("box")]).toEqual([26, 4]);
});

test("a count that nobody made can't be finished", async () => {
  const milk = testProduct();
  const { db, finalize } = await openStore([milk]);
  // The item is on the list but has no entry, which is not the same as a count of zero.
  await expect(finalize(finished([countItem(milk)]))).rejects.toThrow(
    "Todavía no contaste ningún producto",
  );
  expect(await db.physicalInventorySessions.count()).toBe(0);
});

test("a surplus says so, and a difference that nobody explained is unknown", async () => {
  const milk = testProduct();
  const { db, finalize } = await openStore([milk]);
  const { sessionNumber } = await finalize(finished([found(milk, 12)]));
  // The quantity is positive for a surplus as well; `isSurplus` alone tells it from a loss. With
  // no notes typed, the text ends after the session number.
  expect(await db.stockAdjustments.toArray()).toMatchObject([
    {
      quantity: 2,
      isSurplus: true,
      reason: "MERMA_DESCONOCIDA",
      notes: `Ajuste por Toma de Inventario ${sessionNumber}.`,
    },
  ]);
});

test("a product keeps its count also where the books were right, but only if somebody looked", async () => {
  const counted = testProduct({ id: "counted" });
  const skipped = testProduct({ id: "skipped" });
  const { db, finalize } = await openStore([counted, skipped]);
  const session = await finalize(finished([found(counted, 10), countItem(skipped)]));

  // Finding 10 where the books say 10 still leaves a `lastCount`, while the product nobody looked
  // at must stay exactly as it was.
  expect((await db.products.get("counted"))?.lastCount).toEqual({ id: session.id, at, stock: 10 });
  expect(await db.products.get("skipped")).toEqual(skipped);
  expect(session).toMatchObject({ totalDiscrepancyUnits: 0, items: [{}, { isUncounted: true }] });
  // The mark is absent on counted items, not false.
  expect(session.items[0]).not.toHaveProperty("isUncounted");
  expect(await db.stockAdjustments.count()).toBe(0);
});

test("a count that is finished in two windows moves the stock once", async () => {
  const milk = testProduct();
  const { db, finalize } = await openStore([milk]);
  // The first finish stores `at` in `lastCount`. The second brings a count of the same moment,
  // which is no newer, so it skips the product and writes no second adjustment.
  for (const window of [1, 2]) await finalize(finished([found(milk, 8)], { notes: `${window}` }));
  expect((await db.products.get(milk.id))?.currentStock).toBe(8);
  expect(await db.stockAdjustments.count()).toBe(1);
});

test("less than a gram is no difference, and still leaves the shelf with what was weighed", async () => {
  const cheese = testProduct({ unit: "KG", currentStock: 1.2004 });
  const { db, finalize } = await openStore([cheese]);
  await finalize(finished([found(cheese, 1.2)]));
  // The 0.0004 between books and scale is too small for a difference and gets no adjustment, yet
  // it is taken off the stock so that exactly 1.2 remains.
  expect((await db.products.get(cheese.id))?.currentStock).toBe(1.2);
  expect(await db.stockAdjustments.count()).toBe(0);
});

// Each product is left alone for its own reason: the first is no longer stored, the second belongs
// to another tenant, and the third has a count from an hour after this one.
test("what is gone, of another store or was counted later stays as it is", async () => {
  const gone = testProduct({ id: "gone" });
  const foreign = testProduct({ id: "foreign", tenantId: "tenant-2" });
  const lastCount = { id: "later", at: "2026-07-01T16:00:00.000Z", stock: 4 };
  const recounted = testProduct({ id: "recounted", currentStock: 4, lastCount });
  const { db, finalize } = await openStore([foreign, recounted]);
  const { items } = await finalize(
    finished([gone, foreign, recounted].map((product) => found(product, 1))),
  );
  // The session still lists all three, although none of them is changed.
  expect(items).toHaveLength(3);
  expect(await db.products.bulkGet(["gone", "foreign", "recounted"])).toEqual([
    undefined,
    foreign,
    recounted,
  ]);
  expect(await db.stockAdjustments.count()).toBe(0);
});

test("all stores of a business share the numbers of their records; a brand's count has only its products", async () => {
  const gloria = testProduct({ id: "milk", brand: "GLORIA", tenantId: "branch" });
  const other = testProduct({ id: "bread", tenantId: "branch" });
  const { db, finalize } = await openStore([gloria, other]);
  // Uses up the first number of the year in the main store, so the branch's session below has to
  // get 0002.
  await finalize(finished([found(other, 10)]));
  const branch = testTenant({ id: "branch", parentTenantId: testStoreId, storeName: "Sur" });
  // Written in another case than the product's "GLORIA" and still a match. The bread falls outside
  // the brand and is missing from the session, although it was counted.
  const scope = { kind: "BRAND", brand: "Gloria" } as const;
  const session = await finalize(
    finished([found(gloria, 3), found(other, 3)], {
      currentTenant: branch,
      sessionAuditorName: " Elena ",
      scope,
    }),
  );
  expect(session).toMatchObject({
    tenantId: testStoreId,
    storeId: "branch",
    storeName: "Sur",
    conductedByUserName: "Elena",
    signedInUserName: "Rosa Quispe",
    sessionNumber: `INV-${new Date().getFullYear()}-0002`,
    scope,
    items: [{ productId: "milk" }],
  });
  const [lost] = await db.stockAdjustments.where("itemId").equals("milk").toArray();
  expect(lost?.authorizedBy).toBe("Elena (sesión de Rosa Quispe)"); // anybody's name can be typed
  // The list is empty too, but the blank store id is reported first, because the store is checked
  // before the counts.
  await expect(finalize(finished([], { currentTenant: testTenant({ id: " " }) }))).rejects.toThrow(
    "no hay una tienda activa",
  );
});

test("a count under way outlives a pulled plug, also one in the moment when it is finished", async () => {
  const products = Array.from({ length: 500 }, (_, index) =>
    testProduct({ id: `product-${index}` }),
  );
  const { db, finalize } = await openStore(products);
  const counts = new CountService(db);
  const details = { scope: { kind: "ALL" }, auditorName: "Rosa" } as const;
  const running = new RunningCount(counts, testStoreId, { details, entries: new Map() });
  running.start();
  // Nothing is awaited between the entries; `kept` further down waits until they are stored.
  for (const product of products) running.enter(product, 4);
  running.explain("product-7", { reason: "OTRO" });
  // The first reading starts over from the 4 that was typed and gives 6; the next one adds to it
  // and gives 12.
  expect(running.read(testProduct({ id: "product-8" }), 6)).toBe(6);
  expect(running.read(testProduct({ id: "product-8" }), 6)).toBe(12);

  await running.kept();
  // Read back from the database and not from `running`, as it would be after a restart. The items
  // below are built from these entries.
  const kept = await counts.readOpenCount(testStoreId);
  expect(kept.details).toEqual(details);
  expect(kept.entries.size).toBe(500);
  expect(kept.entries.get("product-7")).toMatchObject({ count: 4, reason: "OTRO" });
  expect(kept.entries.get("product-8")?.count).toBe(12);

  const items = products.map((product) => countItem(product, kept.entries.get(product.id)));
  const unplug = () => {
    throw new Error("unplugged");
  };
  // The session is added after the stock and the adjustments, so failing right there shows that
  // writes already made are taken back.
  db.physicalInventorySessions.hook("creating", unplug);
  await expect(finalize(finished(items))).rejects.toThrow("unplugged");
  expect(await db.products.bulkGet(products.map(({ id }) => id))).toEqual(products);
  expect(await db.stockAdjustments.count()).toBe(0);
  // The open count must survive the failure as well, or there would be nothing left to finish
  // again.
  expect((await counts.readOpenCount(testStoreId)).entries).toEqual(kept.entries);

  db.physicalInventorySessions.hook("creating").unsubscribe(unplug);
  await finalize(finished(items));
  // With the hook gone, the same items go through: 4 found of each product gives 500 adjustments,
  // and the open count is cleared.
  expect(await db.stockAdjustments.count()).toBe(500);
  expect((await counts.readOpenCount(testStoreId)).entries.size).toBe(0);
});

/*
 * Runs WasteService against a test database and checks what one write-off leaves behind: the
 * item's stock, the adjustment and the entry in the sync queue. openWaste fills the database and
 * returns throwAway, which sends a valid request with only the named fields changed. Refused
 * requests must leave all of these as they were.
 */
import { expect, test } from "vitest";
import { bakeryMaterials } from "../../../testing/pages/workshop";
import { testProduct, testStoreId } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { InventoryService } from "../inventoryService";
import { WasteService } from "./wasteService";

/**
 * Taken from the method's own signature, so the requests here can't drift from what the service
 * accepts.
 */
type Request = Parameters<WasteService["recordWasteAdjustment"]>[0];

async function openWaste(stock = 3) {
  const db = openTestDatabase();
  const product = testProduct({ currentStock: stock });
  await db.products.add(product);
  await db.rawMaterials.bulkAdd([...bakeryMaterials]);
  const waste = new WasteService(db, new InventoryService(db));
  // The changes are spread last, so they override the defaults, and a test names only what it is
  // about.
  const throwAway = (changes: Partial<Request>) =>
    waste.recordWasteAdjustment({
      tenantId: testStoreId,
      itemType: "PRODUCT",
      selectedProduct: product,
      selectedItemId: product.id,
      qty: 1,
      currentUnit: "unidades",
      unitCost: product.costPrice,
      reason: "VENCIMIENTO",
      notes: "",
      authorizedBy: "Rosa Quispe",
      ...changes,
    });
  return { db, waste, product, throwAway };
}

test.each([
  ["some of it", 3, 1, 2],
  ["more than there is", 3, 5, 0],
  ["what stands below zero already", -4, 1, -4],
  ["what computers make of 1.6 less 0.3", 1.6, 0.3, 1.3],
])("throwing away %s", async (_case, stock, qty, left) => {
  const { db, product, throwAway } = await openWaste(stock);
  await throwAway({ qty });
  expect((await db.products.get(product.id))?.currentStock).toBe(left);
  // The record keeps the full quantity even where stock gives less: 5 thrown away of 3 leaves 0 in
  // stock, but 5 on record.
  expect(await db.stockAdjustments.toArray()).toMatchObject([{ quantity: qty }]);
});

test("what was lost is kept at cost, and asks for a sync cycle", async () => {
  const { db, waste, throwAway } = await openWaste();
  // 3 times 1.005 is 3.015 and has to become 3.02, although floating point holds 1.005 slightly
  // too low. The notes are blanks only, so that the record should carry none.
  const answer = await throwAway({ qty: 3, unitCost: 1.005, notes: "  " });
  expect(answer).toEqual({ itemName: "Empanada de carne" });

  const [adjustment] = await waste.getStockAdjustments(testStoreId);
  expect(adjustment).toMatchObject({ costImpact: 3.02, authorizedBy: "Rosa Quispe" });
  expect(adjustment).not.toHaveProperty("notes");
  // The queued event carries the whole adjustment and its very time, so the two can't disagree.
  expect(await db.syncQueue.toArray()).toMatchObject([
    { eventType: "ADJUST_STOCK", payload: { adjustment }, createdAt: adjustment?.createdAt },
  ]);
});

test("nobody writes off what another store has, and a refusal leaves nothing behind", async () => {
  const { db, product, throwAway } = await openWaste();
  // Products and raw materials are refused with different messages, so both kinds are tried.
  const flour = { itemType: "RAW_MATERIAL", selectedItemId: "flour" } as const;
  await expect(throwAway({ tenantId: "other" })).rejects.toThrow("ajustar stock de otra tienda");
  await expect(throwAway({ tenantId: "other", ...flour })).rejects.toThrow(
    "ajustar insumo de otra tienda",
  );
  await expect(throwAway({ tenantId: "" })).rejects.toThrow("tenantId es obligatorio");
  // NaN needs its own case: every comparison with it is false, so a check for qty <= 0 alone would
  // let it pass.
  for (const qty of [Number.NaN, 0, -1]) {
    await expect(throwAway({ qty })).rejects.toThrow("Ingrese una cantidad valida mayor a cero.");
  }
  // Stock, records and queue are all looked at, since a refusal that came halfway would show in
  // only some of them.
  expect((await db.products.get(product.id))?.currentStock).toBe(3);
  expect((await db.rawMaterials.get("flour"))?.currentStock).toBe(8);
  expect(await db.stockAdjustments.count()).toBe(0);
  expect(await db.syncQueue.count()).toBe(0);
});

test("what somebody deleted meanwhile was lost all the same", async () => {
  const { db, throwAway } = await openWaste();
  // The request still holds the product as it was chosen, so the loss can be recorded without the
  // stored one, which must not come back.
  await db.products.clear();
  await throwAway({});
  expect(await db.stockAdjustments.count()).toBe(1);
  expect(await db.products.count()).toBe(0);
});

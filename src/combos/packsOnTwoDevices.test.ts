import { afterAll, beforeAll, expect, test } from "vitest";
import type { ComboType } from "#core/db/records/product";
import { InventoryService } from "#stock/inventoryService";
import { loadKardex } from "#stock/stockCard/loadKardex";
import { startTestBackend, type TestBackend } from "../../testing/backend/testBackend";
import { testProduct, testSale, testSaleItem, testShift } from "../../testing/records";
import { openTill, type TestTill } from "../../testing/sync/testTill";
import { openTestTill } from "../../testing/testTill";
import { ComboService } from "./comboService";

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.stop());

/** Two devices of a shop with 6 breads, 6 milks and a combo of one each. */
async function openShop(type: ComboType = "ARMADO") {
  const [storeId = ""] = await backend.addBusiness();
  const tills = [await openTill(backend, storeId), await openTill(backend, storeId)] as const;
  const [{ db }] = tills;
  const shelf = { tenantId: storeId, currentStock: 6 };
  await db.products.bulkAdd([
    testProduct({ ...shelf, id: "bread", name: "Pan" }),
    testProduct({ ...shelf, id: "milk", name: "Leche" }),
  ]);
  const { id } = await new ComboService(db).saveCombo({
    tenantId: storeId,
    name: "Pack",
    sku: "CMB-001",
    type,
    components: ["bread", "milk"].map((productId) => ({ productId, quantity: 1 })),
    promoPrice: 5,
    validFrom: null,
    validTo: null,
    isActive: true,
    actorId: "boss",
  });
  await syncAll(tills);
  const assemble = ({ db }: TestTill, quantity: number) =>
    new ComboService(db).assembleCombo({
      tenantId: storeId,
      comboProductId: id,
      quantity,
      actorId: "boss",
    });
  return { tills, storeId, comboId: id, assemble };
}

async function syncAll(tills: readonly TestTill[]): Promise<void> {
  for (let round = 0; round < 3; round++) {
    for (const till of tills) expect(await till.sync()).toMatchObject({ success: true });
  }
}

const stocksOf = async ({ db }: TestTill) =>
  Object.fromEntries((await db.products.toArray()).map((one) => [one.name, one.currentStock]));

test("packages made while another device deletes the combo bring it back", async () => {
  const { tills, storeId, comboId, assemble } = await openShop();
  const [a, b] = tills;
  await new ComboService(a.db).deleteCombo(storeId, comboId);
  await a.sync();
  await assemble(b, 3);
  await syncAll(tills);
  for (const till of tills) expect(await stocksOf(till)).toEqual({ Pan: 3, Leche: 3, Pack: 3 });
});

test("two devices that use up the same goods lose nothing, and what is missing shows", async () => {
  const { tills, storeId, assemble } = await openShop();
  const [a, b] = tills;
  await assemble(a, 6);
  await assemble(b, 5);
  await syncAll(tills);
  for (const till of tills) {
    expect(await stocksOf(till)).toEqual({ Pan: -5, Leche: -5, Pack: 11 });
    const owed = await new InventoryService(till.db).getNegativeStock(storeId);
    expect(owed.map(({ name }) => name).sort()).toEqual(["Leche", "Pan"]);
    const card = await loadKardex(storeId, "bread", till.db);
    expect(
      card?.movements.map(({ kind, document, quantity }) => [kind, document, quantity]),
    ).toEqual(
      expect.arrayContaining([
        ["PACKING", "Pack", -6],
        ["PACKING", "Pack", -5],
      ]),
    );
  }
});

test("a pack sold on two tills, one of them offline, takes its parts from one shelf", async () => {
  const { tills, storeId, comboId } = await openShop("VIRTUAL");
  const [a, b] = tills;
  await a.db.cashShifts.add(testShift({ id: "shift", tenantId: storeId }));
  await syncAll(tills);
  b.network = "off";
  for (const [id, { db }] of [
    ["at a", a],
    ["at b", b],
  ] as const) {
    const item = testSaleItem({ id: `${id}-1`, saleId: id, productId: comboId, quantity: 2 });
    const sale = testSale({ id, tenantId: storeId, shiftId: "shift", items: [item] });
    await openTestTill({ db }).sales.processSaleTransaction({ tenantId: storeId, sale });
  }
  await a.sync();
  b.network = "on";
  await syncAll(tills);

  for (const till of tills) {
    expect(await stocksOf(till)).toMatchObject({ Pan: 2, Leche: 2 });
    for (const part of ["bread", "milk"]) {
      const card = await loadKardex(storeId, part, till.db);
      expect(card?.movements.map(({ kind, quantity }) => [kind, quantity])).toEqual([
        ["SALE", -2],
        ["SALE", -2],
      ]);
    }
  }
});

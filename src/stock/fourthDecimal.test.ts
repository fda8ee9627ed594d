/*
 * Takes one product through a sale and its cancellation, a combo, a repair, a transfer and a
 * physical count, and checks its stock after each move. The steps share one database record, so
 * each expected figure builds on the one before, and a step can't be moved without working out the
 * numbers again. `toBe` compares exactly: a stock rounded to three decimals fails, and so does one
 * with a floating-point remainder.
 */
import { expect, test } from "vitest";
import { ComboService } from "#combos/comboService";
import { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import {
  testCustomer,
  testProduct,
  testSale,
  testShift,
  testStoreId,
  testTenant,
  testUser,
} from "../../testing/records";
import { newServiceTestLine, newTestIntake, serviceScope } from "../../testing/serviceRecords";
import { repairsAt } from "../../testing/sync/repairs";
import { openTestTill } from "../../testing/testTill";
import { countItem } from "./count/countRules";
import { finalizePhysicalInventorySession } from "./count/finalizeCount";
import { TransferService } from "./transfers/transferService";

const store = testTenant();
const boss = testUser({ id: "boss", role: "ADMIN" });
const now = "2026-07-02T16:00:00.000Z";

test("what a recipe has left keeps its fourth decimal, whatever moves the stock", async () => {
  const till = openTestTill();
  const { db, sales } = till;
  const product = testProduct({ currentStock: 7.3334 });
  const { id: productId } = product;
  // Reads the table each time, because the `product` object keeps the 7.3334 it was made with.
  const stock = async () => (await db.products.get(productId))?.currentStock;
  await db.tenants.add(store);
  await db.customers.add(testCustomer());
  await db.products.add(product);
  await db.cashShifts.add(testShift());

  // The test sale takes 2 units, so 7.3334 becomes 5.3334 until the cancellation puts them back.
  await sales.processSaleTransaction({ tenantId: testStoreId, sale: testSale() });
  expect(await stock()).toBe(5.3334);
  await new SaleCorrectionService(db, sales, till.deviceSeries).cancelSale({
    saleId: "sale-1",
    reason: "Error",
    currentShift: testShift(),
    currentUser: boss,
  });
  expect(await stock()).toBe(7.3334);

  const combos = new ComboService(db);
  const { id: comboProductId } = await combos.saveCombo({
    ...{ tenantId: testStoreId, name: "Docena", sku: "DOC", type: "ARMADO", promoPrice: 20 },
    ...{ validFrom: null, validTo: null, isActive: true, actorId: boss.id },
    components: [{ productId, quantity: 3 }],
  });
  // Two packs of three units take 6 and leave 1.3334; taking the packs apart returns them.
  const packs = { tenantId: testStoreId, comboProductId, quantity: 2, actorId: boss.id };
  await combos.assembleCombo(packs);
  expect(await stock()).toBe(1.3334);
  await combos.disassembleCombo(packs);
  expect(await stock()).toBe(7.3334);

  const repairs = repairsAt(till, 3);
  const repair = newTestIntake();
  // The delivered order has used one unit of this part. That isn't undone, so the steps below
  // start from 6.3334.
  const part = newServiceTestLine({ kind: "PART", productId, unitPriceCents: 0 });
  await repairs.createOrder(repair);
  await repairs.addLines(serviceScope, "repair-1", [part]);
  await repairs.changeStatus(serviceScope, "repair-1", "LISTO", { actorId: boss.id, now });
  await repairs.deliver(serviceScope, "repair-1", { actorId: boss.id, now });
  expect(await stock()).toBe(6.3334);

  const transfers = new TransferService(db);
  // Dispatching takes 1.5 units from the origin at once, 6.3334 to 4.8334, and cancelling returns
  // them.
  const sent = await transfers.dispatchTransfer({
    ...{ origin: store, destination: testTenant({ id: "branch" }), notes: "", user: boss },
    lines: [{ productId, quantity: 1.5 }],
  });
  expect(await stock()).toBe(4.8334);
  await transfers.cancelTransfer(sent.id, boss);
  expect(await stock()).toBe(6.3334);

  // Read again because `product` still says 7.3334. What is found equals the system stock, so the
  // count has no difference to book and must leave the fourth decimal alone.
  const counted = await db.products.get(productId);
  const found = { count: 6.3334, at: new Date().toISOString(), systemStock: 6.3334 };
  await finalizePhysicalInventorySession(db, {
    currentTenant: store,
    currentUser: boss,
    sessionAuditorName: "",
    countItemsSummary: [countItem(counted ?? product, found)],
  });
  expect(await stock()).toBe(6.3334);
});

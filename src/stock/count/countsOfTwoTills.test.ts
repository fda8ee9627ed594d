/*
 * Plays through two tills that count the same product while sales are still on their way between
 * them, against a test backend. Each till has its own database, and they learn of each other only
 * when they sync. The order of sales, counts and syncs is what is tested: moving one step changes
 * what a till knows when it counts.
 */
import { expect, test } from "vitest";
import { describeBackend } from "../../../testing/backend/describeBackend";
import { testProduct, testShift, testTenant, testUser } from "../../../testing/records";
import { sell } from "../../../testing/sync/shop";
import { openTill, type TestTill } from "../../../testing/sync/testTill";
import { buildKardexRows } from "../stockCard/kardexRules";
import { loadKardex } from "../stockCard/loadKardex";
import { type CountItem, countItem } from "./countRules";
import { finalizePhysicalInventorySession } from "./finalizeCount";

const productId = "bread";
const shiftId = "shift-1";
/**
 * A few milliseconds keep the sales before and after a count from sharing its time.
 */
const pause = () => new Promise((done) => setTimeout(done, 3));

async function look({ db }: TestTill, count: number): Promise<CountItem> {
  await pause();
  const product = await db.products.get(productId);
  if (!product) throw new Error("The bread is missing.");
  // Taken between two pauses, so the count is clearly later than the last sale and earlier than
  // the next.
  const at = new Date().toISOString();
  await pause();
  // The books as this till knows them now: 120 for the first till, which hasn't heard of the sale
  // of 2, and 118 for the other.
  return countItem(product, { count, at, systemStock: product.currentStock, reason: "OTRO" });
}

const finish = ({ db, storeId }: TestTill, item: CountItem) =>
  finalizePhysicalInventorySession(db, {
    currentTenant: testTenant({ id: storeId }),
    currentUser: testUser(),
    sessionAuditorName: "",
    countItemsSummary: [item],
  });

describeBackend("two tills that count at the same time", (backend) => {
  test("book a loss once, and the stock card begins with what was there", async () => {
    const [storeId = ""] = await backend().addBusiness();
    const one = await openTill(backend(), storeId);
    const other = await openTill(backend(), storeId);
    const syncAll = async () => {
      // Two rounds, because the first till syncs before the other has sent its news and hears of
      // it only at its second turn.
      for (const till of [one, other, one, other]) {
        expect(await till.sync()).toMatchObject({ success: true });
      }
    };
    await one.db.products.add(
      testProduct({ id: productId, tenantId: storeId, currentStock: 121, costPrice: 0.2 }),
    );
    await one.db.cashShifts.add(testShift({ id: shiftId, tenantId: storeId }));
    await syncAll();

    // The other till's clock runs ahead: what it sold is gone from the shelf all the same when somebody counts.
    const ahead = await sell(other, { shiftId, productId, quantity: 1 });
    // A minute is far more than the test takes, so by its own date this sale lies after both
    // counts.
    await other.db.sales.update(ahead, { createdAt: new Date(Date.now() + 60_000).toISOString() });
    await syncAll();
    await sell(other, { shiftId, productId, quantity: 2 }); // `one` hears of it after it has counted
    const items = [await look(one, 110), await look(other, 110)] as const;
    // Sold after both counts, so it must not pass for a part of the loss.
    await sell(one, { shiftId, productId, quantity: 5 });
    await syncAll();
    // The first count has to reach the other till before that one finishes, or the same loss would
    // be booked again.
    const first = await finish(one, items[0]);
    await syncAll();
    const second = await finish(other, items[1]);
    await syncAll();

    // When they counted, 121 - 1 - 2 = 118 should have been there and 110 were: 8 are missing. The
    // first count has booked them, so the second finds no difference.
    expect([first, second].map(({ items: [item] }) => item?.difference)).toEqual([-8, 0]);
    for (const { db } of [one, other]) {
      // 118 less the 5 sold later and the 8 lost leaves 105 on both tills.
      expect((await db.products.get(productId))?.currentStock).toBe(105);
      // A single adjustment on each till: 8 pieces at 0.2 cost 1.6.
      expect(await db.stockAdjustments.toArray()).toMatchObject([{ quantity: 8, costImpact: 1.6 }]);
      const card = await loadKardex(storeId, productId, db);
      const rows = card && buildKardexRows(card.movements, card.product, wholeYear);
      const firstSale = rows?.find(({ kind }) => kind === "SALE");
      // The sale dated ahead comes later on the card, so the sale of 2 is first: 121 - 2 = 119.
      expect(firstSale).toMatchObject({ exit: 2, balance: 119 });
    }
  });
});

/**
 * About eleven days to either side of now, which takes in the sale dated a minute ahead too.
 */
const wholeYear = { from: new Date(Date.now() - 1e9), to: new Date(Date.now() + 1e9) };

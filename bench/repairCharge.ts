/*
 * Sets the charging of a repair against a plain sale of the same ten products, with few and with
 * many closed orders in the database. Each round turns the lines of one open repair into a cart,
 * charges it through the repair and then sells the same cart directly. Both ways build their
 * request with the same function inside the measured time, so what differs is the work of the two
 * calls.
 */
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";
import type { CartLine } from "#pos/sales/cartRules";
import { buildSaleItems, buildSaleRecord } from "#pos/sales/posSaleBuilder";
import { serviceLinesToCart } from "#serviceOrders/charge/serviceCartRules";
import { testProduct, testShift, testStoreId, testTenant } from "../testing/records";
import { serviceScope, testServiceLine, testServiceOrder } from "../testing/serviceRecords";
import { repairsAt } from "../testing/sync/repairs";
import { openTestTill } from "../testing/testTill";
import type { Bench } from "./page";
import { middleOf, millisecondsOf } from "./timing";

export const benches: readonly Bench[] = [300, 30_000].map((closed) => ({
  name: `Charging ten lines of a repair beside ${closed.toLocaleString("en")} closed orders, next to a sale of ten`,
  run: () => compareCharges(closed),
}));

const rounds = 100;
const products = Array.from({ length: 10 }, (_, index) =>
  testProduct({ id: `part-${index}`, name: `Repuesto ${index}`, currentStock: 1_000_000 }),
);
/**
 * Taken once when the module loads, so the sales and charges of a run all carry the same time.
 */
const now = new Date().toISOString();

/**
 * Gives the same lines whenever it is called with the same order: "open-3" gets "open-3-part-0" to
 * "open-3-part-9". The bench relies on it, storing one result and building the cart from another,
 * so that the line ids sent with the charge match the stored ones.
 */
const linesOf = (orderId: string): ServiceOrderLine[] =>
  products.map(({ id, name }) =>
    testServiceLine({
      id: `${orderId}-${id}`,
      orderId,
      kind: "PART",
      productId: id,
      description: name,
    }),
  );

/** In turns, so that whatever else the computer does slows both alike. */
async function compareCharges(closed: number): Promise<string> {
  const { db, sales } = openTestTill();
  const repairs = repairsAt({ db });
  await db.tenants.add(testTenant());
  await db.cashShifts.add(testShift());
  await db.products.bulkAdd(products);
  const past = Array.from({ length: closed }, (_, index) =>
    testServiceOrder({ id: `past-${index}`, status: "ENTREGADO" }),
  );
  await db.serviceOrders.bulkAdd(past);
  await db.serviceOrderLines.bulkAdd(
    past.map(({ id }) => testServiceLine({ id: `${id}-work`, orderId: id })),
  );
  // One open repair for each round, so no round charges lines that an earlier one has already
  // charged.
  const open = Array.from({ length: rounds }, (_, index) =>
    testServiceOrder({ id: `open-${index}` }),
  );
  await db.serviceOrders.bulkAdd(open);
  await db.serviceOrderLines.bulkAdd(open.flatMap(({ id }) => linesOf(id)));

  // Asks for the next number on each call, so it must run after the previous sale was stored, not
  // for several sales ahead.
  async function requestFor(saleId: string, cart: readonly CartLine[]) {
    const input = {
      ...(await sales.getNextCorrelative(testStoreId, "NOTA_VENTA")),
      saleId,
      targetTenantId: testStoreId,
      shiftId: "shift-1",
      cashierId: "user-1",
      cashierName: "Rosa Quispe",
      documentType: "NOTA_VENTA",
      method: "CASH",
      now,
    } as const;
    return { tenantId: testStoreId, sale: buildSaleRecord(input, buildSaleItems(saleId, cart)) };
  }
  const charged: number[] = [];
  const sold: number[] = [];
  for (const { id } of open) {
    const cart = serviceLinesToCart(linesOf(id), products);
    charged.push(
      await millisecondsOf(async () =>
        repairs.chargeToSale({
          scope: serviceScope,
          orderId: id,
          lineIds: cart.map(({ lineId }) => lineId),
          sale: await requestFor(`repair-${id}`, cart),
          actor: { actorId: "user-1", now },
        }),
      ),
    );
    // The prefixes "repair-" and "sale-" keep the two sales of a round apart, as both take the
    // order's id.
    sold.push(
      await millisecondsOf(async () =>
        sales.processSaleTransaction(await requestFor(`sale-${id}`, cart)),
      ),
    );
  }
  await db.delete();
  // With middle times of 12 ms and 8 ms the answer reads "12.0 ms, 1.50 times the sale's 8.0 ms".
  const [charge, sale] = [middleOf(charged), middleOf(sold)];
  return `${charge.toFixed(1)} ms, ${(charge / sale).toFixed(2)} times the sale's ${sale.toFixed(1)} ms`;
}

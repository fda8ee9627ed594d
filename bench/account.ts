import type { CartLine } from "#pos/sales/cartRules";
import { buildSaleItems, buildSaleRecord } from "#pos/sales/posSaleBuilder";
import type { SaleTransactionRequest } from "#pos/sales/saleRequestRules";
import { OrderEntryService } from "#salon/account/orderEntryService";
import { OpenOrderService } from "#salon/orders/openOrderService";
import { orderLinesToCart } from "#salon/orders/orderCartRules";
import { testProduct, testShift, testStoreId, testTenant } from "../testing/records";
import { salonScope, testOrder, testOrderLine } from "../testing/salonRecords";
import { openTestTill } from "../testing/testTill";
import type { Bench } from "./page";
import { middleOf, millisecondsOf } from "./timing";

/** Accounts are never deleted: these are of a few days, and of years. */
export const benches: readonly Bench[] = [1_000, 100_000].map((count) => ({
  name: `Adding a dish and charging ten lines, after ${count} closed accounts`,
  run: () => serve(count),
}));

const rounds = 30;
const dishes = Array.from({ length: 10 }, (_, index) =>
  testProduct({ id: `dish-${index}`, price: 12, isMenuItem: true }),
);
const menu = {
  productsById: new Map(dishes.map((dish) => [dish.id, dish])),
  stations: [],
  onlyDishesToKitchen: true,
};

async function serve(closedAccounts: number): Promise<string> {
  const till = openTestTill();
  const { db, sales } = till;
  await db.tenants.add(testTenant());
  await db.cashShifts.add(testShift());
  await db.products.bulkAdd(dishes);
  const closed = Array.from({ length: closedAccounts }, (_, index) => `closed-${index}`);
  await db.openOrders.bulkAdd(closed.map((id) => testOrder({ id, status: "CLOSED" })));
  await db.orderLines.bulkAdd(
    closed.map((id) => testOrderLine({ id, orderId: id, saleId: `sale-${id}` })),
  );
  const orders = new OpenOrderService(db, sales);
  const entry = new OrderEntryService(orders, () => "till-1");
  const times = { added: [] as number[], charged: [] as number[], counter: [] as number[] };

  for (let round = 0; round < rounds; round++) {
    const now = new Date().toISOString();
    const actor = { actorId: "waiter-1", now };
    let orderId: string | null = null;
    for (const product of dishes) {
      const add = async () => {
        orderId = await entry.add(salonScope, orderId, { product }, menu, actor);
      };
      times.added.push(await millisecondsOf(add));
    }
    const { lines } = await orders.getOrder(salonScope, orderId ?? "");
    const cart = orderLinesToCart(lines, dishes);
    const paid = await requestFor(sales, cart, now);
    const pay = () =>
      orders.closeToSale({ scope: salonScope, orderId: orderId ?? "", sale: paid, now });
    times.charged.push(await millisecondsOf(pay));
    const same = await requestFor(sales, cart, now);
    times.counter.push(await millisecondsOf(() => sales.processSaleTransaction(same)));
  }
  await db.delete();
  const [charged, counter] = [middleOf(times.charged), middleOf(times.counter)];
  const ratio = (charged / counter).toFixed(2);
  return `${middleOf(times.added).toFixed(1)} ms, and ${charged.toFixed(1)} ms (${ratio} times the counter's ${counter.toFixed(1)} ms)`;
}

async function requestFor(
  sales: ReturnType<typeof openTestTill>["sales"],
  cart: readonly CartLine[],
  now: string,
): Promise<SaleTransactionRequest> {
  const saleId = crypto.randomUUID();
  const preview = await sales.getNextCorrelative(testStoreId, "NOTA_VENTA");
  const sale = buildSaleRecord(
    {
      saleId,
      targetTenantId: testStoreId,
      shiftId: "shift-1",
      cashierId: "user-1",
      cashierName: "Rosa Quispe",
      documentType: "NOTA_VENTA",
      ...preview,
      method: "CASH",
      now,
    },
    buildSaleItems(saleId, cart),
  );
  return { tenantId: testStoreId, sale };
}

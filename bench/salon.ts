import { buildSaleItems, buildSaleRecord } from "#pos/sales/posSaleBuilder";
import type { SaleTransactionRequest } from "#pos/sales/saleRequestRules";
import { SalonFloorService } from "#salon/floor/salonFloorService";
import { applyTableJoins } from "#salon/floor/tableJoinRules";
import { buildTableViews, orderBalances } from "#salon/floor/tableViewRules";
import { OpenOrderService } from "#salon/orders/openOrderService";
import { testProduct, testShift, testStoreId, testTenant } from "../testing/records";
import {
  newTestLine,
  newTestOrder,
  salonScope,
  testOrder,
  testOrderLine,
  testTable,
} from "../testing/salonRecords";
import { openTestTill } from "../testing/testTill";
import type { Bench } from "./page";
import { middleOf, millisecondsOf, timeOf } from "./timing";

/** Accounts are never deleted: these are of some days, and of years. */
export const benches: readonly Bench[] = [1_000, 100_000].flatMap((count) => [
  {
    name: `Opening a floor of 60 tables, after ${count} accounts`,
    run: () =>
      withRestaurant(count, async ({ till: { db }, orders }) => {
        const floor = new SalonFloorService(db);
        return timeOf(async () => {
          const { tables } = await floor.getFloor(salonScope);
          const live = await orders.getLiveOrders(salonScope);
          const ids = live.map(({ id }) => id);
          const balances = orderBalances(await orders.getLinesOfOrders(salonScope, ids));
          await orders.getDoubleCharges(salonScope);
          return applyTableJoins(buildTableViews(tables, live, balances));
        }, 20);
      }),
  },
  {
    name: `Adding a dish, after ${count} accounts`,
    run: () =>
      withRestaurant(count, async ({ orders }) => {
        let added = 0;
        return timeOf(() => {
          added += 1;
          return orders.addLines(salonScope, "open-1", [newTestLine({ id: `added-${added}` })]);
        }, 50);
      }),
  },
  {
    name: `Charging ten lines of a table, after ${count} accounts`,
    run: () => withRestaurant(count, compareWithCounter),
  },
]);

type Restaurant = Awaited<ReturnType<typeof openRestaurant>>;

async function withRestaurant(
  closedAccounts: number,
  measure: (restaurant: Restaurant) => Promise<string>,
): Promise<string> {
  const restaurant = await openRestaurant(closedAccounts);
  await new Promise((resolve) => setTimeout(resolve, 5_000)); // the browser still tidies up what was written
  const figure = await measure(restaurant);
  await restaurant.till.db.delete();
  return figure;
}

async function openRestaurant(closedAccounts: number) {
  const till = openTestTill();
  const { db } = till;
  await db.tenants.add(testTenant());
  await db.cashShifts.add(testShift());
  await db.products.add(testProduct({ currentStock: 1_000_000 }));
  const sixty = Array.from({ length: 60 }, (_, index) => index + 1);
  await db.diningTables.bulkAdd(
    sixty.map((number) => testTable({ id: `table-${number}`, number })),
  );

  const old = Array.from({ length: closedAccounts }, (_, index) => `old-${index}`);
  await db.openOrders.bulkAdd(old.map((id) => testOrder({ id, status: "CLOSED" })));
  await db.orderLines.bulkAdd(
    old.map((id) => testOrderLine({ id: `${id}-line`, orderId: id, saleId: id })),
  );
  const open = sixty.slice(0, 20).map((number) => ({ id: `open-${number}`, number }));
  await db.openOrders.bulkAdd(
    open.map(({ id, number }) => testOrder({ id, tableId: `table-${number}` })),
  );
  await db.orderLines.bulkAdd(open.flatMap(({ id }) => tenLines(id)));
  return { till, orders: new OpenOrderService(db, till.sales) };
}

const tenLines = (orderId: string) =>
  Array.from({ length: 10 }, (_, index) => testOrderLine({ id: `${orderId}-${index}`, orderId }));

/** In turns, so that whatever else the computer does slows both alike. */
async function compareWithCounter({ till, orders }: Restaurant): Promise<string> {
  const [atTable, atCounter]: [number[], number[]] = [[], []];
  for (let round = 0; round < 50; round++) {
    const orderId = `charged-${round}`;
    const now = new Date().toISOString();
    await orders.openOrder(newTestOrder({ id: orderId, tableId: "table-60" }));
    await till.db.orderLines.bulkAdd(tenLines(orderId));
    const [tableSale, counterSale] = [saleOfTen(`table-${round}`), saleOfTen(`counter-${round}`)];
    atTable.push(
      await millisecondsOf(() =>
        orders.closeToSale({ scope: salonScope, orderId, sale: tableSale, now }),
      ),
    );
    atCounter.push(await millisecondsOf(() => till.sales.processSaleTransaction(counterSale)));
  }
  const [table, counter] = [middleOf(atTable), middleOf(atCounter)];
  return `${table.toFixed(1)} ms, ${(table / counter).toFixed(2)} times the counter's ${counter.toFixed(1)} ms`;
}

function saleOfTen(saleId: string): SaleTransactionRequest {
  const product = testProduct();
  const cart = Array.from({ length: 10 }, () => ({ product, quantity: 1, subtotal: 4.5 }));
  const sale = buildSaleRecord(
    {
      saleId,
      targetTenantId: testStoreId,
      shiftId: "shift-1",
      cashierId: "user-1",
      cashierName: "Rosa Quispe",
      documentType: "NOTA_VENTA",
      series: "N001",
      correlative: 1,
      method: "CASH",
      now: new Date().toISOString(),
    },
    buildSaleItems(saleId, cart),
  );
  return { tenantId: testStoreId, sale };
}

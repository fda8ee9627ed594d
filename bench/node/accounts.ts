import { openTill, type TestTill } from "../../backend/sync/pushingTill";
import { startTestBackend, type TestBackend } from "../../testing/backend/testBackend";
import { testOrder, testOrderLine } from "../../testing/salonRecords";
import { timeOf } from "../timing";

/** Prints how long the backend takes to settle an account, however many a restaurant has closed before. */
export async function printAccounts(): Promise<void> {
  const backend = await startTestBackend();
  const [store = ""] = await backend.addBusiness();
  const till = await openTill(backend, store);
  let closed = 0;
  for (const count of [1_000, 100_000]) {
    await closeAccounts(backend, store, closed + 1, count);
    closed = count;
    const name = `with ${count.toLocaleString("en")} closed accounts`;
    console.log(`The backend stores a dish, ${name}: ${await timeOf(() => addDish(till), 9)}`);
    console.log(`The backend charges ten lines, ${name}: ${await timeOf(() => charge(till), 9)}`);
  }
  await backend.stop();
}

/** 100 a day, each with three dishes and a ticket. */
async function closeAccounts({ database }: TestBackend, store: string, from: number, to: number) {
  const order = JSON.stringify(testOrder({ type: "COUNTER", status: "CLOSED" }));
  const line = JSON.stringify(testOrderLine({ kitchenStatus: "SERVED", saleId: "sale" }));
  await database.query(
    `insert into sync_records (tenant_id, entity, id, data, updated_at)
    select $1, entity, 'old-' || n || '-' || part, record::jsonb || jsonb_build_object(
        'id', 'old-' || n || '-' || part, 'orderId', 'old-' || n || '-0', 'orderNumber', n % 100,
        'replacesLineId', 'old-' || n || '-' || part - 1, 'openedAt', private.iso_time(at)), at
    from generate_series($2::integer, $3::integer) as n,
      (values (0, 'openOrders', $4), (1, 'orderLines', $5), (2, 'orderLines', $5), (3, 'orderLines', $5),
        (4, 'kitchenTickets', '{"lineIds": []}')) as parts (part, entity, record),
      lateral (select now() - interval '1 day' - n / 100 * interval '1 day') as times (at)`,
    [store, from, to, order, line],
  );
  await database.run("vacuum analyze"); // as the server does every hour
}

let orders = 0;

/** One more of what was ordered already. */
async function addDish(till: TestTill): Promise<void> {
  const orderId = `new-${++orders}`;
  const old = testOrderLine({ id: `${orderId}-1`, orderId, voidedAt: "2026-07-01T18:10:00.000Z" });
  const change = { replacesLineId: old.id, replacedQuantity: 1, quantity: 2 };
  await till.pushAll([
    recordOf("openOrders", { ...testOrder({ id: orderId, type: "COUNTER", orderNumber: orders }) }),
    recordOf("orderLines", { ...old }),
    recordOf("orderLines", { ...testOrderLine({ id: `${orderId}-2`, orderId, ...change }) }),
  ]);
}

async function charge(till: TestTill): Promise<void> {
  const orderId = `new-${++orders}`;
  const lines = Array.from({ length: 10 }, (_, index) =>
    testOrderLine({ id: `${orderId}-${index}`, orderId, saleId: `sale-${orders}` }),
  );
  await till.pushAll([
    ...lines.map((line) => recordOf("orderLines", { ...line })),
    recordOf("openOrders", { ...testOrder({ id: orderId, status: "CLOSED" }) }),
  ]);
}

const recordOf = (entity: string, { tenantId: _, ...data }: { id: string; tenantId: string }) => ({
  entity,
  id: data.id,
  data,
});

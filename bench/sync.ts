import { LocalDatabase } from "#core/db/localDatabase";
import { runTenantHydration } from "#core/sync/firstDownload";
import { countPendingChanges } from "#core/sync/pushPlan";
import { compareStores, forgetComparison } from "#core/sync/storeComparison";
import { syncStore } from "#core/sync/syncCycle";
import { setDeviceOf } from "#core/sync/syncDevice";
import {
  testCustomer,
  testProduct,
  testSale,
  testSaleItem,
  testShift,
  testTenant,
} from "../testing/records";
import { sell } from "../testing/sync/shop";
import { FakeCloud } from "./fakeCloud";
import type { Bench } from "./page";
import { timeAndBlockOf, timeOf } from "./timing";

const storeId = "bench-store";

/** A store with 50,000 sales and 3,000 products, without the time that the network takes. */
export const benches: readonly Bench[] = [
  { name: "First download of 50,000 sales and 3,000 products", run: measureDownload },
  { name: "First full comparison", run: () => measure(() => countPendingChanges([storeId], db)) },
  { name: "A sale right after the start, until it is sent", run: sendAfterStart },
  { name: "A cycle with nothing to send", run: () => timeOf(() => syncStore(storeId, db), 9) },
  { name: "A cycle after one sale", run: cycleAfterSale },
  { name: "A push of 10,000 records", run: pushRecords },
];

const db = new LocalDatabase("bench-sync");
const cloud = new FakeCloud(storeId);
setDeviceOf(db, {
  client: cloud.client,
  deviceId: () => "device",
  isWaiter: () => false,
  storeId: () => storeId,
});

async function measureDownload(): Promise<string> {
  const start = performance.now();
  const figure = await measure(download);
  const ratio = (performance.now() - start) / (await bareWriting());
  return `${figure}, ${ratio.toFixed(1)} times the bare writing of the same records`;
}

/** How long the browser's database takes for the records alone, in transactions of the same size. */
async function bareWriting(): Promise<number> {
  const bare = new LocalDatabase("bench-bare");
  await bare.open();
  let time = 0;
  for (const page of cloud.pages()) {
    const start = performance.now();
    await bare.transaction("rw", [...page.keys()], async () => {
      for (const [entity, records] of page) await bare.table(entity).bulkPut(records);
    });
    time += performance.now() - start;
  }
  await bare.delete();
  return time;
}

async function download(): Promise<void> {
  const result = await runTenantHydration(storeId, db);
  if (!result.success || result.mismatches.length > 0) throw new Error(result.error);
}

/** Then every record is compared with what the backend holds: the sale doesn't wait for that. */
async function sendAfterStart(): Promise<string> {
  forgetComparison(db);
  await sell({ db, storeId }, { shiftId: "shift-1", productId: "product-1" });
  const figure = await timeAndBlockOf(async () => {
    const { uploaded } = await syncStore(storeId, db);
    if (uploaded !== 4) throw new Error(`${uploaded} records sent`);
  });
  await compareStores(db, [storeId]);
  return figure;
}

async function cycleAfterSale(): Promise<string> {
  const times: number[] = [];
  for (let round = 0; round < 9; round++) {
    await sell({ db, storeId }, { shiftId: "shift-1", productId: "product-1" });
    const start = performance.now();
    const { uploaded } = await syncStore(storeId, db);
    times.push(performance.now() - start);
    if (uploaded !== 4) throw new Error(`${uploaded} records sent`);
  }
  return `${times.sort((a, b) => a - b)[4]?.toFixed(1)} ms`;
}

async function pushRecords(): Promise<string> {
  const ids = Array.from({ length: 10_000 }, (_, index) => `new-${index}`);
  await db.customers.bulkAdd(ids.map((id) => testCustomer({ id, tenantId: storeId })));
  const figure = await measure(() => syncStore(storeId, db));
  await db.delete();
  return figure;
}

function measure(action: () => Promise<unknown>): Promise<string> {
  if (cloud.isEmpty) fillCloud();
  return timeAndBlockOf(action);
}

function fillCloud(): void {
  cloud.store("tenants", testTenant({ id: storeId }));
  cloud.store("cashShifts", testShift({ tenantId: storeId }));
  for (let index = 1; index <= 3_000; index++) {
    cloud.store("products", testProduct({ id: `product-${index}`, tenantId: storeId }));
  }
  for (let index = 1; index <= 50_000; index++) {
    const saleId = `sale-${index}`;
    const items = [1, 2].map((line) => testSaleItem({ id: `${saleId}-${line}`, saleId }));
    cloud.store("sales", testSale({ id: saleId, tenantId: storeId, correlative: index, items }));
    for (const item of items) cloud.store("saleItems", item);
  }
}

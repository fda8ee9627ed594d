/*
 * Compares charging a sale with merely writing its records, in a small and in a large store. Both
 * tills are filled first; then each round charges a sale in one store, reads back what that
 * stored, writes a copy of it under new ids, and does the same in the other. Only the charge and
 * the bare write are timed. The answer gives the middle times and their ratio for each store.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import { buildSaleItems, buildSaleRecord } from "#pos/sales/posSaleBuilder";
import { saleTransactionTables } from "#pos/sales/salesService";
import { testProduct, testSale, testShift, testStoreId, testTenant } from "../testing/records";
import { openTestTill } from "../testing/testTill";
import type { Bench } from "./page";
import { middleOf, millisecondsOf } from "./timing";

/** From the press of the button to the stored sale, next to writing the same records and nothing else. */
export const benches: readonly Bench[] = [
  { name: "Charging 5 lines in a store with 1,000 and with 50,000 sales", run: compareStores },
];

type Till = ReturnType<typeof openTestTill>;

const rounds = 200;
/**
 * The name is also the id. Each charge takes two of each product, so 200 rounds use 400 of the
 * million in stock.
 */
const products = ["Pan", "Leche", "Café", "Azúcar", "Mantequilla"].map((name) =>
  testProduct({ id: name, name, currentStock: 1_000_000 }),
);

/** In turns, so that whatever else the computer does slows all of them alike. */
async function compareStores(): Promise<string> {
  const stores = [
    { till: await openFilledTill(1_000), charged: [] as number[], bare: [] as number[] },
    { till: await openFilledTill(50_000), charged: [] as number[], bare: [] as number[] },
  ];
  for (let round = 0; round < rounds; round++) {
    for (const { till, charged, bare } of stores) {
      charged.push(await millisecondsOf(() => charge(till, `charged-${round}`)));
      // Must come after the charge, whose records it copies, and stays outside both measurements
      // because it reads whole tables.
      const records = await recordsOf(till.db, `charged-${round}`, `bare-${round}`);
      bare.push(await millisecondsOf(() => write(till.db, records)));
    }
  }
  const figures = stores.map(({ charged, bare }) => {
    const [chargeTime, bareTime] = [middleOf(charged), middleOf(bare)];
    const times = (chargeTime / bareTime).toFixed(2);
    return `${chargeTime.toFixed(2)} ms (${times} times the bare ${bareTime.toFixed(2)} ms)`;
  });
  for (const { till } of stores) await till.db.delete();
  return figures.join(" and ");
}

/**
 * The earlier sales take the correlatives from 1 to salesBefore in a single series, so the two
 * stores differ in how many numbers that series has used.
 */
async function openFilledTill(salesBefore: number): Promise<Till> {
  const till = openTestTill({ seriesRows: [{ tenant_id: testStoreId, code: "4K7" }] });
  await till.deviceSeries.refreshDeviceSeries();
  await till.db.tenants.add(testTenant({ sunatBillingMode: "LIVE" }));
  await till.db.cashShifts.add(testShift());
  await till.db.products.bulkAdd(products);
  await till.db.sales.bulkAdd(
    Array.from({ length: salesBefore }, (_, index) =>
      testSale({ id: `before-${index}`, series: "B4K7", correlative: index + 1 }),
    ),
  );
  return till;
}

/**
 * The steps depend on each other: the preview supplies the numbering, the record is built with it,
 * the issuer turns that record into the document, and only this is stored. All of it counts as the
 * time of the charge.
 */
async function charge({ sales, issuer }: Till, saleId: string): Promise<void> {
  const cart = products.map((product) => ({ product, quantity: 2, subtotal: 9 }));
  const preview = await sales.getNextCorrelative(testStoreId, "BOLETA");
  const sale = buildSaleRecord(
    {
      saleId,
      targetTenantId: testStoreId,
      shiftId: "shift-1",
      cashierId: "user-1",
      cashierName: "Rosa Quispe",
      documentType: "BOLETA",
      ...preview,
      method: "CASH",
      now: new Date().toISOString(),
    },
    buildSaleItems(saleId, cart),
  );
  await sales.processSaleTransaction({
    sale: await issuer.issueDocument(sale),
    tenantId: testStoreId,
  });
}

type Records = Awaited<ReturnType<typeof recordsOf>>;

/** What charging the sale wrote, under other ids. */
async function recordsOf(db: LocalDatabase, chargedId: string, id: string) {
  const sale = await db.sales.get(chargedId);
  const shift = await db.cashShifts.get("shift-1");
  const event = (await db.syncQueue.toArray()).find(({ payload }) => payload.id === chargedId);
  const entry = await db.sunatOutbox.get(`sale-${chargedId}`);
  // A charge that left out one of these records would make the comparison uneven, so the bench
  // stops instead.
  if (!sale || !shift || !event || !entry) throw new Error("The sale wasn't stored whole.");
  // The items are also stored in a table of their own, where the old ids would collide; "bare-0-"
  // goes in front of them.
  const items = sale.items.map((item) => ({ ...item, id: `${id}-${item.id}`, saleId: id }));
  // The copy keeps its correlative, so the series "BARE" is what tells its number from the charged
  // sale's.
  return {
    sale: { ...sale, id, series: "BARE", items },
    shift,
    event: { ...event, id },
    entry: { ...entry, id },
    products: await db.products.toArray(),
  };
}

/**
 * The products and the shift already exist and are overwritten with put; the sale, its items, the
 * event and the entry are new, so add is enough. One transaction covers the six writes, so they
 * are stored together or not at all.
 */
const write = (db: LocalDatabase, records: Records) =>
  db.transaction("rw", saleTransactionTables, async () => {
    await db.products.bulkPut(records.products);
    await db.sales.add(records.sale);
    await db.saleItems.bulkAdd(records.sale.items);
    await db.cashShifts.put(records.shift);
    await db.syncQueue.add(records.event);
    await db.sunatOutbox.add(records.entry);
  });

/*
 * Fills the local database with the shifts, sales and stock counts of five stores and times the
 * way through the audit: its hub, the list of cash counts and the details of one. The frame is
 * opened first without sales, and reloaded once the records are written, so that it starts with
 * all of them. The three timed steps depend on each other, since each clicks what the one before
 * brought up.
 */
import { toDenominationCount } from "#cash/denominationData";
import { localDb } from "#core/db/localDatabase";
import type { CashShift } from "#core/db/records/cashShift";
import type { Sale } from "#core/db/records/sale";
import type { PhysicalInventorySession } from "#core/db/records/stock";
import { testSale, testShift, testStoreId, testTenant } from "../testing/records";
import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

/** The owner of five stores looks at last night. */
export const benches: readonly Bench[] = [
  {
    name: "The audit of five stores, of one year with 40,000 sales",
    run: () => openAudit(1, 40_000),
  },
  {
    name: "The audit of five stores, of three years with 120,000 sales",
    run: () => openAudit(3, 120_000),
  },
];

async function openAudit(years: number, saleCount: number): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = "/testing/pages/enterWorkplace.html?rol=ADMIN&ventas=0";
  document.body.append(frame);
  // Waits for the element before clicking it, so that time spent on its arrival belongs to the
  // step that calls this.
  const press = async (selector: string, text = "") => (await shown(frame, selector, text)).click();
  await shown(frame, tile);
  await fillBusiness(years, saleCount);
  frame.contentWindow?.location.reload();
  // The old page still shows an enabled tile, which would be taken for the new one if the load
  // were not awaited.
  await new Promise((resolve) => frame.addEventListener("load", resolve, { once: true }));
  await shown(frame, tile);

  // The properties of an object literal are evaluated in the order they are written, and each
  // await ends before the next begins. Moving one would break the path through the screens.
  const figures = {
    hub: await timeAndBlockOf(async () => {
      await press(tile);
      await shown(frame, "main section button", "Cuadres de caja");
    }),
    list: await timeAndBlockOf(async () => {
      await press("main section button", "Cuadres de caja");
      await shown(frame, "td button", "Detalles");
    }),
    detail: await timeAndBlockOf(async () => {
      await press("td button", "Detalles");
      await shown(frame, "dialog dt", "Esperado en caja");
    }),
  };
  frame.remove();
  return Object.entries(figures)
    .map(([what, figure]) => `${what} ${figure}`)
    .join("; ");
}

const tile = 'main button[title="Auditoría Integral"]:enabled';

/** Three shifts a day in each store, and a hundred counts of everything. */
async function fillBusiness(years: number, saleCount: number): Promise<void> {
  // The first store is the one the frame works in; the other four are added as its branches, with
  // their ids as names.
  const storeIds = [testStoreId, "south", "north", "east", "west"];
  const branches = storeIds
    .slice(1)
    .map((id) => testTenant({ id, parentTenantId: testStoreId, isBranch: true, storeName: id }));
  await localDb.tenants.bulkPut(branches);

  const shifts = storeIds.flatMap((tenantId) => shiftsOf(tenantId, years));
  await localDb.cashShifts.bulkPut(shifts);
  // Ten thousand at a time, so that neither the array nor the transaction holds all sales at once.
  // The count has to be a multiple of 10,000 to be met exactly.
  for (let start = 0; start < saleCount; start += 10_000) {
    const sales = Array.from({ length: 10_000 }, (_, index) => saleOf(shifts, start + index));
    await localDb.sales.bulkPut(sales);
  }
  for (let index = 0; index < 100; index++) {
    // One by one because of their size: a single bulk write would need all hundred in memory
    // together.
    await localDb.physicalInventorySessions.put(countOf(index));
  }
}

const hour = 3_600_000;

/**
 * One store has 1,095 shifts a year, so five stores have 5,475 in one year and 16,425 in three.
 */
const shiftsOf = (tenantId: string, years: number): CashShift[] =>
  Array.from({ length: years * 365 * 3 }, (_, index) => {
    // Shift 0 opened eight hours ago and closed one hour ago, shift 1 opened sixteen hours ago and
    // closed nine hours ago. Each is open for seven hours, with an hour before the next, so shifts
    // of a store never overlap.
    const openedAt = new Date(Date.now() - (index + 1) * 8 * hour).toISOString();
    const closedAt = new Date(Date.now() - index * 8 * hour - hour).toISOString();
    const cashierId = `${tenantId} ${index % 3}`;
    // Two of 50, three of 5 and four of 1 make 119, which is the actualCash below and one less
    // than expected.
    const denominations = toDenominationCount({ b50: 2, s5: 3, s1: 4 });
    return testShift({
      ...{ id: crypto.randomUUID(), tenantId, openedAt, closedAt, cashierId, denominations },
      ...{ status: "CLOSED", openingDenominations: denominations },
      ...{ actualCash: 119, expectedCash: 120, difference: -1 },
    });
  });

function saleOf(shifts: readonly CashShift[], index: number): Sale {
  // Goes round all shifts of all stores: with 5,475 of them, sale 5,475 falls on shift 0 again.
  // Both benches come to seven or eight sales a shift, so they differ in the length of the history
  // and not in the size of a shift.
  const shift = shifts[index % shifts.length];
  // The sale takes the time its shift opened, which keeps it within that shift. The defaults serve
  // only an empty list of shifts.
  const { id: shiftId = null, tenantId = testStoreId, openedAt: createdAt = "" } = shift ?? {};
  return testSale({
    id: crypto.randomUUID(),
    correlative: index + 1,
    shiftId,
    tenantId,
    createdAt,
  });
}

/** About a megabyte. */
const countOf = (index: number): PhysicalInventorySession => ({
  id: `count-${index}`,
  tenantId: testStoreId,
  storeId: testStoreId,
  storeName: "Tienda Centro",
  sessionNumber: `INV-2026-${index}`,
  conductedByUserId: "boss",
  conductedByUserName: "Elena Rojas",
  items: Array.from({ length: 4000 }, (_, item) => ({
    productId: crypto.randomUUID(),
    productName: `Producto con un nombre largo ${item}`,
    category: "Abarrotes",
    unit: "UND",
    systemStock: 12,
    physicalCount: 11,
    difference: -1,
    costPrice: 2.5,
    discrepancyCost: -2.5,
    reason: "Merma desconocida",
  })),
  totalDiscrepancyUnits: -4000,
  totalDiscrepancyCost: -10_000,
  status: "FINALIZADO",
  createdAt: new Date(Date.now() - index * 24 * hour).toISOString(),
  completedAt: new Date(Date.now() - index * 24 * hour).toISOString(),
});

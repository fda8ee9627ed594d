import { expect, test, vi } from "vitest";
import { periodRange } from "#documents/excelExport/exportPeriodRules";
import {
  testShift,
  testStoreId,
  testTenant,
  testTransfer,
  testTransferItem,
  testUser,
} from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { AuditDataService } from "./auditDataService";
import { loadCashClosingRows } from "./cashClosingExport";
import { loadCashMovementEntries } from "./cashMovementsExport";

const range = periodRange({ kind: "MONTH", year: 2026, month: 6 });
const atStart = range.from.toISOString();
const atEnd = range.to.toISOString();
const main = testTenant();
const branch = (id: string, storeName: string) =>
  testTenant({ id, storeName, parentTenantId: testStoreId });

async function openBusiness() {
  const db = openTestDatabase();
  const south = branch("south", "Sur");
  await db.tenants.bulkAdd([main, south, branch("north", "Norte"), testTenant({ id: "stranger" })]);
  const stores = [testStoreId, "south", "north", "stranger"];
  await db.cashShifts.bulkAdd([
    ...stores.map((tenantId) =>
      testShift({ id: `${tenantId}'s`, tenantId, status: "CLOSED", openedAt: atStart }),
    ),
    testShift({ id: "still open", openedAt: atStart }),
    testShift({ id: "of August", status: "CLOSED", openedAt: atEnd }),
  ]);
  await db.cashMovements.bulkAdd(
    [...stores, testStoreId].map((tenantId, index) => ({
      id: `movement-${index}`,
      tenantId,
      shiftId: "GENERAL",
      cashierId: "user-1",
      cashierName: "Rosa Quispe",
      type: "OUT",
      amount: 10,
      reason: "GASTO_MENOR",
      authorizedBy: "Elena Rojas",
      createdAt: index === stores.length ? atEnd : atStart,
    })),
  );
  return { db, audit: new AuditDataService(db), south };
}

test.each<[string, Parameters<typeof testUser>[0], "CURRENT" | "ALL", string[]]>([
  ["his own store", { role: "ADMIN" }, "CURRENT", ["Tienda Centro"]],
  ["the business", { role: "ADMIN" }, "ALL", ["Norte", "Sur", "Tienda Centro"]],
  [
    "the stores that he looks after",
    { role: "AREA_MANAGER", storeIds: ["south", "stranger"] },
    "ALL",
    ["Sur", "Tienda Centro"],
  ],
  ["no more than his store", { role: "SUPERVISOR" }, "ALL", ["Tienda Centro"]],
])("July's closings and movements: somebody exports %s", async (_case, person, scope, names) => {
  const { audit } = await openBusiness();
  const audited = { user: testUser(person), store: main, scope };
  const closings = await loadCashClosingRows(audit, audited, range);
  expect(closings.map(({ storeName }) => storeName)).toEqual(names);
  const movements = await loadCashMovementEntries(audit, audited, range);
  expect(movements.map(({ store }) => store).sort()).toEqual(names);
});

test("of the soles given for dollars the list names those that moved in a closed drawer", async () => {
  const { db, audit } = await openBusiness();
  const [stored] = await db.cashMovements.where({ tenantId: testStoreId }).toArray();
  if (!stored) expect.fail("No movement");
  const change = { ...stored, reason: "VUELTO_DOLARES" } as const;
  await db.cashMovements.bulkAdd([
    { ...change, id: "change", shiftId: "of July" },
    { ...change, id: "change given back", type: "IN" },
  ]);
  const audited = { user: testUser({ role: "ADMIN" }), store: main, scope: "CURRENT" } as const;
  const listed = await loadCashMovementEntries(audit, audited, range);
  expect(listed.map(({ movement }) => movement.id).sort()).toEqual([
    "change given back",
    "movement-0",
  ]);
});

test("an audit lists every store of the business, the newest first, and no lines", async () => {
  const { db, audit, south } = await openBusiness();
  const receipt = {
    id: "receipt",
    tenantId: "north",
    supplierName: "Molinos del Sur SAC",
    invoiceNumber: "GR-77",
    items: [],
    totalAmount: 120,
    receivedBy: "Rosa Quispe",
    createdAt: atStart,
    invoice: { number: "F001-12", date: "2026-08-02", total: 130, enteredAt: atStart },
  };
  await db.purchaseReceipts.bulkAdd([receipt, { ...receipt, id: "x", tenantId: "stranger" }]);
  await db.storeTransfers.bulkAdd([
    testTransfer({
      ...{ id: "within", destinationStoreId: "north", status: "DISCREPANCIA", receivedAt: atStart },
      items: [testTransferItem({ quantityReceived: 9 })],
    }),
    testTransfer({ id: "of others", originStoreId: "stranger", destinationStoreId: "stranger" }),
  ]);

  const datasets = await audit.loadAllAuditDatasets(south);
  expect(datasets.allStores.map(({ id }) => id).sort()).toEqual(["north", "south", testStoreId]);
  expect(datasets.shifts.map(({ id }) => id)).toHaveLength(5);
  expect(datasets.shifts[0]?.id).toBe("of August");
  expect(datasets.transfers.map(({ id }) => id)).toEqual(["within"]);
  expect(datasets.adjustments).toMatchObject([
    { tenantId: testStoreId, reason: "MERMA_DESPACHO", quantity: 1, costImpact: 2.1 },
  ]);
  expect(datasets.purchases).toMatchObject([
    { id: "receipt", invoiceNumber: "F001-12 · GR-77", totalAmount: 130, itemCount: 0 },
  ]);
  expect(datasets.purchases[0]).not.toHaveProperty("items");
  expect(datasets.isIncomplete).toBe(false);
});

test("a table that can't be read costs only its own lists, and the audit says so", async () => {
  const { db, audit } = await openBusiness();
  vi.spyOn(console, "warn").mockReturnValue();
  vi.spyOn(db.stockAdjustments, "where").mockImplementation(() => {
    throw new Error("broken");
  });
  const datasets = await audit.loadAllAuditDatasets(main);
  expect(datasets).toMatchObject({ adjustments: [], isIncomplete: true });
  expect(datasets.shifts.length).toBeGreaterThan(0);
  expect(console.warn).toHaveBeenCalledWith(
    "Error cargando compras, mermas o terminales:",
    expect.anything(),
  );
});

test("devices that can't be read are none, and cost nothing else", async () => {
  const { db } = await openBusiness();
  const offline = new AuditDataService(db, () => Promise.reject(new Error("offline")));
  expect(await offline.loadTerminals([testStoreId])).toEqual([]);
});

test("a branch reaches its whole business", async () => {
  const { audit, south } = await openBusiness();
  const audited = { user: testUser({ role: "ADMIN" }), store: south, scope: "ALL" } as const;
  expect(await loadCashClosingRows(audit, audited, range)).toHaveLength(3);
});

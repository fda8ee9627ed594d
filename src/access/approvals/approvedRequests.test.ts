import { beforeEach, expect, test, vi } from "vitest";
import { noteKioskBusiness } from "#app/host/kioskMode";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import { memoryStorage } from "../../../testing/memoryStorage";
import { testSale, testShift, testStoreId, testTenant, testUser } from "../../../testing/records";
import { openTestTill } from "../../../testing/testTill";
import { ApprovedRequests } from "./approvedRequests";

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

const withdrawal: ApprovalRequest = {
  id: "request-1",
  tenantId: testStoreId,
  action: "CASH_WITHDRAWAL",
  payload: { shiftId: "shift-1", amount: 30, movementReason: "GASTO_MENOR", notes: "Gas" },
  summary: "Retiro de S/ 30.00 de la caja de Rosa Quispe",
  reason: "Gas",
  requestedById: "user-1",
  requestedByName: "Rosa Quispe",
  status: "APPROVED",
  deviceId: "till-1",
  requestedAt: minutesAgo(10),
  decidedById: "boss",
  decidedByName: "Elena Rojas",
  decidedAt: minutesAgo(5),
};

let db: LocalDatabase;
let requests: ApprovedRequests;
beforeEach(async () => {
  const till = openTestTill();
  db = till.db;
  requests = new ApprovedRequests(db, {
    shifts: till.shifts,
    saleCorrections: new SaleCorrectionService(db, till.sales, till.deviceSeries),
  });
  await db.tenants.add(testTenant());
  await db.users.bulkAdd([
    testUser(),
    testUser({ id: "boss", name: "Elena Rojas", role: "ADMIN" }),
  ]);
  await db.cashShifts.add(testShift());
});

test("an approved withdrawal leaves the drawer once, however often records arrive", async () => {
  await db.approvalRequests.bulkAdd([
    withdrawal,
    { ...withdrawal, id: "other-till", deviceId: "till-2" },
    { ...withdrawal, id: "waiting", status: "PENDING" },
  ]);
  const applied = await Promise.all([requests.applyAll("till-1"), requests.applyAll("till-1")]);
  await requests.applyAll("till-1");

  expect(applied.toSorted()).toEqual([0, 1]);
  expect(await db.cashMovements.toArray()).toMatchObject([
    { type: "OUT", amount: 30, notes: "Gas", authorizedBy: "Elena Rojas", cashierId: "user-1" },
  ]);
  expect((await db.cashShifts.get("shift-1"))?.cashWithdrawals).toBe(30);
  const statuses = (await db.approvalRequests.toArray()).map(({ id, status }) => [id, status]);
  expect(Object.fromEntries(statuses)).toEqual({
    "request-1": "APPLIED",
    "other-till": "APPROVED",
    waiting: "PENDING",
  });
});

test.each<[string, Partial<ApprovalRequest>, ApprovalRequest["status"], string | undefined]>([
  [
    "for a shift that was closed",
    { payload: { ...withdrawal.payload, shiftId: "closed" } },
    "FAILED",
    "El turno del retiro ya no esta abierto.",
  ],
  [
    "for more than the drawer holds by now",
    { payload: { ...withdrawal.payload, amount: 100.1 } },
    "FAILED",
    "No puede retirar mas del efectivo disponible en caja (S/ 100.00)",
  ],
  ["of a cashier who is still on his way", { requestedById: "new" }, "APPROVED", undefined],
  [
    "of a cashier who never came",
    { requestedById: "new", decidedAt: minutesAgo(61) },
    "FAILED",
    "El cajero que pidio la accion aun no llega a este equipo.",
  ],
  [
    "to leave the kiosk, too late",
    { action: "KIOSK_EXIT", payload: {}, decidedAt: minutesAgo(61) },
    "FAILED",
    "La aprobacion vencio. Pida una nueva.",
  ],
  [
    "to leave the kiosk, allowed by another cashier",
    { action: "KIOSK_EXIT", payload: {}, decidedById: "user-1" },
    "FAILED",
    "La aprobacion no indica que administrador la dio.",
  ],
  ["to leave the kiosk", { action: "KIOSK_EXIT", payload: {} }, "APPLIED", undefined],
  ["that the opening dialog carries out", { action: "OPENING_MISMATCH" }, "APPROVED", undefined],
])("a request %s", async (_case, fields, status, applyError) => {
  await db.approvalRequests.add({ ...withdrawal, ...fields });
  await requests.applyAll("till-1");
  const stored = await db.approvalRequests.get("request-1");
  expect([stored?.status, stored?.applyError]).toEqual([status, applyError]);
  expect(await db.cashMovements.count()).toBe(0);
});

test.each([
  ["another business", "otra-bodega", "FAILED", "Esta tablet la fijó otro negocio."],
  ["the same business", testStoreId, "APPLIED", undefined],
])("a tablet that %s pinned: the way out", async (_case, pinnedBy, status, applyError) => {
  vi.stubGlobal("localStorage", memoryStorage());
  noteKioskBusiness(pinnedBy);
  await db.approvalRequests.add({ ...withdrawal, action: "KIOSK_EXIT", payload: {} });
  await requests.applyAll("till-1");
  const stored = await db.approvalRequests.get("request-1");
  expect([stored?.status, stored?.applyError]).toEqual([status, applyError]);
  vi.unstubAllGlobals();
});

test("a sale is taken back as soon as it is here", async () => {
  const cancellation = { action: "CANCEL_SALE", payload: { saleId: "sale-1" } } as const;
  await db.approvalRequests.add({ ...withdrawal, ...cancellation, reason: "Cliente se fue" });
  expect(await requests.applyAll("till-1")).toBe(0);
  expect((await db.approvalRequests.get("request-1"))?.status).toBe("APPROVED");

  await db.sales.add(testSale());
  expect(await requests.applyAll("till-1")).toBe(1);
  expect((await db.sales.get("sale-1"))?.status).toBe("CANCELLED");
  expect(await db.saleCancellations.toArray()).toMatchObject([
    { reason: "Cliente se fue", authorizedByName: "Elena Rojas", cashierId: "user-1" },
  ]);
});

test("a payment is corrected to the method that was allowed", async () => {
  await db.sales.add(testSale());
  const change = { action: "CHANGE_PAYMENT", payload: { saleId: "sale-1", newMethod: "YAPE" } };
  await db.approvalRequests.add({ ...withdrawal, ...change } as ApprovalRequest);
  expect(await requests.applyAll("till-1")).toBe(1);
  expect((await db.sales.get("sale-1"))?.paymentMethod).toBe("YAPE");
});

import { expect, test } from "vitest";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import { testSale, testShift, testStoreId } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { describeRequests } from "./requestSubjects";

const request: ApprovalRequest = {
  id: "request-1",
  tenantId: testStoreId,
  action: "CANCEL_SALE",
  payload: {},
  summary: "Anular B001-000009 por S/ 2.00", // as the asking device says
  reason: "Cliente se fue",
  requestedById: "user-1",
  requestedByName: "Rosa Quispe",
  status: "PENDING",
  deviceId: "till-1",
  requestedAt: "2026-07-02T14:57:00.000Z",
};

test.each<[string, Partial<ApprovalRequest>, summary: string, isSubjectMissing?: true]>([
  [
    "a void",
    { payload: { saleId: "sale-1" } },
    "Anular B001-000123 por S/ 70.00 (Efectivo, 01/07/2026, 08:00, Rosa Quispe)",
  ],
  [
    "a void of a sale that isn't here",
    { payload: { saleId: "sale-2" } },
    "La venta todavía no llega a este equipo.",
    true,
  ],
  [
    "a void of another store's sale",
    { payload: { saleId: "elsewhere" } },
    "La venta todavía no llega a este equipo.",
    true,
  ],
  [
    "another payment",
    { action: "CHANGE_PAYMENT", payload: { saleId: "sale-1", newMethod: "YAPE" } },
    "B001-000123: Efectivo a Yape por S/ 70.00",
  ],
  [
    "a withdrawal",
    { action: "CASH_WITHDRAWAL", payload: { shiftId: "shift-1", amount: 300 } },
    "Retiro de S/ 300.00 de la caja de Rosa Quispe",
  ],
  [
    "an opening",
    { action: "OPENING_MISMATCH", payload: { initialCash: 20, difference: -80 } },
    "Abrir turno con S/ 20.00 (diferencia S/ -80.00)",
  ],
  [
    "an opening that belies the last count",
    {
      ...{ action: "OPENING_MISMATCH", requestedById: "carla" },
      payload: { initialCash: 20, initialCashUSD: 12, difference: 0 },
    },
    "Abrir turno con S/ 20.00 (diferencia S/ -80.00) y $ 12.00. Contó el cierre anterior Carla Núñez",
  ],
  [
    "an opening without the dollars of the last count",
    {
      ...{ action: "OPENING_MISMATCH", requestedById: "carla" },
      payload: { initialCash: 100, initialCashUSD: 0, difference: 0 },
    },
    "Abrir turno con S/ 100.00 (diferencia S/ 0.00) y $ 0.00 (diferencia -$ 12.00). Contó el cierre anterior Carla Núñez",
  ],
  [
    "what no till writes",
    { action: "OPENING_MISMATCH", payload: null as unknown as ApprovalRequest["payload"] },
    "Esta solicitud no se puede leer.",
    true,
  ],
  [
    "what was answered keeps its words",
    { status: "APPLIED", payload: { saleId: "sale-1" } },
    request.summary,
  ],
])("says what a yes does: %s", async (_case, fields, summary, isSubjectMissing) => {
  const db = openTestDatabase();
  const sale = testSale({ series: "B001", correlative: 123, totalAmount: 70 });
  await db.sales.bulkAdd([sale, { ...sale, id: "elsewhere", tenantId: "store-2" }]);
  const counted = {
    status: "CLOSED",
    actualCash: 100,
    closedAt: "2026-07-01T23:00:00.000Z",
  } as const;
  const carlas = testShift({
    id: "before",
    cashierId: "carla",
    cashierName: "Carla Núñez",
    ...counted,
    actualCashUSD: 12,
  });
  await db.cashShifts.bulkAdd([testShift(), carlas]);

  const [described] = await describeRequests([{ ...request, ...fields }], Date.now(), db);
  expect([described?.summary, described?.isSubjectMissing]).toEqual([summary, isSubjectMissing]);
});

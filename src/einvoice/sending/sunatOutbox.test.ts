import { expect, test, vi } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { DeviceSigningKey } from "#core/db/records/deviceSigningKey";
import type { Sale, SaleCancellation } from "#core/db/records/sale";
import { writeDeviceState } from "#core/device/deviceState";
import { memoryStorage } from "../../../testing/memoryStorage";
import { testSale, testStoreId } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { enqueueCreditNote, enqueueSaleDocument, renewCreditNote } from "./sunatOutbox";

const live = testSale({ series: "B4K7", isSimulation: false, sunatStatus: "PENDIENTE_ENVIO" });
const cancellation: SaleCancellation = {
  id: "cancellation-1",
  saleId: live.id,
  tenantId: testStoreId,
  shiftId: "shift-1",
  cashierId: "user-1",
  cashierName: "Rosa Quispe",
  reason: "Error",
  refundAmount: 9,
  paymentMethod: "CASH",
  cancelledAt: "2026-07-01T14:00:00.000Z",
};
const series = { tenantId: testStoreId, code: "9XQ", lastBoleta: 50, lastFactura: 60 };

const waitingFor = async (db: LocalDatabase, id: string) => {
  const entry = await db.sunatOutbox.get(id);
  return entry && Date.parse(entry.nextAttemptAt) - Date.parse(entry.createdAt);
};

test("a live document waits to be sent, a little longer where the device may sign it", async () => {
  const db = openTestDatabase();
  await enqueueSaleDocument(db, live);
  expect(await db.sunatOutbox.toArray()).toMatchObject([
    { id: "sale-sale-1", idempotencyKey: "sale-sale-1", series: "B4K7", status: "PENDING" },
  ]);
  expect(await waitingFor(db, "sale-sale-1")).toBe(0);

  await db.deviceSigningKeys.add({ tenantId: testStoreId } as DeviceSigningKey);
  await enqueueSaleDocument(db, { ...live, id: "sale-2" });
  expect(await waitingFor(db, "sale-sale-2")).toBe(120_000);
});

test.each<[string, Partial<Sale>]>([
  ["a demonstration", { isSimulation: true, sunatStatus: "ACEPTADO" }],
  ["a nota de venta", { documentType: "NOTA_VENTA" }],
])("%s is never sent and never taken back", async (_case, fields) => {
  const db = openTestDatabase();
  await enqueueSaleDocument(db, testSale(fields));
  const kept = await enqueueCreditNote(db, testSale(fields), cancellation, null);
  expect(kept).toBe(cancellation);
  expect(await db.sunatOutbox.count()).toBe(0);
});

test.each<[Partial<Sale>, boolean]>([
  [{}, true],
  [{ sunatStatus: "ACEPTADO" }, true],
  [{ sunatStatus: "RECHAZADO" }, false],
  [{ sunatStatus: "EXCEPCION" }, false],
  [{ sunatStatus: "SIMULADO" }, false],
  [{ series: "S4K7" }, false],
])("voiding a live boleta with %o makes a credit note: %s", async (fields, isNoted) => {
  const db = openTestDatabase();
  await enqueueCreditNote(db, { ...live, ...fields }, cancellation, series);
  expect(await db.sunatOutbox.count()).toBe(isNoted ? 1 : 0);
});

test("credit notes are numbered in the series of the till that voids", async () => {
  const db = openTestDatabase();
  await db.saleCancellations.bulkAdd([
    { ...cancellation, id: "old", creditNoteSeries: "B9XQ", creditNoteCorrelative: 4 },
    { ...cancellation, id: "factura", creditNoteSeries: "F9XQ", creditNoteCorrelative: 30 },
  ]);

  const voided = await enqueueCreditNote(db, live, cancellation, series);
  expect(voided).toEqual({
    ...cancellation,
    creditNoteSeries: "B9XQ",
    creditNoteCorrelative: 5,
    creditNoteStatus: "PENDIENTE_ENVIO",
  });
  const next = await enqueueCreditNote(db, { ...live, id: "sale-2" }, cancellation, series);
  expect(next.creditNoteCorrelative).toBe(6);
});

test("without a series nothing is voided, and each device says it in its own words", async () => {
  vi.stubGlobal("localStorage", memoryStorage());
  const refusal = () => enqueueCreditNote(openTestDatabase(), live, cancellation, null);
  await expect(refusal()).rejects.toThrow("Este equipo todavía no tiene serie");
  writeDeviceState({
    ...{ status: "APPROVED", tenantId: testStoreId, deviceName: "Caja 1", deviceClass: "POS" },
    checkedAt: live.createdAt,
  });
  await expect(refusal()).rejects.toThrow("conectela a internet un momento para anular");
});

test("a refused credit note gives way to one with another number, and keeps its own", async () => {
  const db = openTestDatabase();
  const refused = await enqueueCreditNote(db, live, cancellation, series);
  await db.sunatOutbox.update("note-sale-1", { status: "DONE" });
  const word = { creditNoteStatus: "RECHAZADO", creditNoteCdrDescription: "Rechazado" } as const;
  const renewed = await renewCreditNote(db, live, { ...refused, ...word }, series);
  expect(renewed).toEqual({ ...refused, creditNoteCorrelative: 2 });
  expect(await db.sunatOutbox.get("note-sale-1")).toMatchObject({ status: "PENDING" });

  // On a phone its number is in another series: this till's next one comes after all that it gave out.
  await renewCreditNote(db, live, renewed, { ...series, code: "7TT" });
  const next = await enqueueCreditNote(db, { ...live, id: "sale-2" }, cancellation, series);
  expect(next.creditNoteCorrelative).toBe(3);
});

/*
 * Runs the outbox against a test database and a fake service, and checks what is sent and what is
 * written back to the outbox entry and to the sale or cancellation. A document needs its outbox
 * entry, its record and a sync row which shows that the backend has that record; the helpers store
 * all three, and tests remove or change one of them. The time is handed to each run, so due times
 * can be compared exactly. Invoices come first, then credit notes, which also depend on the state
 * of the sale's own document.
 */
import { expect, test, vi } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { SunatOutboxEntry } from "#core/db/records/electronicDocument";
import type { Sale, SaleCancellation } from "#core/db/records/sale";
import { syncStateKey } from "#core/db/syncState";
import { testSale } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { drainSunatOutbox, hasNewDocuments } from "./drainSunatOutbox";
import type { DeliveredStatus, ServiceResult } from "./serviceAnswerRules";

/**
 * A fixed time for both the records and the runs, so that waits come out in whole minutes.
 */
const now = Date.parse("2026-07-02T15:00:00.000Z");
const inMinutes = (minutes: number) => new Date(now + minutes * 60_000).toISOString();

const live = (fields: Partial<Sale> = {}) =>
  testSale({ series: "B4K7", isSimulation: false, sunatStatus: "PENDIENTE_ENVIO", ...fields });

/**
 * Due exactly at the fixed time and not tried yet, so the first run may take it at once.
 */
const entryOf = (sale: Sale, fields: Partial<SunatOutboxEntry> = {}): SunatOutboxEntry => ({
  id: `sale-${sale.id}`,
  idempotencyKey: `sale-${sale.id}`,
  tenantId: sale.tenantId,
  saleId: sale.id,
  series: sale.series,
  correlative: sale.correlative,
  status: "PENDING",
  attempts: 0,
  nextAttemptAt: inMinutes(0),
  createdAt: inMinutes(-1),
  ...fields,
});

const delivered = (status: DeliveredStatus, fields = {}): ServiceResult => ({
  kind: "delivered",
  receipt: { status, digestValue: "digest", qrText: "qr", ...fields },
});
/**
 * Hands out the given answers in order, one for each call, and accepts whatever is sent after they
 * run out.
 */
const service = (...answers: ServiceResult[]) => ({
  emit: vi.fn(
    async (_endpoint: string, _payload: object) => answers.shift() ?? delivered("ACCEPTED"),
  ),
});

/** The backend has it. */
const arrived = (
  { id, tenantId }: Pick<Sale, "id" | "tenantId">,
  entity: "sales" | "saleCancellations" = "sales",
) => ({
  key: syncStateKey(entity, tenantId, id),
  tenantId,
  entity,
  recordId: id,
  hash: "",
  cloudUpdatedAt: inMinutes(0),
});

/**
 * Gives each sale its sync row and its outbox entry. Without the sync row the document would be
 * held back.
 */
async function tillWith(...sales: Sale[]): Promise<LocalDatabase> {
  const db = openTestDatabase();
  await db.sales.bulkAdd(sales);
  await db.syncState.bulkAdd(sales.map((sale) => arrived(sale)));
  await db.sunatOutbox.bulkAdd(sales.map((sale) => entryOf(sale)));
  return db;
}
const entry = (db: LocalDatabase, id = "sale-sale-1") => db.sunatOutbox.get(id);

test("an accepted document is finished, and its sale says so with all of the answer", async () => {
  // The sale starts with a description from an earlier answer. The new answer has none, so the old
  // text must be gone afterwards instead of standing beside the new status.
  const db = await tillWith(live({ sunatCdrDescription: "En cola" }));
  const client = service(delivered("ACCEPTED", { responseCode: "0", isTest: true }));
  expect(await drainSunatOutbox(db, client, now)).toEqual({ sent: 1, interrupted: false });
  expect(client.emit).toHaveBeenCalledWith("boleta", expect.objectContaining({ series: "B4K7" }));
  expect(await entry(db)).toMatchObject({ status: "DONE", attempts: 1 });
  const sale = await db.sales.get("sale-1");
  expect(sale).toMatchObject({
    sunatStatus: "ACEPTADO",
    sunatHash: "digest",
    sunatQrData: "qr",
    sunatCdrResponseCode: "0",
    sunatSentAt: inMinutes(0),
    isTestDocument: true,
  });
  expect(sale).not.toHaveProperty("sunatCdrDescription");
  // The entry is DONE by now, so a second run sends nothing.
  expect(await drainSunatOutbox(db, client, now)).toEqual({ sent: 0, interrupted: false });
});

test("a document that the authority itself got is no test any more", async () => {
  // The default answer doesn't carry the test mark, so the one on the sale has to be removed, not
  // just left alone.
  const db = await tillWith(live({ isTestDocument: true }));
  await drainSunatOutbox(db, service(), now);
  expect(await db.sales.get("sale-1")).not.toHaveProperty("isTestDocument");
});

test("a sale that the backend doesn't have yet takes its document along later", async () => {
  const db = await tillWith(live());
  // The sale and its entry stay while the proof that the backend has the sale goes. The document
  // must then neither count as new nor be sent, until the row is back.
  await db.syncState.clear();
  const client = service();
  expect(await hasNewDocuments(db)).toBe(false);
  expect(await drainSunatOutbox(db, client, now)).toEqual({ sent: 0, interrupted: false });
  expect(client.emit).not.toHaveBeenCalled();

  await db.syncState.add(arrived(live()));
  expect(await hasNewDocuments(db)).toBe(true);
  expect(await drainSunatOutbox(db, client, now)).toEqual({ sent: 1, interrupted: false });
  expect(await hasNewDocuments(db)).toBe(false);
});

test("without a final answer it asks again, later and later", async () => {
  const db = await tillWith(live());
  const client = service();
  // Replaces the default answer for all calls, so no attempt ever reaches a final one.
  client.emit.mockResolvedValue(delivered("TICKET_PENDING"));
  let time = now;
  const waits: number[] = [];
  for (let attempt = 0; attempt < 7; attempt += 1) {
    await drainSunatOutbox(db, client, time);
    const next = Date.parse((await entry(db))?.nextAttemptAt ?? "");
    waits.push((next - time) / 60_000);
    // Moves the clock to the moment when the entry is due again. The waits grow from 1 to 60
    // minutes and stay there, as the seventh shows.
    time = next;
  }
  expect(waits).toEqual([1, 2, 5, 15, 30, 60, 60]);
  expect(await db.sales.get("sale-1")).toMatchObject({ sunatStatus: "ENVIADO" });
});

test("a store whose documents can't go now keeps nobody else's waiting", async () => {
  const sales = [
    live(),
    live({ id: "sale-2", correlative: 2 }),
    live({ id: "sale-3", tenantId: "branch" }),
  ];
  const db = await tillWith(...sales);
  const client = service({ kind: "unavailable", message: "Certificado vencido" });
  // The one answer that is given goes to the first sale. The second belongs to the same store and
  // isn't tried, while the third, of another store, gets the default answer and is the one that
  // counts as sent.
  expect(await drainSunatOutbox(db, client, now)).toEqual({ sent: 1, interrupted: true });
  expect(await entry(db)).toMatchObject({
    attempts: 1,
    nextAttemptAt: inMinutes(1),
    lastError: "Certificado vencido",
  });
  // Equal to a fresh entry: being passed over costs no attempt and doesn't move the due time.
  expect(await entry(db, "sale-sale-2")).toEqual(entryOf(live({ id: "sale-2", correlative: 2 })));
  expect(await entry(db, "sale-sale-3")).toMatchObject({ status: "DONE" });
});

// The service would refuse with "Numero repetido" in all three cases. The other messages in the
// last two show that those documents fail on the till, before its answer could matter.
test.each<[string, Partial<Sale>, Partial<SunatOutboxEntry>, string]>([
  ["the service refuses it", {}, {}, "Numero repetido"],
  ["its customer can't be named", { customerDocumentNumber: "12" }, {}, "DNI"],
  [
    "what was signed here is damaged",
    {},
    { signedXml: "<x/>", signedPayload: "{" },
    "El comprobante firmado en la caja esta danado",
  ],
])("a document fails for good when %s", async (_case, sale, fields, message) => {
  const db = await tillWith(live(sale));
  await db.sunatOutbox.update("sale-sale-1", fields);
  await drainSunatOutbox(db, service({ kind: "invalid", message: "Numero repetido" }), now);
  expect((await entry(db))?.lastError).toContain(message);
  expect(await entry(db)).toMatchObject({ status: "FAILED" });
  // The reason is kept on the sale as well as on the entry, so it can be read without the outbox.
  const stored = await db.sales.get("sale-1");
  expect(stored?.sunatStatus).toBe("EXCEPCION");
  expect(stored?.sunatCdrDescription).toContain(message);
});

test("what the till signed goes as it is; an unsigned one after its grace, too", async () => {
  const db = await tillWith(
    live(),
    live({
      id: "sale-2",
      documentType: "FACTURA",
      series: "F4K7",
      customerDocumentNumber: "20100070970",
      customerBusinessName: "Molinos",
    }),
  );
  // The stored payload is sent as it was signed, with the XML added in base64 and not rebuilt from
  // the sale. The accented letters show that the XML is encoded as UTF-8, where each of them takes
  // two bytes.
  await db.sunatOutbox.update("sale-sale-1", {
    signedXml: "<Ñandú/>",
    signedPayload: '{"series":"B4K7"}',
  });
  // Still marked as being signed, but its due time has come. It goes out unsigned, built from the
  // sale like any other invoice.
  await db.sunatOutbox.update("sale-sale-2", { status: "SIGNING" });
  const client = service();
  await drainSunatOutbox(db, client, now);
  expect(client.emit.mock.calls).toEqual([
    ["register-signed", { series: "B4K7", xml_signed_base64: "PMORYW5kw7ovPg==" }],
    ["invoice", expect.objectContaining({ document_type: "01" })],
  ]);
});

test("an answer never brings back a sale that isn't here, and a wrong clock stops nothing", async () => {
  const db = await tillWith(live());
  // 600,000 minutes is more than 416 days ahead, and the entry is sent all the same. As it carries
  // a signed payload, it can go without the sale, which is deleted next.
  await db.sunatOutbox.update("sale-sale-1", {
    signedXml: "<x/>",
    signedPayload: "{}",
    nextAttemptAt: inMinutes(600_000),
  });
  await db.sales.clear();
  expect(await drainSunatOutbox(db, service(), now)).toMatchObject({ sent: 1 });
  expect(await db.sales.count()).toBe(0);
});

/**
 * The number matches the cancellation below unless a test passes another one.
 */
const note = (sale: Sale, correlative = 3) =>
  entryOf(sale, {
    id: `note-${sale.id}`,
    documentType: "NOTA_CREDITO",
    series: "B9XQ",
    correlative,
  });
const cancellation = (fields: Partial<SaleCancellation> = {}): SaleCancellation => ({
  id: "cancellation-1",
  saleId: "sale-1",
  tenantId: live().tenantId,
  shiftId: "shift-1",
  cashierId: "user-1",
  cashierName: "Rosa Quispe",
  reason: "Error",
  refundAmount: 9,
  paymentMethod: "CASH",
  cancelledAt: inMinutes(-1),
  creditNoteSeries: "B9XQ",
  creditNoteCorrelative: 3,
  creditNoteStatus: "PENDIENTE_ENVIO",
  ...fields,
});

/**
 * A different entry number makes the outbox and the cancellation disagree about which note this
 * is. Left undefined, it falls back to 3 and they agree.
 */
async function tillWithNote(sale: Sale, entryNumber?: number): Promise<LocalDatabase> {
  const db = openTestDatabase();
  await db.sales.add(sale);
  await db.syncState.bulkAdd([arrived(sale), arrived(cancellation(), "saleCancellations")]);
  await db.saleCancellations.add(cancellation());
  await db.sunatOutbox.add(note(sale, entryNumber));
  return db;
}

test("a credit note waits for its document, without counting attempts, and then follows", async () => {
  // The sale's document is still waiting to be sent, so there is nothing yet that a note could
  // take back. The note is put off by five minutes, and its attempts stay at 0 because the service
  // wasn't asked.
  const db = await tillWithNote(live());
  const client = service();
  await drainSunatOutbox(db, client, now);
  expect(client.emit).not.toHaveBeenCalled();
  expect(await entry(db, "note-sale-1")).toMatchObject({
    attempts: 0,
    nextAttemptAt: inMinutes(5),
  });

  await db.sales.update("sale-1", { sunatStatus: "ACEPTADO" });
  // 300,000 ms are the five minutes of the delay, so the note is just due again.
  await drainSunatOutbox(db, client, now + 300_000);
  expect(client.emit).toHaveBeenCalledWith(
    "credit-note",
    expect.objectContaining({ series: "B9XQ", correlative: 3 }),
  );
  expect(await db.saleCancellations.get("cancellation-1")).toMatchObject({
    creditNoteStatus: "ACEPTADO",
    creditNoteHash: "digest",
  });
});

test("a credit note goes once the backend has its cancellation, too", async () => {
  const sale = live({ sunatStatus: "ACEPTADO" });
  const db = await tillWithNote(sale);
  // The sale is accepted and synced, which leaves the cancellation's missing sync row as the one
  // thing that holds the note back.
  await db.syncState.delete(arrived(cancellation(), "saleCancellations").key);
  const client = service();
  await drainSunatOutbox(db, client, now);
  expect(client.emit).not.toHaveBeenCalled();
  expect(await hasNewDocuments(db)).toBe(false);
  await db.syncState.add(arrived(cancellation(), "saleCancellations"));
  expect(await hasNewDocuments(db)).toBe(true);
});

test("what was never accepted needs no credit note", async () => {
  const db = await tillWithNote(live({ sunatStatus: "RECHAZADO" }));
  await drainSunatOutbox(db, service(), now);
  // The entry is finished instead of waiting for an acceptance that won't come. The cancellation
  // loses its pending status and gets a text that explains it.
  expect(await entry(db, "note-sale-1")).toMatchObject({ status: "DONE" });
  const stored = await db.saleCancellations.get("cancellation-1");
  expect(stored).toMatchObject({
    creditNoteCdrDescription: "No se envia: SUNAT no acepto el comprobante original",
  });
  expect(stored).not.toHaveProperty("creditNoteStatus");
});

test("of two tills that voided one sale, the void that stands takes the number that counts", async () => {
  const db = await tillWithNote(live({ sunatStatus: "ACEPTADO" }));
  // The refusal names the number that counts. It renumbers the note instead of failing it for
  // good, and the next answer accepts it.
  const client = service(
    {
      kind: "invalid",
      message: "Ya tiene nota de credito",
      countingNumber: { series: "B7AA", correlative: 8 },
    },
    delivered("ACCEPTED"),
  );
  await drainSunatOutbox(db, client, now);
  // Runs at the same time as the first, so the renumbered note must be due at once, without a
  // wait.
  await drainSunatOutbox(db, client, now);
  expect(client.emit).toHaveBeenLastCalledWith(
    "credit-note",
    expect.objectContaining({ series: "B7AA", correlative: 8 }),
  );
  expect(await db.saleCancellations.get("cancellation-1")).toMatchObject({
    creditNoteSeries: "B7AA",
    creditNoteCorrelative: 8,
    creditNoteStatus: "ACEPTADO",
  });
});

test("the answer to a note whose void was taken back isn't written on the other void", async () => {
  // The entry is for number 99, the stored cancellation for number 3. The entry is finished, but
  // the cancellation must stay exactly as it was, because the answer belongs to another note.
  const db = await tillWithNote(live({ sunatStatus: "ACEPTADO" }), 99);
  await drainSunatOutbox(db, service(), now);
  expect(await entry(db, "note-sale-1")).toMatchObject({ status: "DONE" });
  expect(await db.saleCancellations.get("cancellation-1")).toEqual(cancellation());
});

/*
 * Runs backup and import of the outbox against a test database and a stub backend that records the
 * batches it gets. The backup tests rely on `backupKey`: a copied entry stores the key of the
 * state that was sent, and a later pass sends it again only if its current key differs. The import
 * test feeds backlog rows in and checks which of them this till can take on, given the sales and
 * cancellations it holds.
 */
import { expect, test, vi } from "vitest";
import type { SunatOutboxEntry } from "#core/db/records/electronicDocument";
import { testSale, testStoreId } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { backupSunatOutbox, importSunatBacklog } from "./outboxBackup";

/**
 * All entries share one `createdAt`, so the backup's order falls to `correlative`.
 */
const entry = (number: number, fields: Partial<SunatOutboxEntry> = {}): SunatOutboxEntry => ({
  id: `sale-${number}`,
  idempotencyKey: `sale-${number}`,
  tenantId: testStoreId,
  saleId: String(number),
  series: "B4K7",
  correlative: number,
  status: "PENDING",
  attempts: 0,
  nextAttemptAt: "2026-07-01T14:00:00.000Z",
  createdAt: "2026-07-01T14:00:00.000Z",
  backupKey: "",
  ...fields,
});

/** The backend, and what it was handed. */
function backendWith(rows: object[] = []) {
  const batches: { id: string }[][] = [];
  const rpc = vi.fn(async (procedure: string, parameters: object = {}) => {
    // Only the pull gets rows; every other call counts as a backup and must bring `p_items`.
    if (procedure === "pull_sunat_backlog") return { data: rows, error: null };
    batches.push((parameters as { p_items: { id: string }[] }).p_items);
    return { data: null, error: null };
  });
  return { rpc, batches };
}

test("what changed is copied in portions, and once", async () => {
  const db = openTestDatabase();
  await db.sunatOutbox.bulkAdd(Array.from({ length: 250 }, (_, index) => entry(index)));
  // The series starts with S, not B or F, so the filter drops this entry and the count stays at
  // 250.
  await db.sunatOutbox.add(entry(300, { series: "S4K7" }));
  const backend = backendWith();

  expect(await backupSunatOutbox(db, backend)).toBe(250);
  expect(backend.batches.map(({ length }) => length)).toEqual([100, 100, 50]);
  expect(await backupSunatOutbox(db, backend)).toBe(0);

  await db.sunatOutbox.update("sale-7", { status: "DONE", signedXml: "<x/>" });
  // The key holds all 900 characters while the item sent is cut to 500. Whole is compared with
  // whole, so the cut causes no second copy.
  await db.sunatOutbox.update("sale-8", { status: "FAILED", lastError: "x".repeat(900) });
  expect(await backupSunatOutbox(db, backend)).toBe(2);
  expect(backend.batches.at(-1)).toMatchObject([
    { id: "sale-7", status: "DONE", signedXml: "<x/>" },
    { id: "sale-8", lastError: "x".repeat(500) },
  ]);
  // Both stored keys now lie between "DONE" and "FAILED~", so the index query doesn't even fetch
  // them.
  expect(await backupSunatOutbox(db, backend)).toBe(0);
});

test("what changes while it is copied is copied again; a refusal leaves all to the next time", async () => {
  const db = openTestDatabase();
  await db.sunatOutbox.add(entry(1));
  const backend = backendWith();
  backend.rpc.mockImplementationOnce(async () => {
    // Lands between reading the batch and noting it: PENDING was sent, DONE is stored, the keys
    // differ and no backup is noted.
    await db.sunatOutbox.update("sale-1", { status: "DONE" });
    return { data: null, error: null };
  });
  await backupSunatOutbox(db, backend);
  const refusing = { rpc: async () => ({ data: null, error: { message: "Sin permiso" } }) };
  await expect(backupSunatOutbox(db, refusing)).rejects.toThrow("Sin permiso");
  expect(await backupSunatOutbox(db, backend)).toBe(1);
});

test("what is left of a business that the till works for no more holds back no other", async () => {
  const db = openTestDatabase();
  await db.sunatOutbox.bulkAdd([entry(1, { tenantId: "former" }), entry(2)]);
  const backend = backendWith();
  // Correlative 1 sorts before 2, so this single refusal meets the batch of "former". It records
  // nothing, which is why `batches` later holds sale-2 alone.
  backend.rpc.mockImplementationOnce(
    async () =>
      ({
        data: null,
        error: { message: "Este equipo no puede respaldar comprobantes de esa tienda." },
      }) as never,
  );
  await expect(backupSunatOutbox(db, backend)).rejects.toThrow("de esa tienda");
  expect(backend.batches).toMatchObject([[{ id: "sale-2" }]]);
});

test("a till goes on with what others left, where it can", async () => {
  const db = openTestDatabase();
  await db.sales.bulkAdd([testSale({ id: "known" }), testSale({ id: "voided" })]);
  const row = (id: string, sale_id: string, more = {}) => ({
    id,
    sale_id,
    tenant_id: testStoreId,
    series: "B4K7",
    correlative: 5,
    status: "SIGNING",
    signed_xml: null,
    signed_payload: null,
    created_at: "2026-07-01T14:00:00+00:00",
    ...more,
  });
  // "gone" has neither sale nor signed XML and is left out; "signed" needs no sale. The note has
  // its sale but no cancellation yet, so two of four come in.
  const backend = backendWith([
    row("sale-known", "known"),
    row("sale-gone", "gone"),
    row("sale-signed", "signed", {
      signed_xml: "<x/>",
      signed_payload: "{}",
      status: "AWAITING_RESULT",
    }),
    row("note-voided", "voided"),
  ]);

  expect(await importSunatBacklog(db, backend)).toBe(2);
  expect(await db.sunatOutbox.toArray()).toMatchObject([
    { id: "sale-known", status: "PENDING", idempotencyKey: "sale-known", attempts: 0 },
    { id: "sale-signed", status: "AWAITING_RESULT", signedXml: "<x/>" },
  ]);
  // The known entries are unsettled and keep their numbers, so nothing replaces them.
  expect(await importSunatBacklog(db, backend)).toBe(0);

  await db.table("saleCancellations").add({ id: "c", saleId: "voided" });
  expect(await importSunatBacklog(db, backend)).toBe(1);
  expect(await db.sunatOutbox.get("note-voided")).toMatchObject({ documentType: "NOTA_CREDITO" });
});

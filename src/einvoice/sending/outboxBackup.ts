import { inTimeOrder } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { SunatOutboxEntry } from "#core/db/records/electronicDocument";
import { groupBy } from "#core/groupByRules";
import { creditNoteOutboxId } from "../payloadRules";
import { asObject } from "./serviceAnswerRules";
import { setNoteAside } from "./sunatOutbox";

// The backend keeps a copy of every till's documents, so that another till can finish what one began.

/** The backend client is one. */
export interface OutboxBackend {
  rpc(
    procedure: "backup_sunat_documents" | "pull_sunat_backlog",
    parameters?: object,
  ): PromiseLike<{
    readonly data: unknown;
    readonly error: { readonly message: string } | null;
  }>;
}

const sunatBackupBatchSize = 100;
const longestError = 500;

/** Copies what changed since the last time. Answers how many documents that were. */
export async function backupSunatOutbox(
  db: LocalDatabase,
  backend: OutboxBackend,
): Promise<number> {
  const entries = (await unsettledOrChanged(db)).filter(
    (entry) => isSunatSeries(entry.series) && entry.backupKey !== sunatBackupKey(entry),
  );
  entries.sort((a, b) => inTimeOrder(a.createdAt, b.createdAt) || a.correlative - b.correlative);
  // The backend refuses whatever holds something of a business for which the device doesn't work now.
  let refusal: string | null = null;
  for (const ofStore of groupBy(entries, ({ tenantId }) => tenantId).values()) {
    refusal = (await backupStore(db, backend, ofStore)) ?? refusal;
  }
  if (refusal) throw new Error(refusal);
  return entries.length;
}

/** Answers why it was refused, or null. */
async function backupStore(
  db: LocalDatabase,
  backend: OutboxBackend,
  entries: readonly SunatOutboxEntry[],
): Promise<string | null> {
  for (let start = 0; start < entries.length; start += sunatBackupBatchSize) {
    const batch = entries.slice(start, start + sunatBackupBatchSize);
    const p_items = batch.map(sunatBackupItem);
    const { error } = await backend.rpc("backup_sunat_documents", { p_items });
    if (error) return error.message;
    await noteBackup(db, batch);
  }
  return null;
}

/**
 * Finished documents that are backed up hold the key of their last state, which begins with "DONE" or "FAILED". The
 * index leaves them out: a year of them costs nothing.
 */
const unsettledOrChanged = (db: LocalDatabase): Promise<SunatOutboxEntry[]> =>
  db.sunatOutbox.where("backupKey").below("DONE").or("backupKey").above("FAILED~").toArray();

/** What changed while it was being copied is copied again by the next pass. */
async function noteBackup(db: LocalDatabase, batch: readonly SunatOutboxEntry[]): Promise<void> {
  await db.transaction("rw", db.sunatOutbox, async () => {
    for (const copied of batch) {
      const backupKey = sunatBackupKey(copied);
      const entry = await db.sunatOutbox.get(copied.id);
      if (entry && sunatBackupKey(entry) === backupKey) {
        await db.sunatOutbox.put({ ...entry, backupKey });
      }
    }
  });
}

const isSunatSeries = (series: string): boolean => /^[BF][0-9A-Z]{3}$/.test(series);

const sunatBackupKey = (entry: SunatOutboxEntry): string =>
  documentStateKey(entry) + (entry.lastError ?? "");

const documentStateKey = ({ status, signedXml }: SunatOutboxEntry): string =>
  `${status}|${signedXml ? "firmado" : ""}|`;

/** Can another till finish it without this one? Why the last try failed doesn't matter for that. */
export const isBackedUp = (entry: SunatOutboxEntry): boolean =>
  entry.backupKey?.startsWith(documentStateKey(entry)) ?? false;

const sunatBackupItem = (entry: SunatOutboxEntry) => ({
  id: entry.id,
  tenantId: entry.tenantId,
  saleId: entry.saleId,
  series: entry.series,
  correlative: entry.correlative,
  status: entry.status,
  signedXml: entry.signedXml,
  signedPayload: entry.signedPayload,
  lastError: entry.lastError?.slice(0, longestError),
  createdAt: entry.createdAt,
});

/** Takes over what other tills of the business left unfinished. Answers how many documents are new here. */
export async function importSunatBacklog(
  db: LocalDatabase,
  backend: OutboxBackend,
  now = new Date(),
): Promise<number> {
  const { data, error } = await backend.rpc("pull_sunat_backlog");
  if (error) throw new Error(error.message);
  const rows = Array.isArray(data) ? data.map((row) => toEntry(asObject(row), now)) : [];
  if (rows.length === 0) return 0;

  const { sunatOutbox, sales, saleCancellations } = db;
  return db.transaction("rw", sunatOutbox, sales, saleCancellations, async () => {
    let added = 0;
    for (const entry of rows) {
      const known = await sunatOutbox.get(entry.id);
      if ((known && !isReplaced(known, entry)) || !(await isHere(db, entry))) continue;
      await setNoteAside(db, entry.id);
      await sunatOutbox.add(entry);
      added += 1;
    }
    return added;
  });
}

/** A credit note that the authority refused, and another one with its own number. */
const isReplaced = (known: SunatOutboxEntry, { series, correlative }: SunatOutboxEntry): boolean =>
  (known.status === "DONE" || known.status === "FAILED") &&
  (known.series !== series || known.correlative !== correlative);

/** A signed document says all by itself; every other one is made from its sale. */
async function isHere(
  { sales, saleCancellations }: LocalDatabase,
  { signedXml, saleId, documentType }: SunatOutboxEntry,
): Promise<boolean> {
  if (!signedXml && !(await sales.get(saleId))) return false;
  if (documentType !== "NOTA_CREDITO") return true;
  return (await saleCancellations.where("saleId").equals(saleId).count()) > 0;
}

function toEntry(row: Readonly<Record<string, unknown>>, now: Date): SunatOutboxEntry {
  const id = String(row.id);
  const saleId = String(row.sale_id);
  return {
    id,
    tenantId: String(row.tenant_id),
    saleId,
    ...(id === creditNoteOutboxId(saleId) && { documentType: "NOTA_CREDITO" }),
    idempotencyKey: id,
    series: String(row.series),
    correlative: Number(row.correlative),
    status: row.status === "AWAITING_RESULT" ? "AWAITING_RESULT" : "PENDING",
    attempts: 0,
    nextAttemptAt: now.toISOString(),
    createdAt: String(row.created_at),
    ...(typeof row.signed_xml === "string" && { signedXml: row.signed_xml }),
    ...(typeof row.signed_payload === "string" && { signedPayload: row.signed_payload }),
    backupKey: "",
  };
}

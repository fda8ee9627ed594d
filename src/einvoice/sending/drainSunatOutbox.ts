import type { Table, UpdateSpec } from "dexie";
import { inTimeOrder } from "#core/calendar";
import { itemsOfSale } from "#core/db/itemsOfSale";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { SunatOutboxEntry } from "#core/db/records/electronicDocument";
import type { IsoTime } from "#core/db/records/ids";
import type { Sale, SaleCancellation, SunatStatus } from "#core/db/records/sale";
import { syncStateKey } from "#core/db/syncState";
import { buildCreditNotePayload, buildInvoicePayload } from "../payloadRules";
import { bytesToBase64 } from "../ubl/xmlSignature";
import {
  isRefused,
  mapReceiptStatus,
  nextAttemptTime,
  type ServiceResult,
} from "./serviceAnswerRules";
import type { SunatApiClient } from "./sunatApiClient";

type Client = Pick<SunatApiClient, "emit">;

export interface DrainOutcome {
  /** Documents that the service has. */
  readonly sent: number;
  /** Some store's documents have to wait for the next pass. */
  readonly interrupted: boolean;
}

/** Hands in every document that is due, one after the other, and stores each answer on its sale or cancellation. */
export async function drainSunatOutbox(
  db: LocalDatabase,
  client: Client,
  now = Date.now(),
): Promise<DrainOutcome> {
  // One branch's expired certificate keeps only its own documents waiting.
  const waitingStores = new Set<string>();
  let sent = 0;
  for (const candidate of await dueEntries(db, now)) {
    if (waitingStores.has(candidate.tenantId) || !(await isInBooks(db, candidate))) continue;
    const entry = await claimForSending(db, candidate);
    const result = entry && (await send(db, client, entry, now));
    if (!result) continue;
    if (result.kind === "unavailable") waitingStores.add(entry.tenantId);
    if (result.kind === "delivered") sent += 1;
    await storeResult(db, entry, result, now);
  }
  return { sent, interrupted: waitingStores.size > 0 };
}

const anHour = 3_600_000;

/** The time of an entry that somebody asks for. The first one of a store tells why the others wait. */
export const dueBeforeAll: IsoTime = new Date(0).toISOString();
const isAskedFor = ({ nextAttemptAt }: SunatOutboxEntry) => nextAttemptAt === dueBeforeAll;

async function dueEntries(db: LocalDatabase, now: number): Promise<SunatOutboxEntry[]> {
  const due = new Date(now).toISOString();
  // Nothing waits longer than an hour: this device's clock was wrong.
  const mistaken = new Date(now + anHour + 60_000).toISOString();
  const entries = await db.sunatOutbox
    .where("status")
    .anyOf("SIGNING", "PENDING", "AWAITING_RESULT")
    .filter(({ nextAttemptAt }) => nextAttemptAt <= due || nextAttemptAt > mistaken)
    .toArray();
  return entries.sort(
    (a, b) =>
      Number(isAskedFor(b)) - Number(isAskedFor(a)) ||
      inTimeOrder(a.createdAt, b.createdAt) ||
      a.correlative - b.correlative,
  );
}

/** The service makes documents from the shop's books: sale and cancellation go there with the next cycle. */
async function isInBooks(db: LocalDatabase, entry: SunatOutboxEntry): Promise<boolean> {
  const { tenantId, saleId } = entry;
  const hasArrived = async (entity: string, id: string) => {
    const state = await db.syncState.get(syncStateKey(entity, tenantId, id));
    return state?.cloudUpdatedAt !== undefined;
  };
  if (!(await db.sales.get(saleId))) return true; // made at another till
  if (!(await hasArrived("sales", saleId))) return false;
  const cancellation = isCreditNote(entry) && (await findCancellation(db, entry));
  return !cancellation || hasArrived("saleCancellations", cancellation.id);
}

/** Whether something could go that never went: a sale has just reached the backend. */
export async function hasNewDocuments(db: LocalDatabase): Promise<boolean> {
  const due = await dueEntries(db, Date.now());
  const fresh = due.filter(({ status, attempts }) => status === "PENDING" && attempts === 0);
  for (const entry of fresh) if (await isInBooks(db, entry)) return true;
  return false;
}

/** Null when the till is signing it after all, or somebody else has settled it meanwhile. */
function claimForSending(
  db: LocalDatabase,
  candidate: SunatOutboxEntry,
): Promise<SunatOutboxEntry | null> {
  if (candidate.status !== "SIGNING") return Promise.resolve(candidate);
  return db.transaction("rw", db.sunatOutbox, async () => {
    const entry = await db.sunatOutbox.get(candidate.id);
    if (entry?.status === "PENDING") return entry;
    if (entry?.status !== "SIGNING") return null;
    const claimed = { ...entry, status: "PENDING" as const };
    await db.sunatOutbox.put(claimed);
    return claimed;
  });
}

/** Null when there was nothing to hand in: the entry is settled already. */
function send(
  db: LocalDatabase,
  client: Client,
  entry: SunatOutboxEntry,
  now: number,
): Promise<ServiceResult | null> {
  const sender = isAskedFor(entry) ? withoutDelay(client) : client;
  return isCreditNote(entry)
    ? sendCreditNote(db, sender, entry, now)
    : sendSaleDocument(db, sender, entry);
}

/** After a silent hour the service itself would wait as long until it asks the authority again. */
const withoutDelay = (client: Client): Client => ({
  emit: (endpoint, payload) => client.emit(endpoint, { ...payload, send_now: true }),
});

const isCreditNote = ({ documentType }: SunatOutboxEntry): boolean =>
  documentType === "NOTA_CREDITO";

async function sendSaleDocument(
  db: LocalDatabase,
  client: Client,
  entry: SunatOutboxEntry,
): Promise<ServiceResult | null> {
  const { saleId, signedXml, signedPayload } = entry;
  if (signedXml && signedPayload) {
    const payload = parsePayload(signedPayload);
    if (!payload) return invalid("El comprobante firmado en la caja esta danado");
    const xml_signed_base64 = bytesToBase64(new TextEncoder().encode(signedXml));
    return client.emit("register-signed", { ...payload, xml_signed_base64 });
  }

  const sale = await db.sales.get(saleId);
  if (!sale) return giveUp(db, entry, "La venta ya no existe en este equipo");
  try {
    const payload = buildInvoicePayload(sale, await itemsOfSale(db, sale));
    return await client.emit(sale.documentType === "FACTURA" ? "invoice" : "boleta", payload);
  } catch (cause) {
    return invalid(messageOf(cause, "Comprobante invalido"));
  }
}

async function sendCreditNote(
  db: LocalDatabase,
  client: Client,
  entry: SunatOutboxEntry,
  now: number,
): Promise<ServiceResult | null> {
  const sale = await db.sales.get(entry.saleId);
  const cancellation = await findCancellation(db, entry);
  if (!sale || !cancellation) {
    return giveUp(db, entry, "La venta anulada ya no existe en este equipo");
  }
  const readiness = creditNoteReadiness(sale.sunatStatus);
  if (readiness === "wait") {
    await db.sunatOutbox.update(entry.id, { nextAttemptAt: nextAttemptTime(3, now) });
    return null;
  }
  if (readiness === "skip") {
    await skipCreditNote(db, entry, cancellation);
    return null;
  }
  try {
    const numbered = {
      ...cancellation,
      creditNoteSeries: entry.series,
      creditNoteCorrelative: entry.correlative,
    };
    const payload = buildCreditNotePayload(sale, await itemsOfSale(db, sale), numbered);
    return await client.emit("credit-note", payload);
  } catch (cause) {
    return invalid(messageOf(cause, "Nota de credito invalida"));
  }
}

/** Of two voids of one sale, that with the note's number; or the one that stands, for a note whose void doesn't. */
async function findCancellation(
  db: LocalDatabase,
  { saleId, series, correlative }: SunatOutboxEntry,
): Promise<SaleCancellation | undefined> {
  const cancellations = await db.saleCancellations.where("saleId").equals(saleId).toArray();
  const own = cancellations.find(
    (one) => one.creditNoteSeries === series && one.creditNoteCorrelative === correlative,
  );
  return own ?? cancellations[0];
}

/** A credit note follows the fate of the document that it takes back. */
function creditNoteReadiness(voided: SunatStatus | undefined): "send" | "skip" | "wait" {
  if (voided === "ACEPTADO" || voided === "OBSERVADO") return "send";
  if (isRefused(voided) || voided === "SIMULADO") return "skip";
  return "wait";
}

async function skipCreditNote(
  db: LocalDatabase,
  entry: SunatOutboxEntry,
  cancellation: SaleCancellation,
): Promise<void> {
  const reason = "No se envia: SUNAT no acepto el comprobante original";
  await db.transaction("rw", db.sunatOutbox, db.saleCancellations, async () => {
    await change(db.sunatOutbox, entry.id, { status: "DONE", lastError: reason });
    await change(db.saleCancellations, cancellation.id, {
      creditNoteStatus: undefined,
      creditNoteCdrDescription: reason,
    });
  });
}

/** The document isn't here any more: only its entry knows of it. */
async function giveUp(db: LocalDatabase, { id }: SunatOutboxEntry, lastError: string) {
  await db.sunatOutbox.update(id, { status: "FAILED", lastError });
  return null;
}

/** The entry and what it is about change together. An answer never creates a sale that isn't here. */
async function storeResult(
  db: LocalDatabase,
  entry: SunatOutboxEntry,
  result: ServiceResult,
  now: number,
): Promise<void> {
  const { sunatOutbox, sales, saleCancellations } = db;
  await db.transaction("rw", sunatOutbox, sales, saleCancellations, async () => {
    if (result.kind === "invalid" && result.countingNumber) {
      await takeOverNumber(db, entry, result.countingNumber);
      return;
    }
    await change(sunatOutbox, entry.id, entryAfter(entry, result, now));
    if (result.kind === "unavailable") return;
    if (!isCreditNote(entry)) {
      await change(sales, entry.saleId, saleFieldsOf(result, new Date(now).toISOString()));
      return;
    }
    const cancellation = await findCancellation(db, entry);
    const { creditNoteSeries, creditNoteCorrelative, id } = cancellation ?? {};
    if (creditNoteSeries !== entry.series || creditNoteCorrelative !== entry.correlative) return;
    if (id) await change(saleCancellations, id, creditNoteFieldsOf(result));
  });
}

/** Another till's void came first at the service: the void that stands has its number, and asks again at once. */
async function takeOverNumber(
  db: LocalDatabase,
  entry: SunatOutboxEntry,
  { series, correlative }: { series: string; correlative: number },
): Promise<void> {
  const cancellation = await findCancellation(db, entry);
  await change(db.sunatOutbox, entry.id, { series, correlative, lastError: undefined });
  if (!cancellation) return;
  await db.saleCancellations.update(cancellation.id, {
    creditNoteSeries: series,
    creditNoteCorrelative: correlative,
  });
}

function entryAfter(
  entry: SunatOutboxEntry,
  result: ServiceResult,
  now: number,
): Changes<SunatOutboxEntry> {
  if (result.kind === "invalid") return { status: "FAILED", lastError: result.message };
  const attempts = entry.attempts + 1;
  const next = { attempts, nextAttemptAt: nextAttemptTime(attempts, now) };
  if (result.kind === "unavailable") return { ...next, lastError: result.message };
  const { isFinal } = mapReceiptStatus(result.receipt.status);
  return { ...next, status: isFinal ? "DONE" : "AWAITING_RESULT", lastError: undefined };
}

type Settled = Exclude<ServiceResult, { kind: "unavailable" }>;

/** Always all fields of an answer: what an earlier one said must not stand beside them. */
function saleFieldsOf(result: Settled, sunatSentAt: IsoTime): Changes<Sale> {
  if (result.kind === "invalid") {
    return {
      sunatStatus: "EXCEPCION",
      sunatCdrResponseCode: undefined,
      sunatCdrDescription: result.message,
    };
  }
  const { receipt } = result;
  return {
    sunatStatus: mapReceiptStatus(receipt.status).sunatStatus,
    sunatHash: receipt.digestValue,
    sunatQrData: receipt.qrText,
    sunatCdrResponseCode: receipt.responseCode,
    sunatCdrDescription: receipt.responseDescription,
    sunatSentAt,
    isSimulation: false,
    isTestDocument: receipt.isTest,
  };
}

function creditNoteFieldsOf(result: Settled): Changes<SaleCancellation> {
  if (result.kind === "invalid") {
    return { creditNoteStatus: "EXCEPCION", creditNoteCdrDescription: result.message };
  }
  const { receipt } = result;
  return {
    creditNoteStatus: mapReceiptStatus(receipt.status).sunatStatus,
    creditNoteHash: receipt.digestValue,
    creditNoteCdrDescription: receipt.responseDescription,
  };
}

/** A field that is undefined goes. */
type Changes<Stored> = { readonly [Field in keyof Stored]?: Stored[Field] | undefined };

const change = <Stored>(
  table: Table<Stored, string>,
  id: string,
  changes: Changes<Stored>,
): Promise<number> => table.update(id, changes as UpdateSpec<Stored>);

const invalid = (message: string): ServiceResult => ({ kind: "invalid", message });

const messageOf = (cause: unknown, fallback: string): string =>
  (cause instanceof Error && cause.message) || fallback;

function parsePayload(text: string): object | undefined {
  try {
    const payload: unknown = JSON.parse(text);
    return typeof payload === "object" && payload !== null ? payload : undefined;
  } catch {
    return undefined;
  }
}

import type { Sale, SaleCancellation } from "#core/db/records/sale";
import {
  buildCreditNotePayload,
  buildInvoicePayload,
  type CreditNotePayload,
  type InvoicePayload,
} from "#einvoice/payloadRules";
import { withoutControls } from "#einvoice/xmlRules";
import type { Connection } from "../database/database";
import { BillingError } from "./billingError";

export type Payload = InvoicePayload | CreditNotePayload;

/** Which document a till hands in. What it says, the shop's books tell. */
export interface DocumentRequest {
  readonly company_id: string;
  readonly idempotency_key: string;
  readonly series: string;
  readonly correlative: number;
}

export function readDocumentRequest(body: Readonly<Record<string, unknown>>): DocumentRequest {
  const { company_id, idempotency_key, series, correlative } = body;
  if (
    typeof company_id === "string" &&
    typeof idempotency_key === "string" &&
    /^(sale|note)-.{1,100}$/.test(idempotency_key) &&
    typeof series === "string" &&
    /^[BFS][0-9A-Z]{3}$/.test(series) &&
    Number.isInteger(correlative) &&
    Number(correlative) >= 1 &&
    Number(correlative) <= 99_999_999
  ) {
    return { company_id, idempotency_key, series, correlative: Number(correlative) };
  }
  throw new BillingError(422, "El comprobante llegó incompleto.");
}

/**
 * The document as the stored sale has it: no device invents one, changes an amount or takes another sale's number. A
 * sale that hasn't arrived yet comes with the till's next cycle.
 */
export async function documentFromBooks(
  connection: Connection,
  request: DocumentRequest,
): Promise<Payload> {
  const { company_id, idempotency_key } = request;
  const saleId = idempotency_key.slice("sale-".length);
  const isNote = idempotency_key.startsWith("note-");
  const sale = await findRecord<Sale>(connection, company_id, "sales", saleId);
  if (!sale) throw new BillingError(503, "La venta todavía no llegó a la nube.");
  if (!isNote && !isNumbered(sale, request)) {
    throw new BillingError(503, "El número no es el de la venta.");
  }
  const cancellation = isNote
    ? await findRecord<SaleCancellation>(connection, company_id, "saleCancellations", saleId)
    : undefined;
  if (isNote && !cancellation) {
    throw new BillingError(503, "La anulación todavía no llegó a la nube.");
  }
  // Of two voids of a sale, the second one takes over the first one's number, and its till goes on from there.
  if (isNote && (await isFarAbove(connection, request))) {
    throw new BillingError(503, "El número de la nota de crédito no sigue a los de su serie.");
  }
  // The authority takes none that is dated long ago.
  const isRenewed = isNote && (await wasRefusedBefore(connection, request));
  try {
    const payload = cancellation
      ? buildCreditNotePayload(sale, sale.items, {
          ...cancellation,
          ...(isRenewed && { cancelledAt: new Date().toISOString() }),
          creditNoteSeries: request.series,
          creditNoteCorrelative: request.correlative,
        })
      : buildInvoicePayload(sale, sale.items);
    return cleaned(payload);
  } catch (cause) {
    throw new BillingError(422, cause instanceof Error ? cause.message : "Comprobante inválido");
  }
}

const isNumbered = (sale: Sale, { series, correlative }: DocumentRequest): boolean =>
  sale.series === series &&
  sale.correlative === correlative &&
  sale.documentType !== "NOTA_VENTA" &&
  sale.isSimulation === false;

async function wasRefusedBefore(
  connection: Connection,
  { company_id, idempotency_key }: DocumentRequest,
): Promise<boolean> {
  const refused = await connection.query(
    "select from private.tax_documents where tenant_id = $1 and starts_with(key, $2 || '/') limit 1",
    [company_id, idempotency_key],
  );
  return refused.length > 0;
}

async function isFarAbove(
  connection: Connection,
  { company_id, series, correlative }: DocumentRequest,
): Promise<boolean> {
  const [found] = await connection.query(
    "select private.is_far_above($3::integer, private.last_credit_note($1, $2)) as far",
    [company_id, series, correlative],
  );
  return found?.far === true;
}

async function findRecord<Found>(
  connection: Connection,
  storeId: string,
  entity: "sales" | "saleCancellations",
  saleId: string,
): Promise<Found | undefined> {
  const [found] = await connection.query<{ data: string }>(
    `select data::text as data from public.sync_records
    where tenant_id = $1 and entity = $2 and deleted_at is null
      and ${entity === "sales" ? "id" : "data ->> 'saleId'"} = $3
    order by id limit 1`,
    [storeId, entity, saleId],
  );
  return found && (JSON.parse(found.data) as Found);
}

/** A line break inside a name would read otherwise once the document is opened again. */
function cleaned<Document extends Payload>(payload: Document): Document {
  return JSON.parse(JSON.stringify(payload), (_key, value: unknown) =>
    typeof value === "string" ? withoutControls(value).replace(/\s+/g, " ").trim() : value,
  );
}

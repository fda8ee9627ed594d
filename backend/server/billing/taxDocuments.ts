import type { SigningKeyIssuer } from "#core/db/records/electronicDocument";
import { isSimulationSeries } from "#einvoice/documentSeriesRules";
import { buildUblDocument, UnbalancedDocumentError } from "#einvoice/ubl/ublDocumentRules";
import { roundedUblNumber } from "#einvoice/ubl/ublNumberRules";
import { buildQrText, createRsaSha1Signer, signInvoiceTree } from "#einvoice/ubl/xmlSignature";
import { type Connection, type Database, isDatabaseError } from "../database/database";
import { type Caller, runWithServerRights } from "../tables/caller";
import { BillingError } from "./billingError";
import type { Companies, IssuingCompany } from "./companies";
import type { Input } from "./companyConfig";
import {
  type DocumentRequest,
  documentFromBooks,
  type Payload,
  readDocumentRequest,
} from "./documentFromBooks";
import type { DocumentSender } from "./documentSender";
import { digestOfTillsDocument } from "./signedByTill";
import { cdrXml } from "./taxAuthority";

interface StoredDocument {
  readonly series: string;
  readonly correlative: number;
  readonly destination: "BETA" | "PRODUCCION" | "NOWHERE";
  readonly digest_value: string;
  readonly qr_text: string;
  readonly status: string;
  readonly response_code: string | null;
  readonly response_description: string | null;
}

interface SignedDocument {
  readonly xml: string;
  readonly digestValue: string;
  readonly qrText: string;
}

/** How long a till's request waits for the authority's word: the customer waits for the code on the ticket. */
const longestWaitMs = 2_000;
const undecided = ["SIGNED_PENDING_SEND", "PENDING_RETRY"];

/** The documents that tills hand in: signed, kept, and then on their way to the tax authority. */
export class TaxDocuments {
  constructor(
    private readonly database: Database,
    private readonly companies: Companies,
    private readonly sender: DocumentSender,
  ) {}

  /** Asking again about a document answers what became of it, and sends nothing, unless somebody pressed for it. */
  async handIn(caller: Caller, body: Input, tillsXml?: string) {
    const request = readDocumentRequest(body);
    const isNew = await runWithServerRights(this.database, caller, async (connection) => {
      await requireTill(connection, request.company_id);
      await makeRoomForNote(connection, request);
      if (await findDocument(connection, request)) return false;
      const payload = await documentFromBooks(connection, request);
      const company = await this.companies.issuingFor(connection, request.company_id, new Date());
      const document = await signed(payload, company, tillsXml);
      return keepDocument(connection, payload, company, document);
    });
    const isAskedFor = body.send_now === true;
    if (isNew || isAskedFor) {
      const { company_id, idempotency_key } = request;
      const sending = this.sender.send(company_id, idempotency_key, isAskedFor);
      await Promise.race([sending, wait(longestWaitMs)]);
    }
    const document = await findDocument(this.database, request);
    if (!document) throw new Error("The document was just stored");
    return answerTo(request, document);
  }

  /** What was sent to the authority and what it answered, both as XML. */
  async readFiles(caller: Caller, storeId: string, key: string) {
    return runWithServerRights(this.database, caller, async (connection) => {
      await requireTill(connection, storeId);
      const [stored] = await connection.query<{ signed_xml: string; cdr: string | null }>(
        "select signed_xml, cdr from private.tax_documents where tenant_id = $1 and key = $2",
        [storeId, key],
      );
      if (!stored) throw new BillingError(404, "El comprobante todavía no llegó a la nube.");
      return { xml: stored.signed_xml, cdr: stored.cdr && cdrXml(stored.cdr) };
    });
  }
}

/** Tills hand in what they sold, and whoever manages the business from elsewhere. */
async function requireTill(connection: Connection, storeId: string): Promise<void> {
  const [answer] = await connection.query<{ may: boolean }>(
    "select $1 in (select private.caller_stores()) as may",
    [storeId],
  );
  if (!answer?.may) {
    throw new BillingError(
      403,
      "Este equipo no está aprobado para emitir comprobantes de la tienda.",
    );
  }
}

/** A credit note that the authority refused gives way to one with another number. */
async function makeRoomForNote(connection: Connection, request: DocumentRequest): Promise<void> {
  const { company_id, idempotency_key, series, correlative } = request;
  await connection.query("select private.make_room_for_note($1, $2, $3, $4)", [
    company_id,
    idempotency_key,
    series,
    correlative,
  ]);
}

async function findDocument(
  connection: Connection,
  { company_id, idempotency_key }: DocumentRequest,
): Promise<StoredDocument | undefined> {
  const [found] = await connection.query<{ document: string }>(
    `select json_build_object('series', series, 'correlative', correlative, 'destination', destination,
      'digest_value', digest_value, 'qr_text', qr_text, 'status', status, 'response_code', response_code,
      'response_description', response_description)::text as document
    from private.tax_documents where tenant_id = $1 and key = $2`,
    [company_id, idempotency_key],
  );
  return found && (JSON.parse(found.document) as StoredDocument);
}

/** As the till signed it, where that holds. No document is lost for a bad signature: else the company signs it here. */
async function signed(
  payload: Payload,
  company: IssuingCompany,
  tillsXml: string | undefined,
): Promise<SignedDocument> {
  const issuer: SigningKeyIssuer = { ...company.issuer, igv_rate: payload.igv_rate };
  const document = build(payload, issuer);
  const digestValue =
    tillsXml && payload.document_type !== "07"
      ? digestOfTillsDocument(tillsXml, payload, company.certificate)
      : null;
  if (tillsXml && digestValue) {
    return {
      xml: tillsXml,
      digestValue,
      qrText: buildQrText(payload, issuer, document, digestValue),
    };
  }
  const { subtle } = globalThis.crypto;
  const key = await subtle.importKey(
    "pkcs8",
    Buffer.from(company.privateKey, "base64"),
    { name: "RSASSA-PKCS1-v1_5", hash: "SHA-1" },
    false,
    ["sign"],
  );
  const signer = createRsaSha1Signer(subtle, key);
  return signInvoiceTree(document, payload, issuer, company.certificate, signer);
}

function build(payload: Payload, issuer: SigningKeyIssuer) {
  try {
    return buildUblDocument(payload, issuer, roundedUblNumber);
  } catch (cause) {
    if (cause instanceof UnbalancedDocumentError) throw new BillingError(422, cause.message);
    throw cause;
  }
}

/** Before anything is sent. False when another till was first. */
async function keepDocument(
  connection: Connection,
  payload: Payload,
  { issuer }: IssuingCompany,
  { xml, digestValue, qrText }: SignedDocument,
): Promise<boolean> {
  const { company_id, idempotency_key, document_type, series, correlative } = payload;
  try {
    const added = await connection.query(
      `insert into private.tax_documents (tenant_id, key, document_type, series, correlative, ruc, destination,
        signed_xml, digest_value, qr_text, status, next_attempt_at)
      select $1, $2, $3, $4, $5, $6, destination, $8, $9, $10,
        case destination when 'NOWHERE' then 'SIMULADO' else 'SIGNED_PENDING_SEND' end,
        case when destination <> 'NOWHERE' then now() end
      from (select case when $7 then 'NOWHERE' else private.destination_of($1, $2) end) as way (destination)
      on conflict (tenant_id, key) do nothing returning key`,
      [
        company_id,
        idempotency_key,
        document_type,
        series,
        correlative,
        issuer.ruc,
        isSimulationSeries(series),
        xml,
        digestValue,
        qrText,
      ],
    );
    return added.length > 0;
  } catch (cause) {
    if (!isDatabaseError(cause) || cause.code !== "23505") throw cause;
    throw new BillingError(
      409,
      `El número ${series}-${correlative} ya lo tiene otro comprobante de la tienda.`,
    );
  }
}

function answerTo(request: DocumentRequest, document: StoredDocument) {
  const { series, correlative, status, response_code, response_description } = document;
  if (series !== request.series || correlative !== request.correlative) {
    throw new BillingError(
      409,
      `La venta ya tiene el documento ${series}-${correlative}.`,
      {},
      {
        ...(request.idempotency_key.startsWith("note-") && {
          credit_note: { series, correlative },
        }),
      },
    );
  }
  if (status === "REFUSED") {
    throw new BillingError(422, response_description || "SUNAT no recibe el comprobante.");
  }
  return {
    isSettled: !undecided.includes(status),
    body: {
      status,
      digest_value: document.digest_value,
      qr_text: document.qr_text,
      sunat_response: { code: response_code, description: response_description },
      ...(document.destination === "BETA" && { is_test: true }),
    },
  };
}

const wait = (ms: number): Promise<void> =>
  new Promise((resolve) => {
    setTimeout(resolve, ms).unref();
  });

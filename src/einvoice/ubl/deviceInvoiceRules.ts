/*
 * Decides whether a till may sign an invoice itself and, if so, builds its UBL tree. The payload
 * is screened first, then built with `formatUblNumber`, which refuses numbers that it would have
 * to round. A refusal from any of these steps reaches the caller as `DeviceSigningUnsupported`,
 * while other errors pass through unchanged.
 */
import type { SigningKeyIssuer } from "#core/db/records/electronicDocument";
import { gravadoAffectationCode, type InvoicePayload } from "../payloadRules";
import { buildUblDocument, type UblDocument, UnbalancedDocumentError } from "./ublDocumentRules";
import { DeviceSigningUnsupported, formatUblNumber } from "./ublNumberRules";

/**
 * The document that a till signs itself. Whatever the service might write in another form is refused: the service
 * then signs it.
 */
export function buildDeviceInvoice(payload: InvoicePayload, issuer: SigningKeyIssuer): UblDocument {
  assertDeviceSignable(payload, issuer);
  try {
    return buildUblDocument(payload, issuer, formatUblNumber);
  } catch (cause) {
    // Lines that don't add up are one more reason to leave the document to the service, so this
    // error changes its type but keeps its message.
    if (cause instanceof UnbalancedDocumentError) throw new DeviceSigningUnsupported(cause.message);
    throw cause;
  }
}

export function assertDeviceSignable(payload: InvoicePayload, issuer: SigningKeyIssuer): void {
  const { document_type, currency, payment, customer, items } = payload;
  // Free texts that end up in the signed XML. A control character, line breaks and tabs included,
  // or the sequence "]]>" in one of them is enough for a refusal.
  const texts = [
    customer.name,
    customer.document_number,
    ...items.flatMap(({ description, code }) => [description, code]),
    issuer.legal_name,
    issuer.trade_name ?? "",
    issuer.address_line,
  ];
  // Collects every reason instead of stopping at the first: a payload in another currency with a
  // discounted item gives "moneda o forma de pago, descuento". The check on the number of items is
  // needed because `every` is true for an empty list.
  const reasons = [
    !["01", "03"].includes(document_type) && "tipo de comprobante",
    (currency !== "PEN" || payment.method !== "CONTADO") && "moneda o forma de pago",
    "address" in customer && "direccion del cliente",
    !(items.length > 0 && items.every(isTaxed)) && "afectacion",
    items.some(({ discount }) => discount !== undefined) && "descuento",
    texts.some((text) => unsafeTextPattern.test(text)) && "texto con caracteres no admitidos",
  ].filter((reason) => reason !== false);
  if (reasons.length === 0) return;
  throw new DeviceSigningUnsupported(`La caja no firma este comprobante: ${reasons.join(", ")}`);
}

const isTaxed = ({ affectation_code }: InvoicePayload["items"][number]): boolean =>
  affectation_code === gravadoAffectationCode;

// biome-ignore lint/suspicious/noControlCharactersInRegex: exactly these have no place in a signed text.
const unsafeTextPattern = /[\u0000-\u001F\u007F\uFFFE\uFFFF]|\]\]>/;

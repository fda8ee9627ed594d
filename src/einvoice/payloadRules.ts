/*
 * Turns a stored sale and its lines into the payload of an invoice, and a cancellation into that
 * of a credit note. The credit note starts from the invoice payload and replaces the number, the
 * dates, the key and the type, so both share the rules for lines, customer and amounts. Nothing is
 * stored or sent here. A document that can't be built ends in an Error whose message tells the
 * user why.
 */
import { limaDateTime } from "#core/calendar";
import { formatCents, toCents } from "#core/db/money/cents";
import { decimalFromNumber, formatScaled, trimDecimalZeros } from "#core/db/money/exactDecimal";
import { saleIgvRate } from "#core/db/money/igv";
import type { SaleId, TenantId } from "#core/db/records/ids";
import type { CustomerDocumentType, Sale, SaleCancellation, SaleItem } from "#core/db/records/sale";
import { checkCustomerDocument, customerDocumentTypeCode } from "./customerDocumentRules";
import { formatDocumentNumber } from "./documentSeriesRules";

// What the e-invoicing service gets of a document. Tills and the service build the same electronic document from it.
// Amounts are texts with two decimals, tax included.

/** A factura (01) or a boleta (03). */
export interface InvoicePayload extends DocumentPayload {
  readonly document_type: "01" | "03";
}

/** It takes a whole invoice back. */
export interface CreditNotePayload extends DocumentPayload {
  readonly document_type: "07";
  readonly reference: {
    readonly document_type: "01" | "03";
    /** B1A2-000007 */
    readonly document_number: string;
    readonly reason_code: "01";
    readonly reason_description: string;
  };
}

/**
 * The fields that invoices and credit notes share. In a credit note the series, the correlative
 * and the issue date are the note's own, and those of the sale's document are found through its
 * reference.
 */
interface DocumentPayload {
  readonly company_id: TenantId;
  /** The service keeps one document for each. */
  readonly idempotency_key: string;
  readonly series: string;
  readonly correlative: number;
  /** In Lima. */
  readonly issue_date: string;
  readonly issue_time: string;
  readonly currency: "PEN";
  readonly customer: PayloadCustomer;
  readonly items: readonly PayloadItem[];
  /** What the customer paid. The lines must add up to it. */
  readonly pos_total: string;
  readonly igv_rate: string;
  readonly payment: { readonly method: "CONTADO" };
}

/**
 * The type "-" goes with a number of eight zeros and stands for a customer who isn't identified.
 */
export interface PayloadCustomer {
  readonly document_type: CustomerDocumentType | "-";
  readonly document_number: string;
  readonly name: string;
}

export interface PayloadItem {
  readonly code: string;
  readonly description: string;
  /** ZZ is a service, NIU a thing. */
  readonly unit: "NIU" | "ZZ";
  readonly quantity: string;
  readonly unit_price_with_tax: string;
  /** Of the whole line, before its discount. */
  readonly amount_with_tax: string;
  /**
   * Left out when there is no discount, so a line without the field was sold at its full amount.
   */
  readonly discount?: string;
  readonly affectation_code: string;
  readonly sunat_product_code?: string;
}

/**
 * Built from the sale's id alone, so a repeated attempt carries the same key. The prefixes keep
 * the invoice and the credit note of one sale apart.
 */
export const saleOutboxId = (saleId: SaleId): string => `sale-${saleId}`;
export const creditNoteOutboxId = (saleId: SaleId): string => `note-${saleId}`;

/** Taxed: the only kind that a till sells. */
export const gravadoAffectationCode = "10";

const anonymousSunatCustomer: PayloadCustomer = {
  document_type: "-",
  document_number: "00000000",
  name: "CLIENTES VARIOS",
};

/** Throws what stops the document. */
export function buildInvoicePayload(sale: Sale, items: readonly SaleItem[]): InvoicePayload {
  // The lines inside a combo are skipped because the combo's own line stands for them. Repair
  // parts are skipped only when their unit price is 0; one that was charged stays on the document.
  const lines = items.filter((item) => !item.comboParentId && !isFreeRepairLine(item));
  if (lines.length === 0) throw new Error("La venta no tiene lineas para el comprobante");
  const { date, time } = limaDateTime(sale.createdAt);
  return {
    company_id: sale.tenantId,
    idempotency_key: saleOutboxId(sale.id),
    document_type: sale.documentType === "FACTURA" ? "01" : "03",
    series: sale.series,
    correlative: sale.correlative,
    issue_date: date,
    issue_time: time,
    currency: "PEN",
    customer: buildPayloadCustomer(sale),
    items: lines.map(buildPayloadItem),
    pos_total: formatCents(toCents(sale.totalAmount)),
    igv_rate: saleIgvRate(sale),
    payment: { method: "CONTADO" },
  };
}

/** The note that takes the sale's document back. Throws what stops it. */
export function buildCreditNotePayload(
  sale: Sale,
  items: readonly SaleItem[],
  cancellation: SaleCancellation,
): CreditNotePayload {
  const { creditNoteSeries, creditNoteCorrelative, cancelledAt, reason } = cancellation;
  // A correlative of 0 counts as missing, too. The check comes first, so an unnumbered note fails
  // with this message before the invoice is built.
  if (!creditNoteSeries || !creditNoteCorrelative) {
    throw new Error("La anulacion no tiene numero de nota de credito");
  }
  // Built anew from the sale, so whatever stops the invoice, such as a wrong customer number,
  // stops its credit note as well.
  const invoice = buildInvoicePayload(sale, items);
  const { date, time } = limaDateTime(cancelledAt);
  // The spread must come first: the fields after it overwrite the invoice's key, type, number and
  // date, while customer, items, total and rate remain those of the sale.
  return {
    ...invoice,
    idempotency_key: creditNoteOutboxId(sale.id),
    document_type: "07",
    series: creditNoteSeries,
    correlative: creditNoteCorrelative,
    issue_date: date,
    issue_time: time,
    reference: {
      document_type: invoice.document_type,
      document_number: formatDocumentNumber(sale.series, sale.correlative),
      reason_code: "01",
      reason_description: reason.trim().slice(0, 250) || "ANULACION DE LA OPERACION",
    },
  };
}

/** What a repair used without charging it. */
const isFreeRepairLine = ({ serviceOrderLineId, unitPrice }: SaleItem): boolean =>
  serviceOrderLineId !== undefined && unitPrice === 0;

/**
 * Number and name are cleaned before the check, so the check, the type code and the payload all
 * work on the same text. A number of blanks becomes empty, as if none had been given.
 */
function buildPayloadCustomer(sale: Sale): PayloadCustomer {
  const { documentType, totalAmount, customerDocumentType } = sale;
  const number = (sale.customerDocumentNumber ?? "").trim().toUpperCase();
  const name = (sale.customerBusinessName ?? "").trim();
  const problem = checkCustomerDocument(
    documentType,
    totalAmount,
    number,
    name,
    customerDocumentType,
  );
  if (problem) throw new Error(problem);
  const code = customerDocumentTypeCode(documentType, number, customerDocumentType);
  // Without a type code the whole customer is replaced, and a name that was typed without a number
  // is dropped.
  if (!code) return anonymousSunatCustomer;
  return {
    document_type: code,
    document_number: number,
    name: name || anonymousSunatCustomer.name,
  };
}

function buildPayloadItem(item: SaleItem): PayloadItem {
  const { productId, productName, packagingName, quantity, unitPrice, subtotal } = item;
  // Worked out in cents to keep floating point errors out of the sum. A subtotal of 25 with a
  // discount of 5 gives an amount of 30.00 and a discount of 5.00.
  const discount = toCents(item.discount ?? 0);
  // Blanks inside the code are removed as well: "5018 1900" becomes "50181900". A code of nothing
  // but blanks leaves the field out.
  const productCode = (item.sunatProductCode ?? "").replace(/\s/g, "");
  return {
    code: productId.slice(0, 30),
    description: (packagingName ? `${productName} (${packagingName})` : productName).slice(0, 500),
    unit: item.isService ? "ZZ" : "NIU",
    quantity: decimalText(quantity),
    unit_price_with_tax: formatCents(toCents(unitPrice)),
    amount_with_tax: formatCents(toCents(subtotal) + discount),
    ...(discount > 0 && { discount: formatCents(discount) }),
    affectation_code: gravadoAffectationCode,
    ...(productCode && { sunat_product_code: productCode }),
  };
}

/** 2, 1.5 or 0.125 */
function decimalText(quantity: number): string {
  const { mantissa, scale } = decimalFromNumber(quantity);
  return trimDecimalZeros(formatScaled(mantissa, scale));
}

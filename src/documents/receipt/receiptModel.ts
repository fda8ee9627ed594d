/*
 * Turns a sale and its issuer into finished texts, so that whoever shows the receipt needs no
 * rules about money, tax or wording. buildReceiptModel gathers the issuer's header, the totals and
 * the fiscal state, then leaves the facts, the lines and the notices to a helper each. The fiscal
 * state decides both the notices and, through isFiscalReceipt, whether the code and the hash are
 * handed on.
 */
import { packagedLineName } from "#catalog/saleLineRules";
import { displayDateTime } from "#core/calendar";
import { formatSoles } from "#core/db/money/soles";
import type { Sale, SaleItem } from "#core/db/records/sale";
import { customerDocLabel } from "#einvoice/customerDocumentRules";
import { numberToWords } from "../amountInWordsRules";
import { taxAuthorityHost } from "../receiptSettings";
import {
  type FiscalState,
  fiscalStateOf,
  isFiscalReceipt,
  simulationNotice,
} from "./fiscalStateRules";
import { type Issuer, issuerHeader, ticketFooter } from "./issuerHeaderRules";
import {
  changeText,
  documentTitle,
  igvLabel,
  isForAnybody,
  paymentName,
  receiptNumber,
  receiptTotals,
  solesText,
} from "./receiptFactsRules";
import { serviceOrderHeader } from "./serviceOrderTextRules";

/** The texts of a receipt that leaves the shop, as a PDF or behind its link. */
export interface ReceiptModel {
  readonly issuerTitle: string;
  readonly issuerLines: readonly string[];
  readonly documentTitle: string;
  readonly number: string;
  /** The order that the sale belongs to. */
  readonly extraHeader: readonly string[];
  readonly facts: readonly ReceiptFact[];
  readonly lines: readonly ReceiptLine[];
  readonly totals: readonly ReceiptFact[];
  readonly total: string;
  readonly amountInWords: string;
  readonly fiscalState: FiscalState;
  readonly notices: readonly string[];
  /**
   * Left undefined together with the hash unless the receipt counts as fiscal, even if the sale
   * has a stored value.
   */
  readonly qrData?: string | undefined;
  readonly hash?: string | undefined;
  readonly footer: string;
  readonly cancelled: boolean;
  readonly isInternalNote: boolean;
}

/**
 * A pair in reading order; the arrays keep the order in which the rows are to appear.
 */
export type ReceiptFact = readonly [label: string, value: string];

export interface ReceiptLine {
  readonly quantity: string;
  readonly description: string;
  /** Both empty for a part of a combo. */
  readonly unitPrice: string;
  readonly total: string;
  /**
   * Missing, not "0.00", when the line has no discount.
   */
  readonly discount?: string;
  readonly component: boolean;
}

export function buildReceiptModel(sale: Sale, issuer: Issuer | null | undefined): ReceiptModel {
  const { title, subtitles, details } = issuerHeader(issuer);
  // The same total feeds the figure and the amount in words, so the two can't disagree.
  const { base, igv, discounts, total } = receiptTotals(sale);
  const isInternalNote = sale.documentType === "NOTA_VENTA";
  const fiscalState = fiscalStateOf(sale);
  // A test document that has its code passes here too: it shows code and hash, but its notice says
  // that it has no tax value.
  const isFiscal = isFiscalReceipt(sale);
  const order = serviceOrderHeader(sale);
  return {
    issuerTitle: title,
    issuerLines: [...subtitles, ...details],
    documentTitle: documentTitle(sale.documentType),
    number: receiptNumber(sale),
    extraHeader: [
      ...(sale.orderNumber ? [`ORDEN ${sale.orderNumber}`] : []),
      ...(order ? [order] : []),
    ],
    facts: factsOf(sale),
    lines: (sale.items ?? []).map(lineOf),
    totals: [
      ["OP. GRAVADA", solesText(base)],
      [igvLabel(sale), solesText(igv)],
      ...(discounts > 0 ? [["DESCUENTOS", solesText(discounts)] as const] : []),
    ],
    total: solesText(total),
    amountInWords: numberToWords(total),
    fiscalState,
    notices: receiptNotices(fiscalState, isInternalNote),
    qrData: isFiscal ? sale.sunatQrData : undefined,
    hash: isFiscal ? sale.sunatHash : undefined,
    footer: ticketFooter(issuer),
    cancelled: sale.status === "CANCELLED",
    isInternalNote,
  };
}

function factsOf(sale: Sale): ReceiptFact[] {
  const { customerDocumentNumber: number, customerBusinessName: name, payments = [] } = sale;
  // Needs at least two payments: with two it reads "Mixto (2)", while a single one falls back to
  // the name of the sale's own payment method.
  const isMixed = payments.length > 1;
  const change = changeText(sale);
  // The two "Cliente" rows exclude each other, since isForAnybody requires that there is no name.
  // A boleta with only a document number gets neither. The colon at the end of the document label
  // is cut off, as labels here carry none.
  return [
    ["Fecha de emisión", displayDateTime(sale.createdAt)],
    ["Moneda", "SOLES (PEN)"],
    ["Forma de pago", isMixed ? `Mixto (${payments.length})` : paymentName(sale)],
    ...(change ? [["Vuelto", change] as const] : []),
    ...(number ? [[customerDocLabel(sale).replace(/:$/, ""), number] as const] : []),
    ...(name ? [["Cliente", name] as const] : []),
    ...(isForAnybody(sale) ? [["Cliente", "CLIENTES VARIOS"] as const] : []),
  ];
}

/**
 * A part of a combo keeps its quantity and name but shows no prices, because its comboParentId
 * ties it to another line. A quantity of zero or none reads as "1".
 */
function lineOf(item: SaleItem): ReceiptLine {
  const { quantity, unitPrice, subtotal, discount = 0 } = item;
  const component = Boolean(item.comboParentId);
  return {
    quantity: String(quantity || 1),
    description: packagedLineName(item),
    unitPrice: component ? "" : formatSoles(unitPrice),
    total: component ? "" : formatSoles(subtotal),
    ...(discount > 0 && { discount: formatSoles(discount) }),
    component,
  };
}

/**
 * An internal note gets its own warning whatever its fiscal state, so even an accepted state can't
 * make it look like a payment document.
 */
export function receiptNotices(state: FiscalState, isInternalNote: boolean): readonly string[] {
  return isInternalNote ? ["DOCUMENTO NO VÁLIDO COMO COMPROBANTE DE PAGO"] : notices[state];
}

/**
 * Has to stand before the table below, which reads it while the module loads. Accepted and signed
 * documents share these two lines; only the accepted one adds that SUNAT took it.
 */
const printedDocument = [
  "Representación impresa del Comprobante de Pago Electrónico.",
  `Consulte su comprobante en ${taxAuthorityHost}`,
];

/**
 * The Record type demands an entry for each state, so a new fiscal state doesn't compile until its
 * notice is written.
 */
const notices: Record<FiscalState, readonly string[]> = {
  ACCEPTED: ["COMPROBANTE CON CDR ACEPTADO POR SUNAT", ...printedDocument],
  SIGNED: printedDocument,
  PENDING: ["PENDIENTE DE EMISIÓN ELECTRÓNICA"],
  REJECTED: ["COMPROBANTE RECHAZADO POR SUNAT"],
  TEST: [simulationNotice],
  DEMO: ["MODO DEMO / EMULACION LOCAL (SIN VALIDEZ FISCAL)"],
  SIMULATED: [simulationNotice],
};

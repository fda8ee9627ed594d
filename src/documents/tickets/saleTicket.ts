import { packagedLineName } from "#catalog/saleLineRules";
import { displayDateTime } from "#core/calendar";
import { formatSoles } from "#core/db/money/soles";
import type { PaymentMethod, Sale, SaleItem } from "#core/db/records/sale";
import { customerDocLabel } from "#einvoice/customerDocumentRules";
import { numberToWords } from "../amountInWordsRules";
import { fiscalStateOf, pendingExplanation, simulationNotice } from "../receipt/fiscalStateRules";
import { type Issuer, issuerHeader, isTaxIdLine, ticketFooter } from "../receipt/issuerHeaderRules";
import {
  changeText,
  documentTitle,
  igvLabel,
  isForAnybody,
  paymentAmountText,
  receiptNumber,
  receiptTotals,
  solesText,
} from "../receipt/receiptFactsRules";
import { serviceOrderHeader, warrantyNotice } from "../receipt/serviceOrderTextRules";
import { taxAuthorityHost } from "../receiptSettings";
import type { PrintBlock } from "./printBlockRules";

/** The receipt of a sale for a ticket printer. `creditBalance` is what the customer owes by now, where it is known. */
export function buildSaleTicketBlocks(
  sale: Sale,
  issuer: Issuer | null | undefined,
  creditBalance?: number,
): PrintBlock[] {
  const warranty = warrantyNotice(sale);
  return [
    ...issuerHeaderBlocks(issuer),
    rule,
    ...titleBlocks(sale),
    rule,
    ...factBlocks(sale),
    rule,
    ...(sale.items ?? []).flatMap(itemBlocks),
    rule,
    ...totalBlocks(sale),
    ...(sale.paymentMethod === "CREDIT" ? creditBlocks(creditBalance) : []),
    ...(warranty ? [rule, text(warranty)] : []),
    rule,
    ...fiscalNoticeBlocks(sale),
    rule,
    headline(ticketFooter(issuer)),
  ];
}

type TextBlock = Extract<PrintBlock, { kind: "text" }>;

const rule: PrintBlock = { kind: "separator" };
const text = (content: string): TextBlock => ({ kind: "text", text: content });
const centered = (content: string): TextBlock => ({ ...text(content), align: "center" });
const headline = (content: string): TextBlock => ({ ...centered(content), bold: true });
const banner = (content: string): TextBlock => ({ ...headline(content), size: 2 });
const columns = (left: string, right: string, bold = false): PrintBlock => ({
  kind: "columns",
  left,
  right,
  bold,
});

export function issuerHeaderBlocks(issuer: Issuer | null | undefined): PrintBlock[] {
  const { title, subtitles, details } = issuerHeader(issuer);
  const slogan = issuer?.ticketSlogan?.trim();
  return [
    headline(title),
    ...subtitles.map(centered),
    ...details.map((detail) => (isTaxIdLine(detail) ? headline(detail) : centered(detail))),
    ...(slogan ? [centered(slogan)] : []),
  ];
}

function titleBlocks(sale: Sale): PrintBlock[] {
  const order = serviceOrderHeader(sale);
  return [
    headline(documentTitle(sale.documentType)),
    banner(receiptNumber(sale)),
    ...(sale.status === "CANCELLED" ? [banner("ANULADA")] : []),
    ...(sale.orderNumber ? [banner(`ORDEN ${sale.orderNumber}`)] : []),
    ...(order ? [headline(order)] : []),
  ];
}

function factBlocks(sale: Sale): PrintBlock[] {
  const change = changeText(sale);
  return [
    columns("Fecha:", displayDateTime(sale.createdAt)),
    columns("Moneda:", "SOLES (PEN)"),
    ...paymentBlocks(sale),
    ...(change ? [columns("Vuelto:", change)] : []),
    columns("Cajero:", sale.cashierName || "Cajero"),
    ...customerBlocks(sale),
  ];
}

const paymentLabels: Record<PaymentMethod | "MIXED", string> = {
  CASH: "Efectivo",
  YAPE: "Yape/Plin",
  CARD: "Tarjeta",
  TRANSFER: "Transferencia",
  CREDIT: "Crédito",
  MIXED: "Mixto",
};

function paymentBlocks(sale: Sale): PrintBlock[] {
  const { paymentMethod, payments = [] } = sale;
  if (payments.length <= 1) {
    return [columns("Forma de pago:", paymentLabels[paymentMethod] ?? "Contado")];
  }
  return [
    columns("Forma de pago:", `MIXTO (${payments.length})`),
    ...payments.map((payment) =>
      columns(
        `  ${paymentLabels[payment.method] ?? payment.method}`,
        paymentAmountText(sale, payment),
      ),
    ),
  ];
}

export function customerBlocks(sale: Sale): PrintBlock[] {
  const { customerDocumentNumber: number, customerBusinessName: name } = sale;
  return [
    ...(number ? [columns(customerDocLabel(sale), number)] : []),
    ...(name ? [text(`Adquiriente: ${name}`)] : []),
    ...(isForAnybody(sale) ? [columns("Adquiriente:", "CLIENTES VARIOS")] : []),
  ];
}

export function itemBlocks(item: SaleItem): PrintBlock[] {
  const { quantity, unitPrice, subtotal, discount = 0 } = item;
  if (item.comboParentId) return [text(`   ${quantity} x ${item.productName}`)];
  return [
    text(packagedLineName(item).toUpperCase()),
    columns(`  ${quantity || 1} x ${formatSoles(unitPrice)}`, formatSoles(subtotal)),
    ...(discount > 0 ? [columns("  Descuento", `-${formatSoles(discount)}`)] : []),
  ];
}

export function totalBlocks(sale: Sale): PrintBlock[] {
  const { base, igv, discounts, total } = receiptTotals(sale);
  return [
    columns("OP. GRAVADA:", solesText(base)),
    columns(`${igvLabel(sale)}:`, solesText(igv)),
    ...(discounts > 0 ? [columns("DESCUENTOS:", solesText(discounts))] : []),
    columns("IMPORTE TOTAL:", solesText(total), true),
    text(numberToWords(total)),
  ];
}

const creditBlocks = (balance: number | undefined): PrintBlock[] => [
  rule,
  headline("VENTA AL CRÉDITO"),
  ...(balance === undefined ? [] : [columns("Saldo pendiente:", solesText(balance), true)]),
];

export function fiscalNoticeBlocks(sale: Sale): PrintBlock[] {
  if (sale.documentType === "NOTA_VENTA") {
    return [headline("DOCUMENTO NO VÁLIDO COMO COMPROBANTE DE PAGO")];
  }
  const state = fiscalStateOf(sale);
  switch (state) {
    case "PENDING":
      return [headline("PENDIENTE DE EMISIÓN ELECTRÓNICA"), centered(pendingExplanation)];
    case "REJECTED":
      return [headline("COMPROBANTE RECHAZADO POR SUNAT")];
    case "DEMO":
      return [headline("MODO DEMO (SIN VALIDEZ FISCAL)")];
    case "SIMULATED":
      return [headline(simulationNotice)];
    case "TEST":
      return [...signatureBlocks(sale), headline(simulationNotice)];
    case "ACCEPTED":
    case "SIGNED":
      return [
        ...signatureBlocks(sale),
        ...(state === "ACCEPTED" ? [headline("CON CDR ACEPTADO POR SUNAT")] : []),
        centered("Representación impresa del Comprobante de Pago Electrónico."),
        centered(`Consulte en ${taxAuthorityHost}`),
      ];
  }
}

const signatureBlocks = ({ sunatQrData, sunatHash }: Sale): PrintBlock[] => [
  ...(sunatQrData ? [{ kind: "qr", data: sunatQrData } as const] : []),
  ...(sunatHash ? [centered(`Hash: ${sunatHash}`)] : []),
];

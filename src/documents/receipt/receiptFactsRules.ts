import { trimDecimalZeros } from "#core/db/money/exactDecimal";
import { saleIgvRate } from "#core/db/money/igv";
import { formatSoles } from "#core/db/money/soles";
import type { DocumentType, PaymentMethod, Sale, SalePayment } from "#core/db/records/sale";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { sumLineDiscounts } from "#pos/sales/discountRules";
import { dollarChangeOf, saleChange } from "#pos/sales/paymentSplitRules";
import { saleTaxBreakdown } from "#pos/sales/saleTaxRules";

// What every form of a receipt says in the same words: paper, screen, PDF and link.

export function documentTitle(documentType: DocumentType): string {
  if (documentType === "FACTURA") return "FACTURA ELECTRÓNICA";
  return documentType === "NOTA_VENTA" ? "NOTA DE VENTA" : "BOLETA DE VENTA ELECTRÓNICA";
}

/** B001-000123 */
export const receiptNumber = ({ series, correlative }: Sale): string =>
  formatDocumentNumber(series || "B001", correlative || 1);

/** 12.5 as S/ 12.50 */
export const solesText = (amount: number): string => `S/ ${formatSoles(amount)}`;

/** "I.G.V. (18%)" */
export const igvLabel = (sale: Sale): string => `I.G.V. (${trimDecimalZeros(saleIgvRate(sale))}%)`;

export const receiptTotals = (sale: Sale) => ({
  ...saleTaxBreakdown(sale),
  discounts: sumLineDiscounts(sale.items ?? []),
});

const paymentNames: Record<Sale["paymentMethod"], string> = {
  CASH: "Contado - Efectivo",
  YAPE: "Contado - Yape",
  CARD: "Contado - Tarjeta",
  TRANSFER: "Transferencia Bancaria",
  CREDIT: "Crédito",
  MIXED: "Pago Mixto",
};

/** How the whole sale was paid. */
export const paymentName = (sale: Sale): string => paymentNames[sale.paymentMethod] ?? "Contado";

/** A sale in dollars was paid in dollars, though its receipt adds up soles. */
export const paymentAmountText = (sale: Sale, { amount }: Pick<SalePayment, "amount">): string =>
  `${sale.currency === "USD" ? "$" : "S/"} ${formatSoles(amount)}`;

/** What was handed back; null when it was nothing. For dollars it was soles. */
export function changeText(sale: Sale): string | null {
  const amount = saleChange(sale);
  if (amount <= 0) return null;
  const text = paymentAmountText(sale, { amount });
  const inSoles = dollarChangeOf(sale);
  return inSoles ? `${solesText(inSoles.PEN)} (${text})` : text;
}

export const wasPaidInCash = ({ paymentMethod, payments = [] }: Sale): boolean =>
  [paymentMethod, ...payments.map(({ method }) => method)].includes("CASH" satisfies PaymentMethod);

/** A boleta that names nobody. */
export const isForAnybody = (sale: Sale): boolean =>
  sale.documentType === "BOLETA" && !sale.customerDocumentNumber && !sale.customerBusinessName;

import type { ProductId } from "#core/db/records/ids";
import type { ProductUnit } from "#core/db/records/product";
import type { DocumentType, Sale, SaleItem } from "#core/db/records/sale";
import { customerDocLabel } from "#einvoice/customerDocumentRules";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";

// What screens call a stored sale and what belongs to it.

/** B001-000123 */
export const saleNumber = ({ series, correlative }: Pick<Sale, "series" | "correlative">): string =>
  formatDocumentNumber(series, correlative);

export const isCancelled = ({ status }: Pick<Sale, "status">): boolean => status === "CANCELLED";

export const documentTypeLabels: Readonly<Record<DocumentType, string>> = {
  BOLETA: "Boleta",
  FACTURA: "Factura",
  NOTA_VENTA: "Nota de venta",
};

export const paymentMethodLabels: Readonly<Record<Sale["paymentMethod"], string>> = {
  CASH: "Efectivo",
  YAPE: "Yape",
  CARD: "Tarjeta",
  TRANSFER: "Transferencia",
  CREDIT: "Crédito",
  MIXED: "Mixto",
};

export const salesCountText = (count: number): string =>
  `${count} ${count === 1 ? "venta" : "ventas"}`;

/** How many things were sold. What was weighed or measured is one, however much of it. */
export const soldPieces = (items: readonly Pick<SaleItem, "quantity">[]): number =>
  items.reduce((sum, { quantity }) => sum + (Number.isInteger(quantity) ? quantity : 1), 0);

/** What the quantity of a line counts. A line knows no unit: its product does. */
export const soldUnit = (
  { productId, packagingId }: Pick<SaleItem, "productId" | "packagingId">,
  units: ReadonlyMap<ProductId, ProductUnit | undefined>,
): string => (!packagingId && units.get(productId)) || "UND";

export const customerName = (sale: Sale): string => sale.customerBusinessName || "Público General";

/** "R.U.C.: 20512345678", or what is said of somebody without a document. */
export const customerDocument = (sale: Sale, missing: string): string =>
  sale.customerDocumentNumber
    ? `${customerDocLabel(sale)} ${sale.customerDocumentNumber}`
    : missing;

/** How a sale was paid: "Yape", or "Efectivo y Yape" */
export function paymentText({ paymentMethod, payments = [] }: Sale): string {
  const methods = new Set(payments.map(({ method }) => method));
  const isMixed = paymentMethod === "MIXED" || methods.size > 1;
  const named = isMixed && methods.size > 0 ? [...methods] : [paymentMethod];
  const words = named.map((method) => (method === "CARD" ? "POS" : paymentMethodLabels[method]));
  return new Intl.ListFormat("es").format(words);
}

import { priceLimitError, quantityLimitError } from "#catalog/itemLimitRules";
import type { PurchaseReceipt, PurchaseReceiptItem } from "#core/db/records/purchase";

type DocumentHeader = Pick<PurchaseReceipt, "supplierName" | "invoiceNumber">;

/** What a supplier's document lacks before its goods can come in, or nothing. */
export function missingInDocument(
  { supplierName, invoiceNumber }: DocumentHeader,
  hasLines: boolean,
): string | null {
  if (!supplierName.trim()) return "Ingrese el nombre del proveedor.";
  if (!invoiceNumber.trim()) return "Ingrese el número de factura o guía.";
  return hasLines ? null : "Debe agregar al menos un artículo a la factura.";
}

export const receivedQuantityError = (quantity: number, unit?: string): string | null =>
  Number.isFinite(quantity) && quantity > 0
    ? (quantityLimitError(quantity, unit) ?? null)
    : "La cantidad debe ser mayor a cero.";

export const receivedCostError = (cost: number, unit?: string): string | null =>
  Number.isFinite(cost) && cost >= 0
    ? (priceLimitError(cost, unit) ?? null)
    : "El costo unitario debe ser mayor o igual a cero.";

/** Why goods can't come in with these lines, or nothing. */
export const receivedLinesError = (lines: readonly PurchaseReceiptItem[]): string | null =>
  lines
    .map(
      ({ quantity, unitPrice, unitOfMeasure: unit }) =>
        receivedQuantityError(quantity, unit) ?? receivedCostError(unitPrice, unit),
    )
    .find((error) => error !== null) ?? null;

import { inTimeOrder } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { roundTo } from "#core/db/money/numbers";
import type { IsoTime, ProductId } from "#core/db/records/ids";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { paidPrice } from "#purchasing/purchaseTaxRules";
import { findMatchingSupplier } from "../supplierMatchRules";

/** What one product cost, the newest purchase first. */
export interface PriceHistory {
  readonly productId: ProductId;
  readonly productName: string;
  readonly points: readonly [PricePoint, ...PricePoint[]];
}

interface PricePoint {
  readonly at: IsoTime;
  /** For one base unit, with IGV. */
  readonly unitCost: Soles;
  readonly invoiceNumber: string;
}

/** Older receipts name their supplier only by name and RUC. */
export function isReceiptFromSupplier(
  { supplierId, supplierName, supplierRuc }: PurchaseReceipt,
  supplier: Supplier,
): boolean {
  if (supplierId) return supplierId === supplier.id;
  return findMatchingSupplier([supplier], supplierName ?? "", supplierRuc) !== undefined;
}

/** By product, in the order of the newest purchases. Raw materials and gifts aren't in it. */
export function supplierPriceHistory(ofSupplier: readonly PurchaseReceipt[]): PriceHistory[] {
  const newestFirst = [...ofSupplier].sort((a, b) => inTimeOrder(b.createdAt, a.createdAt));
  const histories = new Map<
    ProductId,
    PriceHistory & { readonly points: [PricePoint, ...PricePoint[]] }
  >();
  for (const { items, createdAt, invoiceNumber, pricesWithoutIgv } of newestFirst) {
    for (const { productId, productName, unitPrice } of items) {
      const unitCost = roundTo(paidPrice(unitPrice, pricesWithoutIgv), 4);
      if (!productId || !(unitCost > 0)) continue;
      const point = { at: createdAt, unitCost, invoiceNumber };
      const known = histories.get(productId);
      if (known) known.points.push(point);
      else {
        const name = productName || "Producto";
        histories.set(productId, { productId, productName: name, points: [point] });
      }
    }
  }
  return [...histories.values()];
}

/** With IGV, for one base unit. */
export interface LastPrice {
  readonly lastUnitCost: Soles;
  readonly lastAt: IsoTime;
  /** The newest one before it that was another. */
  readonly previousUnitCost?: Soles | undefined;
}

/** What each product cost the last time that the supplier brought it. */
export const lastSupplierPrices = (
  ofSupplier: readonly PurchaseReceipt[],
): ReadonlyMap<ProductId, LastPrice> =>
  new Map(
    supplierPriceHistory(ofSupplier).map((history) => [history.productId, lastPriceOf(history)]),
  );

export function lastPriceOf({ points }: Pick<PriceHistory, "points">): LastPrice {
  const [last, ...earlier] = points;
  return {
    lastUnitCost: last.unitCost,
    lastAt: last.at,
    previousUnitCost: earlier.find(({ unitCost }) => unitCost !== last.unitCost)?.unitCost,
  };
}

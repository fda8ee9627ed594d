import { formatFixed, roundTo } from "#core/db/money/numbers";
import { isReadable } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { PurchaseOrder } from "#core/db/records/purchase";
import { isStocked } from "../menuItemRules";

/** Up to here the stock of a product is low. */
export const lowStock = 5;

export type StockFilter = "ALL" | "IN" | "LOW" | "OUT";

/** What is below zero is none of the three: it shows only among all. */
export function matchesStockFilter(product: Product, filter: StockFilter): boolean {
  const { currentStock } = product;
  if (filter !== "ALL" && !isStocked(product)) return false;
  if (filter === "IN") return currentStock > lowStock;
  if (filter === "LOW") return currentStock > 0 && currentStock <= lowStock;
  return filter === "ALL" || currentStock === 0;
}

interface StockBadge {
  readonly variant: "success" | "warning" | "danger";
  readonly text: string;
}

/** Nothing for what has no stock. */
export function stockBadge(product: Product): StockBadge | undefined {
  const { currentStock, unit } = product;
  if (!isStocked(product)) return undefined;
  if (currentStock === 0) return { variant: "danger", text: "Agotado" };
  const stock = Number.isInteger(currentStock) ? currentStock : formatFixed(currentStock, 2);
  return {
    variant: currentStock > lowStock ? "success" : "warning",
    text: `${stock} ${unit ? unit.toLowerCase() : "u"}`,
  };
}

/** How a phone colours the stock of a product. */
export function phoneStockTone(product: Product): "neutral" | "warning" | "danger" {
  if (!isStocked(product) || product.currentStock > lowStock) return "neutral";
  return product.currentStock < 0 ? "danger" : "warning";
}

export const phoneStockText = (product: Product): string =>
  isStocked(product) ? `${product.currentStock}${unitBehind(product.unit, " ")}` : "—";

/** " /kg" behind a price; nothing for what is sold by the piece. */
export const unitBehind = (unit: Product["unit"] | undefined, separator: string): string =>
  unit && unit !== "UND" ? `${separator}${unit.toLowerCase()}` : "";

/** Pieces, or what the product is counted in instead. */
export const countedUnit = (unit: Product["unit"] | undefined, pieces = "unidades"): string =>
  !unit || unit === "UND" ? pieces : unit;

/** How much of the price stays, in whole percent. Nobody knows it without a cost. */
export function marginText({ price, costPrice }: Pick<Product, "price" | "costPrice">): string {
  if (!isReadable(price) || !isReadable(costPrice)) return "0%";
  if (!(costPrice > 0)) return "–";
  return price > 0 ? `${formatFixed(((price - costPrice) / price) * 100, 0)}%` : "0%";
}

/** "Saco (50 KG)" */
export const packageText = ({ packageUnit, packageSize, unitOfMeasure }: RawMaterial): string =>
  packageUnit && packageSize ? `${packageUnit} (${packageSize} ${unitOfMeasure})` : "—";

/** What is lost with a product or a raw material that somebody deletes; empty where nothing is. */
export function deletionWarning(
  item: Product | RawMaterial,
  orders: readonly Pick<PurchaseOrder, "orderNumber">[],
): string {
  const { currentStock } = item;
  const unit = "unit" in item ? item.unit : item.unitOfMeasure;
  const numbers = orders.map(({ orderNumber }) => orderNumber).join(", ");
  return [
    currentStock > 0 && `Hay ${roundTo(currentStock, 3)} ${unit} en stock.`,
    numbers && `Está por llegar con ${numbers}: ya no se podrá recibir.`,
  ]
    .filter(Boolean)
    .join(" ");
}

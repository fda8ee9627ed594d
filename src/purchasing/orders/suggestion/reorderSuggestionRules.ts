import { largestPackaging } from "#catalog/packagingRules";
import { multiplyRounded, roundTo, sumRounded } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { PurchaseOrder } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { remainingToReceive } from "../orderLineRules";
import { isOpenForReception } from "../orderStatusRules";
import type { SalesVelocity } from "./salesVelocityRules";

export interface ReorderSettings {
  readonly leadTimeDays: number;
  /** Until the next order. */
  readonly orderEveryDays: number;
  /** How much of the sales' ups and downs the safety stock covers; 0 switches it off. */
  readonly safetyFactor: number;
}

const defaultSettings: ReorderSettings = {
  leadTimeDays: 2,
  orderEveryDays: 7,
  safetyFactor: 1.65,
};

/** What somebody typed, else what the supplier keeps to, else what is usual. */
export function reorderSettings(
  supplier: Pick<Supplier, "leadTimeDays" | "orderEveryDays"> | undefined,
  typed: Partial<ReorderSettings>,
): ReorderSettings {
  const choose = (name: keyof ReorderSettings, ofSupplier?: number) => {
    const value = typed[name] ?? ofSupplier ?? defaultSettings[name];
    return Number.isFinite(value) && value >= 0 ? value : defaultSettings[name];
  };
  return {
    leadTimeDays: choose("leadTimeDays", supplier?.leadTimeDays),
    orderEveryDays: choose("orderEveryDays", supplier?.orderEveryDays),
    safetyFactor: choose("safetyFactor"),
  };
}

type Packaged = Pick<Product, "allowFractionalSale" | "packagings" | "unit">;

/** Suppliers deliver a product in its largest packaging, and by the kilo what is kept in grams: a gram costs no centimo. */
export const reorderPackSize = (product: Packaged): number =>
  largestPackaging(product)?.unitsPerPackage ?? (product.unit === "GR" ? 1000 : 1);

/** "Caja x 12" */
export function reorderPackLabel(product: Packaged): string {
  const packaging = largestPackaging(product);
  if (packaging) return `${packaging.name} x ${packaging.unitsPerPackage}`;
  return product.unit === "GR" ? "KG" : product.unit || "UND";
}

/** Base units that are on their way, without those of the order that somebody edits. */
export function unitsOnOrder(
  orders: readonly PurchaseOrder[],
  editedOrderId?: string,
): ReadonlyMap<ProductId, number> {
  const onOrder = new Map<ProductId, number>();
  for (const { id, status, lines } of orders) {
    if (id === editedOrderId || !isOpenForReception(status)) continue;
    for (const line of lines) {
      const coming = [onOrder.get(line.productId) ?? 0, remainingToReceive(line)];
      onOrder.set(line.productId, sumRounded(coming, 3));
    }
  }
  return onOrder;
}

export interface ReorderSuggestion {
  readonly suggestedPacks: number;
  readonly suggestedUnits: number;
  /** Whole base units that are there beyond what is needed. */
  readonly surplusUnits: number;
  readonly safetyStock: number;
  readonly targetUnits: number;
}

interface Supply {
  readonly stock: number;
  readonly onOrder: number;
  readonly packSize: number;
}

/** Less than this is the noise of the arithmetic: it must not become a pack. */
const tolerance = 1e-9;

/** The packs that last until the order after this one has come. */
export function suggestReorder(
  { dailyAverage, dailyStdDev }: Pick<SalesVelocity, "dailyAverage" | "dailyStdDev">,
  { stock, onOrder, packSize }: Supply,
  { leadTimeDays, orderEveryDays, safetyFactor }: ReorderSettings,
): ReorderSuggestion {
  const pack = packSize >= 1 ? packSize : 1;
  const safety = safetyFactor * dailyStdDev * Math.sqrt(leadTimeDays);
  const target = dailyAverage * (leadTimeDays + orderEveryDays) + safety;
  const need = target - stock - Math.max(0, onOrder);
  const suggestedPacks = need > tolerance ? Math.ceil(need / pack - tolerance) : 0;
  return {
    suggestedPacks,
    suggestedUnits: multiplyRounded(suggestedPacks, pack, 3),
    surplusUnits: need < -tolerance ? Math.floor(-need + tolerance) : 0,
    safetyStock: roundTo(safety, 3),
    targetUnits: roundTo(target, 3),
  };
}

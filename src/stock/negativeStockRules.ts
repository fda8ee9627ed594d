import { roundTo, sumRounded } from "#core/db/money/numbers";
import type { IsoTime, ProductId, RawMaterialId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import { searchText } from "#core/searchText";

export type NegativeStockPolicy = "ALLOW" | "BLOCK";

type StockSettings = Pick<Tenant, "negativeStockPolicy" | "negativeStockAlertDays">;

/** Whether the store sells what its stock doesn't hold. It does, unless it chose otherwise. */
export const negativeStockPolicyOf = (
  tenant: StockSettings | null | undefined,
): NegativeStockPolicy => (tenant?.negativeStockPolicy === "BLOCK" ? "BLOCK" : "ALLOW");

export const isNegativeStockAllowed = (tenant: StockSettings | null | undefined): boolean =>
  negativeStockPolicyOf(tenant) === "ALLOW";

export const isNegativeStockBlocked = (tenant: StockSettings | null | undefined): boolean =>
  negativeStockPolicyOf(tenant) === "BLOCK";

/** Why a store that sells nothing below zero refuses a sale. */
export const insufficientStockText = (
  { name, currentStock }: Pick<Product, "name" | "currentStock">,
  needed: number,
): string =>
  `Stock insuficiente para "${name}". Disponible: ${currentStock}, Solicitado: ${needed}`;

export const negativeAlertDayChoices = [0, 1, 2, 3, 7] as const;

/** After how many days below zero an item raises an alert; 0 is never. */
export function negativeAlertDaysOf(tenant: StockSettings | null | undefined): number {
  const days = tenant?.negativeStockAlertDays;
  return negativeAlertDayChoices.find((choice) => choice === days) ?? 2;
}

export const isNegativeAlertDue = (days: number, alertDays: number): boolean =>
  alertDays > 0 && days >= alertDays;

/** A product or raw material below zero. */
export interface NegativeStockEntry {
  readonly kind: "PRODUCT" | "RAW_MATERIAL";
  readonly id: ProductId | RawMaterialId;
  readonly name: string;
  readonly unit: string;
  readonly currentStock: number;
  readonly costPrice: number;
  /** When this device first found it below zero. */
  readonly negativeSince: IsoTime;
  readonly daysNegative: number;
}

const dayLength = 86_400_000;

/** 0 for a time that can't be read or lies ahead. */
export function wholeDaysSince(time: IsoTime, now: Date): number {
  const days = Math.floor((now.getTime() - Date.parse(time)) / dayLength);
  return Math.max(0, days || 0);
}

/** Longest below zero first, then deepest. What is equal keeps its order. */
export const byUrgency = (a: NegativeStockEntry, b: NegativeStockEntry): number =>
  b.daysNegative - a.daysNegative || a.currentStock - b.currentStock;

/** Changes exactly when an item falls below zero, comes out of it or moves there. */
export function negativeStockSignature(
  products: readonly StockedItem[],
  rawMaterials: readonly StockedItem[],
): string {
  const signed = (kind: string, items: readonly StockedItem[]) =>
    items
      .filter((item) => item.currentStock < 0)
      .map((item) => `${kind}:${item.id}:${item.currentStock}`);
  return [...signed("p", products), ...signed("m", rawMaterials)].sort().join("|");
}

interface StockedItem {
  readonly id: string;
  readonly currentStock: number;
}

/** What goods that come in will do to an item below zero; nothing for any other item. */
export function negativeStockIntakeNote(
  stock: number,
  entering: number,
  unit: string,
): string | undefined {
  if (!(stock < 0 && entering > 0)) return undefined;
  const left = sumRounded([stock, entering], 3);
  return `Stock actual ${roundTo(stock, 3)}, ingresan ${roundTo(entering, 3)}, quedará ${left} ${unit}`;
}

export const isNegativeWithoutCost = (
  product: Pick<Product, "currentStock" | "costPrice">,
): boolean => product.currentStock < 0 && !(Number(product.costPrice) > 0);

/** The entries that the inventory's search and category let through. Raw materials have no product category. */
export function filterNegativeEntries(
  entries: readonly NegativeStockEntry[],
  products: readonly Product[],
  search: string,
  category: string,
): NegativeStockEntry[] {
  const wanted = searchText(search);
  const productsById = new Map<string, Product>(products.map((product) => [product.id, product]));

  return entries.filter((entry) => {
    const product = entry.kind === "PRODUCT" ? productsById.get(entry.id) : undefined;
    const isInCategory =
      category === "TODAS" || (product && searchText(product.category) === searchText(category));
    const texts = [entry.name, product?.category, product?.barcode];
    return isInCategory && texts.some((text) => searchText(text).includes(wanted));
  });
}

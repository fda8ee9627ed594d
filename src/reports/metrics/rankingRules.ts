/*
 * Builds the product ranking and the weekday totals of the reports from one sales tally. Sold
 * lines are merged under a key of product, size or labour name, summed as cents and milli-units,
 * and turned into soles and units only once the sums are complete. The same size check decides the
 * key, the way units are counted and the name shown, so these three stay in step. The catalogue is
 * looked up for present names and categories, with what the sale itself noted as the fallback.
 */
import { productSaleMode } from "#catalog/saleModeRules";
import { weekdayNames } from "#core/calendar";
import { addCents, type Cents, centsToSoles, type Soles } from "#core/db/money/cents";
import { fromMilliUnits } from "#core/db/money/numbers";
import type { SalesTally, SoldLines } from "../salesTallyRules";
import { type ProductsById, reportLineCostBasis } from "./lineCostRules";

export interface RankedProduct {
  /**
   * Not always a product id: a size has "pizza:l", and labour or an outside part has its name.
   */
  readonly id: string;
  readonly name: string;
  readonly category: string;
  readonly unitsSold: number;
  readonly totalRevenue: Soles;
}

export interface WeekdaySales {
  /** From 0 for Sunday. */
  readonly dayIndex: number;
  readonly name: string;
  readonly total: Soles;
  readonly count: number;
}

export interface RankingMetrics {
  readonly topProductsRanking: readonly RankedProduct[];
  /**
   * At least 1, even without sales, so a share of it can be worked out without dividing by zero.
   */
  readonly maxProductRevenue: Soles;
  /** Monday first. */
  readonly salesByDayOfWeek: readonly WeekdaySales[];
  readonly maxDayOfWeekTotal: Soles;
  /**
   * On equal totals the earlier day from Monday on stays the peak, so without sales it is Monday
   * with 0.
   */
  readonly peakDay: WeekdaySales;
}

export function computeRankingMetrics(tally: SalesTally, products: ProductsById): RankingMetrics {
  const topProductsRanking = rankProducts(tally, products);
  // Each weekday gets an entry, with zeros where the tally has none.
  const salesByDayOfWeek = [1, 2, 3, 4, 5, 6, 0].map((dayIndex): WeekdaySales => {
    const { total, count } = tally.weekdays.get(dayIndex) ?? { total: 0, count: 0 };
    return { dayIndex, name: weekdayNames[dayIndex] ?? "", total: centsToSoles(total), count };
  });
  return {
    topProductsRanking,
    maxProductRevenue: Math.max(1, topProductsRanking[0]?.totalRevenue ?? 0),
    salesByDayOfWeek,
    maxDayOfWeekTotal: Math.max(1, ...salesByDayOfWeek.map(({ total }) => total)),
    peakDay: salesByDayOfWeek.reduce((peak, day) => (day.total > peak.total ? day : peak)),
  };
}

/** Each size of a product is ranked by itself. */
function rankProducts({ lines }: SalesTally, products: ProductsById): RankedProduct[] {
  const ranked = new Map<string, { first: SoldLines; units: number; revenue: Cents }>();
  for (const sold of lines) {
    const isSize = isSizeOf(sold, products);
    const product = rankedAs(sold, products);
    const key = isSize ? `${product}:${sold.first.packagingId}` : product;
    // The first line met under a key later supplies the name and category for the whole entry.
    const entry = ranked.get(key) ?? { first: sold, units: 0, revenue: 0 };
    // A size counts how often it was sold, other lines what they hold: two large pizzas are 2, but
    // one pack of six sodas is 6.
    entry.units += isSize ? sold.quantity : sold.units;
    entry.revenue = addCents(entry.revenue, sold.revenue);
    ranked.set(key, entry);
  }
  return Array.from(ranked, ([id, { first, units, revenue }]) => ({
    id,
    name: nameOf(first, products),
    category: categoryOf(first, products),
    unitsSold: fromMilliUnits(units),
    totalRevenue: centsToSoles(revenue),
  })).sort((a, b) => b.totalRevenue - a.totalRevenue);
}

function categoryOf({ first }: SoldLines, products: ProductsById): string {
  // An empty category counts as none, and so does a product that is gone.
  const category = products.get(first.productId)?.category;
  if (category) return category;
  return first.serviceOrderLineId
    ? reportLineCostBasis(first, products, new Map()).category
    : "Panes";
}

/** Labour and outside parts have an id of their own in each repair: what is called the same counts together. */
export const rankedAs = (sold: SoldLines, products: ProductsById): string =>
  sold.first.serviceOrderLineId && !products.has(sold.first.productId)
    ? soldName(sold, products)
    : sold.first.productId;

function isSizeOf({ first }: SoldLines, products: ProductsById): boolean {
  const product = products.get(first.productId);
  // A package of a product that is not sold by sizes fails this check, so it merges with the
  // product's other lines.
  return Boolean(product && first.packagingId) && productSaleMode(product ?? {}) === "SIZES";
}

function nameOf(sold: SoldLines, products: ProductsById): string {
  const name = soldName(sold, products);
  return isSizeOf(sold, products) ? `${name} ${sold.first.packagingName ?? ""}`.trim() : name;
}

/** As it is called today: what a sale calls a dish also says how one guest wanted it. */
export const soldName = ({ first }: SoldLines, products: ProductsById): string =>
  products.get(first.productId)?.name || first.productName || "Producto";

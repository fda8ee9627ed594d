import { addDays, limaDate, startOfDay } from "#core/calendar";
import { roundTo } from "#core/db/money/numbers";
import type { ProductId, SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";

export interface Period {
  readonly from: Date;
  /** The first moment after it. */
  readonly to: Date;
}

/** What left a store's stock by selling. */
export interface StoreSaleLines {
  readonly sales: readonly Pick<Sale, "id" | "createdAt" | "status">[];
  readonly lines: readonly {
    readonly saleId: SaleId;
    readonly productId: ProductId;
    /** In the product's own unit. */
    readonly units: number;
  }[];
}

export type Trend = "UP" | "DOWN" | "FLAT";

/** How fast a product sells, by the days on which the store sold anything at all. */
export interface SalesVelocity {
  readonly totalUnits: number;
  readonly dailyAverage: number;
  readonly dailyStdDev: number;
  readonly recentDailyAverage: number;
  readonly trend: Trend;
}

export type VelocityByProduct = ReadonlyMap<ProductId, SalesVelocity>;

/** Of a product that didn't sell. */
export const noVelocity: SalesVelocity = {
  totalUnits: 0,
  dailyAverage: 0,
  dailyStdDev: 0,
  recentDailyAverage: 0,
  trend: "FLAT",
};

export const defaultSalesWeeks = 8;
const defaultRecentDays = 14;
const dayMs = 86_400_000;

/** The whole weeks up to last midnight in Lima. */
export function reorderPeriod(now: Date, weeks = defaultSalesWeeks): Period {
  const today = limaDate(now);
  return { from: startOfDay(addDays(today, -7 * weeks)), to: startOfDay(today) };
}

export function computeSalesVelocity(
  sold: StoreSaleLines,
  period: Period,
  recentDays = defaultRecentDays,
): VelocityByProduct {
  const { isOpen, unitsByProduct } = salesByDay(sold, period);
  const recentStart = Math.max(0, isOpen.length - recentDays);
  const openDays = isOpen.filter(Boolean).length;
  const recentOpenDays = isOpen.slice(recentStart).filter(Boolean).length;
  return new Map(
    Array.from(unitsByProduct, ([productId, units]) => {
      const total = plainSum(units);
      const dailyAverage = total / openDays;
      const squares = plainSum(units.map((count) => count * count));
      const recent = plainSum(units.slice(recentStart));
      const recentDailyAverage = recentOpenDays > 0 ? recent / recentOpenDays : 0;
      const velocity = {
        totalUnits: roundTo(total, 3),
        dailyAverage,
        dailyStdDev: Math.sqrt(Math.max(0, squares / openDays - dailyAverage ** 2)),
        recentDailyAverage,
        trend: trendOf(recentDailyAverage, dailyAverage),
      };
      return [productId, velocity];
    }),
  );
}

/** Only a change of more than 15 % is one. */
export function trendOf(recentAverage: number, average: number): Trend {
  if (average <= 0) return recentAverage > 0 ? "UP" : "FLAT";
  const ratio = recentAverage / average;
  if (ratio > 1.15) return "UP";
  return ratio < 0.85 ? "DOWN" : "FLAT";
}

/** The units sold in each week of the period, the oldest first. */
export function weeklySalesByProduct(
  sold: StoreSaleLines,
  period: Period,
): ReadonlyMap<ProductId, readonly number[]> {
  const { isOpen, unitsByProduct } = salesByDay(sold, period);
  const weeks = Array.from({ length: Math.ceil(isOpen.length / 7) }, (_, week) => 7 * week);
  return new Map(
    Array.from(unitsByProduct, ([productId, units]) => [
      productId,
      weeks.map((day) => roundTo(plainSum(units.slice(day, day + 7)), 3)),
    ]),
  );
}

function salesByDay({ sales, lines }: StoreSaleLines, { from, to }: Period) {
  const dayCount = Math.max(1, Math.round((to.getTime() - from.getTime()) / dayMs));
  const isOpen = new Array<boolean>(dayCount).fill(false);
  const dayOfSale = new Map<string, number>();
  for (const { id, createdAt, status } of sales) {
    const day = Math.floor((Date.parse(createdAt) - from.getTime()) / dayMs);
    if (status !== "COMPLETED" || !(day >= 0 && day < dayCount)) continue;
    isOpen[day] = true;
    dayOfSale.set(id, day);
  }
  const unitsByProduct = new Map<ProductId, number[]>();
  for (const { saleId, productId, units } of lines) {
    const day = dayOfSale.get(saleId);
    if (day === undefined || !(units > 0)) continue;
    const ofProduct = unitsByProduct.get(productId) ?? new Array<number>(dayCount).fill(0);
    ofProduct[day] = (ofProduct[day] ?? 0) + units;
    unitsByProduct.set(productId, ofProduct);
  }
  return { isOpen, unitsByProduct };
}

/** For averages over thousands of products: exact decimals would hold up the screen, and say nothing more. */
const plainSum = (values: readonly number[]): number =>
  values.reduce((sum, value) => sum + value, 0);

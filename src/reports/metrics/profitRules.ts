import {
  addCents,
  allocateCents,
  type Cents,
  centsToSoles,
  type Soles,
  subtractCents,
  toCentsOrZero,
} from "#core/db/money/cents";
import { formatFixed, fromMilliUnits, percentOf, sumRounded } from "#core/db/money/numbers";
import type { SalesTally } from "../salesTallyRules";
import {
  costOfUnits,
  type ProductsById,
  reportLineCostBasis,
  type ServiceCosts,
} from "./lineCostRules";

export interface CogsProfitMetrics {
  readonly totalCostOfGoodsSold: Soles;
  readonly grossProfit: Soles;
  readonly grossMarginPct: string;
}

/** Prices count with their IGV, as in the total of the sales. */
export function computeCogsProfitMetrics(
  { total, lines }: SalesTally,
  products: ProductsById,
  serviceCosts: ServiceCosts,
): CogsProfitMetrics {
  const costs = lines.map((sold) =>
    costOfUnits(sold, reportLineCostBasis(sold.first, products, serviceCosts).costPrice),
  );
  const cost = centsOfCosts(costs);
  const profit = subtractCents(total, cost);
  return {
    totalCostOfGoodsSold: centsToSoles(cost),
    grossProfit: centsToSoles(profit),
    grossMarginPct: sharePercent(profit, total),
  };
}

export interface CategoryProfit {
  readonly category: string;
  readonly sales: Soles;
  readonly cost: Soles;
  /** Stock units. */
  readonly count: number;
  readonly profit: Soles;
  readonly margin: string;
}

/** The categories that sold most come first. Their costs add up to that of all sales, to the centimo. */
export function computeCategoryProfitability(
  { lines }: SalesTally,
  products: ProductsById,
  serviceCosts: ServiceCosts,
): CategoryProfit[] {
  const sums = new Map<string, { sales: Cents; units: number; costs: number[] }>();
  for (const sold of lines) {
    const { category, costPrice } = reportLineCostBasis(sold.first, products, serviceCosts);
    const { sales = 0, units = 0, costs = [] } = sums.get(category) ?? {};
    costs.push(costOfUnits(sold, costPrice));
    sums.set(category, {
      sales: addCents(sales, sold.revenue),
      units: units + sold.units,
      costs,
    });
  }
  const categories = [...sums].map(([category, sum]) => ({ category, ...sum }));
  const costs = shareOutCosts(categories.map((sum) => sumRounded(sum.costs, 7)));
  return categories
    .map(({ category, sales, units }, index) => {
      const cost = costs[index] ?? 0;
      const profit = subtractCents(sales, cost);
      return {
        category,
        sales: centsToSoles(sales),
        cost: centsToSoles(cost),
        count: fromMilliUnits(units),
        profit: centsToSoles(profit),
        margin: sharePercent(profit, sales),
      };
    })
    .sort((a, b) => b.sales - a.sales);
}

/** Rounded one by one, the parts could miss their sum by a few centimos. */
const shareOutCosts = (costs: readonly number[]): Cents[] =>
  costs.length > 0 ? allocateCents(centsOfCosts(costs), costs) : [];

const centsOfCosts = (costs: readonly number[]): Cents => toCentsOrZero(sumRounded(costs, 2));

/** With one decimal; "0.0" where there is nothing to be a part of. */
export const sharePercent = (part: number, whole: number): string =>
  formatFixed(whole > 0 ? percentOf(part, whole) : 0, 1);

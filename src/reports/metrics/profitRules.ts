import {
  addCents,
  allocateCents,
  type Cents,
  centsToSoles,
  type Soles,
  subtractCents,
  sumCents,
  toCentsOrZero,
} from "#core/db/money/cents";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import { formatFixed, fromMilliUnits, percentOf, sumRounded } from "#core/db/money/numbers";
import type { SalesTally } from "../salesTallyRules";
import {
  costOfUnits,
  type ProductsById,
  reportLineCostBasis,
  type ServiceCosts,
} from "./lineCostRules";

/** What is left of sales once their goods are paid. What was sold without a cost is left out. */
interface Profit {
  /** How much was sold of what has no cost. */
  readonly salesWithoutCost: Soles;
  readonly cost: Soles;
  /** Null where nothing that was sold has a cost. */
  readonly profit: Soles | null;
  /** In percent with one decimal; null like the profit. */
  readonly margin: string | null;
}

function profitOf(sales: Cents, salesWithCost: Cents, cost: Cents): Profit {
  const salesWithoutCost = subtractCents(sales, salesWithCost);
  const isUnknown = salesWithoutCost > 0 && salesWithCost === 0 && cost === 0;
  const profit = subtractCents(salesWithCost, cost);
  return {
    salesWithoutCost: centsToSoles(salesWithoutCost),
    cost: centsToSoles(cost),
    profit: isUnknown ? null : centsToSoles(profit),
    margin: isUnknown ? null : sharePercent(profit, salesWithCost),
  };
}

export const profitText = (profit: Soles | null): string =>
  profit === null ? "–" : groupedMoney(profit);

export const marginText = (margin: string | null): string => (margin === null ? "–" : `${margin}%`);

/** "S/ 113.50 sin costo registrado", or nothing. */
export const withoutCostText = (sales: Soles): string =>
  sales > 0 ? `${groupedMoney(sales)} sin costo registrado` : "";

/** Prices and costs count with their IGV: not all of a profit stays. */
export const withIgvText = "Con IGV";

/** A text about a margin, with what was left out of it. */
export const marginDetail = (text: string, salesWithoutCost: Soles): string =>
  [text, withoutCostText(salesWithoutCost)].filter(Boolean).join(" · ");

export interface CogsProfitMetrics {
  readonly totalCostOfGoodsSold: Soles;
  readonly grossProfit: Soles | null;
  readonly grossMarginPct: string | null;
  readonly salesWithoutCost: Soles;
}

/** Of all sales. Prices count with their IGV, as in the total of the sales. */
export function computeCogsProfitMetrics(
  tally: SalesTally,
  products: ProductsById,
  serviceCosts: ServiceCosts,
): CogsProfitMetrics {
  const sums = [...sumsByCategory(tally, products, serviceCosts).values()];
  const { cost, profit, margin, salesWithoutCost } = profitOf(
    tally.total,
    sumCents(sums.map(({ salesWithCost }) => salesWithCost)),
    centsOfCosts(sums.flatMap(({ costs }) => costs)),
  );
  return {
    totalCostOfGoodsSold: cost,
    grossProfit: profit,
    grossMarginPct: margin,
    salesWithoutCost,
  };
}

export interface CategoryProfit extends Profit {
  readonly category: string;
  readonly sales: Soles;
  /** Stock units. */
  readonly count: number;
}

/** The categories that sold most come first. Their costs add up to that of all sales, to the centimo. */
export function computeCategoryProfitability(
  tally: SalesTally,
  products: ProductsById,
  serviceCosts: ServiceCosts,
): CategoryProfit[] {
  const categories = [...sumsByCategory(tally, products, serviceCosts)];
  const costs = shareOutCosts(categories.map(([, sum]) => sumRounded(sum.costs, 7)));
  return categories
    .map(([category, { sales, salesWithCost, units }], index) => ({
      category,
      sales: centsToSoles(sales),
      count: fromMilliUnits(units),
      ...profitOf(sales, salesWithCost, costs[index] ?? 0),
    }))
    .sort((a, b) => b.sales - a.sales);
}

interface CategorySum {
  readonly sales: Cents;
  readonly salesWithCost: Cents;
  readonly units: number;
  readonly costs: readonly number[];
}

function sumsByCategory(
  { lines }: SalesTally,
  products: ProductsById,
  serviceCosts: ServiceCosts,
): ReadonlyMap<string, CategorySum> {
  const sums = new Map<string, CategorySum & { readonly costs: number[] }>();
  for (const sold of lines) {
    const { category, costPrice } = reportLineCostBasis(sold.first, products, serviceCosts);
    const { sales = 0, salesWithCost = 0, units = 0, costs = [] } = sums.get(category) ?? {};
    if (costPrice !== null) costs.push(costOfUnits(sold, costPrice));
    sums.set(category, {
      sales: addCents(sales, sold.revenue),
      salesWithCost: costPrice === null ? salesWithCost : addCents(salesWithCost, sold.revenue),
      units: units + sold.units,
      costs,
    });
  }
  return sums;
}

/** Rounded one by one, the parts could miss their sum by a few centimos. */
const shareOutCosts = (costs: readonly number[]): Cents[] =>
  costs.length > 0 ? allocateCents(centsOfCosts(costs), costs) : [];

const centsOfCosts = (costs: readonly number[]): Cents => toCentsOrZero(sumRounded(costs, 2));

/** With one decimal; "0.0" where there is nothing to be a part of. */
export const sharePercent = (part: number, whole: number): string =>
  formatFixed(whole > 0 ? percentOf(part, whole) : 0, 1);

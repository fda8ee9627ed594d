/*
 * Joins the separate rule modules into the one object of figures the reports show. The tally, the
 * recorded losses, the product list and the service costs come in ready-made, and nothing is read
 * or stored here.
 */
import type { Product } from "#core/db/records/product";
import type { StockAdjustment } from "#core/db/records/stock";
import type { SalesTally } from "../salesTallyRules";
import { computeDayPartBreakdown, computeGrossSalesMetrics } from "./grossSalesRules";
import type { ServiceCosts } from "./lineCostRules";
import { computePaymentStats } from "./paymentStatRules";
import { computeCategoryProfitability, computeCogsProfitMetrics } from "./profitRules";
import { computeRankingMetrics } from "./rankingRules";
import { computeWasteMetrics } from "./wasteMetricRules";

/** All figures of the reports. */
export function reportMetrics(
  tally: SalesTally,
  losses: readonly StockAdjustment[],
  products: readonly Product[],
  serviceCosts: ServiceCosts,
) {
  // Built once and shared by the profit and ranking rules, which look products up by id. If an id
  // came twice, the later product would win.
  const productsById = new Map(products.map((product) => [product.id, product]));
  return {
    salesCount: tally.count,
    grossSalesMetrics: computeGrossSalesMetrics(tally),
    hourlyBreakdown: computeDayPartBreakdown(tally),
    cogsProfitMetrics: computeCogsProfitMetrics(tally, productsById, serviceCosts),
    categoryProfitability: computeCategoryProfitability(tally, productsById, serviceCosts),
    wasteMetrics: computeWasteMetrics(losses),
    paymentStats: computePaymentStats(tally),
    rankingMetrics: computeRankingMetrics(tally, productsById),
  };
}

/**
 * Taken from what the function returns, so a figure added or removed there changes this type too.
 */
export type ReportMetrics = ReturnType<typeof reportMetrics>;

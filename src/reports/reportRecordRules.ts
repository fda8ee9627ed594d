import { isWithin, type TimeSpan } from "#core/calendar";
import type { Sale } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";

/** What was cancelled counts in no report. */
export const salesThatCount = (sales: readonly Sale[], span: TimeSpan): Sale[] =>
  sales.filter(({ status, createdAt }) => status !== "CANCELLED" && isWithin(createdAt, span));

/** Every stock adjustment counts as waste, except what a count found too much. */
export const lossesWithin = (
  adjustments: readonly StockAdjustment[],
  span: TimeSpan,
): StockAdjustment[] =>
  adjustments.filter(({ isSurplus, createdAt }) => !isSurplus && isWithin(createdAt, span));

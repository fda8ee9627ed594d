import { addDays, type Instant, limaDate } from "#core/calendar";
import type { StockAdjustment } from "#core/db/records/stock";
import { frequentReasonLabel } from "./wasteReasonRules";

export type WastePeriod = "ALL" | "TODAY" | "YESTERDAY" | "WEEK" | "MONTH";

/** First and last day, counted from today. */
const periodDays: Readonly<Record<Exclude<WastePeriod, "ALL">, readonly [number, number]>> = {
  TODAY: [0, 0],
  YESTERDAY: [-1, -1],
  WEEK: [-6, 0],
  MONTH: [-29, 0],
};

/** The adjustments of some days in Peru, in the order in which they are given. */
export function filterWasteByPeriod(
  adjustments: readonly StockAdjustment[],
  period: WastePeriod,
  now: Instant,
): readonly StockAdjustment[] {
  if (period === "ALL") return adjustments;
  const [from, to] = periodDays[period];
  const firstDay = addDays(limaDate(now), from);
  const lastDay = addDays(limaDate(now), to);
  return adjustments.filter(({ createdAt }) => {
    const day = limaDate(createdAt);
    return firstDay <= day && day <= lastDay;
  });
}

/** A count that found more than the books say is listed too, but nothing was lost by it. */
export const lossesAmong = (adjustments: readonly StockAdjustment[]): readonly StockAdjustment[] =>
  adjustments.filter(({ isSurplus }) => !isSurplus);

/** What an adjustment cost. */
export const lossOf = ({ costImpact, isSurplus }: StockAdjustment) => (isSurplus ? 0 : costImpact);

/** "Vencimiento (3)". Of two that are as frequent, the one that comes first in the list. */
export function mostFrequentWasteReason(adjustments: readonly StockAdjustment[]): string {
  const counts = new Map<string, number>();
  for (const { reason } of adjustments) counts.set(reason, (counts.get(reason) ?? 0) + 1);
  const most = Math.max(...counts.values());
  const found = [...counts].find(([, count]) => count === most);
  return found ? `${frequentReasonLabel(found[0])} (${most})` : "Sin registros";
}

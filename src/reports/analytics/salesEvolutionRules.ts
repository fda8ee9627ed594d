import {
  dayRange,
  daysBetween,
  inTimeOrder,
  monthNames,
  weekdayNames,
  weekdayOf,
} from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import type { Sale } from "#core/db/records/sale";
import { groupBy } from "#core/groupByRules";
import { saleBasics } from "../saleFigureRules";
import { monthsOfYear, totalOf } from "../salesSummaryRules";
import type { DayBounds } from "./analyticsPeriodRules";

/** One column of the chart: a day, or a month of the year. */
export interface PeriodBucket {
  /** 2026-03-05, or 2026-03 */
  readonly dateKey: string;
  readonly weekday: string;
  /** Empty for a month. */
  readonly dayNum: string;
  readonly monthStr: string;
  readonly label: string;
  readonly total: Soles;
  readonly count: number;
  /** Nothing sold more. */
  readonly isPeak: boolean;
}

export const salesByMonth = (sales: readonly Sale[], year: string): PeriodBucket[] =>
  withPeaks(
    monthsOfYear(Number(year)).map(({ monthKey, weekday, dayNum, monthStr, label }) => ({
      ...{ dateKey: monthKey, weekday, dayNum, monthStr, label },
    })),
    groupBy(sales, (sale) => saleBasics(sale).day.slice(0, "2026-03".length)),
  );

const mostDaysInARow = 31;

/** Every day of a short range; of a long one those that sold something. */
export function salesByDay(
  sales: readonly Sale[],
  { startDate, endDate }: DayBounds,
): PeriodBucket[] {
  const groups = groupBy(sales, (sale) => saleBasics(sale).day);
  // While somebody types a year, the range begins two thousand years ago.
  const length = daysBetween(startDate, endDate) + 1;
  const isShort = length > 0 && length <= mostDaysInARow;
  const days = isShort ? dayRange(startDate, endDate) : [...groups.keys()].sort(inTimeOrder);
  return withPeaks(days.map(dayTexts), groups);
}

function dayTexts(dateKey: string) {
  const weekday = (weekdayNames[weekdayOf(dateKey)] ?? "").slice(0, 3);
  const [, month = "", dayNum = ""] = dateKey.split("-");
  const monthStr = (monthNames[Number(month) - 1] ?? "").slice(0, 3).toLowerCase();
  return { dateKey, weekday, dayNum, monthStr, label: `${weekday} ${dayNum}` };
}

function withPeaks(
  columns: readonly Omit<PeriodBucket, "total" | "count" | "isPeak">[],
  groups: ReadonlyMap<string, readonly Sale[]>,
): PeriodBucket[] {
  const summed = columns.map((column) => {
    const sales = groups.get(column.dateKey) ?? [];
    return { ...column, total: totalOf(sales), count: sales.length };
  });
  const highest = summed.reduce((most, { total }) => Math.max(most, total), 0);
  return summed.map((bucket) => ({
    ...bucket,
    isPeak: highest > 0 && bucket.total === highest,
  }));
}

import { dayRange, inTimeOrder, monthNames, weekdayNames, weekdayOf } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import type { Sale } from "#core/db/records/sale";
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
    groupBy(sales, ({ day }) => day.slice(0, "2026-03".length)),
  );

const mostDaysInARow = 31;

/** Every day of a short range; of a long one those that sold something. */
export function salesByDay(
  sales: readonly Sale[],
  { startDate, endDate }: DayBounds,
): PeriodBucket[] {
  const groups = groupBy(sales, ({ day }) => day);
  const range = dayRange(startDate, endDate);
  const isShort = range.length > 0 && range.length <= mostDaysInARow;
  const days = isShort ? range : [...groups.keys()].sort(inTimeOrder);
  return withPeaks(days.map(dayTexts), groups);
}

function dayTexts(dateKey: string) {
  const weekday = (weekdayNames[weekdayOf(dateKey)] ?? "").slice(0, 3);
  const [, month = "", dayNum = ""] = dateKey.split("-");
  const monthStr = (monthNames[Number(month) - 1] ?? "").slice(0, 3).toLowerCase();
  return { dateKey, weekday, dayNum, monthStr, label: `${weekday} ${dayNum}` };
}

function groupBy(
  sales: readonly Sale[],
  keyOf: (basics: ReturnType<typeof saleBasics>) => string,
): ReadonlyMap<string, readonly Sale[]> {
  const groups = new Map<string, Sale[]>();
  for (const sale of sales) {
    const key = keyOf(saleBasics(sale));
    const group = groups.get(key);
    if (group) group.push(sale);
    else groups.set(key, [sale]);
  }
  return groups;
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

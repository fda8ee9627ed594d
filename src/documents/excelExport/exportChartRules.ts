/*
 * Turns records into chart specs, either as totals by category or as a timeline of a period.
 * Category charts pass through sumsByCategory, which groups, adds and sorts, and then
 * categoryChart, which lays out the result; topCategories can shorten it afterwards. Sums are made
 * in whole units and converted only at the end, so fractions don't build up rounding errors.
 */
import { limaDate } from "#core/calendar";
import { type Cents, centsToSoles, compareCents, sumCents } from "#core/db/money/cents";
import { fromMilliUnits, toMilliUnits } from "#core/db/money/numbers";
import type { ChartKind, ChartSpec } from "../workbook/chartRules";
import type { ChartContext } from "./exportDefinitionRules";
import { exportMonthNames, periodRange, type RecordDate, readDate } from "./exportPeriodRules";

// The charts that most lists need. Money comes in centimos, as the sums need it, and is drawn in soles.

interface CategoryLabels {
  readonly title: string;
  readonly categoryHeader: string;
  readonly seriesName: string;
}

/** What each category adds up to, the largest first. */
export function categoryMoneyChart<Entry>(
  records: readonly Entry[],
  kind: ChartKind,
  labels: CategoryLabels,
  categoryOf: (record: Entry) => string,
  centsOf: (record: Entry) => Cents,
): ChartSpec {
  return categoryChart(kind, labels, sumsByCategory(records, categoryOf, centsOf), centsToSoles);
}

export function categoryQuantityChart<Entry>(
  records: readonly Entry[],
  kind: ChartKind,
  labels: CategoryLabels,
  categoryOf: (record: Entry) => string,
  quantityOf: (record: Entry) => number,
): ChartSpec {
  // Quantities are added as whole milli-units, so the helpers written for cents serve here too.
  const sums = sumsByCategory(records, categoryOf, (record) => toMilliUnits(quantityOf(record)));
  return { ...categoryChart(kind, labels, sums, fromMilliUnits), valueKind: "quantity" };
}

interface CategorySum {
  readonly category: string;
  /**
   * In the whole unit the caller chose, cents or milli-units; toValue in categoryChart has to undo
   * that same unit.
   */
  readonly sum: number;
}

function sumsByCategory<Entry>(
  records: readonly Entry[],
  categoryOf: (record: Entry) => string,
  wholeOf: (record: Entry) => number,
): CategorySum[] {
  const amounts = new Map<string, number[]>();
  for (const record of records) {
    const category = categoryOf(record);
    const known = amounts.get(category);
    if (known) known.push(wholeOf(record));
    else amounts.set(category, [wholeOf(record)]);
  }
  // Equal sums fall back to the name, so their order doesn't hang on the order of the records.
  return Array.from(amounts, ([category, values]) => ({ category, sum: sumCents(values) })).sort(
    (a, b) => compareCents(b.sum, a.sum) || a.category.localeCompare(b.category),
  );
}

const categoryChart = (
  kind: ChartKind,
  { title, categoryHeader, seriesName }: CategoryLabels,
  sums: readonly CategorySum[],
  toValue: (sum: number) => number,
): ChartSpec => ({
  kind,
  title,
  categoryHeader,
  categories: sums.map(({ category }) => category),
  series: [{ name: seriesName, values: sums.map(({ sum }) => toValue(sum)) }],
});

/**
 * Keeps the first ones, so the chart must be sorted already. The rest is dropped, not gathered
 * into a remainder. Categories and values are cut alike to stay paired.
 */
export const topCategories = (chart: ChartSpec, count: number): ChartSpec => ({
  ...chart,
  categories: chart.categories.slice(0, count),
  series: chart.series.map((series) => ({ ...series, values: series.values.slice(0, count) })),
});

interface TimelineLabels {
  /** For a year, whose categories are its months. */
  readonly monthTitle: string;
  /** For a month. */
  readonly dayTitle: string;
  readonly seriesName: string;
}

/** How a period went, month by month or day by day. */
export function periodTimelineChart<Entry>(
  records: readonly Entry[],
  kind: ChartKind,
  context: ChartContext<Entry>,
  labels: TimelineLabels,
  dateOf: (record: Entry) => RecordDate,
  centsOf: (record: Entry) => Cents,
): ChartSpec {
  const { period, months, groups } = context;
  const isYear = period.kind === "YEAR";
  // A year comes already grouped in the context, and its groups must match months by position. A
  // month is split here by day.
  const parts = isYear ? groups : byDay(records, daysOf(context), dateOf);
  const categories = isYear
    ? months.map(({ month }) => exportMonthNames[month] ?? "")
    : parts.map((_, index) => String(index + 1).padStart(2, "0"));
  const values = parts.map((part) => centsToSoles(sumCents(part.map(centsOf))));
  return {
    kind,
    title: isYear ? labels.monthTitle : labels.dayTitle,
    categoryHeader: isYear ? "Mes" : "Día",
    categories,
    series: [{ name: labels.seriesName, values }],
  };
}

/** Up to today in the month that is still running. */
function daysOf({ period, now }: Pick<ChartContext<never>, "period" | "now">): number {
  const { from, to } = periodRange(period);
  // The end is exclusive, so one millisecond less falls on the last day: 31 for a finished month
  // of 31 days, but 12 on the 12th of the running one.
  const last = from <= now && now < to ? now : new Date(to.getTime() - 1);
  return dayOfMonth(last);
}

/** No days at all when there are no records: nothing is drawn then. */
function byDay<Entry>(
  records: readonly Entry[],
  days: number,
  dateOf: (record: Entry) => RecordDate,
): Entry[][] {
  if (records.length === 0) return [];
  // Each day gets an array of its own, and days without records stay as empty ones that add up to
  // 0.
  const parts = Array.from({ length: days }, (): Entry[] => []);
  for (const record of records) {
    const date = readDate(dateOf(record));
    // A record without a readable date is skipped, and so is one past the last day, for which
    // there is no part.
    if (date) parts[dayOfMonth(date) - 1]?.push(record);
  }
  return parts;
}

/**
 * Relies on limaDate giving year-month-day text, where the day starts at index 8: "09" becomes 9.
 */
const dayOfMonth = (moment: Date): number => Number(limaDate(moment).slice(8));

import { limaDate, momentOf, monthNames, startOfDay } from "#core/calendar";

// Months count from 0, as in dates.

export type ExportPeriod =
  | { readonly kind: "MONTH"; readonly year: number; readonly month: number }
  | { readonly kind: "YEAR"; readonly year: number };

/** From the first moment to the one after the last. */
export interface ExportRange {
  readonly from: Date;
  readonly to: Date;
}

export interface ExportMonth extends ExportRange {
  readonly year: number;
  readonly month: number;
  /** "SETIEMBRE" */
  readonly name: string;
}

/** When a record happened: a moment, or a text as records keep it. */
export type RecordDate = Date | string | null | undefined;

export const exportMonthNames = monthNames.map((name) => name.toUpperCase());

/** The months that have begun. */
export function monthsOfPeriod(period: ExportPeriod, now: Date): ExportMonth[] {
  if (period.kind === "MONTH") return [monthOf(period.year, period.month)];
  return exportMonthNames
    .map((_, month) => monthOf(period.year, month))
    .filter(({ from }) => from <= now);
}

const pastYears = 4;

/** The years to choose from, the newest first. */
export const exportYears = (now: Date): number[] =>
  Array.from({ length: pastYears + 1 }, (_, index) => monthAt(now).year - index);

/** The last month of a year that has begun. */
export function lastExportMonth(year: number, now: Date): number {
  const running = monthAt(now);
  return year === running.year ? running.month : 11;
}

/** The month that a moment lies in. */
export function monthAt(moment: Date): { readonly year: number; readonly month: number } {
  const [year, month] = limaDate(moment).split("-");
  return { year: Number(year), month: Number(month) - 1 };
}

const monthOf = (year: number, month: number): ExportMonth => ({
  year,
  month,
  name: exportMonthNames[month] ?? "",
  from: startOfMonth(year, month),
  to: month === 11 ? startOfMonth(year + 1, 0) : startOfMonth(year, month + 1),
});

const startOfMonth = (year: number, month: number): Date =>
  startOfDay(`${year}-${String(month + 1).padStart(2, "0")}-01`);

export function periodRange(period: ExportPeriod): ExportRange {
  const { year } = period;
  if (period.kind === "YEAR") {
    return { from: startOfMonth(year, 0), to: startOfMonth(year + 1, 0) };
  }
  const { from, to } = monthOf(year, period.month);
  return { from, to };
}

/** MARZO 2025, or AÑO 2025 */
export const exportPeriodLabel = (period: ExportPeriod): string =>
  `${period.kind === "YEAR" ? "AÑO" : exportMonthNames[period.month]} ${period.year}`;

/** For file names: 2025-03, or 2025 */
export const periodStamp = (period: ExportPeriod): string =>
  period.kind === "YEAR"
    ? String(period.year)
    : limaDate(periodRange(period).from).slice(0, "2025-03".length);

/** One list for each month, each in the order of the records. Those without a date are in none. */
export function groupByMonth<Entry>(
  records: readonly Entry[],
  months: readonly ExportMonth[],
  dateOf: (record: Entry) => RecordDate,
): Entry[][] {
  const groups = months.map((): Entry[] => []);
  const places = new Map(months.map(({ from }, place) => [limaDate(from).slice(0, 7), place]));
  for (const record of records) {
    const place = places.get(limaDate(readDate(dateOf(record))).slice(0, 7));
    if (place !== undefined) groups[place]?.push(record);
  }
  return groups;
}

export function isInRange(date: RecordDate, { from, to }: ExportRange): boolean {
  const moment = readDate(date);
  return moment !== null && from <= moment && moment < to;
}

/** Null where there is none, or none that can be read. */
export function readDate(date: RecordDate): Date | null {
  if (typeof date === "string") return momentOf(date);
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

import { formatLocalDay, momentOf, monthNames } from "#core/calendar";

// Periods are those of this device's calendar. Months count from 0, as in dates.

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
  Array.from({ length: pastYears + 1 }, (_, index) => now.getFullYear() - index);

/** The last month of a year that has begun. */
export const lastExportMonth = (year: number, now: Date): number =>
  year === now.getFullYear() ? now.getMonth() : 11;

const monthOf = (year: number, month: number): ExportMonth => ({
  year,
  month,
  name: exportMonthNames[month] ?? "",
  from: new Date(year, month, 1),
  to: new Date(year, month + 1, 1),
});

export function periodRange(period: ExportPeriod): ExportRange {
  const { year } = period;
  if (period.kind === "YEAR") return { from: new Date(year, 0, 1), to: new Date(year + 1, 0, 1) };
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
    : formatLocalDay(periodRange(period).from).slice(0, "2025-03".length);

/** One list for each month, each in the order of the records. Those without a date are in none. */
export function groupByMonth<Entry>(
  records: readonly Entry[],
  months: readonly ExportMonth[],
  dateOf: (record: Entry) => RecordDate,
): Entry[][] {
  const groups = months.map((): Entry[] => []);
  const places = new Map(months.map(({ year, month }, place) => [year * 12 + month, place]));
  for (const record of records) {
    const date = readDate(dateOf(record));
    const place = date && places.get(date.getFullYear() * 12 + date.getMonth());
    if (typeof place === "number") groups[place]?.push(record);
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

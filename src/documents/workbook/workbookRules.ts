import type { ChartSpec } from "./chartRules";

/** What a workbook holds. The writer turns it into a file. */
export interface WorkbookSpec {
  readonly title?: string | undefined;
  /** At least one, in the order of their tabs. */
  readonly sheets: readonly SheetSpec[];
  /** On a sheet of their own, after the others. */
  readonly charts?: readonly ChartSpec[] | undefined;
}

export interface SheetSpec {
  readonly name: string;
  readonly title?: SheetTitle | undefined;
  readonly columns: readonly ColumnSpec[];
  readonly rows: readonly SheetRow[];
  /** Whether a last row adds up; when absent, it does if some column has a total. */
  readonly totals?: boolean | undefined;
  /** Stands below the header when there are no rows. */
  readonly emptyMessage?: string | undefined;
  readonly hidden?: boolean | undefined;
}

/** The lines above the table. */
export interface SheetTitle {
  readonly business: string;
  readonly report: string;
  readonly store?: string | undefined;
  readonly period?: string | undefined;
  readonly generatedAt: Date;
}

/** Values by the key of their column. */
export type SheetRow = Readonly<Record<string, CellValue>>;

/** What is absent or empty, and what a cell can't show, leaves it empty. */
export type CellValue = string | number | Date | boolean | null | undefined;

/** How a cell shows its value. Money is in soles, and so is what one unit cost; a percentage is a fraction. */
export type ValueKind =
  "text" | "money" | "cost" | "integer" | "quantity" | "date" | "datetime" | "percent";

export type TotalKind = "sum" | "average" | "count" | "none";

export interface ColumnSpec {
  readonly key: string;
  readonly header: string;
  readonly kind: ValueKind | "formula";
  /** In characters; fitted to the content when absent. */
  readonly width?: number | undefined;
  /** When absent, the kind decides. */
  readonly total?: TotalKind | undefined;
  /** For a formula column: "{cash}+{card}" adds the cells of those columns in the same row. */
  readonly formula?: string | undefined;
  /**
   * What a formula gives; money when absent. The row may hold the value under the column's own key. A text there stands in
   * the place of the formula.
   */
  readonly result?: ValueKind | undefined;
  /** Where the values to choose from stand, such as "Listas!$A$2:$A$9". */
  readonly dropdown?: string | undefined;
  /** What somebody types there later stays text: a barcode keeps its zeros. */
  readonly textInput?: boolean | undefined;
}

export const valueKindOf = ({ kind, result }: ColumnSpec): ValueKind =>
  kind === "formula" ? (result ?? "money") : kind;

const defaultTotals: Readonly<Record<ValueKind, TotalKind>> = {
  text: "none",
  money: "sum",
  cost: "none",
  integer: "sum",
  quantity: "sum",
  date: "none",
  datetime: "none",
  percent: "none",
};

export const totalKindOf = (column: ColumnSpec): TotalKind =>
  column.total ?? defaultTotals[valueKindOf(column)];

/** The headers as they are written: each once, whatever the case, because a table's columns go by them. */
export function uniqueHeaders(columns: readonly ColumnSpec[]): string[] {
  const used = new Set<string>();
  return columns.map(({ header }, index) => {
    const clean = header.replace(/\s+/g, " ").trim() || `Columna ${index + 1}`;
    let candidate = clean;
    for (let count = 2; used.has(candidate.toLowerCase()); count++) candidate = `${clean} ${count}`;
    used.add(candidate.toLowerCase());
    return candidate;
  });
}

const longestSheetName = 31;

/** The name as a spreadsheet program accepts it, and none twice. Adds it to those used. */
export function uniqueSheetName(wanted: string, used: Set<string>): string {
  const clean =
    wanted
      // biome-ignore lint/suspicious/noControlCharactersInRegex: no sheet's name may hold them
      .replace(/[:\\/?*[\]\u0000-\u001f]/g, " ")
      .replace(/\s+/g, " ")
      .replace(/^[\s']+|[\s']+$/g, "") || "Hoja";
  // Cut short, the name may end anew with what no name may end with.
  const cut = (length: number) => clean.slice(0, length).replace(/[\s'\ud800-\udbff]+$/, "");
  const isTaken = (name: string) =>
    used.has(name.toLowerCase()) || name.toLowerCase() === "history";

  let name = cut(longestSheetName);
  for (let count = 2; isTaken(name); count++) {
    const suffix = ` (${count})`;
    name = cut(longestSheetName - suffix.length) + suffix;
  }
  used.add(name.toLowerCase());
  return name;
}

/** A for 0, Z for 25, AA for 26. */
export function columnLetters(index: number): string {
  const last = String.fromCharCode(65 + (index % 26));
  return index < 26 ? last : columnLetters(Math.floor(index / 26) - 1) + last;
}

const fittedRows = 500;

/** In characters, so that the header and the first rows fit. */
export function columnWidth(column: ColumnSpec, header: string, rows: readonly SheetRow[]): number {
  if (column.width !== undefined) return column.width;
  const kind = valueKindOf(column);
  const lengths = rows.slice(0, fittedRows).map((row) => shownLength(row[column.key], kind));
  return Math.round(Math.min(60, Math.max(8, header.length + 4, ...lengths.map((n) => n + 2))));
}

const digitWidth = 1.34;

function shownLength(value: CellValue, kind: ValueKind): number {
  if (value === null || value === undefined) return 0;
  if (kind === "datetime") return 16;
  if (kind === "date" || value instanceof Date) return 10;
  if (kind === "percent") return 8;
  if (typeof value !== "number") return String(value).length;
  if (kind === "money" || kind === "cost")
    return String(Math.trunc(Math.abs(value))).length * digitWidth + 7;
  return String(value).length * digitWidth;
}

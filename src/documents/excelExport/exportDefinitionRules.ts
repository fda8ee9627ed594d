import type { ChartKind, ChartSpec } from "../workbook/chartRules";
import type { ColumnSpec, SheetRow } from "../workbook/workbookRules";
import type { ExportMonth, ExportPeriod, RecordDate } from "./exportPeriodRules";

/** Only the store on the screen, or every store that somebody may see. */
export type StoreScope = "CURRENT" | "ALL";

/** All that the export dialog needs to know about a list. */
export interface ExportDefinition<Entry> {
  /** "Cierres de caja" */
  readonly report: string;
  /** How the names of its files begin: "cierres_caja" */
  readonly filePrefix: string;
  readonly columns: readonly ColumnSpec[];
  /** The rows of one month, or of everything in a snapshot, in the order of the sheet. */
  toRows(records: readonly Entry[]): readonly SheetRow[];
  /** Places a record in its month. */
  dateOf(record: Entry): RecordDate;
  /** For a whole year: a first sheet with one row for each month. */
  readonly summary?: ExportSummary<Entry> | undefined;
  readonly charts?: readonly ChartOption<Entry>[] | undefined;
  /** For records as they are now: one sheet, and no period to choose. */
  readonly snapshot?: { readonly sheetName?: string; readonly emptyMessage?: string } | undefined;
}

interface ExportSummary<Entry> {
  readonly columns: readonly ColumnSpec[];
  row(month: ExportMonth, records: readonly Entry[]): SheetRow;
}

/** A chart that somebody may add. */
export interface ChartOption<Entry> {
  readonly id: string;
  readonly label: string;
  /** The first one is chosen until somebody takes another. */
  readonly kinds: readonly [ChartKind, ...ChartKind[]];
  build(records: readonly Entry[], kind: ChartKind, context: ChartContext<Entry>): ChartSpec;
}

export interface ChartContext<Entry> {
  readonly period: ExportPeriod;
  readonly months: readonly ExportMonth[];
  /** The records of each month. */
  readonly groups: readonly (readonly Entry[])[];
  readonly now: Date;
}

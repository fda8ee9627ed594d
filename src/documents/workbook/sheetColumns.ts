/*
 * Settles where each column stands and writes its cells: the records, the dropdown rules and the
 * total below. placeColumns comes first, because the cell writers need the letters, the kind and
 * the formula it prepares. Formulas name other columns by key in braces and are taken apart once,
 * then filled in with a row number for each record. Formula cells carry a result next to the
 * formula when one is known, so a program that doesn't calculate can still show a number.
 */
import { momentOf } from "#core/calendar";
import { formatCents, sumCents, toCents } from "#core/db/money/cents";
import { sumRounded } from "#core/db/money/numbers";
import { emptyCell, excelSerialDate, formulaCell, numberCell, numberText, textCell } from "./cells";
import type { SharedStringTable } from "./sharedStrings";
import type { StyleName } from "./styles";
import {
  type CellValue,
  type ColumnSpec,
  columnLetters,
  type SheetRow,
  type SheetSpec,
  totalKindOf,
  uniqueHeaders,
  type ValueKind,
  valueKindOf,
} from "./workbookRules";
import { element, escapeXml } from "./xml";

/** Where the records of a sheet stand. */
export interface DataRows {
  /**
   * Counted from 1, as rows are on the sheet.
   */
  readonly firstRow: number;
  /**
   * One less than firstRow when there are no records.
   */
  readonly lastDataRow: number;
}

/** A column in its place on the sheet. */
export interface PlacedColumn {
  readonly column: ColumnSpec;
  /**
   * The text after uniqueHeaders, which may differ from the one in the column's spec.
   */
  readonly header: string;
  readonly letters: string;
  readonly kind: ValueKind;
  /** The formula of a row. */
  readonly formulaIn: ((row: number) => string) | null;
}

export function placeColumns({ columns }: SheetSpec, sheetName: string): PlacedColumn[] {
  if (columns.length === 0) throw new Error(`La hoja "${sheetName}" no tiene columnas`);
  const lettersByKey = new Map(columns.map(({ key }, index) => [key, columnLetters(index)]));
  // A map keeps one entry for each key, so fewer entries than columns means a key was repeated,
  // and a formula couldn't tell which column it meant.
  if (lettersByKey.size < columns.length) {
    throw new Error(`La hoja "${sheetName}" repite una clave de columna`);
  }
  const headers = uniqueHeaders(columns);
  return columns.map((column, index) => ({
    column,
    header: headers[index] ?? "",
    letters: columnLetters(index),
    kind: valueKindOf(column),
    formulaIn: column.kind === "formula" ? readFormula(column, lettersByKey) : null,
  }));
}

function readFormula(
  { header, formula }: ColumnSpec,
  lettersByKey: ReadonlyMap<string, string>,
): (row: number) => string {
  if (!formula) throw new Error(`La columna "${header}" es formula pero no tiene formula`);
  // For "={a}*{b}" with a in B and b in C, the pieces are an empty start, "a}*" and "b}". They
  // become B followed by "*" and C followed by nothing, so row 7 reads B7*C7.
  const [start = "", ...rest] = formula.replace(/^\s*=/, "").split("{");
  const references = rest.map((piece) => {
    const [key = "", ...text] = piece.split("}");
    const letters = lettersByKey.get(key.trim());
    // An unknown key stops here, while the columns are being placed, and not halfway through the
    // records.
    if (!letters) throw new Error(`Formula con una columna que no existe: ${key}`);
    // Only the first closing brace ends a key; later ones go back into the text. Escaping happens
    // here once, not again for each row.
    return { letters, text: escapeXml(text.join("}")) };
  });
  return (row) =>
    references.reduce(
      (written, { letters, text }) => written + letters + row + text,
      escapeXml(start),
    );
}

export function validationsXml(
  columns: readonly PlacedColumn[],
  { firstRow, lastDataRow }: DataRows,
): string {
  // The dropdown goes in as the formula of the list, so it has to be written as one. Call this
  // only when there are records: without them the range would run backwards.
  const validations = columns.flatMap(({ column: { dropdown }, letters }) => {
    if (!dropdown) return [];
    const attributes = {
      type: "list",
      allowBlank: 1,
      showErrorMessage: 0, // a value that isn't in the list is a new one
      sqref: `${letters}${firstRow}:${letters}${lastDataRow}`,
    };
    return element("dataValidation", attributes, element("formula1", {}, escapeXml(dropdown)));
  });
  // An empty group isn't allowed in the format, so no dropdown means no element.
  if (validations.length === 0) return "";
  return element("dataValidations", { count: validations.length }, ...validations);
}

// Cells

export function dataCell(
  { column, letters, kind, formulaIn }: PlacedColumn,
  row: number,
  record: SheetRow,
  strings: SharedStringTable,
): string {
  const reference = letters + row;
  const value = record[column.key];
  // A text in the record wins over the formula and is written as a plain value.
  if (!formulaIn || typeof value === "string") return valueCell(reference, value, kind, strings);
  // The result is the record's own number, stored beside the formula. Without a number the formula
  // goes out with no result.
  const result = isNumber(value) ? numberText(value, kind) : null;
  return formulaCell(reference, formulaIn(row), result, kind);
}

function valueCell(
  reference: string,
  value: CellValue,
  kind: ValueKind,
  strings: SharedStringTable,
): string {
  if (isNumber(value)) return numberCell(reference, numberText(value, kind), kind);
  if (value instanceof Date) return dateCell(reference, value, kind);
  // Null, an empty text and numbers such as NaN give no cell at all.
  if (typeof value !== "string" || value === "") return "";
  // A text in a date column becomes a real date when momentOf can read it; otherwise it stays as
  // text, so nothing is lost.
  const moment = kind === "date" || kind === "datetime" ? momentOf(value) : null;
  return moment ? dateCell(reference, moment, kind) : textCell(reference, value, "text", strings);
}

function dateCell(reference: string, moment: Date, kind: ValueKind): string {
  // An invalid date has no serial number, so the cell is left out.
  if (Number.isNaN(moment.getTime())) return "";
  const style = kind === "datetime" ? "datetime" : "date";
  return numberCell(reference, excelSerialDate(moment), style);
}

/**
 * Number.isFinite converts nothing: the text "5" is not a number here, nor are NaN and infinity.
 */
const isNumber = (value: CellValue): value is number => Number.isFinite(value);

// The row below the records

const totalStyles: Readonly<Record<ValueKind, StyleName>> = {
  text: "totalLabel",
  money: "totalMoney",
  cost: "totalLabel",
  integer: "totalInteger",
  quantity: "totalQuantity",
  date: "totalLabel",
  datetime: "totalLabel",
  percent: "totalPercent",
};

/** These leave out the rows that a filter hides. */
const subtotalCodes = { sum: 109, average: 101, count: 103 };

export function totalCell(
  { column, letters, kind }: PlacedColumn,
  rows: readonly SheetRow[],
  { firstRow, lastDataRow }: DataRows,
  strings: SharedStringTable,
): string {
  // The row right below the last record; writeDataSheet numbers its row to match.
  const reference = letters + (lastDataRow + 1);
  const total = totalKindOf(column);
  // The word "Total" appears only if the first column has no total of its own. Other columns get
  // an empty cell so that the style runs across.
  if (total === "none") {
    return letters === "A"
      ? textCell(reference, "Total", "totalLabel", strings)
      : emptyCell(reference, "totalLabel");
  }
  const values = rows.map((row) => row[column.key]);
  const isKnown = (value: CellValue) => isNumber(value) || typeof value === "string";
  // A formula column may lack results in some records, and a sum of the rest would be wrong. Then
  // no result is stored and the formula alone gives the total. In other columns a missing value is
  // simply blank.
  const hasEveryValue = column.kind !== "formula" || values.every(isKnown);
  // For a sum over C6 to C9 the formula is SUBTOTAL(109,C6:C9), in C10.
  return formulaCell(
    reference,
    `SUBTOTAL(${subtotalCodes[total]},${letters}${firstRow}:${letters}${lastDataRow})`,
    hasEveryValue ? totalOf(values, total, kind) : null,
    total === "count" ? "totalInteger" : totalStyles[kind],
  );
}

function totalOf(
  values: readonly CellValue[],
  total: keyof typeof subtotalCodes,
  kind: ValueKind,
): string | null {
  // An average is left to the formula, with no stored result.
  if (total === "average") return null;
  // Counts what isn't blank, as the formula does: 0 counts, while null and an empty text don't.
  if (total === "count") return String(values.filter((value) => (value ?? "") !== "").length);
  const numbers = values.filter(isNumber);
  // Money is added in whole cents, so 0.1 and 0.2 add up as 10 and 20 without the error of binary
  // fractions.
  return kind === "money"
    ? formatCents(sumCents(numbers.map(toCents)))
    : String(sumRounded(numbers, 6));
}

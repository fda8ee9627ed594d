import { limaDateTime } from "#core/calendar";
import { formatCents, toCents } from "#core/db/money/cents";
import { roundTo } from "#core/db/money/numbers";
import type { SharedStringTable } from "./sharedStrings";
import { type StyleName, styleOf } from "./styles";
import { columnLetters, type ValueKind } from "./workbookRules";

// A cell is named by its letters and its row: "B5".

export const textCell = (
  reference: string,
  text: string,
  style: StyleName,
  strings: SharedStringTable,
): string => `<c r="${reference}" s="${styleOf(style)}" t="s"><v>${strings.placeOf(text)}</v></c>`;

export const numberCell = (reference: string, number: string | number, style: StyleName): string =>
  `<c r="${reference}" s="${styleOf(style)}"><v>${number}</v></c>`;

export const emptyCell = (reference: string, style: StyleName): string =>
  `<c r="${reference}" s="${styleOf(style)}"/>`;

/** The formula is XML already. Without a result the program works it out when the file is opened. */
export const formulaCell = (
  reference: string,
  formula: string,
  result: string | null,
  style: StyleName,
): string =>
  `<c r="${reference}" s="${styleOf(style)}"><f>${formula}</f>${result === null ? "" : `<v>${result}</v>`}</c>`;

export const rowXml = (row: number, ...cells: readonly string[]): string =>
  `<row r="${row}">${cells.join("")}</row>`;

/** A number as its kind writes it: money to the centimo, costs to four decimals, quantities to three. */
export function numberText(value: number, kind: ValueKind): string {
  if (kind === "money") return formatCents(toCents(value));
  if (kind === "cost") return String(roundTo(value, 4));
  return String(kind === "quantity" ? roundTo(value, 3) : value);
}

const dayMs = 86_400_000;
const daysFrom1900To1970 = 25_569;

/** Days since 1900, as spreadsheets count them. */
export function excelSerialDate(moment: Date): number {
  const { date, time } = limaDateTime(moment);
  return Date.parse(`${date}T${time}Z`) / dayMs + daysFrom1900To1970;
}

/** One column of a sheet, such as 'Ventas de hoy'!$B$3:$B$9. The columns count from 0. */
export function absoluteRange(
  sheetName: string,
  column: number,
  firstRow: number,
  lastRow = firstRow,
): string {
  const letters = columnLetters(column);
  const first = `$${letters}$${firstRow}`;
  const range = firstRow === lastRow ? first : `${first}:$${letters}$${lastRow}`;
  return `'${sheetName.replaceAll("'", "''")}'!${range}`;
}

import { monthNames, monthSpan } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";

/** A month that is declared. January is 1. */
export interface TaxMonth {
  readonly year: number;
  readonly month: number;
}

export const monthName = ({ month }: TaxMonth): string => monthNames[month - 1] ?? "";

/** Setiembre 2026 */
export const periodLabel = (taxMonth: TaxMonth): string =>
  `${monthName(taxMonth)} ${taxMonth.year}`;

/** 202609 */
export const monthDigits = ({ year, month }: TaxMonth): string =>
  `${year}${String(month).padStart(2, "0")}`;

/** From its first moment in Lima to the one after its last. */
export function limaMonthRange({ year, month }: TaxMonth): { from: IsoTime; to: IsoTime } {
  const { from, until } = monthSpan(`${year}-${String(month).padStart(2, "0")}`);
  return { from, to: until };
}

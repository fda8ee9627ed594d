import { allFinite, formatFixed } from "#core/db/money/numbers";

/** At most 2 decimals, and none that say nothing: 2.5, 3.33, 12. */
export function formatOrderQuantity(quantity: number): string {
  if (!allFinite(quantity)) return "0";
  return Number.isInteger(quantity) ? String(quantity) : String(Number(formatFixed(quantity, 2)));
}

/** "+4.0 %", "-20.0 %"; "-" where nothing can be compared. */
export function formatPercentChange(percent: number | undefined): string {
  if (percent === undefined) return "-";
  if (percent === 0) return "0 %";
  return `${percent > 0 ? "+" : ""}${formatFixed(percent, 1)} %`;
}

/** The day at the start of an ISO text as 05/03/2025, without regard to any clock. */
export function formatOrderDate(text: string | undefined): string {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})/.exec(text ?? "") ?? [];
  return year ? `${day}/${month}/${year}` : "-";
}

export const trendLabels = { UP: "Sube", DOWN: "Baja", FLAT: "Estable" } as const;

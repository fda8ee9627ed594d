import { displayDate, type Instant, limaDateTime } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { formatSoles, roundSoles, subtractSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { IsoTime } from "#core/db/records/ids";
import { auditPaymentMethodLabels } from "./shiftAlertRules";

/** "Abrió: 05/03 8:00 a.m." and "Sigue abierta" */
export const shiftTimeLabels = ({ status, openedAt, closedAt }: CashShift) => ({
  opened: `Abrió: ${formatLimaShiftTime(openedAt)}`,
  closed:
    status === "OPEN" || !closedAt ? "Sigue abierta" : `Cerró: ${formatLimaShiftTime(closedAt)}`,
});

/** 05/03 9:07 p.m. in Peru */
export function formatLimaShiftTime(moment: IsoTime): string {
  const { date, time } = limaDateTime(moment);
  if (!date) return "-";
  const [hour, minute] = time.split(":");
  const half = Number(hour) < 12 ? "a.m." : "p.m.";
  return `${displayDate(date).slice(0, 5)} ${Number(hour) % 12 || 12}:${minute} ${half}`;
}

/** "7 h 5 min" */
export function shiftDurationText({ openedAt, closedAt }: CashShift, now: Instant): string {
  const lengthMs = new Date(closedAt ?? now).getTime() - Date.parse(openedAt);
  const minutes = Math.max(0, Math.round(lengthMs / 60_000)) || 0;
  return `${Math.floor(minutes / 60)} h ${minutes % 60} min`;
}

/** "S/ -12.40": lists write the sign beside the digits. */
export const signedAmount = (amount: Soles, symbol = "S/"): string =>
  `${symbol} ${formatSoles(amount)}`;

/** What was sold by card or wallet, and what the terminal or the app said at the close. */
export interface DigitalMediumLine {
  readonly medium: "CARD" | "YAPE";
  readonly label: string;
  readonly sold: Soles;
  readonly counted: Soles | null;
  readonly diff: Soles | null;
}

export const digitalMediumLines = (shift: CashShift): DigitalMediumLine[] => [
  digitalLine("CARD", shift.cardSales, shift.actualCard, shift.cardDifference),
  digitalLine("YAPE", shift.yapeSales, shift.actualYape, shift.yapeDifference),
];

function digitalLine(
  medium: DigitalMediumLine["medium"],
  sold: Soles = 0,
  counted: Soles | null = null,
  stored: Soles | null = null,
): DigitalMediumLine {
  const diff = stored ?? (counted === null ? null : subtractSoles(counted, sold));
  return { medium, label: auditPaymentMethodLabels[medium] ?? medium, sold, counted, diff };
}

export const hasDigitalActivity = (lines: readonly DigitalMediumLine[]): boolean =>
  lines.some(({ sold, counted }) => roundSoles(sold) !== 0 || counted !== null);

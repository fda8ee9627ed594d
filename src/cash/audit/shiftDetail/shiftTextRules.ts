import {
  auditedKinds,
  type DigitalFigures,
  type DigitalKind,
  digitalAccounts,
  shiftFiguresOf,
} from "#cash/shiftFigureRules";
import type { KnownShift } from "#cash/shiftTotalsRules";
import { displayDate, type Instant, limaDateTime } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { formatSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { IsoTime } from "#core/db/records/ids";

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

export interface DigitalMediumLine {
  readonly kind: DigitalKind;
  readonly label: string;
  readonly figures: DigitalFigures;
}

export function digitalMediumLines(shift: KnownShift): readonly DigitalMediumLine[] {
  const { digital } = shiftFiguresOf(shift);
  return auditedKinds.map((kind) => ({
    kind,
    label: digitalAccounts[kind].name,
    figures: digital[kind],
  }));
}

export const hasDigitalActivity = (lines: readonly DigitalMediumLine[]): boolean =>
  lines.some(({ figures }) => figures.expected !== 0 || figures.counted !== null);

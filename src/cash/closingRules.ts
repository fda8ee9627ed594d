import type { Soles } from "#core/db/money/cents";
import { subtractSoles } from "#core/db/money/soles";
import type { CashShift, DenominationCount } from "#core/db/records/cashShift";
import type { IsoTime } from "#core/db/records/ids";
import { expectedDigital, type ShiftTotals, storedTotals } from "./shiftTotalsRules";

/** What the cashier counted and declared at the close. */
export interface ClosingCount {
  readonly actualCash: Soles;
  /** Left out when dollars weren't counted. */
  readonly actualCashUSD?: number | undefined;
  /** Null when nobody looked at the app, or at the card terminal. */
  readonly actualYape: Soles | null;
  readonly actualCard: Soles | null;
  readonly denominations: DenominationCount | null;
  readonly notes?: string | undefined;
}

/** The shift as it is kept for good: every difference to the centimo. */
export function buildClosedShift(
  stored: CashShift,
  count: ClosingCount,
  totals: ShiftTotals,
  closedAt: IsoTime,
): CashShift {
  const expected = expectedDigital(totals);
  const { actualCash, actualCashUSD = null, actualYape, actualCard, denominations, notes } = count;
  return {
    ...stored,
    ...storedTotals(totals),
    initialCash: stored.initialCash ?? 0,
    initialCashUSD: stored.initialCashUSD ?? 0,
    status: "CLOSED",
    closedAt,
    actualCash,
    difference: subtractSoles(actualCash, totals.expectedCash),
    actualCashUSD,
    differenceUSD:
      actualCashUSD === null ? null : subtractSoles(actualCashUSD, totals.expectedCashUSD),
    actualYape,
    yapeDifference: actualYape === null ? null : subtractSoles(actualYape, expected.yape),
    actualCard,
    cardDifference: actualCard === null ? null : subtractSoles(actualCard, expected.card),
    denominations,
    ...(notes && { notes }),
  };
}

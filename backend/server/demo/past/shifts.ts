import { buildClosedShift } from "#cash/closingRules";
import { penDenominations, toDenominationCount } from "#cash/denominationData";
import {
  buildOpenShift,
  lastCountedShift,
  openingDifference,
  openingReferenceOf,
} from "#cash/openingRules";
import { countedDigital, expectedDigital } from "#cash/shiftFigureRules";
import { computeShiftTotals, paidBeside, type StoredTotals } from "#cash/shiftTotalsRules";
import { type Soles, toCents } from "#core/db/money/cents";
import { sumSoles } from "#core/db/money/soles";
import type { CashShift, DenominationCount } from "#core/db/records/cashShift";
import type { SeededRandom } from "./seededRandom";
import type { Turn } from "./shopHours";
import { limaMoment, type PastTill, type StorePast, type WorkingShift } from "./storePast";

/** What a cashier's first drawer begins with. */
const firstFund = { soles: 100, dollars: 20 };

/** Opens with what the cashier's last close left. */
export function openShift(
  past: StorePast,
  day: string,
  turn: Turn,
  random: SeededRandom,
  till: PastTill = past.store.till,
): CashShift {
  const { tenant } = past.store;
  const { cashier } = turn;
  const last = past.cashShifts.findLast(({ cashierId }) => cashierId === cashier.id);
  const counted = lastCountedShift(last ? [last] : [], cashier.id);
  const reference = counted ? openingReferenceOf(counted, past.cashMovements) : null;
  const initialCash = reference?.countedCash ?? firstFund.soles;
  return buildOpenShift(
    {
      tenantId: tenant.id,
      terminalId: till.id,
      terminalName: till.name,
      cashierId: cashier.id,
      cashierName: cashier.name,
      cashierRole: cashier.role,
      initialCash,
      initialCashUSD:
        reference?.countedCashUSD ?? (tenant.enableDualCurrency ? firstFund.dollars : 0),
      denominations: countOut(initialCash),
    },
    {
      previousShiftId: reference?.shiftId ?? null,
      openingExpectedCash: reference?.countedCash ?? null,
      openingDifference: openingDifference(initialCash, reference),
    },
    random.uuid(),
    limaMoment(day, turn.opens, random.whole(0, 59)),
  );
}

export const totalsOf = ({ past, shift }: WorkingShift): StoredTotals =>
  computeShiftTotals(shift, past.salesOfShift(shift.id), past.cashMovements);

/** What a drawer holds more or less than it should, and what its cashier says to that. */
interface Found {
  readonly soles: Soles;
  readonly dollars?: number;
  readonly notes?: string;
}

/** Most drawers are right, some lack or hold a little more, and some cashiers forget to read a total. */
export function closeShift(working: WorkingShift, found?: Found): CashShift {
  const { past, shift, day, closes, randomFor } = working;
  const random = randomFor("close");
  const totals = totalsOf(working);
  const expected = {
    ...totals,
    ...paidBeside(shift, past.salesOfShift(shift.id), past.customerPayments),
  };
  const { soles, dollars = 0, notes } = found ?? { soles: miscount(random) };
  const actualCash = Math.max(0, sumSoles([totals.expectedCash, soles]));
  const count = {
    actualCash,
    actualCashUSD: sumSoles([totals.expectedCashUSD, dollars]),
    ...countedDigital(expectedDigital(expected)),
    denominations: countOut(actualCash),
    notes,
  };
  const closed: CashShift = {
    ...buildClosedShift(shift, count, expected, limaMoment(day, closes, random.whole(0, 59))),
    ...(random.chance(0.08) && { actualYape: null, yapeDifference: null }),
    ...(random.chance(0.08) && { actualCard: null, cardDifference: null }),
  };
  past.cashShifts.push(closed);
  return closed;
}

function miscount(random: SeededRandom): Soles {
  if (random.chance(0.75)) return 0;
  const missing = random.chance(0.65);
  return (missing ? -1 : 1) * (random.whole(1, 50) / 10);
}

/** An amount in as few coins and bills as it takes. */
export function countOut(amount: Soles): DenominationCount {
  let left = toCents(amount);
  const counts: Record<string, number> = {};
  for (const { key, value } of [...penDenominations].reverse()) {
    const cents = toCents(value);
    counts[key] = Math.floor(left / cents);
    left %= cents;
  }
  return toDenominationCount(counts);
}

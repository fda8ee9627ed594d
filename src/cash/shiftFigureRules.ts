import type { Soles } from "#core/db/money/cents";
import { subtractSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import {
  type DigitalAmounts,
  dollarSalesInSoles,
  expectedDigital,
  expectedInDrawer,
  type ShiftTotals,
} from "./shiftTotalsRules";

/** One drawer of a shift, in one currency. */
export interface DrawerFigures {
  readonly fund: number;
  readonly cashSales: number;
  readonly deposits: number;
  readonly withdrawals: number;
  readonly expected: number;
}

export interface ShiftFigures {
  readonly PEN: DrawerFigures;
  readonly USD: DrawerFigures;
  readonly yapeSales: number;
  readonly cardSales: number;
  /** Of the wallet and the card terminal, with the debts that were paid there. */
  readonly digital: DigitalAmounts;
  /** In soles. */
  readonly dollarSales: number;
}

/** What screens show of a shift: its live totals, and until they are there what its record says. */
export function shiftFiguresOf(shift: CashShift, totals: ShiftTotals | undefined): ShiftFigures {
  const live: Partial<CashShift & ShiftTotals> = { ...shift, ...totals };
  return {
    PEN: drawerFigures(
      live.initialCash,
      live.cashSales,
      live.cashDeposits,
      live.cashWithdrawals,
      live.expectedCash,
    ),
    USD: drawerFigures(
      live.initialCashUSD,
      live.cashSalesUSD,
      live.cashDepositsUSD,
      live.cashWithdrawalsUSD,
      live.expectedCashUSD,
    ),
    yapeSales: live.yapeSales ?? 0,
    cardSales: live.cardSales ?? 0,
    digital: expectedDigital(live),
    dollarSales: live.cashSalesUSD ? dollarSalesInSoles(live) : 0,
  };
}

/** Does the drawer hold dollars, or should it? */
export const hasDollars = (shift: CashShift): boolean =>
  shiftFiguresOf(shift, undefined).USD.expected !== 0 || Boolean(shift.actualCashUSD);

const drawerFigures = (
  fund = 0,
  cashSales = 0,
  deposits = 0,
  withdrawals = 0,
  expected = expectedInDrawer(fund, cashSales, deposits, withdrawals),
): DrawerFigures => ({ fund, cashSales, deposits, withdrawals, expected });

/** The cash of a shift in one currency: what had to be there, and what was. */
export interface CountedDrawer extends DrawerFigures {
  readonly symbol: "S/" | "$";
  readonly counted: number | null;
  /** Absent while nobody has counted. */
  readonly difference: number | null;
}

/** The soles, and the dollars where the shift has any. */
export function countedDrawers(shift: CashShift): [CountedDrawer, ...CountedDrawer[]] {
  const { PEN, USD } = shiftFiguresOf(shift, undefined);
  const soles = countedDrawer("S/", PEN, shift.actualCash);
  const dollars = countedDrawer("$", USD, shift.actualCashUSD);
  return hasDollars(shift) ? [soles, dollars] : [soles];
}

/** The difference is that of the two figures beside it, whatever the till stored. */
const countedDrawer = (
  symbol: CountedDrawer["symbol"],
  figures: DrawerFigures,
  counted: Soles | null = null,
): CountedDrawer => ({
  ...figures,
  symbol,
  counted,
  difference: counted === null ? null : subtractSoles(counted, figures.expected),
});

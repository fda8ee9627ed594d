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

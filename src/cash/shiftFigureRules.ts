import type { Soles } from "#core/db/money/cents";
import { subtractSoles } from "#core/db/money/soles";
import {
  type DigitalAmounts,
  dollarSalesInSoles,
  expectedCashOf,
  expectedDigital,
  grossSales,
  type KnownShift,
  type SalesSums,
  type ShiftTotals,
} from "./shiftTotalsRules";

/** What had to be there, and what was counted. */
export interface CountedAccount {
  readonly expected: number;
  /** Null while nobody has counted. */
  readonly counted: number | null;
  readonly difference: number | null;
  /** What was corrected after the close: it changes what sales add up to, but nothing that was counted. */
  readonly corrected: number;
}

/** One drawer of a shift, in one currency, in the order in which it adds up. */
export interface DrawerFigures extends CountedAccount {
  readonly fund: number;
  readonly cashSales: number;
  /** Paid back for sales of other shifts. */
  readonly refunds: number;
  readonly deposits: number;
  readonly withdrawals: number;
}

/** The wallet's app, or the card terminal. */
export interface DigitalFigures extends CountedAccount {
  readonly sales: Soles;
  readonly debtsPaid: Soles;
  readonly refunds: Soles;
}

export interface ShiftFigures {
  readonly PEN: DrawerFigures;
  readonly USD: DrawerFigures;
  readonly digital: Readonly<Record<keyof DigitalAmounts, DigitalFigures>>;
  /** What was sold, by each way to pay. */
  readonly sales: SalesSums;
  /** In soles. */
  readonly dollarSales: Soles;
}

/**
 * What every screen, report and workbook shows of a shift: by its live totals, and until they are there by its record.
 * What was counted at the close stays as it was then, whatever is corrected later.
 */
export function shiftFiguresOf(shift: KnownShift, totals?: ShiftTotals): ShiftFigures {
  const live: KnownShift = { ...shift, ...totals };
  const sales = grossSales(live);
  const { refunds, debtsPaid } = live;
  const digital = expectedDigital(live);
  return {
    PEN: {
      fund: live.initialCash ?? 0,
      cashSales: sales.cashSales,
      refunds: refunds?.cashSales ?? 0,
      deposits: live.cashDeposits ?? 0,
      withdrawals: live.cashWithdrawals ?? 0,
      ...countedAccount(expectedCashOf(live), live.actualCash, live.difference),
    },
    USD: {
      fund: live.initialCashUSD ?? 0,
      cashSales: sales.cashSalesUSD,
      refunds: refunds?.cashSalesUSD ?? 0,
      deposits: live.cashDepositsUSD ?? 0,
      withdrawals: live.cashWithdrawalsUSD ?? 0,
      ...countedAccount(live.expectedCashUSD ?? 0, live.actualCashUSD, live.differenceUSD),
    },
    digital: {
      yape: {
        sales: sales.yapeSales,
        debtsPaid: debtsPaid?.yape ?? 0,
        refunds: refunds?.yapeSales ?? 0,
        ...countedAccount(digital.yape, live.actualYape, live.yapeDifference),
      },
      card: {
        sales: sales.cardSales,
        debtsPaid: debtsPaid?.card ?? 0,
        refunds: refunds?.cardSales ?? 0,
        ...countedAccount(digital.card, live.actualCard, live.cardDifference),
      },
    },
    sales,
    dollarSales: sales.cashSalesUSD ? dollarSalesInSoles(sales) : 0,
  };
}

function countedAccount(
  workedOut: number,
  counted: number | null = null,
  stored: number | null = null,
): CountedAccount {
  if (counted === null) return { expected: workedOut, counted, difference: null, corrected: 0 };
  const difference = stored ?? subtractSoles(counted, workedOut);
  const expected = subtractSoles(counted, difference);
  return { expected, counted, difference, corrected: subtractSoles(expected, workedOut) };
}

export interface CountedDrawer extends DrawerFigures {
  readonly symbol: "S/" | "$";
}

/** The soles, and the dollars where the drawer holds any, or should. */
export function countedDrawers(shift: KnownShift): [CountedDrawer, ...CountedDrawer[]] {
  const { PEN, USD } = shiftFiguresOf(shift);
  const soles = { ...PEN, symbol: "S/" } as const;
  const hasDollars = USD.expected !== 0 || Boolean(USD.counted);
  return hasDollars ? [soles, { ...USD, symbol: "$" }] : [soles];
}

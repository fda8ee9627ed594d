import { limaDate } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { percentOf } from "#core/db/money/numbers";
import { divideSoles, sumSoles } from "#core/db/money/soles";
import type { UserId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { groupBy } from "#core/groupByRules";
import { daysOf, type GoalMonth } from "./goalMonthRules";

export const salesTotal = (sales: readonly Sale[]): Soles =>
  sumSoles(sales.map(({ totalAmount }) => totalAmount));

export interface DaySales {
  /** From 1 on. */
  readonly day: number;
  readonly date: string;
  readonly amount: Soles;
  /** How many sales. */
  readonly count: number;
}

/** What a month's sales come to on each of its days, also on those without any. */
export function dailySalesEvolution(sales: readonly Sale[], month: GoalMonth): DaySales[] {
  const byDay = groupBy(sales, ({ createdAt }) => limaDate(createdAt));
  return daysOf(month).map((date, index) => {
    const ofDay = byDay.get(date) ?? [];
    return { day: index + 1, date, amount: salesTotal(ofDay), count: ofDay.length };
  });
}

/** Nothing on a day of another month. */
export const soldOn = (days: readonly DaySales[], date: string): Soles =>
  days.find((day) => day.date === date)?.amount ?? 0;

export interface CashierRanking {
  readonly cashierId: UserId;
  readonly cashierName: string;
  readonly salesAmount: Soles;
  /** Of everything that the store sold. */
  readonly contributionPercentage: number;
}

/** Who sold how much, the largest amount first. What nobody is named for counts only in the whole. */
export function cashierRankings(sales: readonly Sale[]): CashierRanking[] {
  const total = salesTotal(sales);
  const byCashier = groupBy(
    sales.filter(({ cashierId }) => cashierId),
    ({ cashierId }) => cashierId,
  );
  return Array.from(byCashier, ([cashierId, ofCashier]) => {
    const salesAmount = salesTotal(ofCashier);
    return {
      cashierId,
      cashierName: ofCashier.findLast(({ cashierName }) => cashierName)?.cashierName ?? "Personal",
      salesAmount,
      contributionPercentage: total > 0 ? percentOf(salesAmount, total) : 0,
    };
  }).sort((a, b) => b.salesAmount - a.salesAmount);
}

/** A day beside the whole month. */
export function dayFigures({ amount, count }: DaySales, monthTotal: Soles) {
  return {
    averageTicket: count > 0 ? divideSoles(amount, count) : 0,
    share: monthTotal > 0 ? percentOf(amount, monthTotal) : 0,
  };
}

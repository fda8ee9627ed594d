import { isStocked } from "#catalog/menuItemRules";
import { type Cents, formatCents, type Soles } from "#core/db/money/cents";
import { fromMilliUnits, percentOf } from "#core/db/money/numbers";
import { divideSoles, subtractSoles } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import type { Debtor } from "#customers/ledger/receivablesRules";
import { daysOf, monthOfDay } from "#goals/goalMonthRules";
import { plainName, type SalesHistory, type Sum, totalOf } from "./salesHistoryRules";

/**
 * Figures that Pemi may tell. What this person's modules hide is closed, what could not be read is missing: neither is
 * ever told as zero.
 */
export type Told<Figures> = Figures | "CLOSED" | "MISSING";

export const isTold = <Figures extends object>(figures: Told<Figures>): figures is Figures =>
  typeof figures === "object";

/** What Pemi knows about a store at the moment of a question. */
export interface AssistantContext {
  readonly storeId: string;
  /** What kind of business it is, in a sentence. */
  readonly profile: string;
  readonly today: string;
  readonly sales: Told<SalesFigures>;
  readonly goal: Told<GoalFigures>;
  readonly stock: Told<StockFigures>;
  readonly credit: Told<CreditFigures>;
  /** Null where the store repairs nothing. */
  readonly service: Told<ServiceFigures> | null;
}

/** The lists are lines ready to be read, the first one being the largest or the newest. */
export interface SalesFigures {
  readonly today: Sum;
  readonly month: Sum;
  readonly topProducts: readonly string[];
  readonly cashiersOfMonth: readonly string[];
  readonly cashiersOfAllTimes: readonly string[];
  readonly months: readonly string[];
}

export interface GoalFigures {
  readonly target: Soles;
  readonly sold: Soles;
  readonly progressPct: number;
  readonly remaining: Soles;
  /** What each day that is left has to bring; the last day stands for itself. */
  readonly dailyPace: Soles;
}

export interface StockFigures {
  /** Up to six of them, each with what there is. */
  readonly critical: readonly string[];
  readonly criticalCount: number;
  readonly outOfStockCount: number;
  readonly productCount: number;
}

export interface CreditFigures {
  readonly totalReceivable: Soles;
  readonly debtorsCount: number;
  readonly overdueCount: number;
  readonly overdueDays: number;
  /** Who has owed the longest; at most five. */
  readonly debtors: readonly Debtor[];
  /** What customers paid of their debts this month. */
  readonly monthPayments: Soles;
}

export interface ServiceFigures {
  readonly ready: number;
  readonly overdue: number;
  readonly unclaimed: number;
  readonly monthLabor: Cents;
  readonly monthParts: Cents;
  readonly monthTotal: Cents;
}

const noSales: Sum = { total: 0, count: 0 };

export function salesFigures(history: SalesHistory, today: string): SalesFigures {
  const month = today.slice(0, 7);
  const { days, months, products, cashiers } = history;
  const ofMonth = ranked(cashiers, (byMonth) => byMonth.get(month) ?? noSales);
  return {
    today: days.get(today) ?? noSales,
    month: months.get(month) ?? noSales,
    topProducts: [...products]
      .sort(([, a], [, b]) => b.units - a.units)
      .slice(0, 10)
      .map(([name, { units, revenue }], index) => {
        const sold = fromMilliUnits(units);
        return `${index + 1}. ${name}: ${sold} unidades vendidas (S/ ${formatCents(revenue)})`;
      }),
    cashiersOfMonth: ofMonth
      .filter(({ sum }) => sum.count > 0)
      .map(({ name, sum }, index) => `${index + 1}. ${name}: ${sumText(sum)}`),
    cashiersOfAllTimes: ranked(cashiers, (byMonth) => totalOf(byMonth.values())).map(
      ({ name, sum, byMonth }, index) => {
        const inMonths = [...byMonth].map(([key, { total }]) => `${key}: S/ ${formatCents(total)}`);
        const total = formatCents(sum.total);
        return `${index + 1}. ${name}: S/ ${total} (${sum.count} ventas | ${inMonths.join(", ")})`;
      },
    ),
    months: [...months]
      .sort(([a], [b]) => (a < b ? 1 : -1))
      .map(([key, sum]) => `${key}: ${sumText(sum)}`),
  };
}

const sumText = ({ total, count }: Sum): string => `S/ ${formatCents(total)} (${count} ventas)`;

const ranked = (
  cashiers: SalesHistory["cashiers"],
  sumOf: (byMonth: ReadonlyMap<string, Sum>) => Sum,
) =>
  Array.from(cashiers, ([name, byMonth]) => ({ name, byMonth, sum: sumOf(byMonth) })).sort(
    (a, b) => b.sum.total - a.sum.total,
  );

const usualGoal: Soles = 15_000;

export function goalFigures(goal: Soles | undefined, sold: Soles, today: string): GoalFigures {
  const target = goal || usualGoal;
  const remaining = Math.max(0, subtractSoles(target, sold));
  const daysLeft = Math.max(1, daysOf(monthOfDay(today)).filter((day) => day > today).length);
  return {
    ...{ target, sold, remaining },
    progressPct: target > 0 ? percentOf(sold, target) : 0,
    dailyPace: divideSoles(remaining, daysLeft),
  };
}

const mostCritical = 5;

export function stockFigures(products: readonly Product[]): StockFigures {
  const stocked = products.filter(isStocked);
  const critical = stocked.filter(
    ({ currentStock }) => currentStock > 0 && currentStock <= mostCritical,
  );
  return {
    critical: critical
      .slice(0, 6)
      .map(
        ({ name, currentStock, unit }) => `${plainName(name)} (${currentStock} ${unit || "UND"})`,
      ),
    criticalCount: critical.length,
    outOfStockCount: stocked.filter(({ currentStock }) => !(currentStock > 0)).length,
    productCount: stocked.length,
  };
}

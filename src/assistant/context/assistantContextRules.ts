import type { ModuleId } from "#admin/modules/modulePermissionRules";
import { isStocked } from "#catalog/menuItemRules";
import { type Cents, formatCents, type Soles, sumCents } from "#core/db/money/cents";
import { fromMilliUnits } from "#core/db/money/numbers";
import type { Product } from "#core/db/records/product";
import { groupBy } from "#core/groupByRules";
import type { Debtor } from "#customers/ledger/receivablesRules";
import { type GoalProgress, goalProgress, type MonthSales } from "#goals/goalProgressRules";
import { type StockStatus, stockStatusOf } from "#stock/inventory/inventoryFilterRules";
import {
  plainName,
  type SalesHistory,
  type SoldProduct,
  type Sum,
  totalOf,
} from "./salesHistoryRules";

/**
 * Figures that Pemi may tell. What this person's modules hide is closed, what could not be read is missing: neither is
 * ever told as zero.
 */
export type Told<Figures> = Figures | "CLOSED" | "MISSING";

export const isTold = <Figures extends object>(figures: Told<Figures>): figures is Figures =>
  typeof figures === "object";

/** What Pemi knows about a store at the moment of a question. */
export interface AssistantContext {
  readonly storeName: string;
  /** The other stores of the business. */
  readonly otherStores: readonly string[];
  /** What kind of business it is, in a sentence. */
  readonly profile: string;
  readonly today: string;
  readonly sales: Told<SalesFigures>;
  /** Null where none is set for this month. */
  readonly goal: Told<GoalFigures> | null;
  readonly stock: Told<StockFigures>;
  readonly credit: Told<CreditFigures>;
  /** Null where the store repairs nothing. */
  readonly service: Told<ServiceFigures> | null;
  /** Has the store this module, and may this person open it? */
  readonly canOpen: (module: ModuleId) => boolean;
}

/** The lists are lines ready to be read, the first one being the largest or the newest. */
export interface SalesFigures {
  readonly today: Sum;
  readonly month: Sum;
  readonly topProducts: readonly string[];
  readonly cashiersOfMonth: readonly string[];
  /** Who sold this month. */
  readonly cashierNames: readonly string[];
  readonly cashiersOfAllTimes: readonly string[];
  readonly months: readonly string[];
}

export interface GoalFigures extends GoalProgress {
  readonly target: Soles;
  readonly sold: Soles;
  readonly soldToday: Soles;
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
  readonly monthProducts: Cents;
  readonly monthTotal: Cents;
}

const noSales: Sum = { total: 0, count: 0 };

export function salesFigures(
  history: SalesHistory,
  today: string,
  catalog: readonly Product[],
): SalesFigures {
  const month = today.slice(0, 7);
  const { days, months, products, cashiers } = history;
  const ofMonth = ranked(cashiers, (byMonth) => byMonth.get(month) ?? noSales).filter(
    ({ sum }) => sum.count > 0,
  );
  return {
    today: days.get(today) ?? noSales,
    month: months.get(month) ?? noSales,
    topProducts: underTodaysNames(products, catalog)
      .sort((a, b) => b.units - a.units)
      .slice(0, 10)
      .map(({ name, units, revenue }, index) => {
        const sold = fromMilliUnits(units);
        return `${index + 1}. ${name}: ${sold} unidades vendidas (S/ ${formatCents(revenue)})`;
      }),
    cashiersOfMonth: ofMonth.map(
      ({ name, sum }, index) => `${index + 1}. ${name}: ${sumText(sum)}`,
    ),
    cashierNames: ofMonth.map(({ name }) => name),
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

function underTodaysNames(sold: readonly SoldProduct[], catalog: readonly Product[]) {
  const names = new Map(catalog.map(({ id, name }) => [id, plainName(name)]));
  const alike = groupBy(sold, ({ productId, name }) => names.get(productId) || name);
  return Array.from(alike, ([name, products]) => ({
    name,
    units: products.reduce((units, product) => units + product.units, 0),
    revenue: sumCents(products.map(({ revenue }) => revenue)),
  }));
}

const sumText = ({ total, count }: Sum): string => `S/ ${formatCents(total)} (${count} ventas)`;

const ranked = (
  cashiers: SalesHistory["cashiers"],
  sumOf: (byMonth: ReadonlyMap<string, Sum>) => Sum,
) =>
  Array.from(cashiers, ([name, byMonth]) => ({ name, byMonth, sum: sumOf(byMonth) })).sort(
    (a, b) => b.sum.total - a.sum.total,
  );

/** Null where no goal is set. */
export const goalFigures = (
  target: Soles | undefined,
  sales: MonthSales,
  today: string,
): GoalFigures | null =>
  target
    ? {
        target,
        sold: sales.sold,
        soldToday: sales.soldToday,
        ...goalProgress(target, sales, today),
      }
    : null;

export function stockFigures(products: readonly Product[]): StockFigures {
  const stocked = products.filter(isStocked);
  const ofStatus = (status: StockStatus) =>
    stocked.filter(({ currentStock }) => stockStatusOf(currentStock) === status);
  const critical = ofStatus("LOW");
  return {
    critical: critical
      .slice(0, 6)
      .map(
        ({ name, currentStock, unit }) => `${plainName(name)} (${currentStock} ${unit || "UND"})`,
      ),
    criticalCount: critical.length,
    outOfStockCount: ofStatus("OUT").length,
    productCount: stocked.length,
  };
}

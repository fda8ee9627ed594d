/*
 * Adds up the work and income of the workshop for a chosen period. The figures follow different
 * clocks: the present state ignores the period, closed orders count by closedAt, re-entries by
 * reception, and income by the date of the sale. The caller supplies those dates as a map, which
 * serviceSaleDates builds from the sales that still stand. summarizeServiceOrders picks the
 * delivered orders and the earned lines once and hands the same ones to the averages, the income
 * and the technicians, so these agree with each other.
 */
import {
  addDays,
  allTimes,
  daySpan,
  inTimeOrder,
  isWithin,
  limaDate,
  monthSpan,
  type TimeSpan,
} from "#core/calendar";
import { type Cents, subtractCents, sumCents } from "#core/db/money/cents";
import { divideRounded } from "#core/db/money/numbers";
import type { IsoTime, SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { ServiceOrder, ServiceOrderLine, ServiceStatus } from "#core/db/records/serviceOrder";
import { groupBy } from "#core/groupByRules";
import { partPurchaseCostCents } from "../lines/partCostRules";
import { isLineActive, lineNetCents } from "../lines/serviceLineRules";
import {
  isServiceOrderOverdue,
  isUnclaimedDue,
  isWarrantyActive,
} from "../orders/serviceDateRules";
import type { ServiceSettings } from "../orders/serviceSettingsRules";
import {
  isReadyServiceStatus,
  openServiceStatuses,
  readyServiceStatuses,
} from "../orders/serviceStatusRules";

export type ServiceSummaryPeriod = "TODAY" | "YESTERDAY" | "WEEK" | "MONTH" | "PREV_MONTH" | "ALL";

/** In the order of the choice. */
export const serviceSummaryPeriodLabels: Readonly<Record<ServiceSummaryPeriod, string>> = {
  TODAY: "Hoy",
  YESTERDAY: "Ayer",
  WEEK: "Esta semana",
  MONTH: "Este mes",
  PREV_MONTH: "Mes anterior",
  ALL: "Todo",
};

export interface ServiceIncome {
  readonly labor: Cents;
  readonly parts: Cents;
  readonly products: Cents;
  /**
   * A share of what parts already holds, not an amount on top of it.
   */
  readonly outsideProfit: Cents;
  /** Already taken off the others. */
  readonly discounts: Cents;
  readonly total: Cents;
}

export interface TechnicianResult {
  readonly name: string;
  readonly delivered: number;
  /**
   * Money after discounts, not hours.
   */
  readonly labor: Cents;
}

export interface ServiceOrderSummary {
  /** Today's work, whatever the period. */
  readonly open: readonly { readonly status: ServiceStatus; readonly count: number }[];
  readonly ready: number;
  readonly overdue: number;
  readonly unclaimed: number;
  readonly activeWarranties: number;
  /**
   * From here on the figures follow the period.
   */
  readonly delivered: number;
  /** After all that was to pay had been voided. */
  readonly deliveredUnpaid: number;
  readonly cancelled: number;
  readonly abandoned: number;
  /** From reception to delivery. */
  readonly averageDays: number | null;
  readonly income: ServiceIncome;
  readonly technicians: readonly TechnicianResult[];
  /**
   * Orders received in the period that name an order of origin, without the cancelled ones.
   */
  readonly reentries: number;
}

interface SummarySources {
  readonly orders: readonly ServiceOrder[];
  readonly lines: readonly ServiceOrderLine[];
  /**
   * A sale that is missing here counts as no income, without any error, so cancelled sales have to
   * be left out of the map.
   */
  readonly saleDates: ReadonlyMap<SaleId, IsoTime>;
  readonly period: ServiceSummaryPeriod;
  readonly now: IsoTime;
  readonly settings: ServiceSettings;
}

/** When each standing sale of a repair was made. */
export const serviceSaleDates = (sales: readonly Sale[]): ReadonlyMap<SaleId, IsoTime> =>
  new Map(
    sales
      .filter(({ serviceOrderId, status }) => serviceOrderId && status !== "CANCELLED")
      .map(({ id, createdAt }) => [id, createdAt]),
  );

/** Whole days or months of Lima. */
export function servicePeriodSpan(period: ServiceSummaryPeriod, now: IsoTime): TimeSpan {
  // The day is taken in Lima: at 03:00 UTC on July 10 it is still July 9 there.
  const today = limaDate(now);
  const month = today.slice(0, 7);
  // WEEK is the last seven days, not a calendar week: on July 10 it runs from July 4 to 10.
  // PREV_MONTH steps back one day from the first of the month, which also crosses the year:
  // 2026-01-01 leads to 2025-12-31 and so to 2025-12.
  const spans: Readonly<Record<ServiceSummaryPeriod, TimeSpan>> = {
    ALL: allTimes,
    TODAY: daySpan(today),
    YESTERDAY: daySpan(addDays(today, -1)),
    WEEK: daySpan(addDays(today, -6), today),
    MONTH: monthSpan(month),
    PREV_MONTH: monthSpan(addDays(`${month}-01`, -1).slice(0, 7)),
  };
  return spans[period];
}

const dayMs = 86_400_000;

export function summarizeServiceOrders(sources: SummarySources): ServiceOrderSummary {
  const { orders, lines, saleDates, period, now, settings } = sources;
  const span = servicePeriodSpan(period, now);
  // An order without the date in question is never in the period, not even when the period is ALL.
  const isInPeriod = (time: IsoTime | undefined) => time !== undefined && isWithin(time, span);
  const countOf = (status: ServiceStatus) =>
    orders.filter((order) => order.status === status).length;
  const closedAs = (status: ServiceStatus) =>
    orders.filter((order) => order.status === status && isInPeriod(order.closedAt));
  const delivered = closedAs("ENTREGADO");
  // The status of the order plays no part: a line paid in advance on an open order is income on
  // the day of its sale. Voided lines drop out even if they still carry a saleId.
  const earned = lines.filter(
    ({ saleId, ...line }) =>
      isLineActive(line) && saleId !== undefined && isInPeriod(saleDates.get(saleId)),
  );
  // The statuses in open include the ready ones, so ready is a part of that list; statuses without
  // orders are left out.
  return {
    open: [...openServiceStatuses, ...readyServiceStatuses]
      .map((status) => ({ status, count: countOf(status) }))
      .filter(({ count }) => count > 0),
    ready: orders.filter(({ status }) => isReadyServiceStatus(status)).length,
    overdue: orders.filter((order) => isServiceOrderOverdue(order, now)).length,
    unclaimed: orders.filter((order) => isUnclaimedDue(order, now, settings)).length,
    activeWarranties: orders.filter((order) => isWarrantyActive(order, now)).length,
    delivered: delivered.length,
    deliveredUnpaid: delivered.filter((order) => order.deliveredUnpaid).length,
    cancelled: closedAs("CANCELADO").length,
    abandoned: closedAs("ABANDONADO").length,
    averageDays: averageDays(delivered),
    income: incomeOf(earned),
    technicians: technicianResults(orders, delivered, earned),
    reentries: orders.filter(
      ({ originOrderId, status, receivedAt }) =>
        originOrderId && status !== "CANCELADO" && isInPeriod(receivedAt),
    ).length,
  };
}

function averageDays(delivered: readonly ServiceOrder[]): number | null {
  // Orders without a delivery time are skipped rather than counted as 0 days, which would pull the
  // average down. A delivery dated before the reception counts as 0 instead of a negative time.
  const days = delivered.flatMap(({ receivedAt, deliveredAt }) =>
    deliveredAt ? [Math.max(0, Date.parse(deliveredAt) - Date.parse(receivedAt)) / dayMs] : [],
  );
  // Null tells "nothing delivered" apart from an average of 0 days, and avoids a division by zero.
  if (days.length === 0) return null;
  return divideRounded(
    days.reduce((sum, each) => sum + each, 0),
    days.length,
    6,
  );
}

function incomeOf(lines: readonly ServiceOrderLine[]): ServiceIncome {
  // CUSTOMER_PART is in none of the groups. Its price has to be 0 when it is entered, so the
  // groups still add up to total.
  const netOf = (...kinds: readonly ServiceOrderLine["kind"][]) =>
    sumCents(lines.filter(({ kind }) => kinds.includes(kind)).map(lineNetCents));
  const outside = lines.filter(({ kind }) => kind === "OUTSIDE_PART");
  return {
    labor: netOf("LABOR"),
    parts: netOf("PART", "OUTSIDE_PART"),
    products: netOf("PRODUCT"),
    outsideProfit: subtractCents(
      netOf("OUTSIDE_PART"),
      sumCents(outside.map(partPurchaseCostCents)),
    ),
    discounts: sumCents(lines.map(({ discountCents = 0 }) => discountCents)),
    total: sumCents(lines.map(lineNetCents)),
  };
}

/** All labour of an order counts for its technician. */
function technicianResults(
  orders: readonly ServiceOrder[],
  delivered: readonly ServiceOrder[],
  earned: readonly ServiceOrderLine[],
): TechnicianResult[] {
  // Built from all orders, not just the delivered ones, because labour may be paid before the
  // device is handed over.
  const nameOf = new Map(orders.map(({ id, technicianName }) => [id, technicianName]));
  // Labour goes to the technician of the order, whoever entered the line.
  const labour = groupBy(
    earned.filter(({ kind }) => kind === "LABOR"),
    ({ orderId }) => nameOf.get(orderId),
  );
  const handedOver = groupBy(delivered, ({ technicianName }) => technicianName);
  // Joins both sources, so somebody with labour but no delivery gets a row, and the other way
  // round. Orders without a technician get none, so the rows can add up to less than the labour in
  // income. People are told apart by name alone: two with the same name share a row.
  const names = new Set(
    [...handedOver.keys(), ...labour.keys()].filter((name) => name !== undefined),
  );
  // Most labour first, then most deliveries; the name settles ties, so the order doesn't depend on
  // how the orders came in.
  return [...names]
    .map((name) => ({
      name,
      delivered: handedOver.get(name)?.length ?? 0,
      labor: sumCents((labour.get(name) ?? []).map(lineNetCents)),
    }))
    .sort((a, b) => b.labor - a.labor || b.delivered - a.delivered || inTimeOrder(a.name, b.name));
}

/*
 * Derives a store's sales totals and shift state from records already in memory, without touching
 * the database. Each function returns its part of a StoreSummary, for the caller to join with the
 * rest.
 */
import { limaDate } from "#core/calendar";
import { centsToSoles, type Soles, sumCents, toCentsOrZero } from "#core/db/money/cents";
import type { CashShift } from "#core/db/records/cashShift";
import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";

export interface StoreSummary {
  readonly tenant: Tenant;
  readonly isActive: boolean;
  readonly salesToday: Soles;
  readonly salesTotal: Soles;
  readonly productCount: number;
  readonly hasOpenShift: boolean;
  readonly activeShiftCashier?: string;
}

/** What a store sold, on this day in Lima and ever. A cancelled sale sold nothing. */
export function salesTotals(
  sales: readonly Sale[],
  now: number,
): Pick<StoreSummary, "salesToday" | "salesTotal"> {
  const sold = sales.filter((sale) => sale.status !== "CANCELLED");
  // Both sides are compared as dates in Lima: a sale at 04:00 UTC on 2 July still counts for 1
  // July.
  const today = limaDate(now);
  return {
    salesToday: totalOf(sold.filter((sale) => limaDate(sale.createdAt) === today)),
    salesTotal: totalOf(sold),
  };
}

/**
 * Sums in cents, so 0.1 and 0.2 make 0.3.
 */
const totalOf = (sales: readonly Sale[]): Soles =>
  centsToSoles(sumCents(sales.map((sale) => toCentsOrZero(sale.totalAmount))));

/**
 * Takes the first open shift in the order given. Without one, activeShiftCashier is absent from
 * the result.
 */
export function shiftSummary(
  shifts: readonly CashShift[],
): Pick<StoreSummary, "hasOpenShift" | "activeShiftCashier"> {
  const open = shifts.find((shift) => shift.status === "OPEN");
  return open
    ? { hasOpenShift: true, activeShiftCashier: open.cashierName }
    : { hasOpenShift: false };
}

/*
 * Reads a store's figures from the local database: one day's sales, the product count and the open
 * shift, and separately the sales before a given day. Called with the same day, the two sums don't
 * overlap and can be added. Amounts are summed in cents and converted at the end, which avoids
 * rounding errors.
 */
import { addDays, limaMidnight } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import { centsToSoles, type Soles, sumCents, toCentsOrZero } from "#core/db/money/cents";
import { readSales } from "#core/db/readSales";
import type { TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";

export interface StoreSummary {
  readonly tenant: Tenant;
  readonly isActive: boolean;
  readonly salesToday: Soles;
  readonly productCount: number;
  readonly hasOpenShift: boolean;
  /**
   * Left out when no shift is open.
   */
  readonly activeShiftCashier?: string;
}

/** What goes on in a store. All of it comes by an index: a long history costs nothing. */
export async function summarizeStore(
  db: LocalDatabase,
  tenant: Tenant,
  activeId: TenantId,
  today: string,
): Promise<StoreSummary> {
  const { id } = tenant;
  // For 2026-07-01 this runs from 05:00 UTC that day to 05:00 UTC the next. Dexie's between
  // includes the lower bound and excludes the upper, so a sale at midnight belongs to the new day
  // alone.
  const [start, end] = [limaMidnight(today), limaMidnight(addDays(today, 1))];
  const [sales, productCount, openShift] = await Promise.all([
    db.sales.where("[tenantId+createdAt]").between([id, start], [id, end]).toArray(),
    db.products.where({ tenantId: id }).count(),
    db.cashShifts
      .where({ status: "OPEN" })
      .filter((shift) => shift.tenantId === id)
      .first(),
  ]);
  return {
    tenant,
    isActive: id === activeId,
    salesToday: centsToSoles(soldCents(sales)),
    productCount,
    hasOpenShift: openShift !== undefined,
    ...(openShift && { activeShiftCashier: openShift.cashierName }),
  };
}

/** Piece by piece, so that the screen stays free, and no further once nobody wants to know. */
export async function sumSalesBefore(
  db: LocalDatabase,
  day: string,
  storeIds: readonly TenantId[],
  signal: AbortSignal,
): Promise<Soles> {
  const end = limaMidnight(day);
  let cents = 0;
  for (const storeId of storeIds) {
    for await (const sales of readSales(db, storeId)) {
      // An abort returns the part summed so far and doesn't throw, so a caller that aborted has to
      // ignore the result.
      if (signal.aborted) return centsToSoles(cents);
      // The filter is needed because readSales is given no end date.
      cents = sumCents([cents, soldCents(sales.filter(({ createdAt }) => createdAt < end))]);
    }
  }
  return centsToSoles(cents);
}

/** A cancelled sale sold nothing. */
const soldCents = (sales: readonly Sale[]) =>
  sumCents(
    sales
      .filter(({ status }) => status !== "CANCELLED")
      .map(({ totalAmount }) => toCentsOrZero(totalAmount)),
  );

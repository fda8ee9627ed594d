/*
 * Narrows purchase receipts by period and search text, and works out the figures of a list of
 * them. The filter turns the period into two instants, then tests each receipt's createdAt against
 * them and its texts against the search. The figures take the list as given, so they follow a
 * filter only if the caller passes the filtered receipts.
 */
import { addDays, isValidIsoDay, limaDate, startOfDay, weekdayOf } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { sumRounded } from "#core/db/money/numbers";
import { divideSoles, sumSoles } from "#core/db/money/soles";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { searchText } from "#core/searchText";
import { lineName } from "#purchasing/reception/receptionLineRules";
import { documentNumbers, invoiceOf } from "#purchasing/supplierInvoiceRules";

export type InvoicePeriod = "TODAY" | "WEEK" | "MONTH" | "ALL" | "CUSTOM_DATE";

export interface InvoiceFilters {
  readonly period: InvoicePeriod;
  /** YYYY-MM-DD, or empty; counts for CUSTOM_DATE. */
  readonly day: string;
  readonly search: string;
}

/** The receipts that pass, in their order. Days are those of the device's own calendar. */
export function filterReceipts(
  receipts: readonly PurchaseReceipt[],
  filters: InvoiceFilters,
  now: Date,
): PurchaseReceipt[] {
  const [from, until] = periodBounds(filters, now);
  const wanted = searchText(filters.search);
  return receipts.filter((receipt) => {
    const time = Date.parse(receipt.createdAt);
    // An unreadable createdAt parses to NaN, which fails both comparisons, so such a receipt is
    // left out even for ALL.
    return time >= from && time < until && (wanted === "" || mentions(receipt, wanted));
  });
}

/** From the first moment on, and before the second one. */
function periodBounds({ period, day }: InvoiceFilters, now: Date): readonly [number, number] {
  const midnight = (day: string) => startOfDay(day).getTime();
  const today = limaDate(now);
  // TODAY, WEEK and MONTH have no upper end: a receipt dated later than now passes too.
  switch (period) {
    case "TODAY":
      return [midnight(today), Infinity];
    case "WEEK":
      // Weeks begin on Monday. Sunday is weekday 0, so (0 + 6) % 7 goes back 6 days, from 8 March
      // to 2 March; Monday goes back 0.
      return [midnight(addDays(today, -((weekdayOf(today) + 6) % 7))), Infinity];
    case "MONTH":
      // "2026-03-08" is cut to "2026-03-" and becomes "2026-03-01".
      return [midnight(`${today.slice(0, 8)}01`), Infinity];
    case "ALL":
      return [-Infinity, Infinity];
    case "CUSTOM_DATE":
      // No time reaches Infinity, so the list stays empty instead of showing everything.
      return isValidIsoDay(day) ? [midnight(day), midnight(addDays(day, 1))] : [Infinity, Infinity]; // nobody chose a day
  }
}

/**
 * The search has to lie within one of these texts; words spread over supplier and item don't
 * match.
 */
const mentions = (receipt: PurchaseReceipt, wanted: string): boolean =>
  [receipt.supplierName, documentNumbers(receipt), ...receipt.items.map(lineName)].some((text) =>
    searchText(text).includes(wanted),
  );

export interface InvoiceFigures {
  readonly total: Soles;
  readonly count: number;
  readonly units: number;
  readonly average: Soles;
}

export function invoiceFigures(receipts: readonly PurchaseReceipt[]): InvoiceFigures {
  const total = sumSoles(receipts.map((receipt) => invoiceOf(receipt).total));
  const count = receipts.length;
  return {
    total,
    count,
    units: sumRounded(receipts.map(unitsInReceipt), 4),
    average: count > 0 ? divideSoles(total, count) : 0,
  };
}

/**
 * A missing or NaN quantity counts as 0, so one such line can't turn the whole sum into NaN.
 */
export const unitsInReceipt = ({ items }: PurchaseReceipt): number =>
  sumRounded(
    items.map(({ quantity }) => quantity || 0),
    4,
  );

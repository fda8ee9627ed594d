import { addDays, formatLocalDay, inTimeOrder, isValidIsoDay, startOfDay } from "#core/calendar";
import type { Sale } from "#core/db/records/sale";
import { searchText } from "#core/searchText";
import { saleNumber } from "../detail/saleTextRules";

export type SalesPeriod = "TODAY" | "YESTERDAY" | "WEEK" | "MONTH" | "CUSTOM_MONTH" | "ALL";
export type DocumentFilter = "ALL" | "BOLETA" | "FACTURA" | "NOTA_VENTA" | "NOTA_CREDITO";

export interface SalesFilters {
  readonly timeRange: SalesPeriod;
  /** YYYY-MM, or empty; counts for CUSTOM_MONTH. */
  readonly selectedMonth: string;
  readonly statusFilter: "ALL" | Sale["status"];
  readonly documentTypeFilter: DocumentFilter;
  readonly searchQuery: string;
}

/** The sales that pass, in their order. Days are those of the device's own calendar. */
export function filterSales(sales: readonly Sale[], filters: SalesFilters, now: Date): Sale[] {
  const { statusFilter, documentTypeFilter } = filters;
  const period = periodBounds(filters, now);
  const wanted = searchText(filters.searchQuery);
  return sales.filter(
    (sale) =>
      isWithin(sale, period) &&
      (statusFilter === "ALL" || sale.status === statusFilter) &&
      isOfType(sale, documentTypeFilter) &&
      (wanted === "" || mentions(sale, wanted)),
  );
}

/** From the first moment on, and before the second one. */
type Period = readonly [from: number, until: number];

const always: Period = [-Infinity, Infinity];
const never: Period = [Infinity, Infinity];

function periodBounds({ timeRange, selectedMonth }: SalesFilters, now: Date): Period {
  const midnight = (day: string) => startOfDay(day).getTime();
  const today = formatLocalDay(now);
  switch (timeRange) {
    case "TODAY":
      return [midnight(today), Infinity];
    case "YESTERDAY":
      return [midnight(addDays(today, -1)), midnight(today)];
    case "WEEK":
      return [midnight(addDays(today, -((now.getDay() + 6) % 7))), Infinity];
    case "MONTH":
      return [midnight(firstOfMonth(today)), Infinity];
    case "CUSTOM_MONTH": {
      const first = firstOfMonth(selectedMonth);
      return isValidIsoDay(first)
        ? [midnight(first), midnight(firstOfMonth(addDays(first, 31)))]
        : never;
    }
    case "ALL":
      return always;
  }
}

const firstOfMonth = (day: string): string => `${day.slice(0, 7)}-01`;

function isWithin({ createdAt }: Sale, period: Period): boolean {
  if (period === always) return true;
  const time = Date.parse(createdAt);
  return time >= period[0] && time < period[1];
}

/** A credit note has no record of its own: it stands for the sale that it cancelled. */
const isOfType = ({ documentType, series, status }: Sale, filter: DocumentFilter): boolean =>
  filter === "NOTA_CREDITO"
    ? status === "CANCELLED" || /^[FB]C/.test(series)
    : filter === "ALL" || documentType === filter;

const mentions = (sale: Sale, wanted: string): boolean =>
  [saleNumber(sale), sale.customerBusinessName, sale.customerDocumentNumber].some((text) =>
    searchText(text).includes(wanted),
  ) || (sale.items ?? []).some((item) => searchText(item.productName).includes(wanted));

/** The oldest first, those of one moment by their number. */
export const inOrderOfIssue = (a: Sale, b: Sale): number =>
  inTimeOrder(a.createdAt, b.createdAt) ||
  a.series.localeCompare(b.series) ||
  a.correlative - b.correlative;

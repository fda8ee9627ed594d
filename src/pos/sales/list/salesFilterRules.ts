import type { Sale } from "#core/db/records/sale";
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
  const wanted = filters.searchQuery.trim().toLowerCase();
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
  const midnight = (day: number, month = now.getMonth(), year = now.getFullYear()) =>
    new Date(year, month, day).getTime();
  const today = now.getDate();
  switch (timeRange) {
    case "TODAY":
      return [midnight(today), Infinity];
    case "YESTERDAY":
      return [midnight(today - 1), midnight(today)];
    case "WEEK":
      return [midnight(today - ((now.getDay() + 6) % 7)), Infinity];
    case "MONTH":
      return [midnight(1), Infinity];
    case "CUSTOM_MONTH": {
      const [year = 0, month = 0] = selectedMonth.split("-").map(Number);
      return year && month ? [midnight(1, month - 1, year), midnight(1, month, year)] : never;
    }
    case "ALL":
      return always;
  }
}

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
    text?.toLowerCase().includes(wanted),
  ) || (sale.items ?? []).some((item) => item.productName.toLowerCase().includes(wanted));

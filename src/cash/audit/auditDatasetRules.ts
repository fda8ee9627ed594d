import type { KnownShift } from "#cash/shiftTotalsRules";
import { inTimeOrder } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import type { PhysicalInventorySession, StockAdjustment } from "#core/db/records/stock";
import type { Tenant } from "#core/db/records/tenant";
import type { StoreTransfer } from "#core/db/records/transfer";

/** What the audit of a business lists besides counts and devices, the newest first. */
export interface AuditDatasets {
  readonly shifts: readonly KnownShift[];
  readonly transfers: readonly StoreTransfer[];
  readonly purchases: readonly PurchaseSummary[];
  readonly adjustments: readonly StockAdjustment[];
  readonly allStores: readonly Tenant[];
  /** A list that couldn't be read is empty. */
  readonly isIncomplete: boolean;
}

/** Without its lines: those of a full count are a megabyte. */
export type CountSummary = Omit<PhysicalInventorySession, "items"> & WithItemCount;
export type PurchaseSummary = Omit<PurchaseReceipt, "items" | "priceAlerts"> & WithItemCount;

interface WithItemCount {
  readonly itemCount: number;
}

export const emptyAuditDatasets: AuditDatasets = {
  shifts: [],
  transfers: [],
  purchases: [],
  adjustments: [],
  allStores: [],
  isIncomplete: false,
};

export const newestFirst = <Row>(rows: readonly Row[], timeOf: (row: Row) => IsoTime): Row[] =>
  [...rows].sort((a, b) => inTimeOrder(timeOf(b) ?? "", timeOf(a) ?? ""));

export const lastMadeFirst = <Row extends { readonly createdAt: IsoTime }>(
  rows: readonly Row[],
): Row[] => newestFirst(rows, ({ createdAt }) => createdAt);

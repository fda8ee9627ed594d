import type { Terminal } from "#access/terminals/cajaRules";
import { type Instant, limaDate } from "#core/calendar";
import type { CashShift } from "#core/db/records/cashShift";
import type { DeviceId, IsoTime, TenantId } from "#core/db/records/ids";
import type { StockAdjustment } from "#core/db/records/stock";
import type { Tenant } from "#core/db/records/tenant";
import type { StoreTransfer } from "#core/db/records/transfer";
import { searchText } from "#core/searchText";
import { auditorText } from "#stock/count/countTextRules";
import type { CountSummary, PurchaseSummary } from "../auditDatasetRules";

export type AuditSectionId =
  "CASH_SHIFTS" | "PHYSICAL_INVENTORY" | "TRANSFERS" | "PURCHASES" | "WASTE" | "TERMINALS";

export type AuditPeriod = "ALL" | "TODAY" | "WEEK" | "MONTH";

export interface AuditFilters {
  readonly storeId: TenantId | "ALL";
  readonly period: AuditPeriod;
  readonly search: string;
  /** Only the shifts of this till. */
  readonly terminalId?: DeviceId | undefined;
}

export const shiftStatusLabel = ({ status }: Pick<CashShift, "status">): string =>
  status === "OPEN" ? "Abierto" : "Cerrado";

/** What each section lists. */
export interface AuditLists {
  readonly shifts: readonly CashShift[];
  readonly inventorySessions: readonly CountSummary[];
  readonly transfers: readonly StoreTransfer[];
  readonly purchases: readonly PurchaseSummary[];
  readonly adjustments: readonly StockAdjustment[];
  readonly terminals: readonly Terminal[];
}

export function filterAuditLists(
  lists: AuditLists,
  /** Those of the business. */
  stores: readonly Pick<Tenant, "id">[],
  { storeId, period, search, terminalId }: AuditFilters,
  now: Instant,
): AuditLists {
  const storeIds = new Set(stores.map(({ id }) => id));
  const wanted = searchText(search);

  const isOfStore = (id: TenantId | null | undefined): boolean =>
    Boolean(id && storeIds.has(id)) && (storeId === "ALL" || id === storeId);
  const isInPeriod = (time: IsoTime) => isWithinDateFilter(time, period, now);
  const isFound = (...texts: readonly (string | null | undefined)[]) =>
    wanted === "" || texts.some((text) => searchText(text).includes(wanted));

  return {
    shifts: lists.shifts.filter(
      (shift) =>
        isOfStore(shift.tenantId) &&
        (!terminalId || shift.terminalId === terminalId) &&
        isInPeriod(shift.openedAt) &&
        isFound(shift.cashierName, shift.terminalName, shift.status, shiftStatusLabel(shift)),
    ),
    inventorySessions: lists.inventorySessions.filter(
      (session) =>
        isOfStore(session.storeId) &&
        isInPeriod(session.createdAt) &&
        isFound(session.sessionNumber, auditorText(session), session.storeName),
    ),
    transfers: lists.transfers.filter(
      (transfer) =>
        (isOfStore(transfer.originStoreId) || isOfStore(transfer.destinationStoreId)) &&
        isInPeriod(transfer.sentAt) &&
        isFound(
          ...[transfer.transferNumber, transfer.sentByUserName],
          ...[transfer.originStoreName, transfer.destinationStoreName],
        ),
    ),
    purchases: lists.purchases.filter(
      (receipt) =>
        isOfStore(receipt.tenantId) &&
        isInPeriod(receipt.createdAt) &&
        isFound(receipt.invoiceNumber, receipt.supplierName, receipt.receivedBy),
    ),
    adjustments: lists.adjustments.filter(
      (adjustment) =>
        isOfStore(adjustment.tenantId) &&
        isInPeriod(adjustment.createdAt) &&
        isFound(adjustment.itemName, adjustment.reason, adjustment.authorizedBy),
    ),
    terminals: lists.terminals.filter(
      (terminal) =>
        isOfStore(terminal.storeId || terminal.tenantId) &&
        isFound(terminal.deviceName, terminal.id, terminal.fingerprint),
    ),
  };
}

const dayMs = 86_400_000;

/** Another device's clock may run a little ahead. */
const mostDaysAhead = 0.05;

const periodDays: Readonly<Record<Exclude<AuditPeriod, "ALL" | "TODAY">, number>> = {
  WEEK: 7,
  MONTH: 30,
};

export function isWithinDateFilter(
  time: IsoTime | null | undefined,
  period: AuditPeriod,
  now: Instant,
): boolean {
  if (period === "ALL") return true;
  if (period === "TODAY") return Boolean(time) && limaDate(time) === limaDate(now);
  const ageDays = (new Date(now).getTime() - Date.parse(time ?? "")) / dayMs; // NaN for no time
  return ageDays >= -mostDaysAhead && ageDays <= periodDays[period];
}

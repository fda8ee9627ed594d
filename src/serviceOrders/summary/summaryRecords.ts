/*
 * Gathers from the local database the orders and lines that a summary needs, for one store. The
 * lines come first, found by the sales that paid them, because their orders have to be fetched
 * too; the other orders come from index ranges read side by side. The results overlap and are
 * merged by id at the end.
 */
import { limaDate, type TimeSpan } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { SaleId } from "#core/db/records/ids";
import type { ServiceOrder, ServiceOrderLine } from "#core/db/records/serviceOrder";
import { assertScope, isInScope, type Scope } from "#core/db/scopeRules";
import { openServiceStatuses, readyServiceStatuses } from "../orders/serviceStatusRules";

export interface SummaryRecords {
  readonly orders: readonly ServiceOrder[];
  readonly lines: readonly ServiceOrderLine[];
}

/**
 * The orders that are open, under warranty, or came or went in the time, and the lines that these sales paid, with their
 * orders. Nothing else is read, however many years the workshop has behind it.
 */
export async function loadSummaryRecords(
  db: LocalDatabase,
  scope: Scope,
  { from, until }: TimeSpan,
  saleIds: readonly SaleId[],
): Promise<SummaryRecords> {
  assertScope(scope);
  const { tenantId, storeId } = scope;
  const { serviceOrders, serviceOrderLines } = db;
  // Reads from first up to but not including end, so an order at the border of two periods falls
  // into the later one only. Tenant and store are fixed in both bounds, which keeps the range
  // within this store.
  const between = (
    field: "receivedAt" | "closedAt" | "warrantyUntil",
    first: string,
    end: string,
  ) =>
    serviceOrders
      .where(`[tenantId+storeId+${field}]`)
      .between([tenantId, storeId, first], [tenantId, storeId, end], true, false)
      .toArray();

  const paid = await serviceOrderLines.where("saleId").anyOf(saleIds).toArray();
  // The index on saleId knows nothing of stores, so the scope is checked here, before the orders
  // of these lines are looked up.
  const lines = paid.filter((line) => isInScope(line, scope));
  const found = await Promise.all([
    serviceOrders
      .where("[tenantId+storeId+status]")
      .anyOf(
        [...openServiceStatuses, ...readyServiceStatuses].map((status) => [
          tenantId,
          storeId,
          status,
        ]),
      )
      .toArray(),
    between("receivedAt", from, until),
    between("closedAt", from, until),
    between("warrantyUntil", limaDate(new Date()), "\uffff"),
    serviceOrders.bulkGet([...new Set(lines.map(({ orderId }) => orderId))]),
  ]);
  // An order received and closed in the same period is found twice; the map keeps one per id.
  // bulkGet gives undefined for an id it doesn't find, and that is dropped.
  const orders = new Map(found.flat().flatMap((order) => (order ? [[order.id, order]] : [])));
  return { orders: [...orders.values()], lines };
}

/*
 * Reads tables and live orders of one store from the local database and splits a joined group when
 * it may part. releaseTable combines the two readers with the join rules, which decide whether
 * there is a group to split. The caller's transaction has to cover both reads and the write, or an
 * order could arrive between them.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime } from "#core/db/records/ids";
import type { DiningTable, DiningTableId } from "#core/db/records/salon";
import type { Scope } from "#core/db/scopeRules";
import { groupToSplit, splitTableRecords } from "./tableJoinRules";

// Each runs inside a transaction of its caller.

export async function loadTables(
  db: LocalDatabase,
  { tenantId, storeId }: Scope,
): Promise<DiningTable[]> {
  const tables = await db.diningTables
    .where("[tenantId+storeId]")
    .equals([tenantId, storeId])
    .toArray();
  return tables.filter(({ active }) => active);
}

export async function tablesWithLiveOrders(
  db: LocalDatabase,
  { tenantId, storeId }: Scope,
): Promise<ReadonlySet<DiningTableId>> {
  const orders = await db.openOrders
    .where("[tenantId+storeId+status]")
    .anyOf([
      [tenantId, storeId, "OPEN"],
      [tenantId, storeId, "BILL_REQUESTED"],
    ])
    .toArray();
  // Orders without a table drop out, since flatMap flattens the empty array away; several orders
  // at one table become one entry.
  return new Set(orders.flatMap(({ tableId }) => tableId ?? []));
}

/** Parts the tables that were joined with this one, once none of them has an account any more. */
export async function releaseTable(
  db: LocalDatabase,
  scope: Scope,
  tableId: DiningTableId,
  now: IsoTime,
): Promise<void> {
  const tables = await loadTables(db, scope);
  const groupId = groupToSplit(tables, await tablesWithLiveOrders(db, scope), tableId);
  // Without a group to split nothing is written.
  if (groupId) await db.diningTables.bulkPut(splitTableRecords(tables, groupId, now));
}

import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { hydratedKey, hydratingKey, pullCursorKey } from "#core/db/syncMeta";

/** Must the store be downloaded before anybody can work here? Not when this device already holds data of it. */
export async function needsFirstDownload(
  storeId: TenantId,
  db: LocalDatabase = localDb,
): Promise<boolean> {
  const [hydrated, hydrating, cursor] = await db.appMeta.bulkGet([
    hydratedKey(storeId),
    hydratingKey(storeId),
    pullCursorKey(storeId),
  ]);
  if (hydrated) return false;
  if (hydrating) return true; // it was interrupted, and goes on in sight
  if (cursor) return false;
  // Its record alone is no sign: whoever runs the platform has the list of all businesses on her computer.
  const tables = [db.syncQueue, db.users, db.products, db.sales];
  const counts = await Promise.all(
    tables.map((table) => table.where("tenantId").equals(storeId).limit(1).count()),
  );
  return counts.every((count) => count === 0);
}

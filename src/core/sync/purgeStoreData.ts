import type { LocalDatabase } from "#core/db/localDatabase";
import { openCountPrefix } from "#core/db/openCount";
import { forgetUnusedPhotos } from "#core/db/photos";
import type { TenantId } from "#core/db/records/ids";
import { forgetMovesOfLostItems } from "#core/db/stockMoves";
import { childEntities, syncedEntities } from "#core/db/syncedEntities";
import {
  comandaPaperPrefix,
  hydratedKey,
  hydratingKey,
  newestAnswerKey,
  pullCursorKey,
  serverStartKey,
  unlockKeyKey,
} from "#core/db/syncMeta";
import { recordsOfStores } from "./recordStores";

const otherTables = ["invoiceScanDrafts", "servicePhotos", "syncQueue", "syncState", "syncDeletes"];

/** Deletes everything that this device holds of these stores, and nothing anywhere else. */
export async function purgeStoreData(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
): Promise<void> {
  if (storeIds.length === 0) return;
  const children = childEntities.map(({ entity }) => entity);
  const tables = [
    ...syncedEntities,
    ...children,
    ...otherTables,
    db.tenants,
    db.photos,
    db.appMeta,
  ];

  await db.transaction("rw", tables, async () => {
    for (const { entity, parentEntity, parentKey } of childEntities) {
      const parentIds = await recordsOfStores(db, parentEntity, storeIds).primaryKeys();
      await db.table(entity).where(parentKey).anyOf(parentIds).delete();
    }
    for (const table of [...syncedEntities, ...otherTables]) {
      await recordsOfStores(db, table, storeIds).delete();
    }
    await db.tenants.bulkDelete([...storeIds]);
    await forgetUnusedPhotos(db);
    await forgetMovesOfLostItems(db);
    await db.appMeta.bulkDelete(storeIds.flatMap(storeKeys));
    const prefixes = storeIds.flatMap((id) => [openCountPrefix(id), comandaPaperPrefix(id)]);
    await db.appMeta.where("key").startsWithAnyOf(prefixes).delete();
  });
}

const storeKeys = (storeId: TenantId): string[] => [
  pullCursorKey(storeId),
  newestAnswerKey(storeId),
  serverStartKey(storeId),
  hydratedKey(storeId),
  hydratingKey(storeId),
  unlockKeyKey(storeId),
];

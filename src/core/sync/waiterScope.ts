import type { LocalDatabase } from "#core/db/localDatabase";
import { envelopeOf } from "#core/db/recordEnvelope";
import type { TenantId } from "#core/db/records/ids";
import type { SyncStateEntry } from "#core/db/records/syncBookkeeping";
import { type AnyRecord, stripForWaiter } from "#core/db/secretFields";
import { stableHash } from "#core/db/stableHash";
import { forgetAllMoves } from "#core/db/stockMoves";
import {
  childEntities,
  syncedEntities,
  type TrackedEntity,
  waiterPushEntities,
  waiterReadEntities,
} from "#core/db/syncedEntities";
import { pullCursorKey, waiterScopeKey } from "#core/db/syncMeta";
import {
  envelopeKey,
  isInSync,
  loadSyncStates,
  syncStateFromEnvelope,
  syncStateKey,
  withCloudUpdatedAt,
} from "#core/db/syncState";
import { ownStore, recordsOfStores } from "./recordStores";
import { deviceOf } from "./syncDevice";

/**
 * A waiter's phone keeps only part of each store: what it has beyond that goes, and the store is read again as its waiter
 * sees it. A device that is no waiter's phone any more reads its stores again whole.
 */
export async function applyWaiterScope(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
): Promise<void> {
  const device = deviceOf(db);
  const isWaiter = device.isWaiter();
  const waiterId = device.waiterId?.();
  if (isWaiter) await forgetAllMoves(db); // it sends no products
  const marks = await db.appMeta.bulkGet(storeIds.map(waiterScopeKey));
  const isOfOther = (mark: string) => waiterId !== undefined && mark !== (waiterId ?? "");
  const changed = storeIds.filter((_, index) => {
    const mark = marks[index]?.value;
    return isWaiter ? mark === undefined || isOfOther(mark) : mark !== undefined;
  });
  if (changed.length === 0) return;

  if (isWaiter) await waiterPurge(db, changed);
  else await forgetReducedRecords(db, changed);
  const updatedAt = new Date().toISOString();
  await db.transaction("rw", db.appMeta, async () => {
    await db.appMeta.bulkDelete(changed.map(pullCursorKey));
    const keys = changed.map(waiterScopeKey);
    // Whom the backend doesn't name yet it names later: a time is nobody's id.
    const value = waiterId === undefined ? updatedAt : (waiterId ?? "");
    if (isWaiter) await db.appMeta.bulkPut(keys.map((key) => ({ key, value, updatedAt })));
    else await db.appMeta.bulkDelete(keys);
  });
}

const purgedEntities = [
  ...syncedEntities.filter((entity) => !waiterReadEntities.includes(entity)),
  "approvalRequests",
] as const;
const childTables = childEntities.map(({ entity }) => entity);
const strippedEntities = ["products", "users", "tenants"] as const;

/** Deletes or reduces what a waiter's phone may not keep. What waits to be sent stays as it is. */
async function waiterPurge(db: LocalDatabase, storeIds: readonly TenantId[]): Promise<void> {
  const tables = [...purgedEntities, ...childTables, ...strippedEntities, db.syncState];
  await db.transaction("rw", tables, async () => {
    const entries = await loadSyncStates(db, storeIds);
    const kept = new Set<string>();
    for (const entity of purgedEntities) {
      const records = await recordsOfStores(db, entity, storeIds).toArray();
      const deletedIds: string[] = [];
      for (const record of records) {
        const { data, tenant_id } = envelopeOf(entity, record.tenantId as TenantId, record);
        const key = syncStateKey(entity, tenant_id, record.id);
        const isOwnRequest =
          entity === "approvalRequests" && record.deviceId === deviceOf(db).deviceId();
        if (isInSync(entries.get(key), data) && !isOwnRequest) deletedIds.push(record.id);
        else kept.add(key);
      }
      await db.table(entity).bulkDelete(deletedIds);
    }
    await purgeChildren(db, storeIds, entries, kept);

    const gone = [...entries.values()].filter(
      ({ entity, key }) => isPurged(entity) && !kept.has(key),
    );
    await db.syncState.bulkDelete(gone.map(({ key }) => key));
    for (const entity of strippedEntities) await stripRecords(db, storeIds, entity, entries);
  });
}

const isPurged = (entity: string) =>
  (purgedEntities as readonly string[]).includes(entity) ||
  (childTables as readonly string[]).includes(entity);

/** Lines go with their sale or recipe, unless they still wait to be sent. */
async function purgeChildren(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  entries: ReadonlyMap<string, SyncStateEntry>,
  kept: Set<string>,
): Promise<void> {
  for (const { entity, parentEntity, parentKey } of childEntities) {
    const parentIds = new Set<unknown>(await db.table(parentEntity).toCollection().primaryKeys());
    const rows: AnyRecord[] = await db.table(entity).toArray();
    const deletedIds: string[] = [];
    for (const row of rows) {
      const keys = storeIds.map((storeId) => syncStateKey(entity, storeId, row.id));
      const entry = keys.map((key) => entries.get(key)).find((found) => found !== undefined);
      if (!entry) continue;
      if (!parentIds.has(row[parentKey]) && isInSync(entry, row)) deletedIds.push(row.id);
      else kept.add(entry.key);
    }
    await db.table(entity).bulkDelete(deletedIds);
  }
}

async function stripRecords(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  entity: (typeof strippedEntities)[number],
  entries: ReadonlyMap<string, SyncStateEntry>,
): Promise<void> {
  for (const record of await recordsOf(db, storeIds, entity)) {
    const stripped = stripForWaiter(entity, record);
    if (stripped === record) continue;
    const storeId = ownStore(entity, record) ?? "";
    const entry = entries.get(syncStateKey(entity, storeId, record.id));
    const wasInSync = isInSync(entry, envelopeOf(entity, storeId, record).data);
    if (entity === "products" && !wasInSync) continue;

    await db.table(entity).put(stripped);
    if (!entry || !wasInSync) continue;
    const hash = stableHash(envelopeOf(entity, storeId, stripped).data);
    await db.syncState.put({ ...entry, hash });
  }
}

const recordsOf = (
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  entity: TrackedEntity,
): Promise<AnyRecord[]> =>
  entity === "tenants"
    ? db.table(entity).where("id").anyOf(storeIds).toArray()
    : recordsOfStores(db, entity, storeIds).toArray();

/**
 * What a waiter's phone kept but could not send counts as the backend's again, whatever was done to it there: sent from
 * here, a product without its cost would take the cost away from everybody.
 */
async function forgetReducedRecords(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
): Promise<void> {
  const reduced = waiterReadEntities.filter((entity) => !waiterPushEntities.includes(entity));
  await db.transaction("rw", [...reduced, db.syncState], async () => {
    const entries = await loadSyncStates(db, storeIds);
    for (const entity of reduced) {
      const agreed = (await recordsOf(db, storeIds, entity)).flatMap((record) => {
        const envelope = envelopeOf(entity, ownStore(entity, record) ?? "", record);
        const entry = entries.get(envelopeKey(envelope));
        return entry
          ? withCloudUpdatedAt(syncStateFromEnvelope(envelope), entry.cloudUpdatedAt)
          : [];
      });
      await db.syncState.bulkPut(agreed);
    }
  });
}

import type { LocalDatabase } from "#core/db/localDatabase";
import { envelopeOf } from "#core/db/recordEnvelope";
import type { TenantId } from "#core/db/records/ids";
import type { SyncStateEntry } from "#core/db/records/syncBookkeeping";
import type { AnyRecord } from "#core/db/secretFields";
import { itemsWithMoves } from "#core/db/stockMoves";
import { type TrackedEntity, trackedEntities } from "#core/db/syncedEntities";
import { isInSync, syncStateKey } from "#core/db/syncState";
import { tellOfRecords } from "#core/db/writtenRecords";
import { ownStore, parentOf } from "./recordStores";

/** By database: when each store was last compared whole. */
const comparedAt = new Map<string, Map<TenantId, number>>();
const running = new Map<string, Promise<void>>();

/** Another tab can die between storing a change and telling of it. */
const validForMs = 86_400_000;

/**
 * Compares every record of these stores with what the backend is known to hold, once after the start and then once a day,
 * and notes what differs among the written records. It works page by page and leaves the screen free.
 */
export function compareStores(db: LocalDatabase, storeIds: readonly TenantId[]): Promise<void> {
  const before = running.get(db.name) ?? Promise.resolve();
  const comparison = before.catch(() => {}).then(() => compareOutdated(db, storeIds));
  running.set(db.name, comparison);
  return comparison;
}

/** Whether what was stored before the start is among the written records where the backend lacks it. */
export const isCompared = (db: LocalDatabase, storeId: TenantId): boolean =>
  comparedAt.get(db.name)?.has(storeId) ?? false;

/** Lets the next comparison look at every record again. */
export const forgetComparison = (db: LocalDatabase): void => {
  comparedAt.delete(db.name);
};

async function compareOutdated(db: LocalDatabase, storeIds: readonly TenantId[]): Promise<void> {
  const times = comparedAt.get(db.name) ?? new Map<TenantId, number>();
  comparedAt.set(db.name, times);
  const now = performance.now();
  const outdated = storeIds.filter((id) => now - (times.get(id) ?? -Infinity) >= validForMs);
  if (outdated.length === 0) return;

  const storeOfParent: ParentStores = new Map();
  const differing = new Map<TrackedEntity, string[]>();
  for (const entity of trackedEntities) {
    differing.set(entity, await compareTable(db, outdated, entity, storeOfParent));
  }
  // All at once: pushes go on meanwhile, and no sale may leave without its lines.
  for (const [entity, ids] of differing) tellOfRecords(db, entity, ids);
  for (const id of outdated) times.set(id, now);
}

/** The store of every sale and recipe, whose lines have none of their own. */
type ParentStores = Map<string, TenantId>;

interface Page {
  readonly records: readonly AnyRecord[];
  /** What the backend holds of the same stretch of ids. */
  readonly entries: ReadonlyMap<string, SyncStateEntry>;
}

/** Answers the ids of what differs. */
async function compareTable(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  entity: TrackedEntity,
  storeOfParent: ParentStores,
): Promise<string[]> {
  const parent = parentOf(entity);
  const storeOf = (record: AnyRecord) =>
    parent
      ? storeOfParent.get(`${parent.parentEntity}:${record[parent.parentKey]}`)
      : ownStore(entity, record);

  const differing = await itemsWithMoves(db, entity);
  let lastId = "";
  let size = 100;
  let isWhole = false;
  while (!isWhole) {
    const startedAt = performance.now();
    const { records, entries } = await readPage(db, storeIds, entity, lastId, size);
    isWhole = records.length < size;
    lastId = records.at(-1)?.id ?? lastId;

    const agreed = new Set<string>();
    for (const record of records) {
      const storeId = storeOf(record);
      if (storeId && isParent(entity)) storeOfParent.set(`${entity}:${record.id}`, storeId);
      if (!storeId || !storeIds.includes(storeId)) continue;
      const key = syncStateKey(entity, storeId, record.id);
      if (isInSync(entries.get(key), envelopeOf(entity, storeId, record).data)) agreed.add(key);
      else differing.push(record.id);
    }
    for (const entry of entries.values()) {
      if (!agreed.has(entry.key)) differing.push(entry.recordId);
    }
    size = nextSize(size, performance.now() - startedAt);
  }
  return differing;
}

const isParent = (entity: TrackedEntity) => entity === "sales" || entity === "recipes";

/** Products with photos weigh a thousand times more than others: a page may take a blink, not a number of records. */
const nextSize = (size: number, tookMs: number): number =>
  Math.min(500, Math.max(10, Math.round((size * 16) / Math.max(tookMs, 1))));

function readPage(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  entity: TrackedEntity,
  lastId: string,
  size: number,
): Promise<Page> {
  return db.transaction("r", [entity, "syncState"], async () => {
    const records: AnyRecord[] = await db
      .table(entity)
      .where(":id")
      .above(lastId)
      .limit(size)
      .toArray();
    const end = records.length < size ? "\uffff" : records.at(-1)?.id;
    const entries = new Map<string, SyncStateEntry>();
    for (const storeId of storeIds) {
      const key = (id = "") => syncStateKey(entity, storeId, id);
      const found = await db.syncState
        .where("key")
        .between(key(lastId), key(end), false, true)
        .toArray();
      for (const entry of found) entries.set(entry.key, entry);
    }
    return { records, entries };
  });
}

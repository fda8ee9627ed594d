import { deleteMarkKey } from "#core/db/deleteMarks";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { DeleteMark } from "#core/db/records/syncBookkeeping";
import { syncStateKey } from "#core/db/syncState";
import type { PushedChange } from "./localChanges";

const strayMarkAgeMs = 604_800_000;

/**
 * Drops the delete marks that have done their work: the backend knows of the deletion, never knew the record, or the
 * record is back. A mark whose record is about to be sent stays: it may have been deleted since it was read.
 */
export async function pruneDeleteMarks(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  toSend: readonly PushedChange[],
): Promise<void> {
  const sent = new Set(toSend.map(markKeyOf));
  const marks = (await db.syncDeletes.toArray()).filter((mark) => !sent.has(mark.key));
  if (marks.length === 0) return;

  const entities = new Set(marks.map((mark) => mark.entity));
  await db.transaction("rw", [...entities, db.syncState, db.syncDeletes], async () => {
    const isDone = await Promise.all(marks.map((mark) => isSettled(db, storeIds, mark)));
    await db.syncDeletes.bulkDelete(
      marks.filter((_, index) => isDone[index]).map(({ key }) => key),
    );
  });
}

const markKeyOf = (change: PushedChange): string =>
  change.kind === "changed"
    ? deleteMarkKey(change.envelope.entity, change.envelope.id)
    : deleteMarkKey(change.entry.entity, change.entry.recordId);

async function isSettled(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  { entity, recordId, tenantId, deletedAt }: DeleteMark,
): Promise<boolean> {
  if (await db.table(entity).get(recordId)) return true;
  const stores = tenantId ? [...storeIds, tenantId] : storeIds;
  const entries = await db.syncState.bulkGet(
    stores.map((storeId) => syncStateKey(entity, storeId, recordId)),
  );
  if (entries.some((entry) => entry !== undefined)) return false;
  if (tenantId) return storeIds.includes(tenantId);
  return Date.now() - Date.parse(deletedAt) > strayMarkAgeMs;
}

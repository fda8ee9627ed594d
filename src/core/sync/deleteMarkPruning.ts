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
  await db.transaction("rw", [...entities, db.tenants, db.syncState, db.syncDeletes], async () => {
    const allStoreIds = [...storeIds, ...(await db.tenants.toCollection().primaryKeys())];
    const isDone = await Promise.all(
      marks.map(async (mark) => {
        if (await db.table(mark.entity).get(mark.recordId)) return true;
        return !(await isKnownToBackend(db, allStoreIds, mark)) && mayGo(mark, storeIds);
      }),
    );
    const done = marks.filter((_, index) => isDone[index]);
    await db.syncDeletes.bulkDelete(done.map(({ key }) => key));
  });
}

const markKeyOf = (change: PushedChange): string =>
  change.kind === "changed"
    ? deleteMarkKey(change.envelope.entity, change.envelope.id)
    : deleteMarkKey(change.entry.entity, change.entry.recordId);

async function isKnownToBackend(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  { entity, recordId }: DeleteMark,
): Promise<boolean> {
  const keys = storeIds.map((storeId) => syncStateKey(entity, storeId, recordId));
  return (await db.syncState.bulkGet(keys)).some((entry) => entry !== undefined);
}

/** A line of a sale doesn't tell its store: its mark waits a while, in case that store isn't at work now. */
const mayGo = ({ tenantId, deletedAt }: DeleteMark, storeIds: readonly TenantId[]): boolean =>
  tenantId ? storeIds.includes(tenantId) : Date.now() - Date.parse(deletedAt) > strayMarkAgeMs;

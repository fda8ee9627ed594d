import { arrivalNotes } from "#core/db/arrivedRecords";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { SyncStateEntry } from "#core/db/records/syncBookkeeping";
import type { AnyRecord } from "#core/db/secretFields";
import type { TrackedEntity } from "#core/db/syncedEntities";

/** What becomes of a local record and of its sync entry: null removes, undefined leaves it alone. */
export interface Merge {
  readonly record?: AnyRecord | null;
  readonly entry?: SyncStateEntry | null;
}

interface NamedMerge extends Merge {
  readonly id: string;
  /** Of the sync entry. */
  readonly key: string;
}

/** Writes what was decided, inside the transaction in which it was. Answers whether records changed. */
export async function storeMerges(
  db: LocalDatabase,
  entity: TrackedEntity,
  merges: readonly NamedMerge[],
): Promise<boolean> {
  const records = merges.flatMap(({ record }) => record || []);
  const deletedIds = merges.filter(({ record }) => record === null).map(({ id }) => id);
  const deletedKeys = merges.filter(({ entry }) => entry === null).map(({ key }) => key);
  const entries = merges.flatMap(({ entry }) => entry || []);
  const notes = arrivalNotes(entity, records);
  // To wait for nothing, again and again, would end the transaction.
  if (deletedIds.length > 0) await db.table(entity).bulkDelete(deletedIds);
  if (records.length > 0) await db.table(entity).bulkPut(records);
  if (deletedKeys.length > 0) await db.syncState.bulkDelete(deletedKeys);
  if (entries.length > 0) await db.syncState.bulkPut(entries);
  if (notes.length > 0) await db.appMeta.bulkPut(notes);
  return records.length + deletedIds.length > 0;
}

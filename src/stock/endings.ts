import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import type { AnyRecord } from "#core/db/secretFields";
import { type MovedUnits, takeBackStock } from "./takenBackStock";

/** What ends once and moves stock by it, and when its record says that it did. */
const endedAt = {
  storeTransfers: ({ receivedAt, cancelledAt }: AnyRecord) => receivedAt ?? cancelledAt,
  // Cancelled elsewhere, it was never handed over.
  serviceOrders: ({ deliveredAt, closedAt }: AnyRecord) => deliveredAt ?? closedAt,
} as const;

interface Ending {
  readonly entity: keyof typeof endedAt;
  readonly recordId: string;
  /** As the record has it. */
  readonly at: IsoTime;
  /** The store whose stock moved, and by how much: what came in is positive. */
  readonly storeId: TenantId;
  readonly moved: MovedUnits;
  /** The adjustments that explain them on the stock card. */
  readonly adjustmentIds?: readonly string[];
}

const prefix = "ending:";

/**
 * Remembers what was moved by ending a record here, in case another device ended it otherwise. Belongs in the
 * transaction that ends it, which must name `appMeta`.
 */
export async function noteEnding(db: LocalDatabase, ending: Ending): Promise<void> {
  const key = `${prefix}${ending.entity}:${ending.recordId}:${ending.at}`;
  await db.appMeta.put({ key, value: JSON.stringify(ending), updatedAt: ending.at });
}

/**
 * Takes back the stock that moved by endings which don't stand. The note of one that stands stays: a cancelled transfer
 * can still turn out to have been received weeks ago. Answers how many were taken back.
 */
export async function takeBackEndings(db: LocalDatabase): Promise<number> {
  let takenBack = 0;
  for (const key of await notesOfOtherEndings(db)) {
    const tables = [db.appMeta, db.products, db.stockAdjustments, ...Object.keys(endedAt)];
    takenBack += await db.transaction("rw", tables, async () => {
      const note = await db.appMeta.get(key);
      if (!note) return 0; // another window was faster
      const ending: Ending = JSON.parse(note.value);
      const { entity, recordId, at, storeId, moved, adjustmentIds = [] } = ending;
      if (!endedOtherwise(entity, at, await db.table(entity).get(recordId))) return 0;
      await takeBackStock(db, storeId, moved, at);
      await db.stockAdjustments.bulkDelete([...adjustmentIds]);
      await db.appMeta.delete(key);
      return 1;
    });
  }
  return takenBack;
}

/** Years of endings that stand are passed over in one look: this runs after every sync cycle. */
async function notesOfOtherEndings(db: LocalDatabase): Promise<string[]> {
  const notes = (await db.appMeta.where("key").startsWith(prefix).toArray()).map((note) => ({
    key: note.key,
    ending: JSON.parse(note.value) as Ending,
  }));
  const found = await Promise.all(
    (Object.keys(endedAt) as Ending["entity"][]).map(async (entity) => {
      const ofEntity = notes.filter(({ ending }) => ending.entity === entity);
      const ids = ofEntity.map(({ ending }) => ending.recordId);
      const records = ids.length > 0 ? await db.table(entity).bulkGet(ids) : [];
      return ofEntity.filter(({ ending }, place) =>
        endedOtherwise(entity, ending.at, records[place]),
      );
    }),
  );
  return found.flat().map(({ key }) => key);
}

function endedOtherwise(entity: Ending["entity"], at: IsoTime, record?: AnyRecord): boolean {
  const stands = record && endedAt[entity](record);
  return Boolean(stands) && stands !== at;
}

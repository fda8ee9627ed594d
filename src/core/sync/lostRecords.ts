import { deleteMarkKey } from "#core/db/deleteMarks";
import type { LocalDatabase } from "#core/db/localDatabase";
import { sumRounded } from "#core/db/money/numbers";
import { stockOf } from "#core/db/recordEnvelope";
import type { SyncStateEntry } from "#core/db/records/syncBookkeeping";
import { waitingMoves } from "#core/db/stockMoves";
import { stockEntities, type TrackedEntity } from "#core/db/syncedEntities";
import {
  fetchWaiterSyncPage,
  type RowsAnswer,
  readRows,
  rowColumns,
  type SyncRecordRow,
} from "./backendRows";
import { applyPulledRows } from "./pull";
import { deviceOf } from "./syncDevice";

const idsPerRequest = 100;

/** Fetches records again that vanished from this device without being deleted. Answers how many came back. */
export async function recoverLostRecords(
  db: LocalDatabase,
  lost: readonly SyncStateEntry[],
): Promise<number> {
  const groups = new Map<string, SyncStateEntry[]>();
  for (const entry of lost) {
    const group = `${entry.tenantId}:${entry.entity}`;
    groups.set(group, [...(groups.get(group) ?? []), entry]);
  }
  let recovered = 0;
  for (const entries of groups.values()) {
    for (let start = 0; start < entries.length; start += idsPerRequest) {
      let missing = entries.slice(start, start + idsPerRequest);
      while (missing.length > 0) {
        const { rows, error } = await fetchLostRecords(db, missing);
        if (error !== null) return recovered;
        const ids = new Set(rows.map(({ id }) => id));
        const found = missing.filter(({ recordId }) => ids.has(recordId));
        // Long records make a page short: the others are gone only where none of them comes.
        const settled = found.length > 0 ? found : missing;
        recovered += await restoreRecords(db, settled, rows);
        missing = missing.filter((entry) => !settled.includes(entry));
      }
    }
  }
  return recovered;
}

async function fetchLostRecords(
  db: LocalDatabase,
  entries: readonly SyncStateEntry[],
): Promise<RowsAnswer> {
  const [first] = entries;
  if (!first) return { rows: [], error: null };
  const { tenantId, entity } = first;
  const ids = entries.map((entry) => entry.recordId);
  const { client, isWaiter } = deviceOf(db);
  if (isWaiter()) return fetchWaiterSyncPage(db, tenantId, { entity, ids });
  const query = client.from("sync_records").select(rowColumns);
  return readRows(
    await query.eq("tenant_id", tenantId).eq("entity", entity).in("id", ids).limit(ids.length),
  );
}

/** Without its entry a record is written as new. One that came back or was deleted meanwhile keeps its entry. */
function restoreRecords(
  db: LocalDatabase,
  entries: readonly SyncStateEntry[],
  rows: readonly SyncRecordRow[],
): Promise<number> {
  const entity = entries[0]?.entity ?? "";
  return db.transaction("rw", [entity, db.syncState, db.syncDeletes, db.appMeta], async () => {
    const ids = entries.map((entry) => entry.recordId);
    const records = await db.table(entity).bulkGet(ids);
    const marks = await db.syncDeletes.bulkGet(ids.map((id) => deleteMarkKey(entity, id)));
    const lost = entries.filter((_, index) => !records[index] && !marks[index]);
    await db.syncState.bulkDelete(lost.map(({ key }) => key));

    const lostIds = new Set(lost.map(({ recordId }) => recordId));
    const found = rows.filter((row) => lostIds.has(row.id));
    await applyPulledRows(db, found);
    await repeatMoves(db, entity as TrackedEntity, lost);
    return found.filter((row) => !row.deleted_at && row.data).length;
  });
}

/** What was sold of an item before it went still counts, and the backend may not know of it yet. */
async function repeatMoves(
  db: LocalDatabase,
  entity: TrackedEntity,
  lost: readonly SyncStateEntry[],
): Promise<void> {
  if (!stockEntities.includes(entity)) return;
  const moves = await waitingMoves(
    db,
    entity,
    lost.map(({ recordId }) => recordId),
  );
  for (const { key, recordId, stockOpId } of lost) {
    const own = moves.get(recordId) ?? [];
    const stock = stockOf(await db.table(entity).get(recordId));
    if (own.length === 0 || stock === undefined) continue;
    const currentStock = sumRounded([stock, ...own.map(({ move }) => move[1])], 4);
    await db.table(entity).update(recordId, { currentStock });
    // Moves that were sent without an answer must be known again.
    if (stockOpId) await db.syncState.update(key, { stockOpId });
  }
}

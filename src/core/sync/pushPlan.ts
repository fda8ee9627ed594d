import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import { subtractRounded } from "#core/db/money/numbers";
import { type RecordEnvelope, stockOf } from "#core/db/recordEnvelope";
import type { TenantId } from "#core/db/records/ids";
import type { SyncStateEntry } from "#core/db/records/syncBookkeeping";
import { stockEntities, type TrackedEntity, waiterPushEntities } from "#core/db/syncedEntities";
import { envelopeKey } from "#core/db/syncState";
import { generateUuid } from "../uuid";
import { pruneDeleteMarks } from "./deleteMarkPruning";
import { heldRows } from "./heldRows";
import { findLocalChanges, type LocalChange } from "./localChanges";
import { forgetComparison } from "./storeComparison";
import { deviceOf } from "./syncDevice";

/** One record as `push_sync_records` takes it. */
export interface PushRow {
  readonly tenant_id: TenantId;
  readonly entity: string;
  readonly id: string;
  /** The whole record; a deletion has none. */
  readonly data?: RecordEnvelope["data"];
  /** The backend's version on which the change is based. */
  readonly base_updated_at?: string;
  /** How far the stock moved since that version. The backend counts an operation once. */
  readonly stock_deltas?: { readonly currentStock: number; readonly op_id: string };
  readonly deleted?: true;
}

export interface PlannedRow {
  readonly key: string;
  readonly row: PushRow;
  /** What is sent; undefined for a deletion. */
  readonly envelope: RecordEnvelope | undefined;
  readonly hash: string;
  /** Stays the same until the backend has answered, however often the row is sent. */
  readonly opId: string;
}

export interface PushPlan {
  readonly rows: readonly PlannedRow[];
  readonly tombstones: number;
  /** Rows that the backend refused and that wait. */
  readonly held: number;
  readonly lost: readonly SyncStateEntry[];
}

/** What these stores have to send. A plan for a real push also tidies up what earlier ones left behind. */
export async function planPush(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  prune = false,
): Promise<PushPlan> {
  const changes = await findLocalChanges(db, storeIds);
  const held = heldRows(db);
  const planned = changes
    .filter((change) => change.kind !== "lost")
    .filter((change) => maySend(db, change))
    .map(planRow);
  const rows = planned.filter(({ key, hash }) => !held.isHeld(key, hash));

  if (prune) {
    held.releaseAllBut(new Set(planned.map(({ key }) => key)));
    await pruneDeleteMarks(db, storeIds, rows);
  }
  const deletions = rows.filter(({ row }) => row.deleted);
  return {
    rows: [...rows.filter(({ row }) => !row.deleted), ...deletions],
    tombstones: deletions.length,
    held: planned.length - rows.length,
    lost: changes.flatMap((change) => (change.kind === "lost" ? [change.entry] : [])),
  };
}

/**
 * How many changes the backend doesn't hold yet. Looks at every record again: local data may be wiped when the answer
 * is 0.
 */
export async function countPendingChanges(
  storeIds: readonly TenantId[],
  db: LocalDatabase = localDb,
): Promise<number> {
  forgetComparison(db);
  const { rows, held } = await planPush(db, storeIds);
  return rows.length + held;
}

/** May this device send records of this kind at all? */
export const isPushed = (db: LocalDatabase, entity: string): boolean =>
  !deviceOf(db).isWaiter() || waiterPushEntities.includes(entity as TrackedEntity);

type PushedChange = Exclude<LocalChange, { kind: "lost" }>;

const maySend = (db: LocalDatabase, change: PushedChange): boolean =>
  isPushed(db, change.kind === "changed" ? change.envelope.entity : change.entry.entity);

function planRow(change: PushedChange): PlannedRow {
  const { entry } = change;
  const opId = entry?.stockOpId ?? generateUuid();
  const base = entry?.cloudUpdatedAt && { base_updated_at: entry.cloudUpdatedAt };

  if (change.kind === "deleted") {
    const { key, tenantId, entity, recordId } = change.entry;
    const row = { tenant_id: tenantId, entity, id: recordId, deleted: true, ...base } as const;
    return { key, row, envelope: undefined, hash: "deleted", opId };
  }

  const { envelope } = change;
  const moved = stockMove(envelope, entry);
  const row = {
    ...envelope,
    ...base,
    ...(moved !== undefined && { stock_deltas: { currentStock: moved, op_id: opId } }),
  };
  return { key: envelopeKey(envelope), row, envelope, hash: change.hash, opId };
}

function stockMove(
  envelope: RecordEnvelope,
  entry: SyncStateEntry | undefined,
): number | undefined {
  const stock = stockOf(envelope.data);
  if (!stockEntities.includes(envelope.entity)) return undefined;
  if (stock === undefined || entry?.baseStock === undefined) return undefined;
  return subtractRounded(stock, entry.baseStock, 3);
}

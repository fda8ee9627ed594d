import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { SyncStateEntry } from "#core/db/records/syncBookkeeping";
import { type TrackedEntity, waiterPushEntities } from "#core/db/syncedEntities";
import { pruneDeleteMarks } from "./deleteMarkPruning";
import { heldRows } from "./heldRows";
import { findLocalChanges, type PushedChange } from "./localChanges";
import { compareStores, forgetComparison } from "./storeComparison";
import { deviceOf } from "./syncDevice";

export interface PushPlan {
  /** What to send: changed records first, then deletions. */
  readonly changes: readonly PushedChange[];
  /** Changes that the backend refused and that wait. */
  readonly held: number;
  readonly lost: readonly SyncStateEntry[];
}

/** What these stores have to send. A plan for a real push also tidies up what earlier ones left behind. */
export async function planPush(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
  prune = false,
): Promise<PushPlan> {
  const found = await findLocalChanges(db, storeIds);
  const held = heldRows(db);
  const pending = found
    .filter((change) => change.kind !== "lost")
    .filter((change) => {
      const { entity } = change.kind === "changed" ? change.envelope : change.entry;
      return isPushed(db, entity);
    });
  const changes = pending.filter(({ key, hash }) => !held.isHeld(key, hash));

  if (prune) {
    held.releaseAllBut(new Set(pending.map(({ key }) => key)));
    await pruneDeleteMarks(db, storeIds, changes);
  }
  const deletions = changes.filter(({ kind }) => kind === "deleted");
  return {
    changes: [...changes.filter(({ kind }) => kind === "changed"), ...deletions],
    held: pending.length - changes.length,
    lost: found.flatMap((change) => (change.kind === "lost" ? [change.entry] : [])),
  };
}

/** The same, but surely with what was stored before the start: that can take minutes. */
export async function planWholePush(
  db: LocalDatabase,
  storeIds: readonly TenantId[],
): Promise<PushPlan> {
  await compareStores(db, storeIds);
  return planPush(db, storeIds);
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
  const { changes, held } = await planWholePush(db, storeIds);
  return changes.length + held;
}

/** May this device send records of this kind at all? */
export const isPushed = (db: LocalDatabase, entity: string): boolean =>
  !deviceOf(db).isWaiter() || waiterPushEntities.includes(entity as TrackedEntity);

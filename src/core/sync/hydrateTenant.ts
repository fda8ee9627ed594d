import { forgetSettledPast } from "#core/db/arrivedRecords";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { type TrackedEntity, trackedEntities, waiterReadEntities } from "#core/db/syncedEntities";
import { hydratedKey, hydratingKey, pullCursorKey } from "#core/db/syncMeta";
import { syncStateKey } from "#core/db/syncState";
import {
  fetchWaiterSyncPage,
  pageSize,
  type RowsAnswer,
  readRows,
  rowColumns,
} from "./backendRows";
import { fetchBusiness } from "./cloudStores";
import type { DownloadProgress } from "./downloadProgress";
import { applyPulledRows } from "./pull";
import { syncStore } from "./syncCycle";
import { deviceOf } from "./syncDevice";

export interface HydrationResult {
  readonly success: boolean;
  readonly alreadyHydrated: boolean;
  /** Kinds of records that had to be read again, and those that are still short of what the backend counted. */
  readonly retriedTables: readonly string[];
  readonly mismatches: readonly string[];
  readonly error?: string;
  readonly isNetworkError?: boolean;
}

type ProgressStep = Pick<DownloadProgress, "phase" | "done" | "total">;

/** The records of one kind that the backend holds of one store. */
interface Share {
  readonly storeId: TenantId;
  readonly entity: TrackedEntity;
  readonly count: number;
}

const countsAtOnce = 5;
const quickFailureMs = 10_000;
const empty = { alreadyHydrated: false, retriedTables: [], mismatches: [] };
const offline: HydrationResult = {
  ...empty,
  success: false,
  error: "Sin conexion con la nube. La descarga sigue desde donde quedo al reintentar.",
  isNetworkError: true,
};

/** The device's own storage failed, for want of space perhaps. */
export const failedHydration = (cause: unknown): HydrationResult => ({
  ...empty,
  success: false,
  ...(cause instanceof Error && cause.message && { error: cause.message }),
});

/**
 * Downloads a whole business and makes sure that all of it arrived. Interrupted, it goes on where it stopped: in sight,
 * before anybody works, unless people work here already.
 */
export async function hydrateTenant(
  storeId: TenantId,
  db: LocalDatabase,
  onProgress: (step: ProgressStep) => void,
  isInSight = true,
): Promise<HydrationResult> {
  const [hydrated, hydrating, cursor] = await db.appMeta.bulkGet([
    hydratedKey(storeId),
    hydratingKey(storeId),
    pullCursorKey(storeId),
  ]);
  // Somebody may have gone on before all of it was here: then it is still hydrating.
  if (hydrated && !hydrating) return { ...empty, success: true, alreadyHydrated: true };
  const isFirst = hydrating !== undefined || (isInSight && !cursor);
  if (isFirst) await note(db, hydratingKey(storeId));

  onProgress({ phase: "COUNTING", done: 0, total: 0 });
  const shares = await countShares(db, storeId);
  if (!shares) return offline;

  const total = shares.reduce((sum, { count }) => sum + count, 0);
  let done = 0;
  onProgress({ phase: "DOWNLOADING", done, total });
  const onPage = (count: number) => {
    done = Math.min(done + count, total);
    onProgress({ phase: "DOWNLOADING", done, total });
  };
  const cycle = await insist(
    () => syncStore(storeId, db, { onPage }),
    (outcome) => outcome.isNetworkError === true,
  );
  if (!cycle.success) {
    if (cycle.isNetworkError) return offline;
    return {
      ...empty,
      success: false,
      isNetworkError: false,
      ...(cycle.error && { error: cycle.error }),
    };
  }

  onProgress({ phase: "VERIFYING", done: total, total });
  const retriedTables: string[] = [];
  const mismatches: string[] = [];
  for (const share of shares.filter((one) => cycle.scope?.includes(one.storeId) ?? true)) {
    if (await isComplete(db, share)) continue;
    retriedTables.push(`${share.storeId}:${share.entity}`);
    if (!(await rereadEntity(db, share))) return offline;
    if (!(await isComplete(db, share))) mismatches.push(`${share.storeId}:${share.entity}`);
  }
  await note(db, hydratedKey(storeId));
  if (isFirst) await forgetSettledPast(db);
  await db.appMeta.delete(hydratingKey(storeId));
  return { success: true, alreadyHydrated: false, retriedTables, mismatches };
}

async function note(db: LocalDatabase, key: string): Promise<void> {
  const now = new Date().toISOString();
  await db.appMeta.put({ key, value: now, updatedAt: now });
}

/** What the backend holds, store by store and kind by kind; null when it can't be asked. */
async function countShares(db: LocalDatabase, storeId: TenantId): Promise<Share[] | null> {
  const business = await insist(() => fetchBusiness(storeId, db), isMissing);
  if (!business) return null;
  const entities = deviceOf(db).isWaiter() ? waiterReadEntities : trackedEntities;
  const pairs = business.stores.flatMap(({ id }) =>
    entities.map((entity) => ({ storeId: id, entity })),
  );

  const shares: Share[] = [];
  for (let start = 0; start < pairs.length; start += countsAtOnce) {
    const group = pairs.slice(start, start + countsAtOnce);
    const ask = (pair: (typeof group)[number]) => () => countRecords(db, pair);
    const counts = await Promise.all(group.map((pair) => insist(ask(pair), isMissing)));
    for (const [index, pair] of group.entries()) {
      const count = counts[index];
      if (count === null || count === undefined) return null;
      shares.push({ ...pair, count });
    }
  }
  return shares;
}

const isMissing = (answer: unknown): boolean => answer === null;

/**
 * Asks up to three times: of so many requests a weak connection loses some almost surely. What hung would only hang
 * again.
 */
async function insist<Answer>(
  ask: () => Promise<Answer>,
  isLost: (answer: Answer) => boolean,
  triesLeft = 3,
): Promise<Answer> {
  const askedAt = performance.now();
  const answer = await ask();
  const isWorthIt = triesLeft > 1 && performance.now() - askedAt < quickFailureMs;
  return isLost(answer) && isWorthIt ? insist(ask, isLost, triesLeft - 1) : answer;
}

async function countRecords(
  db: LocalDatabase,
  { storeId, entity }: Omit<Share, "count">,
): Promise<number | null> {
  const { client, isWaiter } = deviceOf(db);
  if (isWaiter()) {
    const { data, error } = await client.rpc("waiter_sync_count", {
      p_tenant_id: storeId,
      p_entity: entity,
    });
    return error ? null : Number(data ?? 0);
  }
  const { count, error } = await client
    .from("sync_records")
    .select("id", { count: "exact", head: true })
    .eq("tenant_id", storeId)
    .eq("entity", entity)
    .is("deleted_at", null);
  return error ? null : count;
}

async function isComplete(db: LocalDatabase, { storeId, entity, count }: Share): Promise<boolean> {
  const entries = db.syncState.where("key").startsWith(syncStateKey(entity, storeId, ""));
  return (await entries.count()) >= count;
}

/** Reads a kind of records again from the start. False when the connection was lost on the way. */
async function rereadEntity(db: LocalDatabase, share: Share): Promise<boolean> {
  for (let offset = 0; ; ) {
    const { rows, error } = await fetchEntityPage(db, share, offset);
    if (error !== null) return false;
    if (rows.length === 0) return true;
    await applyPulledRows(db, rows);
    offset += rows.length;
  }
}

async function fetchEntityPage(
  db: LocalDatabase,
  { storeId, entity }: Share,
  offset: number,
): Promise<RowsAnswer> {
  const { client, isWaiter } = deviceOf(db);
  if (isWaiter()) return fetchWaiterSyncPage(db, storeId, { entity, offset });
  return readRows(
    await client
      .from("sync_records")
      .select(rowColumns)
      .eq("tenant_id", storeId)
      .eq("entity", entity)
      .order("id")
      .range(offset, offset + pageSize - 1),
  );
}

import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { SyncQueueEvent } from "#core/db/records/syncBookkeeping";
import { generateUuid } from "../uuid";

const batchSize = 25;
const maxItemRetries = 5;

/** The oldest events of a store. Those that failed often go only when nothing else waits. */
export function selectQueueBatch(
  waiting: readonly SyncQueueEvent[],
  storeId: TenantId,
): SyncQueueEvent[] {
  const events = waiting.filter(({ tenantId }) => tenantId === storeId);
  const fresh = events.filter((event) => (event.retryCount ?? 0) < maxItemRetries);
  return (fresh.length > 0 ? fresh : events)
    .sort((a, b) => (a.createdAt < b.createdAt ? -1 : 1))
    .slice(0, batchSize);
}

export async function assignIdempotencyKeys(
  db: LocalDatabase,
  events: readonly SyncQueueEvent[],
): Promise<void> {
  const keyless = events.filter((event) => !event.idempotencyKey);
  await db.syncQueue.bulkUpdate(
    keyless.map(({ id }) => ({ key: id, changes: { idempotencyKey: generateUuid() } })),
  );
}

export async function markQueueFailures(
  db: LocalDatabase,
  events: readonly SyncQueueEvent[],
  lastError: string,
): Promise<void> {
  const lastAttemptAt = new Date().toISOString();
  await db.syncQueue.bulkUpdate(
    events.map(({ id, retryCount }) => ({
      key: id,
      changes: { retryCount: (retryCount ?? 0) + 1, lastAttemptAt, lastError },
    })),
  );
}

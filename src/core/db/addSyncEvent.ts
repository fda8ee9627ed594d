import { generateUuid } from "../uuid";
import type { LocalDatabase } from "./localDatabase";
import type { SyncQueueEvent } from "./records/syncBookkeeping";

type NewSyncEvent = Omit<SyncQueueEvent, "id" | "retryCount" | "lastAttemptAt" | "lastError">;

/**
 * Counts the change among what people see waiting: the records themselves need no event to be sent. Belongs in the
 * transaction that stores the change, which must name `syncQueue`.
 */
export async function addSyncEvent(db: LocalDatabase, event: NewSyncEvent): Promise<void> {
  await db.syncQueue.add({ ...event, id: generateUuid(), retryCount: 0 });
}

import type { TenantId } from "#core/db/records/ids";

/** What a service tells sync: something of this store waits to be sent. The sync manager is one. */
export interface SyncNudge {
  notifyQueueChanged(storeId: TenantId): void;
}

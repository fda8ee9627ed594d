import { useEffect, useSyncExternalStore } from "react";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { heldRows } from "#core/sync/heldRows";
import { syncManager } from "#core/sync/syncManager";
import { syncStatusLabel } from "./syncStatusRules";

/** How a store's data stands with the backend; all stores' without one. Naming a store keeps it in step from here on. */
export function useSyncStatus(storeId?: TenantId) {
  const status = useSyncExternalStore(syncManager.subscribe, syncManager.getStatus);
  const pendingCount = useLiveQuery(() => countPending(storeId), [storeId], 0);

  useEffect(() => {
    if (storeId) syncManager.start(storeId);
  }, [storeId]);

  const { isOnline, isSyncing, lastSyncAt, lastError } = status;
  const { label, type } = syncStatusLabel({ isOnline, isSyncing, pendingCount, lastError });
  return {
    isOnline,
    isSyncing,
    pendingCount,
    statusLabel: label,
    statusType: type,
    lastSyncAt,
    lastError,
    triggerSync: () => {
      heldRows(localDb).releaseAll(); // whoever asks for it may have put right what was refused
      return syncManager.syncOnce(storeId);
    },
  };
}

/** What waits to be sent, as far as people count it: sales, cancellations, stock movements. */
const countPending = (storeId: TenantId | undefined): Promise<number> =>
  storeId ? localDb.syncQueue.where("tenantId").equals(storeId).count() : localDb.syncQueue.count();

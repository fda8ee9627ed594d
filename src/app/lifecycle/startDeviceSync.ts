import type { TenantId } from "#core/db/records/ids";
import { needsFirstDownload, runTenantHydration, setDownloadRetry } from "#core/sync/firstDownload";
import { syncManager } from "#core/sync/syncManager";

/** Waits for the store's first download where it isn't over: until then nobody is known here. Answers whether it is. */
export const isStoreHere = async (storeId: TenantId): Promise<boolean> =>
  !(await needsFirstDownload(storeId)) || (await runTenantHydration(storeId)).success;

/** Keeps the device's store in step, after its first download when it holds nothing of it yet. Answers the way to stop. */
export function startDeviceSync(storeId: TenantId, onDownloaded: () => void): () => void {
  let isOver = false;
  const start = () => {
    if (isOver) return;
    syncManager.start(storeId);
    syncManager.requestCloudSync(storeId);
  };

  async function run(): Promise<void> {
    if (!(await needsFirstDownload(storeId))) {
      start();
      void runTenantHydration(storeId, undefined, { silent: true });
      return;
    }
    const result = await runTenantHydration(storeId);
    if (!result.success) return; // the overlay says why and offers to try again
    if (!result.alreadyHydrated) onDownloaded();
    start();
  }

  setDownloadRetry(() => void run());
  void run();
  return () => {
    isOver = true;
  };
}

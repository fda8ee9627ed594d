import { rememberedCredentials } from "#access/deviceAccess/rememberedCredentials";
import type { TenantId } from "#core/db/records/ids";
import { runTenantHydration, setDownloadRetry } from "#core/sync/firstDownload";
import { needsFirstDownload } from "#core/sync/needsFirstDownload";
import { syncManager } from "#core/sync/syncManager";

/** Keeps the device's store in step, after its first download when it holds nothing of it yet. Answers the way to stop. */
export function startDeviceSync(storeId: TenantId, onDownloaded: () => void): () => void {
  let isOver = false;
  const start = () => {
    if (isOver) return;
    syncManager.start(storeId);
    syncManager.requestCloudSync(storeId);
  };

  async function run(isAwaited: boolean): Promise<void> {
    if (!(await needsFirstDownload(storeId))) {
      start();
      void runTenantHydration(storeId, undefined, { silent: true });
      return;
    }
    const result = await runTenantHydration(storeId, undefined, { isAwaited });
    if (!result.success) return; // the overlay says why and offers to try again
    if (!result.alreadyHydrated) onDownloaded();
    start();
  }

  setDownloadRetry(() => void run(true));
  void run(rememberedCredentials() !== null); // somebody who was let in is signed in with his record
  return () => {
    isOver = true;
  };
}

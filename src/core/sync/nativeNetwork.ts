import { getNetworkConnected, onAppActiveChange, onNetworkChange } from "#app/host/androidDevice";
import { type SyncManager, syncManager } from "./syncManager";

/** Passes on what the Android host knows of the connection, until the answered function is called. */
export function watchNativeNetwork(
  manager: Pick<SyncManager, "reportNetwork"> = syncManager,
): () => void {
  let isWatching = true;
  void getNetworkConnected().then((isConnected) => {
    if (isWatching && isConnected === false) manager.reportNetwork(false);
  });
  const stopNetwork = onNetworkChange((isConnected) => manager.reportNetwork(isConnected));
  const stopActive = onAppActiveChange(async (isActive) => {
    // While it was in the background nobody told.
    if (isActive) manager.reportNetwork((await getNetworkConnected()) !== false);
  });
  return () => {
    isWatching = false;
    stopNetwork();
    stopActive();
  };
}

import { restoreKioskMode } from "#app/host/kioskMode";
import { keepFieldInSight } from "#app/widgets/fieldInSight";
import { initNativeShell } from "./initNativeShell";
import { requestPersistentStorage } from "./persistentStorage";
import { isSaleInProgress, saleFinished } from "./saleInProgress";
import { installStaleChunkReload } from "./staleChunkReload";

interface BootOptions {
  readonly initDeviceIdentity: () => Promise<void>;
  readonly render: () => void;
}

/**
 * Starts the page. Only the device identity is waited for: whoever reads it before its native source
 * has answered would bind this device to another identity, so the steps before it don't.
 */
export async function boot({ initDeviceIdentity, render }: BootOptions): Promise<void> {
  initNativeShell();
  keepFieldInSight();
  installStaleChunkReload({
    target: window,
    // Read at each use: with storage blocked, merely naming it throws.
    storage: {
      getItem: (key) => sessionStorage.getItem(key),
      setItem: (key, value) => sessionStorage.setItem(key, value),
    },
    isServerThere,
    reload: () => location.reload(),
    now: Date.now,
    isSaleInProgress,
    saleFinished,
  });
  void requestPersistentStorage();
  void restoreKioskMode();
  await initDeviceIdentity().catch(() => {}); // it reports its own failures; the page opens anyway
  render();
}

/** The browser calls itself online as soon as there is a cable, whether or not it leads anywhere. */
async function isServerThere(): Promise<boolean> {
  try {
    return (await fetch(location.pathname, { method: "HEAD", cache: "no-store" })).ok;
  } catch {
    return false;
  }
}

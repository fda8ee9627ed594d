import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { hydratedKey } from "#core/db/syncMeta";
import { getDownloadProgress, idleProgress, publishDownloadProgress } from "./downloadProgress";
import { failedHydration, type HydrationResult, hydrateTenant } from "./hydrateTenant";
import { syncStore } from "./syncCycle";

const running = new Map<string, Promise<HydrationResult>>();
let downloadedStoreId: TenantId | null = null;
let retry: (() => void) | null = null;

interface HydrationOptions {
  /** Keeps it out of sight. */
  readonly silent?: boolean;
  /** Somebody can do nothing else until it is over. */
  readonly isAwaited?: boolean;
}

/** Downloads a store's business. Whoever asks while it runs gets the same download. */
export function runTenantHydration(
  storeId: TenantId,
  db: LocalDatabase = localDb,
  { silent = false, isAwaited = !silent }: HydrationOptions = {},
): Promise<HydrationResult> {
  const progress = getDownloadProgress();
  if (isAwaited && !progress.isAwaited) publishDownloadProgress({ ...progress, isAwaited });

  const name = `${db.name}:${storeId}`;
  const before = running.get(name);
  if (before) return before;

  downloadedStoreId = storeId;
  const download = hydrate(storeId, db, silent).finally(() => running.delete(name));
  running.set(name, download);
  return download;
}

async function hydrate(
  storeId: TenantId,
  db: LocalDatabase,
  silent: boolean,
): Promise<HydrationResult> {
  const publish = silent ? () => {} : publishDownloadProgress;
  const result = await hydrateTenant(
    storeId,
    db,
    (step) => {
      const { isAwaited } = getDownloadProgress();
      publish({ ...idleProgress, ...step, status: "RUNNING", isAwaited });
    },
    !silent,
  ).catch(failedHydration);
  if (result.success) {
    publish({ ...idleProgress, status: "DONE" });
  } else {
    publish({
      ...getDownloadProgress(),
      status: "ERROR",
      error: result.error ?? "No se pudo descargar",
      networkError: result.isNetworkError ?? false,
    });
  }
  return result;
}

/**
 * Brings a business up to date for somebody who waits to enter it, the first time in sight. Where he stands he is told
 * why it failed.
 */
export async function downloadToEnter(
  storeId: TenantId,
  db: LocalDatabase,
): Promise<Pick<HydrationResult, "success" | "error" | "isNetworkError">> {
  const download = await runTenantHydration(storeId, db);
  // What was here already may be old.
  const outcome = download.alreadyHydrated ? await syncStore(storeId, db) : download;
  if (!outcome.success) publishDownloadProgress(idleProgress);
  return outcome;
}

/** What the overlay's button does after a failure. */
export const setDownloadRetry = (action: () => void): void => {
  retry = action;
};

export const retryInitialDownload = (): void => retry?.();

/** Goes on with what has arrived. The rest comes with the usual cycles. */
export async function skipDownloadVerification(db: LocalDatabase = localDb): Promise<void> {
  if (!downloadedStoreId) return;
  const now = new Date().toISOString();
  await db.appMeta.put({ key: hydratedKey(downloadedStoreId), value: now, updatedAt: now });
  publishDownloadProgress({ ...idleProgress, status: "DONE" });
  retryInitialDownload();
}

import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { hydratedKey, hydratingKey, pullCursorKey } from "#core/db/syncMeta";
import { getDownloadProgress, idleProgress, publishDownloadProgress } from "./downloadProgress";
import { failedHydration, type HydrationResult, hydrateTenant } from "./hydrateTenant";

const running = new Map<string, Promise<HydrationResult>>();
let downloadedStoreId: TenantId | null = null;
let retry: (() => void) | null = null;

/** Must the store be downloaded before anybody can work here? Not when this device already holds data of it. */
export async function needsFirstDownload(
  storeId: TenantId,
  db: LocalDatabase = localDb,
): Promise<boolean> {
  const [hydrated, hydrating, cursor] = await db.appMeta.bulkGet([
    hydratedKey(storeId),
    hydratingKey(storeId),
    pullCursorKey(storeId),
  ]);
  if (hydrated) return false;
  if (hydrating) return true; // it was interrupted, and goes on in sight
  if (cursor || (await db.tenants.get(storeId))) return false;
  const tables = [db.syncQueue, db.users, db.products, db.sales];
  const counts = await Promise.all(
    tables.map((table) => table.where("tenantId").equals(storeId).limit(1).count()),
  );
  return counts.every((count) => count === 0);
}

interface HydrationOptions {
  /** Keeps it out of sight. */
  readonly silent?: boolean;
}

/** Downloads a store's business. Whoever asks while it runs gets the same download. */
export function runTenantHydration(
  storeId: TenantId,
  db: LocalDatabase = localDb,
  { silent = false }: HydrationOptions = {},
): Promise<HydrationResult> {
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
    (step) => publish({ ...idleProgress, ...step, status: "RUNNING" }),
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

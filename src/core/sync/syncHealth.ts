import { appVersion } from "#app/host/appVersion";
import { isAndroidShell, isDesktopShell } from "#app/host/nativeHost";
import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { IsoTime } from "#core/db/records/ids";
import { syncStateKey } from "#core/db/syncState";
import { planPush } from "./pushPlan";
import { deviceOf } from "./syncDevice";
import { type SyncStatus, syncManager } from "./syncManager";

/** How far this device's data is from the backend's. */
export interface SyncHealthMetrics {
  readonly pendingSales: number;
  readonly oldestPendingSaleAt: IsoTime | null;
  readonly pendingQueue: number;
  readonly sunatPending: number;
  readonly oldestSunatAt: IsoTime | null;
  readonly lastPushAt: IsoTime | null;
  readonly lastPushMs: number | null;
  readonly lastError: string | null;
  readonly pendingChanges: number;
}

const reportMs = 60_000;
const salesWindowMs = 259_200_000;

export async function collectSyncHealth(
  db: LocalDatabase,
  status: SyncStatus,
  now: number = Date.now(),
): Promise<SyncHealthMetrics> {
  const since = new Date(now - salesWindowMs).toISOString();
  const sales = await db.sales.where("createdAt").aboveOrEqual(since).toArray();
  const entries = await db.syncState.bulkGet(
    sales.map((sale) => syncStateKey("sales", sale.tenantId, sale.id)),
  );
  // A sale that was sent, but whose answer never came, has an entry without the backend's time.
  const pendingSales = sales.filter(
    (_, index) => !entries[index] || (entries[index].stockOpId && !entries[index].cloudUpdatedAt),
  );
  const documents = await db.sunatOutbox
    .where("status")
    .anyOf("SIGNING", "PENDING", "AWAITING_RESULT")
    .toArray();
  const { changes, held } = await planPush(db, await db.tenants.toCollection().primaryKeys());
  return {
    pendingSales: pendingSales.length,
    oldestPendingSaleAt: earliest(pendingSales),
    pendingQueue: await db.syncQueue.count(),
    sunatPending: documents.length,
    oldestSunatAt: earliest(documents),
    lastPushAt: status.lastSyncAt,
    lastPushMs: status.lastCycleMs,
    lastError: status.lastError,
    pendingChanges: changes.length + held,
  };
}

function earliest(records: readonly { readonly createdAt: IsoTime }[]): IsoTime | null {
  const times = records.map(({ createdAt }) => Date.parse(createdAt)).filter(Number.isFinite);
  return times.length === 0 ? null : new Date(Math.min(...times)).toISOString();
}

const toSyncHealthParams = (metrics: SyncHealthMetrics) => ({
  p_pending_sales: metrics.pendingSales,
  p_oldest_pending_sale_at: metrics.oldestPendingSaleAt,
  p_pending_queue: metrics.pendingQueue,
  p_sunat_pending: metrics.sunatPending,
  p_oldest_sunat_at: metrics.oldestSunatAt,
  p_last_push_at: metrics.lastPushAt,
  p_last_push_ms: metrics.lastPushMs === null ? null : Math.round(metrics.lastPushMs),
  p_last_error: metrics.lastError?.slice(0, 200) || null,
  p_pending_changes: metrics.pendingChanges,
});

/** Tells the backend every minute how this device is doing, and once which version it runs. */
export class HealthReporter {
  #timer: ReturnType<typeof setInterval> | undefined;
  #isVersionKnown = false;

  constructor(
    private readonly db: LocalDatabase,
    private readonly status: () => SyncStatus,
    private readonly version: string,
  ) {}

  start(): void {
    if (this.#timer) return;
    this.#timer = setInterval(() => void this.report(), reportMs);
    void this.report();
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  /** One report. False when it did not get through: the next one comes anyway. */
  async report(): Promise<boolean> {
    if (globalThis.navigator?.onLine === false) return false;
    try {
      const metrics = await collectSyncHealth(this.db, this.status());
      const { client } = deviceOf(this.db);
      const { data, error } = await client.rpc("report_sync_health", toSyncHealthParams(metrics));
      if (!error && data === true) await this.#reportVersion();
      return !error;
    } catch {
      return false;
    }
  }

  async #reportVersion(): Promise<void> {
    if (this.#isVersionKnown || !this.version) return;
    const { data, error } = await deviceOf(this.db).client.rpc("report_app_version", {
      p_version: this.version,
      p_platform: platform(),
    });
    this.#isVersionKnown = !error && data === true;
  }
}

function platform(): "WINDOWS" | "ANDROID" | "WEB" {
  if (isDesktopShell()) return "WINDOWS";
  return isAndroidShell() ? "ANDROID" : "WEB";
}

export const healthReporter = new HealthReporter(localDb, syncManager.getStatus, appVersion);

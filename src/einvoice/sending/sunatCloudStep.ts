import type { LocalDatabase } from "#core/db/localDatabase";
import { isWaiterDevice } from "#core/device/deviceState";
import type { DeviceSeriesCache } from "../deviceSeriesCache";
import { backupSunatOutbox, importSunatBacklog, type OutboxBackend } from "./outboxBackup";

const seriesRefreshIntervalMs = 600_000;

/** What each pass of the loop exchanges with the backend: the device's series, and documents of all tills. */
export class SunatCloudStep {
  private lastSeriesRefresh = 0;

  constructor(
    private readonly db: LocalDatabase,
    private readonly backend: OutboxBackend,
    private readonly deviceSeries: Pick<
      DeviceSeriesCache,
      "takeSeriesRefreshFlag" | "refreshDeviceSeries"
    >,
    private readonly isWaiter: () => boolean = isWaiterDevice,
  ) {}

  async beforeRun(now = Date.now()): Promise<void> {
    await this.refreshSeries(now);
    await importSunatBacklog(this.db, this.backend, new Date(now));
  }

  async afterRun(): Promise<void> {
    await backupSunatOutbox(this.db, this.backend);
  }

  /** When one was missing, and every ten minutes. What fails is tried again by the next pass. */
  private async refreshSeries(now: number): Promise<void> {
    if (this.isWaiter()) return; // its bills are charged at a till: it gets no series
    const wasMissed = this.deviceSeries.takeSeriesRefreshFlag();
    if (!wasMissed && now - this.lastSeriesRefresh < seriesRefreshIntervalMs) return;
    const refreshed = await this.deviceSeries.refreshDeviceSeries();
    this.lastSeriesRefresh = refreshed ? now : 0;
  }
}

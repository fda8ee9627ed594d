import type { DeviceSeriesCache } from "./deviceSeriesCache";

const seriesRefreshIntervalMs = 600_000;

/** What each pass of the loop exchanges with the backend: for now the device's series. */
export class SunatCloudStep {
  private lastSeriesRefresh = 0;

  constructor(
    private readonly deviceSeries: Pick<
      DeviceSeriesCache,
      "takeSeriesRefreshFlag" | "refreshDeviceSeries"
    >,
  ) {}

  /** Refreshes the series when one was missing, and every ten minutes. What fails is tried again by the next pass. */
  async beforeRun(now = Date.now()): Promise<void> {
    const wasMissed = this.deviceSeries.takeSeriesRefreshFlag();
    if (!wasMissed && now - this.lastSeriesRefresh < seriesRefreshIntervalMs) return;
    const refreshed = await this.deviceSeries.refreshDeviceSeries();
    this.lastSeriesRefresh = refreshed ? now : 0;
  }
}

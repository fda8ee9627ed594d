import { callDeviceProcedure } from "#access/terminals/deviceProcedures";
import type { DeviceId } from "#core/db/records/ids";
import { type DeviceSyncHealth, parseSyncHealth, type SyncHealth } from "./syncHealthRules";

const longestWaitMs = 5000;

/** What the backend tells those who look after several tills. */
export class PlatformService {
  /** Of all devices that the caller runs. */
  async getSyncHealth(): Promise<SyncHealth> {
    return parseSyncHealth(await callDeviceProcedure("platform_sync_health", {}));
  }

  /** What the device last reported; null when nobody knows, or not in time. */
  async fetchDeviceSyncHealth(id: DeviceId): Promise<DeviceSyncHealth | null> {
    const patience = new Promise<null>((resolve) => setTimeout(resolve, longestWaitMs, null));
    const health = await Promise.race([this.getSyncHealth().catch(() => null), patience]);
    return health?.devices.find(({ terminalId }) => terminalId === id) ?? null;
  }
}

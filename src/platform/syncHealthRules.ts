import { countOf, membersOf } from "#access/terminals/cajaRules";
import type { DeviceId, IsoTime } from "#core/db/records/ids";

/** What a device last told about the work that the cloud doesn't have yet. */
export interface DeviceSyncHealth {
  readonly terminalId: DeviceId;
  readonly reportedAt: IsoTime | null;
  readonly pendingSales: number;
  readonly pendingChanges: number;
}

export interface SyncHealth {
  readonly devices: readonly DeviceSyncHealth[];
}

export function parseSyncHealth(answer: unknown): SyncHealth {
  const { devices } = membersOf(answer);
  return { devices: Array.isArray(devices) ? devices.map(parseDevice) : [] };
}

function parseDevice(entry: unknown): DeviceSyncHealth {
  const { terminalId, reportedAt, pendingSales, pendingChanges } = membersOf(entry);
  return {
    terminalId: typeof terminalId === "string" ? terminalId : "",
    reportedAt: typeof reportedAt === "string" ? reportedAt : null,
    pendingSales: countOf(pendingSales),
    pendingChanges: countOf(pendingChanges),
  };
}

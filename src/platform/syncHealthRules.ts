/*
 * Turns the backend's untyped answer about devices and their alerts into typed values, and orders
 * the devices for display. The answer is split into two lists; device entries are repaired field
 * by field, while alerts of an unknown kind are dropped. Nothing here throws over a missing list
 * or a field of the wrong type, so one bad entry doesn't hide the others. The label tables serve
 * twice: as texts to show and as the list of values that the parser accepts.
 */
import { countOf, membersOf } from "#access/terminals/cajaRules";
import { compareTexts } from "#catalog/nameRules";
import type { DeviceId, IsoTime, TenantId } from "#core/db/records/ids";

/** What a device last told about the work that the cloud doesn't have yet. */
export interface DeviceSyncHealth {
  /**
   * Empty when the answer had no usable id.
   */
  readonly terminalId: DeviceId;
  readonly deviceName: string;
  readonly tenantId: TenantId;
  readonly tradeName: string;
  /** Null: it never reported. */
  readonly reportedAt: IsoTime | null;
  readonly pendingSales: number;
  readonly oldestPendingSaleAt: IsoTime | null;
  readonly pendingChanges: number;
  readonly pendingChangesSince: IsoTime | null;
  readonly pendingQueue: number;
  readonly sunatPending: number;
  readonly oldestSunatAt: IsoTime | null;
  readonly lastPushAt: IsoTime | null;
  /**
   * Null means that no duration was told; 0 is a real measurement and has to stay apart from it.
   */
  readonly lastPushMs: number | null;
  readonly lastError: string | null;
  readonly appVersion: string | null;
  readonly appPlatform: AppPlatform | null;
}

export type AppPlatform = "WINDOWS" | "ANDROID" | "WEB";

export interface SyncAlert {
  readonly kind: SyncAlertKind;
  readonly terminalId: DeviceId | null;
  readonly tenantId: TenantId | null;
  readonly openedAt: IsoTime;
}

export type SyncAlertKind = "SALES_STUCK" | "CHANGES_STUCK" | "SUNAT_STUCK" | "DEVICE_SILENT";

/**
 * A kind that is added to the type needs its label here, or the parser would discard its alerts;
 * the `Record` type makes the compiler insist on it.
 */
export const syncAlertLabels: Readonly<Record<SyncAlertKind, string>> = {
  SALES_STUCK: "Ventas sin subir",
  CHANGES_STUCK: "Cambios sin subir",
  SUNAT_STUCK: "Comprobante SUNAT en espera",
  DEVICE_SILENT: "Caja sin informar",
};

export const appPlatformLabels: Readonly<Record<AppPlatform, string>> = {
  WINDOWS: "Windows",
  ANDROID: "Android",
  WEB: "Web",
};

export interface SyncHealth {
  readonly devices: readonly DeviceSyncHealth[];
  readonly openAlerts: readonly SyncAlert[];
}

/** Reads an answer as far as it makes sense. */
export function parseSyncHealth(answer: unknown): SyncHealth {
  // Both lists are read independently: if one is missing or no array, it becomes empty and the
  // other is still used.
  const { devices, openAlerts } = membersOf(answer);
  return {
    devices: Array.isArray(devices) ? devices.map(parseDevice) : [],
    openAlerts: Array.isArray(openAlerts) ? openAlerts.flatMap(parseAlert) : [],
  };
}

const textOf = (value: unknown): string => (typeof value === "string" ? value : "");
/**
 * An empty text counts as absent, so "" and 5 both give null.
 */
const textOrNull = (value: unknown): string | null => textOf(value) || null;
/**
 * `Object.hasOwn` looks at the table's own keys alone; with `in`, an inherited name such as
 * "toString" would pass as a kind.
 */
const isKeyOf = <Key extends string>(labels: Readonly<Record<Key, string>>, key: unknown) =>
  typeof key === "string" && Object.hasOwn(labels, key);

/**
 * Gives one device for each entry, even for null, which ends up with empty texts, zero counts and
 * nulls.
 */
function parseDevice(entry: unknown): DeviceSyncHealth {
  const device = membersOf(entry);
  const { lastPushMs, appPlatform } = device;
  return {
    terminalId: textOf(device.terminalId),
    deviceName: textOf(device.deviceName) || "Caja",
    tenantId: textOf(device.tenantId),
    tradeName: textOf(device.tradeName),
    reportedAt: textOrNull(device.reportedAt),
    pendingSales: countOf(device.pendingSales),
    oldestPendingSaleAt: textOrNull(device.oldestPendingSaleAt),
    pendingChanges: countOf(device.pendingChanges),
    pendingChangesSince: textOrNull(device.pendingChangesSince),
    pendingQueue: countOf(device.pendingQueue),
    sunatPending: countOf(device.sunatPending),
    oldestSunatAt: textOrNull(device.oldestSunatAt),
    lastPushAt: textOrNull(device.lastPushAt),
    lastPushMs: lastPushMs === null || lastPushMs === undefined ? null : countOf(lastPushMs),
    lastError: textOrNull(device.lastError),
    appVersion: textOrNull(device.appVersion),
    appPlatform: isKeyOf(appPlatformLabels, appPlatform) ? (appPlatform as AppPlatform) : null,
  };
}

/**
 * Answers a list of none or one, which `flatMap` joins, so that an unknown kind leaves no gap.
 */
function parseAlert(entry: unknown): SyncAlert[] {
  const { kind, terminalId, tenantId, openedAt } = membersOf(entry);
  if (!isKeyOf(syncAlertLabels, kind)) return [];
  return [
    {
      kind: kind as SyncAlertKind,
      terminalId: textOrNull(terminalId),
      tenantId: textOrNull(tenantId),
      openedAt: textOf(openedAt),
    },
  ];
}

export const alertsOfTerminal = (terminalId: DeviceId, alerts: readonly SyncAlert[]): SyncAlert[] =>
  alerts.filter((alert) => alert.terminalId === terminalId);

/** Those with an alert first, each by business and name. */
export function sortDevicesForHealth(
  devices: readonly DeviceSyncHealth[],
  alerts: readonly SyncAlert[],
): DeviceSyncHealth[] {
  // Alerts without a terminal put null in the set. It matches no device, as a parsed device has at
  // least an empty text for its id.
  const alarmed = new Set(alerts.map(({ terminalId }) => terminalId));
  // `sort` works in place, hence the copy. With an alert on b alone the first term is 1 - 0 = 1,
  // which puts b ahead; when both or neither have one it is 0 and the names decide.
  return [...devices].sort(
    (a, b) =>
      Number(alarmed.has(b.terminalId)) - Number(alarmed.has(a.terminalId)) ||
      compareTexts(a.tradeName, b.tradeName) ||
      compareTexts(a.deviceName, b.deviceName),
  );
}

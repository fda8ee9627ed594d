import { compareTexts } from "#catalog/nameRules";
import { addDays, limaDate, minutesSince } from "#core/calendar";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import {
  type AppPlatform,
  alertsOfTerminal,
  type DeviceSyncHealth,
  type SyncAlert,
  sortDevicesForHealth,
} from "../syncHealthRules";

export const deviceStatusLabels = {
  ALL: "Todas",
  ALERT: "Con alerta",
  OK: "Al dia",
  NO_REPORT: "Sin informar",
} as const;

export const reportDayLabels = {
  ALL: "Cualquier dia",
  TODAY: "Hoy",
  YESTERDAY: "Ayer",
  OLDER: "Hace 2 dias o mas",
} as const;

export const versionFilterLabels = {
  ALL: "Cualquier version",
  OUTDATED: "Desactualizadas",
  CURRENT: "Actualizadas",
  UNKNOWN: "Sin dato",
} as const;

export type DeviceStatus = Exclude<keyof typeof deviceStatusLabels, "ALL">;
type ReportDay = Exclude<keyof typeof reportDayLabels, "ALL">;

export interface DeviceHealthFilter {
  /** Every business without it. */
  readonly tenantId: TenantId | null;
  readonly status: keyof typeof deviceStatusLabels;
  readonly report: keyof typeof reportDayLabels;
  readonly version: keyof typeof versionFilterLabels;
  readonly search: string;
}

export const everyDevice: DeviceHealthFilter = {
  tenantId: null,
  status: "ALL",
  report: "ALL",
  version: "ALL",
  search: "",
};

export const deviceHealthStatus = (
  { terminalId, reportedAt }: DeviceSyncHealth,
  alerts: readonly SyncAlert[],
): DeviceStatus => {
  if (alertsOfTerminal(terminalId, alerts).length > 0) return "ALERT";
  return reportedAt ? "OK" : "NO_REPORT";
};

/** The day of the last report, in Lima. A clock that runs ahead counts as today. */
export function reportDay(reportedAt: IsoTime | null, now: number): ReportDay {
  if (minutesSince(reportedAt ?? "", now) === null) return "OLDER";
  const day = limaDate(reportedAt ?? "");
  const today = limaDate(now);
  if (day >= today) return "TODAY";
  return day === addDays(today, -1) ? "YESTERDAY" : "OLDER";
}

/** The latest version of each platform; null where nobody knows. */
export type PublishedVersions = Readonly<Record<AppPlatform, string | null>>;

export type VersionStatus = "UNKNOWN" | "UNCHECKED" | "OUTDATED" | "CURRENT";

const versionForm = /^(\d+)\.(\d+)\.(\d+)$/;

export function isNewerVersion(published: string, reported: string): boolean {
  const latest = versionForm.exec(published.trim())?.slice(1).map(Number);
  const own = versionForm.exec(reported.trim().replace(/^v/i, ""))?.slice(1).map(Number);
  if (!latest || !own) return false;
  const place = latest.findIndex((number, index) => number !== own[index]);
  return place >= 0 && (latest[place] ?? 0) > (own[place] ?? 0);
}

export function versionStatus(
  { appVersion, appPlatform }: Pick<DeviceSyncHealth, "appVersion" | "appPlatform">,
  published: PublishedVersions,
): VersionStatus {
  if (!appVersion || !appPlatform) return "UNKNOWN";
  const latest = published[appPlatform];
  if (!latest) return "UNCHECKED";
  return isNewerVersion(latest, appVersion) ? "OUTDATED" : "CURRENT";
}

/** The businesses that have a device here, by name. */
export function healthBusinesses(
  devices: readonly DeviceSyncHealth[],
): { readonly value: TenantId; readonly label: string }[] {
  const names = new Map<TenantId, string>();
  for (const { tenantId, tradeName } of devices) {
    if (tenantId && !names.has(tenantId)) names.set(tenantId, tradeName || tenantId);
  }
  return [...names]
    .map(([value, label]) => ({ value, label }))
    .sort((a, b) => compareTexts(a.label, b.label));
}

export function filterDeviceHealth(
  devices: readonly DeviceSyncHealth[],
  alerts: readonly SyncAlert[],
  filter: DeviceHealthFilter,
  published: PublishedVersions,
  now: number,
): DeviceSyncHealth[] {
  const wanted = filter.search.trim().toLowerCase();
  const matches = <Value>(chosen: Value | "ALL", value: Value) =>
    chosen === "ALL" || chosen === value;
  const found = devices.filter(
    (device) =>
      (filter.tenantId === null || device.tenantId === filter.tenantId) &&
      matches(filter.status, deviceHealthStatus(device, alerts)) &&
      matches(filter.report, reportDay(device.reportedAt, now)) &&
      matches<string>(filter.version, versionStatus(device, published)) &&
      [device.deviceName, device.tradeName].some((name) => name.toLowerCase().includes(wanted)),
  );
  return sortDevicesForHealth(found, alerts);
}

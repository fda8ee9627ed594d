import { expect, test } from "vitest";
import { parseSyncHealth } from "../syncHealthRules";
import {
  everyDevice,
  filterDeviceHealth,
  isNewerVersion,
  reportDay,
  versionStatus,
} from "./healthFilterRules";
import { parsePlatformMetrics, storeSyncStatus } from "./platformMetricRules";

const at = (time: string) => Date.parse(`${time}-05:00`);

test.each([
  ["2026-07-10T23:00", "YESTERDAY"],
  ["2026-07-09T23:59", "OLDER"],
  ["2026-07-11T00:30", "TODAY"],
  ["2026-07-12T09:00", "TODAY"],
])("at one in the morning a report of %s is %s", (time, day) => {
  expect(reportDay(new Date(at(time)).toISOString(), at("2026-07-11T01:00"))).toBe(day);
});

test.each([
  ["0.2.12", "0.2.9", true],
  ["0.2.12", "v0.2.12", false],
  [" 0.2.13 ", "v0.2.12", true],
  ["0.3", "0.2.12", false],
])("%s is newer than %s: %s", (published, reported, isNewer) => {
  expect(isNewerVersion(published, reported)).toBe(isNewer);
});

test("tills are found by what is wrong with them", () => {
  const published = { WINDOWS: "0.2.12", ANDROID: null, WEB: null };
  const { devices, openAlerts } = parseSyncHealth({
    devices: [
      { terminalId: "a", deviceName: "Caja 1", appVersion: "0.2.9", appPlatform: "WINDOWS" },
      { terminalId: "b", deviceName: "Barra", reportedAt: "2026-07-11T14:00:00Z" },
    ],
    openAlerts: [{ kind: "DEVICE_SILENT", terminalId: "a" }],
  });
  const find = (filter: object) =>
    filterDeviceHealth(
      devices,
      openAlerts,
      { ...everyDevice, ...filter },
      published,
      at("2026-07-11T12:00"),
    ).map(({ terminalId }) => terminalId);
  expect(find({})).toEqual(["a", "b"]);
  expect(find({ status: "ALERT" })).toEqual(["a"]);
  expect(find({ status: "NO_REPORT" })).toEqual([]); // an alert says more
  expect(find({ version: "OUTDATED" })).toEqual(["a"]);
  expect(find({ version: "UNKNOWN", search: "BARRA" })).toEqual(["b"]);
  expect(versionStatus({ appVersion: "1.0.0", appPlatform: "ANDROID" }, published)).toBe(
    "UNCHECKED",
  );
});

test("a store is late after a whole day", () => {
  const now = at("2026-07-11T12:00");
  expect(storeSyncStatus("2026-07-10T17:00:00.000Z", now)).toBe("OK");
  expect(storeSyncStatus("2026-07-10T16:59:59.999Z", now)).toBe("LATE");
  expect(storeSyncStatus(null, now)).toBe("NEVER");
  expect(parsePlatformMetrics(null)).toMatchObject({ stores: [], devices: { approved: 0 } });
});

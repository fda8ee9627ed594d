/*
 * Feeds half-broken backend answers through the parser and checks what is left of them, then sorts
 * parsed devices against parsed alerts.
 */
import { expect, test } from "vitest";
import { parseSyncHealth, sortDevicesForHealth } from "./syncHealthRules";

test("a report is read as far as it makes sense", () => {
  // Mixes a fraction, a negative number, a word and an unknown platform, each of which must turn
  // into a usable value.
  const report = {
    terminalId: "till-1",
    deviceName: "",
    pendingSales: 2.5,
    pendingChanges: -1,
    sunatPending: "x",
    lastPushMs: 0,
    appPlatform: "LINUX",
  };
  const { devices, openAlerts } = parseSyncHealth({
    devices: [report, null],
    openAlerts: [{ kind: "SALES_STUCK", terminalId: "till-1" }, { kind: "OTHER" }],
  });
  // Zero milliseconds stays 0, while the entry that was null has no duration at all and gives
  // null.
  expect(devices).toMatchObject([
    {
      terminalId: "till-1",
      deviceName: "Caja",
      pendingSales: 2,
      pendingChanges: 0,
      sunatPending: 0,
      lastPushMs: 0,
      appPlatform: null,
      reportedAt: null,
    },
    { terminalId: "", lastPushMs: null },
  ]);
  expect(openAlerts).toEqual([
    { kind: "SALES_STUCK", terminalId: "till-1", tenantId: null, openedAt: "" },
  ]);
  expect(parseSyncHealth(null)).toEqual({ devices: [], openAlerts: [] });
});

test("tills with an alert come first", () => {
  // By name alone Ana would come before Zoe, so just the alert can turn the order round.
  const { devices, openAlerts } = parseSyncHealth({
    devices: [
      { terminalId: "a", tradeName: "Ana" },
      { terminalId: "b", tradeName: "Zoe" },
    ],
    openAlerts: [{ kind: "DEVICE_SILENT", terminalId: "b" }],
  });
  const sorted = sortDevicesForHealth(devices, openAlerts);
  expect(sorted.map(({ terminalId }) => terminalId)).toEqual(["b", "a"]);
});

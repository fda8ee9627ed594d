import { expect, test } from "vitest";
import { parseSyncHealth } from "./syncHealthRules";

test("a report is read as far as it makes sense", () => {
  const device = { terminalId: "till-1", pendingSales: 2.5, pendingChanges: -1, reportedAt: null };
  const nothing = { terminalId: "", reportedAt: null, pendingSales: 0, pendingChanges: 0 };
  expect(parseSyncHealth({ devices: [device, null] }).devices).toEqual([
    { ...nothing, terminalId: "till-1", pendingSales: 2 },
    nothing,
  ]);
  expect(parseSyncHealth(null)).toEqual({ devices: [] });
});

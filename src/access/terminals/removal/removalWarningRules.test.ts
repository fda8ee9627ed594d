/*
 * Fixes the wording and the conditions of the warnings given before a device is revoked, moved or
 * has its shift closed. The clock is a constant, and every time is counted back from it, so ages
 * such as "hace 1 min" don't depend on when the tests run.
 */
import { expect, test } from "vitest";
import {
  buildRevokeWarning,
  moveRefusal,
  openShiftWarning,
  unsentWorkWarning,
} from "./removalWarningRules";

/**
 * Months count from 0, so this is 3 July at 15:00 local time. `ago(15)` is therefore 14:45 and
 * `ago(90)` is 13:30, the times that the patterns below expect.
 */
const now = new Date(2026, 6, 3, 15, 0).getTime();
const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString();
const till = { deviceName: "Caja 2", status: "APPROVED", lastSeenAt: ago(1) } as const;
const report = { terminalId: "till-2", pendingSales: 0, pendingChanges: 0, reportedAt: ago(1) };

// A row holds the device's changes, the report's changes or null for no report, and one pattern
// for each expected paragraph, in order. The till was last seen a minute ago, yet a report 15
// minutes old still counts as silence: the report goes first.
test.each<[string, object, Partial<typeof report> | null, (string | RegExp)[]]>([
  ["up to date", {}, {}, []],
  ["with unsent sales", {}, { pendingSales: 2 }, [/tiene 2 ventas sin subir .*hace 1 min/]],
  [
    "with unsent changes too",
    {},
    { pendingSales: 1, pendingChanges: 3 },
    [/1 ventas y 3 cambios sin/],
  ],
  // What it reported before it lost the connection says nothing about the sales since.
  ["silent for 15 minutes", {}, { reportedAt: ago(15) }, [/no informa a la nube desde 14:45/]],
  ["silent with unsent sales", {}, { reportedAt: ago(90), pendingSales: 4 }, [/4 ventas/, /13:30/]],
  ["silent, and its report can't be read", { lastSeenAt: ago(20) }, null, [/desde 14:40/]],
  ["connected, and its report can't be read", {}, null, []],
  ["a waiter's, at rest", { lastSeenAt: ago(600), deviceClass: "WAITER" }, null, []],
  ["blocked long ago", { lastSeenAt: ago(600), status: "REVOKED" }, null, []],
])("a device that is %s", (_case, fields, health, expected) => {
  const device = { ...till, ...fields };
  // Null must stay null here; spreading it would yield the default report and lose the cases
  // without one.
  const known = health && { ...report, ...health };
  const warnings = unsentWorkWarning(device, known, now);
  expect(warnings).toEqual(expected.map((text) => expect.stringMatching(text)));
  // The full warning must be the same paragraphs followed by the question itself, even when there
  // is nothing to warn about.
  expect(buildRevokeWarning(device, known, now)).toEqual([
    ...warnings,
    expect.stringMatching(/^¿Revocar "Caja 2"\? Quedará bloqueado/),
  ]);
});

// `expected &&` lets null through, so the last row demands exactly null. The first row also checks
// the age and the full stop after it.
test.each([
  [{ pendingSales: 2 }, '"Caja 2" tiene 2 ventas sin subir a la nube (informó hace 1 min). '],
  [{ pendingChanges: 3 }, '"Caja 2" tiene 3 cambios sin subir'],
  [{}, null],
])("a till that reported %o may be moved later: %s", (fields, expected) => {
  const refusal = moveRefusal(till, { ...report, ...fields }, now);
  expect(refusal).toEqual(expected && expect.stringContaining(expected));
});

test("an open shift names its cashiers and its sales", () => {
  const shifts = [
    { cashierName: "Rosa", salesCount: 1 },
    { cashierName: "Luis", salesCount: 0 },
    { cashierName: "Rosa", salesCount: 0 },
  ];
  // Rosa has two shifts but is named once, and 1 + 0 + 0 sales give the singular "1 venta".
  const [, shift, connected] = openShiftWarning(till, shifts, now);
  expect(shift).toBe('"Caja 2" tiene un turno abierto por Rosa, Luis con 1 venta.');
  expect(connected).toContain("está conectada ahora");
  // Silent for 15 minutes and never seen must both drop the sentence about being connected.
  for (const lastSeenAt of [ago(15), null]) {
    const warning = openShiftWarning({ ...till, lastSeenAt }, shifts, now);
    expect(warning.join()).not.toContain("está conectada ahora");
  }
});

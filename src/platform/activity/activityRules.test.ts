import { expect, test } from "vitest";
import {
  type ActivityPeriod,
  activityPeriodBounds,
  auditActionStyle,
  auditDetailText,
  type DayRange,
  groupAuditEntriesByDay,
} from "./activityRules";

const now = Date.parse("2025-03-10T00:30:00-05:00");
const day = (date: string) => `${date}T05:00:00.000Z`;

test.each<[ActivityPeriod, DayRange, string | null, string | null]>([
  ["ALL", { from: "", to: "" }, null, null],
  ["TODAY", { from: "", to: "" }, day("2025-03-10"), null],
  ["DAYS7", { from: "", to: "" }, day("2025-03-04"), null],
  ["RANGE", { from: "2025-03-20", to: "2025-03-10" }, day("2025-03-10"), day("2025-03-21")],
  ["RANGE", { from: "", to: "2025-03-10" }, null, day("2025-03-11")],
  ["RANGE", { from: "ayer", to: "" }, null, null],
])("%s with %o begins %s and ends before %s", (period, range, from, to) => {
  expect(activityPeriodBounds(period, now, range)).toEqual({ from, to });
});

test("lines stand under their day in Lima", () => {
  const entry = (id: string, createdAt: string) => ({ id, createdAt, action: "TENANT_CREATE" });
  const days = groupAuditEntriesByDay(
    [
      entry("late", "2025-03-10T04:30:00.000Z"),
      entry("new", "2025-03-10T05:10:00.000Z"),
      entry("same moment", "2025-03-10T05:10:00.000Z"),
      entry("old", "2025-03-03T15:00:00.000Z"),
      entry("older", "2024-12-30T15:00:00.000Z"),
    ],
    now,
  );
  expect(days.map(({ label }) => label)).toEqual([
    "Hoy",
    "Ayer",
    "Lunes, 03 de marzo",
    "Lunes, 30 de diciembre de 2024",
  ]);
  expect(days[0]?.entries.map(({ id }) => id)).toEqual(["new", "same moment"]);
  expect(auditActionStyle("NEW_CODE")).toEqual(["NEW_CODE", "neutral"]);
  const applied = { ...entry("x", ""), action: "PACK_BARCODES_APPLY", afterData: {} };
  expect(auditDetailText(applied)).toBe("0 productos");
});

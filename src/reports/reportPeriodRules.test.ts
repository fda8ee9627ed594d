/*
 * Checks which moments each report period takes in, with the clock fixed shortly before midnight
 * in Lima, when the date in UTC is already the next day.
 */
import { expect, test } from "vitest";
import { isWithin } from "#core/calendar";
import { type ReportPeriod, reportSpan } from "./reportPeriodRules";

/** 23:45 on the first of March in Lima. */
const now = new Date("2026-03-02T04:45:00.000Z");

/**
 * Newest first, and the expected names below follow this order. "week" and "month" lie exactly 7
 * and 30 days before now, with "before" and "old" one minute earlier; "day" is a date without a
 * time.
 */
const times = {
  tomorrow: "2026-03-02T05:00:00.000Z",
  today: "2026-03-02T04:30:00.000Z",
  morning: "2026-03-01T05:00:00.000Z",
  yesterday: "2026-03-01T04:59:00.000Z",
  day: "2026-02-28",
  week: "2026-02-23T04:45:00.000Z",
  before: "2026-02-23T04:44:00.000Z",
  month: "2026-01-31T04:45:00.000Z",
  old: "2026-01-31T04:44:00.000Z",
};

// WEEK and MONTH have a start but no end, so "tomorrow" is among them. Custom days given in
// reverse are swapped, and one missing day means all times.
test.each<[ReportPeriod, string, string, string]>([
  ["TODAY", "", "", "today morning"],
  ["YESTERDAY", "", "", "yesterday day"],
  ["WEEK", "", "", "tomorrow today morning yesterday day week"],
  ["MONTH", "", "", "tomorrow today morning yesterday day week before month"],
  ["CUSTOM", "2026-02-28", "2026-02-28", "yesterday day"],
  ["CUSTOM", "2026-03-01", "2026-02-28", "today morning yesterday day"],
  ["CUSTOM", "", "2026-02-28", Object.keys(times).join(" ")],
  ["ALL", "", "", Object.keys(times).join(" ")],
])("%s %s %s", (period, startDate, endDate, expected) => {
  const span = reportSpan({ period, startDate, endDate }, now);
  const found = Object.entries(times).filter(([, time]) => isWithin(time, span));
  expect(found.map(([name]) => name).join(" ")).toBe(expected);
});

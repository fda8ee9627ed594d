/*
 * Pins down the calendar of Lima, five hours behind UTC all year, whatever zone the device is set
 * to. The cases sit on the edges where mistakes show: midnight in Lima, ends of months, a leap
 * day, noon, and input that is missing or can't be read.
 */
import { expect, test } from "vitest";
import {
  addDays,
  dayRange,
  displayDate,
  displayDateTime,
  displayTime,
  formatDateTime,
  formatLongDate,
  formatShortDate,
  formatTime,
  isValidIsoDay,
  isWithin,
  limaDate,
  limaDateTime,
  limaDaysBetween,
  limaHour,
  minutesAgoText,
  minutesSince,
  momentOf,
  monthSpan,
  startOfDay,
} from "./calendar";

test("Peru's day changes at midnight there", () => {
  expect(limaDateTime("2024-03-01T04:59:59Z")).toEqual({ date: "2024-02-29", time: "23:59:59" });
  expect(limaDateTime("2024-03-01T05:00:07Z")).toEqual({ date: "2024-03-01", time: "00:00:07" });
  expect(displayDateTime("2024-03-01T05:00:07Z")).toBe("01/03/2024, 00:00");
});

test.each(["Asia/Tokyo", "UTC"])("a tablet set to %s has the days and hours of Lima", (zone) => {
  const { TZ } = process.env;
  process.env.TZ = zone;
  try {
    const lateEvening = "2026-07-01T04:30:00.000Z";
    // Without this the test could pass with the zone ignored. The moment is 13:30 in Tokyo and
    // 04:30 in UTC, but 23:30 in Lima.
    expect(new Date(lateEvening).getHours()).not.toBe(23); // the zone took effect
    expect([limaDate(lateEvening), limaHour(lateEvening)]).toEqual(["2026-06-30", 23]);
    expect([displayDateTime(lateEvening), formatTime(lateEvening)]).toEqual([
      "30/06/2026, 23:30",
      "11:30 PM",
    ]);
    expect(isWithin(lateEvening, monthSpan("2026-06"))).toBe(true);
    // A text without a zone is read as Lima time, not as that of the device.
    expect(momentOf("2026-06-30T23:30")?.toISOString()).toBe(lateEvening);
    expect(startOfDay("2026-06-30").toISOString()).toBe("2026-06-30T05:00:00.000Z");
  } finally {
    process.env.TZ = TZ;
  }
});

// February runs from 05:00Z on the 1st to before 05:00Z on March 1. Texts are compared, and a
// moment without milliseconds still falls on the right side because Z sorts after the dot.
test.each([
  ["2026-02-01T04:59:59.999Z", false],
  ["2026-02-01T05:00:00.000Z", true],
  ["2026-02-01T05:00:00Z", true],
  ["2026-03-01T04:59:59Z", true],
  ["2026-03-01T05:00:00Z", false],
  ["2026-02-01", true],
  ["2026-02-28", true],
  ["2026-03-01", false],
  ["", false],
  ["pronto", false],
])("%j lies in February: %s", (time, expected) => {
  expect(isWithin(time, monthSpan("2026-02"))).toBe(expected);
});

// Read as midnight in UTC, it would be 19:00 of the 6th in Lima.
test("what is a day already stays that day", () => {
  expect(limaDate("2024-05-07")).toBe("2024-05-07");
});

test("a moment that is missing or can't be read has no day and no text", () => {
  // map also passes the index as a second argument, which formatTime would take for hasSeconds;
  // the wrapper prevents that and covers the form with seconds.
  const texts = [
    limaDate,
    displayTime,
    displayDateTime,
    formatLongDate,
    formatShortDate,
    formatDateTime,
    (moment: Parameters<typeof formatTime>[0]) => formatTime(moment, true),
  ];
  for (const text of texts) {
    expect([undefined, null, "", "pronto", new Date(Number.NaN)].map(text)).toEqual(
      Array(5).fill(""),
    );
  }
});

test("counts calendar days, never backwards", () => {
  // Almost 26 hours, but from 22:00 on February 29 to 23:59 on March 1 in Lima: one change of
  // date.
  expect(limaDaysBetween("2024-03-01T03:00:00Z", "2024-03-02T04:59:00Z")).toBe(1);
  expect(limaDaysBetween("2024-03-05T12:00:00Z", "2024-03-01T12:00:00Z")).toBe(0);
  expect([addDays("2024-03-01", -1), addDays("2025-12-31", 1)]).toEqual([
    "2024-02-29",
    "2026-01-01",
  ]);
});

test("lists the days from one to another", () => {
  expect(dayRange("2024-02-28", "2024-03-01")).toEqual(["2024-02-28", "2024-02-29", "2024-03-01"]);
  // The length comes to -1 + 1 = 0; for an unreadable day it is NaN, which Array.from also takes
  // as 0.
  expect(dayRange("2024-03-02", "2024-03-01")).toEqual([]);
  expect(dayRange("pronto", "2024-03-01")).toEqual([]);
});

test("accepts only days that exist", () => {
  expect(["2024-02-29", "2026-12-31"].every(isValidIsoDay)).toBe(true);
  // A day must come back unchanged from addDays with 0. February 30 can't, whether the engine
  // refuses it or moves it into March.
  expect(["2026-02-29", "2026-02-30", "2026-13-01", "1-1-2026", ""].some(isValidIsoDay)).toBe(
    false,
  );
});

test("a day in digits", () => {
  expect(["2024-05-07", "", "mayo"].map(displayDate)).toEqual(["07/05/2024", "--/--/----", "mayo"]);
});

// These dates are built in the zone of the process while the texts are in Lima time, so the cases
// need a process running at Lima's offset. Months count from 0: 2 is March. Half past midnight and
// noon both have to show 12, not 00.
test.each([
  [
    new Date(2025, 2, 3, 0, 30),
    "Lunes, 03 de marzo de 2025",
    "03 Mar 2025 · 12:30 AM",
    "03/03/2025, 00:30",
  ],
  [
    new Date(2025, 11, 31, 12, 0),
    "Miércoles, 31 de diciembre de 2025",
    "31 Dic 2025 · 12:00 PM",
    "31/12/2025, 12:00",
  ],
  [
    new Date(2024, 8, 14, 13, 5),
    "Sábado, 14 de setiembre de 2024",
    "14 Set 2024 · 01:05 PM",
    "14/09/2024, 13:05",
  ],
])("%s as people read it", (time, long, short, digits) => {
  const stored = time.toISOString();
  expect([formatLongDate(stored), formatDateTime(stored), displayDateTime(stored)]).toEqual([
    long,
    short,
    digits,
  ]);
});

// Units are rounded down: 23:59:59 ago is 23 h, and 49 hours are 2 d. A moment 59 seconds ahead
// counts as 0 minutes.
test.each([
  [null, "sin dato"],
  ["ayer", "sin dato"],
  ["2026-07-01T13:00:59.000Z", "hace menos de 1 min"], // another device's clock is ahead
  ["2026-07-01T12:59:01.000Z", "hace menos de 1 min"],
  ["2026-07-01T12:01:00.000Z", "hace 59 min"],
  ["2026-06-30T13:00:01.000Z", "hace 23 h"],
  ["2026-06-29T12:00:00.000Z", "hace 2 d"],
])("%s was %s", (moment, text) => {
  expect(minutesAgoText(minutesSince(moment, Date.parse("2026-07-01T13:00:00.000Z")))).toBe(text);
});

import { expect, test } from "vitest";
import {
  addDays,
  dayRange,
  displayDate,
  displayDateTime,
  displayLimaDateTime,
  displayTime,
  formatDateTime,
  formatLocalDay,
  formatLongDate,
  formatShortDate,
  formatTime,
  isValidIsoDay,
  limaDate,
  limaDateTime,
  limaDaysBetween,
  minutesAgoText,
  minutesSince,
} from "./calendar";

test("Peru's day changes at midnight there", () => {
  expect(limaDateTime("2024-03-01T04:59:59Z")).toEqual({ date: "2024-02-29", time: "23:59:59" });
  expect(limaDateTime("2024-03-01T05:00:07Z")).toEqual({ date: "2024-03-01", time: "00:00:07" });
  expect(displayLimaDateTime("2024-03-01T05:00:07Z")).toBe("01/03/2024, 00:00");
});

test("the local day is the one of this device's calendar", () => {
  const days = [new Date(2024, 4, 7, 0, 0), new Date(2024, 4, 7, 23, 59).toISOString()];
  expect(days.map(formatLocalDay)).toEqual(["2024-05-07", "2024-05-07"]);
});

test("what is a day already stays that day in every zone", () => {
  expect([limaDate("2024-05-07"), formatLocalDay("2024-05-07")]).toEqual([
    "2024-05-07",
    "2024-05-07",
  ]);
});

test("a moment that is missing or can't be read has no day and no text", () => {
  const texts = [
    limaDate,
    formatLocalDay,
    displayTime,
    displayDateTime,
    displayLimaDateTime,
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
  expect(limaDaysBetween("2024-03-01T03:00:00Z", "2024-03-02T04:59:00Z")).toBe(1);
  expect(limaDaysBetween("2024-03-05T12:00:00Z", "2024-03-01T12:00:00Z")).toBe(0);
  expect([addDays("2024-03-01", -1), addDays("2025-12-31", 1)]).toEqual([
    "2024-02-29",
    "2026-01-01",
  ]);
});

test("lists the days from one to another", () => {
  expect(dayRange("2024-02-28", "2024-03-01")).toEqual(["2024-02-28", "2024-02-29", "2024-03-01"]);
  expect(dayRange("2024-03-02", "2024-03-01")).toEqual([]);
  expect(dayRange("pronto", "2024-03-01")).toEqual([]);
});

test("accepts only days that exist", () => {
  expect(["2024-02-29", "2026-12-31"].every(isValidIsoDay)).toBe(true);
  expect(["2026-02-29", "2026-02-30", "2026-13-01", "1-1-2026", ""].some(isValidIsoDay)).toBe(
    false,
  );
});

test("a day in digits", () => {
  expect(["2024-05-07", "", "mayo"].map(displayDate)).toEqual(["07/05/2024", "--/--/----", "mayo"]);
});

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

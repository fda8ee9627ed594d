/*
 * Tables of cases pin down when a schedule holds, which message a mistyped one gets and how one is
 * put into words. Each table feeds one pure function of the schedule rules, so the order of the
 * rows doesn't matter. The schedules above the tables are shared: two of them run past midnight,
 * one stays within its day.
 */
import { expect, test } from "vitest";
import type { SaleWindow } from "#core/db/records/product";
import { describeSchedule, scheduleMatchesAt, validateSchedule } from "./scheduleRules";

/**
 * An end earlier than the start means that the window crosses midnight. Saturday at 01:30 is
 * minute 90, before the end at minute 120, so the day that counts is still Friday, number 5.
 */
const fridayNight = { days: [5], hours: { from: "22:00", to: "02:00" } };
const marchNights = { validTo: "2025-03-31", hours: { from: "20:00", to: "01:00" } };
const afternoon = { hours: { from: "17:00", to: "19:00" } };

// 1 August 2025 was a Friday.
test.each<[string, Partial<SaleWindow>, string, boolean]>([
  ["on the evening", fridayNight, "2025-08-01T23:00", true],
  ["after midnight it still is Friday's", fridayNight, "2025-08-02T01:30", true],
  ["the end is out", fridayNight, "2025-08-02T02:00", false],
  ["not the next evening", fridayNight, "2025-08-02T22:30", false],
  ["what began on Thursday", fridayNight, "2025-08-01T01:00", false],
  ["the last night goes past its date", marchNights, "2025-04-01T00:30", true],
  ["the next one doesn't come", marchNights, "2025-04-01T20:30", false],
  ["the start is in", afternoon, "2025-08-01T17:00", true],
  ["the end is out", afternoon, "2025-08-01T19:00", false],
  ["every day chosen is every day", { days: [] }, "2025-08-01T12:00", true],
  ["hours that can't be read", { hours: { from: "5pm", to: "19:00" } }, "2025-08-01T18:00", false],
])("a schedule holds or not: %s", (_case, schedule, time, expected) => {
  // The times carry no offset, so Date reads them in the zone of the process, while the rules take
  // day and minute in Lima's time; the expected values suppose that both agree.
  expect(scheduleMatchesAt(schedule, new Date(time))).toBe(expected);
});

// The checks run in a fixed order and the first that fails gives the message: form of the dates,
// their order, the days, then the hours. "7:00" lacks its leading zero, and "24:00" is past the
// last hour that the clock pattern takes.
test.each<[Partial<SaleWindow>, string | undefined]>([
  [{ validFrom: "2025-02-31", validTo: "2025-02-31" }, undefined],
  [{ validFrom: "1/2/2025" }, "La fecha de inicio no es válida."],
  [{ validTo: "mañana" }, "La fecha de fin no es válida."],
  [
    { validFrom: "2025-02-02", validTo: "2025-02-01" },
    "La fecha de inicio es posterior a la de fin.",
  ],
  [{ days: [0, 7] }, "Hay un día que no es válido."],
  [{ hours: { from: "7:00", to: "19:00" } }, "El horario va como 17:00 a 19:00."],
  [{ hours: { from: "07:00", to: "24:00" } }, "El horario va como 17:00 a 19:00."],
  [{ hours: { from: "07:00", to: "07:00" } }, "El horario empieza y termina a la misma hora."],
  [fridayNight, undefined],
])("finds what is wrong with %j", (schedule, message) => {
  expect(validateSchedule(schedule)).toBe(message);
});

// Days come out in the order of comboWeekdays, Monday first, however they were given: [0, 6] reads
// "S D". All seven say no more than none would, so that part is left out.
test.each<[Partial<SaleWindow>, string]>([
  [
    { validFrom: "2025-05-01", validTo: "2025-05-31", days: [5, 4, 3, 2, 1], ...afternoon },
    "del 2025-05-01 al 2025-05-31, L M X J V, 17:00 a 19:00",
  ],
  [{ days: [0, 6] }, "S D"],
  [{ validFrom: "2025-05-01" }, "desde 2025-05-01"],
  [{ validFrom: null, validTo: "2025-05-01" }, "hasta 2025-05-01"],
  [{ days: [0, 1, 2, 3, 4, 5, 6] }, ""],
])("describes a schedule", (schedule, text) => {
  expect(describeSchedule(schedule)).toBe(text);
});

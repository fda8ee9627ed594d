/*
 * Pins down how a schedule of special IGV rates is looked up, checked and announced. Lookups go by
 * the day in Lima and fall back to 18 outside every period, refused schedules are compared with
 * their exact messages, and the warning is tested by its days left and by its text. Most cases are
 * built from two periods that join without a gap: one ends on 30 June 2026, the other starts the
 * next day and has no end.
 */
import { expect, test } from "vitest";
import type { IgvPeriod } from "#core/db/records/tenant";
import {
  igvEndingWarning,
  igvEndingWarningText,
  isValidIgvRate,
  todayIgvRate,
  validateIgvSchedule,
} from "./igvScheduleRules";

const half: IgvPeriod = { validFrom: "2026-01-01", validUntil: "2026-06-30", rate: "10" };
const openEnd: IgvPeriod = { validFrom: "2026-07-01", validUntil: null, rate: "12.50" };

// Lima is five hours behind UTC, so the period starts at 05:00Z. One second earlier it is still 31
// December there and 18 applies.
test.each([
  ["2026-01-01T04:59:59Z", "18"],
  ["2026-01-01T05:00:00Z", "10"],
  ["2026-07-01T03:00:00Z", "10"], // still June in Lima
  ["2026-07-01T05:00:00Z", "18"],
])("a sale at %s pays %s %%", (now, rate) => {
  expect(todayIgvRate([half], now)).toBe(rate);
});

test("without a special rate, and with one that never ends", () => {
  expect(todayIgvRate(undefined, 0)).toBe("18");
  expect(todayIgvRate([half, openEnd], "2090-01-01T12:00:00Z")).toBe("12.50");
});

test("accepts only rates that exist", () => {
  const refused = ["0", "18.01", "100", "10,5", ".5", "5.", "10.555", "-1", " 5"];
  expect(["18", "18.00", "0.01", "5.5"].every(isValidIgvRate)).toBe(true);
  expect(refused.some(isValidIgvRate)).toBe(false);
});

const overlap = "Los periodos que empiezan el 2026-01-01 y el 2026-06-30 se cruzan";
// The first two schedules are given latest first, so they also show that periods are sorted before
// neighbours are compared.
test.each<[string, IgvPeriod[], string[]]>([
  ["one after the other", [openEnd, half], []],
  ["a shared day", [{ ...openEnd, validFrom: "2026-06-30" }, half], [overlap]],
  [
    "a wrong period hides overlaps",
    [half, half, { validFrom: "x", validUntil: "2026-02-30", rate: "19" }],
    [
      "Periodo 3: fecha de inicio invalida",
      "Periodo 3: fecha de fin invalida",
      "Periodo 3: termina antes de empezar",
      "Periodo 3: la tasa debe ser mayor que 0 y hasta 18, con 2 decimales como maximo",
    ],
  ],
])("a schedule with %s", (_case, periods, problems) => {
  expect(validateIgvSchedule(periods)).toEqual(problems);
});

// From 31 May to 30 June is 30 days, the longest distance that still warns. Undefined stands for
// no warning at all, while 0 is a warning on the last day.
test.each<[string, string, IgvPeriod[], number | undefined]>([
  ["31 days before", "2026-05-30", [half], undefined],
  ["30 days before", "2026-05-31", [half], 30],
  ["on the last day", "2026-06-30", [half], 0],
  ["with another period to follow", "2026-06-30", [half, openEnd], undefined],
  ["for the usual rate", "2026-06-30", [{ ...half, rate: "18.00" }], undefined],
  ["without an end", "2026-08-01", [openEnd], undefined],
])("warns %s?", (_case, day, schedule, daysLeft) => {
  expect(igvEndingWarning(schedule, `${day}T12:00:00Z`)?.daysLeft).toBe(daysLeft);
});

test("the warning says what happens next", () => {
  const warning = igvEndingWarning([{ ...half, rate: "10.50" }], "2026-06-30T12:00:00Z");
  expect(warning && igvEndingWarningText(warning)).toBe(
    "La tasa de IGV de 10.5 % termina hoy. Desde el 01/07/2026 se cobrara 18 % si no se carga otro periodo: consulte a su contador y pida el cambio a soporte.",
  );
});

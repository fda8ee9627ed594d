/*
 * Checks which years and months can be chosen at a given moment, how a period is written, and
 * where its range ends.
 */
import { expect, test } from "vitest";
import {
  exportPeriodLabel,
  exportYears,
  lastExportMonth,
  monthsOfPeriod,
  periodRange,
  periodStamp,
} from "./exportPeriodRules";

/**
 * Months count from 0 here, so this is 7 March.
 */
const now = new Date(2025, 2, 7);

test("in March 2025 one chooses up to March, and every month of the years before", () => {
  expect(exportYears(now)).toEqual([2025, 2024, 2023, 2022, 2021]);
  expect([2025, 2024].map((year) => lastExportMonth(year, now))).toEqual([2, 11]);
  const months = (year: number) => monthsOfPeriod({ kind: "YEAR", year }, now);
  // No month of 2026 has begun by then, so its list is empty.
  expect([2024, 2025, 2026].map((year) => months(year).length)).toEqual([12, 3, 0]);
  expect(months(2024)[8]?.name).toBe("SETIEMBRE");
});

test("a period names its files and sheets, and ends where the next begins", () => {
  const december = { kind: "MONTH", year: 2024, month: 11 } as const;
  const year = { kind: "YEAR", year: 2024 } as const;
  expect([december, year].map(exportPeriodLabel)).toEqual(["DICIEMBRE 2024", "AÑO 2024"]);
  expect([december, year].map(periodStamp)).toEqual(["2024-12", "2024"]);
  // The end is exclusive: December ends at the first moment of the next year's January.
  expect(periodRange(december)).toEqual({ from: new Date(2024, 11, 1), to: new Date(2025, 0, 1) });
  expect(periodRange(year)).toEqual({ from: new Date(2024, 0, 1), to: new Date(2025, 0, 1) });
});

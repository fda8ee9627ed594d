/*
 * Runs each formatter over a list of inputs at once, so rounding, dropped zeros, signs and the
 * fallbacks for NaN, undefined and unreadable text are compared together.
 */
import { expect, test } from "vitest";
import { formatOrderDate, formatOrderQuantity, formatPercentChange } from "./orderFormat";

test("quantities, changes and days of an order", () => {
  expect([12, 2.5, 3.333, 2.999, Number.NaN].map(formatOrderQuantity)).toEqual([
    "12",
    "2.5",
    "3.33",
    "3",
    "0",
  ]);
  expect([undefined, 0, 4, -20].map(formatPercentChange)).toEqual([
    "-",
    "0 %",
    "+4.0 %",
    "-20.0 %",
  ]);
  expect(["2026-03-05T23:59:00.000Z", "mañana", undefined].map(formatOrderDate)).toEqual([
    "05/03/2026",
    "-",
    "-",
  ]);
});

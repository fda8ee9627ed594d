import { expect, test } from "vitest";
import {
  divideRounded,
  formatFixed,
  multiplyRounded,
  parseNumberInput,
  parseNumberOrZero,
  percentOf,
  roundTo,
  subtractRounded,
  sumRounded,
} from "./numbers";

test.each([
  [1.005, 2, 1.01],
  [2.675, 2, 2.68],
  [-2.5, 0, -3],
  [-0.001, 2, 0],
  [Number.NaN, 2, Number.NaN],
])("rounds the printed decimal of %d to %d places", (value, places, expected) => {
  expect(roundTo(value, places)).toBe(expected);
});

test("adds, subtracts and multiplies what people see, not what doubles hold", () => {
  expect(sumRounded([0.1, 0.2], 2)).toBe(0.3);
  expect(sumRounded([], 2)).toBe(0);
  expect(sumRounded([1, Number.NaN], 2)).toBeNaN();
  expect(sumRounded(Array(150_000).fill(0.1), 2)).toBe(15_000); // the lines of some years
  expect(subtractRounded(0.3, 0.1, 2)).toBe(0.2);
  expect(multiplyRounded(1.15, 3, 2)).toBe(3.45);
  expect(multiplyRounded(0.45, 24.9, 2)).toBe(11.21);
});

test("a part of nothing is nothing", () => {
  expect(divideRounded(1, 0, 2)).toBe(0);
  expect(divideRounded(-2, 3, 2)).toBe(-0.67);
  expect([percentOf(1, 3), percentOf(2, 3), percentOf(1, 0)]).toEqual([33.3, 66.7, 0]);
});

test.each([
  ["12.", 12],
  ["1,5", 1.5],
  ["-.5", -0.5],
  [" 7 ", 7],
  ["1,234.5", Number.NaN],
  ["", Number.NaN],
  [undefined, Number.NaN],
  ["doce", Number.NaN],
  [3, 3],
])("reads %j as typed", (typed, expected) => {
  expect(parseNumberInput(typed)).toBe(expected);
  expect(parseNumberOrZero(typed)).toBe(Number.isNaN(expected) ? 0 : expected);
});

test("writes a fixed number of places", () => {
  expect([formatFixed(-2.5, 0), formatFixed(1.005, 2), formatFixed(Number.NaN, 2)]).toEqual([
    "-3",
    "1.01",
    "NaN",
  ]);
});

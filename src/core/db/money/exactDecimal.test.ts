import { expect, test } from "vitest";
import {
  decimalFromNumber,
  decimalsEqual,
  divideHalfAway,
  formatScaled,
  parseDecimal,
  rescaleDecimal,
  trimDecimalZeros,
} from "./exactDecimal";

test.each([
  [" -12.50 ", -1250n, 2],
  ["+0.000", 0n, 3],
  ["18", 18n, 0],
])("reads the decimal text %j", (text, mantissa, scale) => {
  expect(parseDecimal(text)).toEqual({ mantissa, scale });
});

test.each(["1e5", "12.", ".5", "1,5", "1 000", ""])("refuses %j as a decimal", (text) => {
  expect(() => parseDecimal(text)).toThrow(`Decimal invalido: "${text}"`);
});

test("refuses more than 20 places", () => {
  const text = `0.${"1".repeat(21)}`;
  expect(() => parseDecimal(text)).toThrow(`Demasiados decimales: "${text}"`);
});

test.each([
  [1e-7, 1n, 7],
  [2.675, 2675n, 3],
  [1e21, 10n ** 21n, 0],
  [1.5e-21, 0n, 20],
  [0.0000012345678901234567, 123456789012346n, 20],
  [-0.285, -285n, 3],
])("takes the decimal that %d prints as", (value, mantissa, scale) => {
  expect(decimalFromNumber(value)).toEqual({ mantissa, scale });
});

test.each([
  [5n, 10n, 1n],
  [-5n, 10n, -1n],
  [4n, 10n, 0n],
  [-4n, 10n, 0n],
  [15n, 10n, 2n],
  [7n, -2n, -4n],
])("rounds %d / %d half away from zero", (dividend, divisor, expected) => {
  expect(divideHalfAway(dividend, divisor)).toBe(expected);
});

test.each([
  [-5n, 2, "-0.05"],
  [0n, 2, "0.00"],
  [1234n, 0, "1234"],
])("writes %d at %d places", (mantissa, places, text) => {
  expect(formatScaled(mantissa, places)).toBe(text);
});

test("refuses a number of places that isn't whole", () => {
  expect(() => rescaleDecimal(parseDecimal("1"), 1.5)).toThrow("Exponente invalido: 1.5");
});

test("compares and trims decimal texts by value", () => {
  expect(decimalsEqual("18", "18.00")).toBe(true);
  expect(decimalsEqual("18", "18.01")).toBe(false);
  const trimmed = ["18.00", "+10.50", "007", "-0.0", "100"].map(trimDecimalZeros);
  expect(trimmed).toEqual(["18", "10.5", "7", "0", "100"]);
});

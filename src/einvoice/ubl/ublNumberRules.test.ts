/*
 * Pins how numbers and the legend of the total are written. The two number writers must agree
 * wherever nothing is rounded; elsewhere the till's writer throws and the other still gives a
 * text.
 */
import { expect, test } from "vitest";
import { amountLegendWords, formatUblNumber, roundedUblNumber } from "./ublNumberRules";

test.each([
  ["18.00", "18"],
  ["8.50", "8.5"],
  ["0.125", "0.125"],
  ["0.0001", "0.0001"],
  ["0.00", "0"],
  ["1234.5678901234", "1234.5678901234"],
])("%s is written %s", (text, written) => {
  expect(formatUblNumber(text)).toBe(written);
  expect(roundedUblNumber(text)).toBe(written);
});

// The first has 15 digits and loses its last decimal by rounding. The second is refused for its
// leading zeros, not its length. The third has 15 digits but no decimals to give up, so it stays
// whole.
test.each([
  ["12345.6779661017", "12345.677966102"],
  ["0.00001", "0.00001"],
  ["123456789012345", "123456789012345"],
])("%s is left to the service, which writes %s", (text, written) => {
  expect(() => formatUblNumber(text)).toThrow();
  expect(roundedUblNumber(text)).toBe(written);
});

// Amounts are in cents. UN becomes UNO only at the very end, so 21,021 keeps its VEINTIUN before
// MIL.
test.each([
  [50, "CERO CON 50/100"],
  [100, "UNO CON 00/100"],
  [100_100, "MIL UNO CON 00/100"],
  [2_102_116, "VEINTIUN MIL VEINTIUNO CON 16/100"],
  [1600, "DIECISEIS CON 00/100"],
  [3_100_000_000, "TREINTA Y UN MILLONES CON 00/100"],
  [10_010_000, "CIEN MIL CIEN CON 00/100"],
  [250_000_000, "DOS MILLONES QUINIENTOS MIL CON 00/100"],
])("%d centimos are %s", (amount, words) => {
  expect(amountLegendWords(amount)).toBe(`SON: ${words} SOLES`);
});

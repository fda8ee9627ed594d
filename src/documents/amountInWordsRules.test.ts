/*
 * Checks the legend of numberToWords where the Spanish wording changes form, such as 100 against
 * 101, and for rounded, negative and NaN amounts.
 */
import { expect, test } from "vitest";
import { numberToWords } from "./amountInWordsRules";

test.each([
  [0, "CERO Y 00"],
  [0.5, "CERO Y 50"],
  [1.005, "UN Y 01"],
  [-12.5, "DOCE Y 50"],
  [16, "DIECISÉIS Y 00"],
  [20, "VEINTE Y 00"],
  [21, "VEINTIUN Y 00"],
  [31, "TREINTA Y UN Y 00"],
  [100, "CIEN Y 00"],
  [101, "CIENTO UN Y 00"],
  [299, "DOSCIENTOS NOVENTA Y NUEVE Y 00"],
  [1000, "MIL Y 00"],
  [2500.75, "DOS MIL QUINIENTOS Y 75"],
  [100_000, "CIEN MIL Y 00"],
  [999_999.99, "NOVECIENTOS NOVENTA Y NUEVE MIL NOVECIENTOS NOVENTA Y NUEVE Y 99"],
  [1_000_000, "UN MILLON Y 00"],
  [2_001_000, "DOS MILLONES MIL Y 00"],
  [21_000_015.3, "VEINTIUN MILLONES QUINCE Y 30"],
  [Number.NaN, "CERO Y 00"],
])("%d soles: %s", (amount, words) => {
  // The fixed start and end are added here, so the table holds only what varies.
  expect(numberToWords(amount)).toBe(`SON: ${words}/100 SOLES`);
});

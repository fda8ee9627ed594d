/*
 * Fixes the wording of an average: none, under one day, and rounded to one decimal.
 */
import { expect, test } from "vitest";
import { averageDaysText } from "./summaryTextRules";

test.each([
  [null, "Sin entregas"],
  [0.4, "Menos de 1 día"],
  [1, "1.0 días"],
  [2.25, "2.3 días"],
])("an average of %s reads %s", (days, text) => {
  expect(averageDaysText(days)).toBe(text);
});

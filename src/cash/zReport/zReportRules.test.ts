import { expect, test } from "vitest";
import { differenceText } from "../differenceRules";
import { cashVerdict, discrepancyText } from "./zReportRules";

// One centimo is a difference, on the screen and on paper.
test.each([
  [0, "Cuadrado", "CAJA CUADRADA (S/ 0.00)", undefined],
  [0.01, "Sobra S/ 0.01", "SOBRANTE EFECTIVO: + S/ 0.01", "+ S/ 0.01"],
  [-5, "Falta S/ 5.00", "FALTANTE EFECTIVO: S/ -5.00", "S/ -5.00"],
])("a difference of %d", (difference, onScreen, onPaper, discrepancy) => {
  expect(differenceText(difference).text).toBe(onScreen);
  expect(cashVerdict(difference).text).toBe(onPaper);
  expect(discrepancyText(difference)).toBe(discrepancy);
});

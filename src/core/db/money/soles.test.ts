import { expect, test } from "vitest";
import {
  moneyText,
  parseAmountInput,
  parseQuantityInput,
  readableOrZero,
  sumSoles,
  typedAmountError,
  withoutCurrency,
} from "./soles";

test.each([
  ["12,5", 12.5],
  [" 12. ", 12],
  [".5", 0.5],
  ["-.5", -0.5],
  ["1.005", 1.01],
  ["1.234,5", 0],
  ["1,200", 0], // nobody means 1.20
  ["0,045", 0.05],
  ["+5", 0],
  ["abc", 0],
  ["", 0],
  ["9".repeat(30), 0],
  [`1.${"1".repeat(30)}`, 1.11],
])("a field that holds %j reads %d", (text, amount) => {
  expect(parseAmountInput(text)).toBe(amount);
});

const thousands = "Escribe los miles sin coma: 1250.";
const noAmount = "Escribe un monto, por ejemplo 2.50.";

test.each([
  ["S/ 4.50", "S/", "4.50", undefined],
  [" s/. 4,50 ", "S/", "4,50 ", undefined],
  ["S/.50", "S/", "50", undefined],
  ["S/ .50", "S/", ".50", undefined],
  ["S/ 1,250", "S/", "1,250", thousands],
  ["S/.", "S/", "S/.", noAmount], // the amount is still to come
  ["S/ cuatro", "S/", "S/ cuatro", noAmount],
  ["4.50 c/u", "S/", "4.50 c/u", noAmount],
  ["$ 4.50", "S/", "$ 4.50", noAmount],
  ["1 250", "S/", "1 250", noAmount],
  ["S/ 1.250,50", "S/", "1.250,50", noAmount],
  ["-", "S/", "-", undefined],
  [",", "S/", ",", undefined],
  ["US$ 4.50", "$", "4.50", undefined],
  ["S/ 4.50", "$", "S/ 4.50", noAmount],
  ["", "S/", "", undefined],
])("%j that comes into a field for %s is %j", (text, sign, amount, error) => {
  expect(withoutCurrency(text, sign)).toBe(amount);
  expect(typedAmountError(amount)).toBe(error);
});

test.each([
  ["1,000", "UND", Number.NaN],
  ["1,000", "Caja x12", Number.NaN],
  ["5,000", "GR", Number.NaN],
  ["1,000", undefined, Number.NaN],
  ["1,250", "KG", 1.25],
  ["1,5", "UND", 1.5],
  ["1000", "UND", 1000],
])("%s of what is counted in %s are %d", (text, unit, quantity) => {
  expect(parseQuantityInput(text, unit)).toBe(quantity);
});

test("a barcode that stands as a price is no amount, and figures leave it out", () => {
  const stored = [2.5, 357_112_104_567_890, -1, 1e17];
  expect(stored.map((amount) => moneyText(amount))).toEqual([
    "S/ 2.50",
    "Monto no válido",
    "-S/ 1.00",
    "Monto no válido",
  ]);
  expect(sumSoles(stored.map(readableOrZero))).toBe(1.5);
  expect(() => sumSoles(stored)).toThrow("Monto fuera del rango");
});

import { expect, test } from "vitest";
import { moneyText, parseAmountInput, readableOrZero, sumSoles } from "./soles";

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

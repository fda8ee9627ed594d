import { expect, test } from "vitest";
import {
  addCents,
  allocateCents,
  centsToSoles,
  divideCents,
  formatCents,
  formatMoney,
  multiplyCents,
  parseAmountCents,
  percentOfCents,
  subtractCents,
  toCents,
  toCentsOrZero,
} from "./cents";

test("turns soles into centimos by their printed decimal", () => {
  expect([0.285, -0.285, 0.1 + 0.2, 1.005].map(toCents)).toEqual([29, -29, 30, 101]);
  expect(toCentsOrZero(Number.NaN)).toBe(0);
  expect(() => toCents(Number.NaN)).toThrow("Numero no finito: NaN");
  expect(() => toCents(1e21)).toThrow("Monto fuera del rango seguro de centimos");
});

test.each([
  ["S/ 12.50", 1250],
  ["12.5", 1250],
  ["S/12", 1200],
  ["-3", -300],
])("reads the amount %j", (text, cents) => {
  expect(parseAmountCents(text)).toBe(cents);
});

test.each([
  ["12.500", 'Monto con mas de 2 decimales: "12.500"'],
  [" S/ 12", 'Decimal invalido: " S/ 12"'],
  ["S/ doce", 'Decimal invalido: "doce"'],
])("refuses the amount %j", (text, message) => {
  expect(() => parseAmountCents(text)).toThrow(message);
});

test("adds and subtracts whole centimos only", () => {
  expect(addCents()).toBe(0);
  expect(addCents(10, 20, -5)).toBe(25);
  expect(subtractCents(5, 10)).toBe(-5);
  expect(() => addCents(1.5)).toThrow("Centimos invalidos: 1.5");
  expect(() => addCents(Number.MAX_SAFE_INTEGER, 1)).toThrow("fuera del rango");
});

test("multiplies, divides and takes percentages with one rounding", () => {
  expect(multiplyCents(250, "1.5")).toBe(375);
  expect([multiplyCents(3, 0.5), multiplyCents(-3, 0.5)]).toEqual([2, -2]);
  expect(percentOfCents(1000, "18")).toBe(180);
  expect(divideCents(100, 3)).toBe(33);
  expect(() => divideCents(100, 0)).toThrow("Division por cero");
});

test.each([
  [100, [1, 1, 1], [34, 33, 33]],
  [-100, [1, 1, 1], [-34, -33, -33]],
  [10, [0, 0], [5, 5]],
  [7, ["0.5", "0.25", "0.25"], [3, 2, 2]],
  [3, [0, 0], [2, 1]],
  [999, [42], [999]],
])("splits %d centimos by %j", (total, weights, parts) => {
  expect(allocateCents(total, weights)).toEqual(parts);
});

test("refuses a split among nobody or by negative weights", () => {
  expect(() => allocateCents(1, [])).toThrow("No hay partes para repartir");
  expect(() => allocateCents(1, [2, -1])).toThrow("Los pesos del reparto no pueden ser negativos");
});

test("writes amounts", () => {
  expect([formatCents(-5), formatCents(123456)]).toEqual(["-0.05", "1234.56"]);
  expect([formatMoney(-5), formatMoney(0), formatMoney(1250, "$")]).toEqual([
    "-S/ 0.05",
    "S/ 0.00",
    "$ 12.50",
  ]);
  expect(centsToSoles(1250)).toBe(12.5);
});

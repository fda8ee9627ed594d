import { expect, test } from "vitest";
import { testServiceLine } from "../../../testing/serviceRecords";
import {
  isAboveBudgetedCost,
  outsidePartPaymentText,
  partCostInput,
  payPendingPart,
} from "./partPurchaseRules";

test.each([
  ["12,5", 1250],
  ["80", 8000],
  ["12.505", "Escribe el costo con hasta 2 decimales"],
  ["", "Escribe el costo con hasta 2 decimales"],
  ["0", "Escribe cuánto te costó"],
  ["-3", "Escribe cuánto te costó"],
])("a cost typed as %j", (text, expected) => {
  const cost = () => partCostInput(text);
  if (typeof expected === "number") expect(cost()).toBe(expected);
  else expect(cost).toThrow(expected);
});

test("what a part was to cost stays in sight, and more than that is noticed", () => {
  const battery = testServiceLine({
    kind: "OUTSIDE_PART",
    unitCostCents: 6500,
    partPurchase: { paidWith: "PENDING" },
  });
  const isAbove = (typed: string) => isAboveBudgetedCost(battery, typed);
  expect(["65", "65,01", "200", "nada"].map(isAbove)).toEqual([false, true, true, false]);
  const payer = { by: "user-1", at: "2026-07-02T16:00:00.000Z" };
  const pay = (cents: number) => payPendingPart(battery, "DIGITAL", payer, undefined, cents);
  expect(outsidePartPaymentText(pay(20000))).toBe(
    "Pagado por Yape S/ 200.00 (presupuestado S/ 65.00)",
  );
  expect(outsidePartPaymentText(pay(6500))).toBe("Pagado por Yape S/ 65.00");
  expect(isAboveBudgetedCost({ ...battery, unitCostCents: 0 }, "65")).toBe(false);
});

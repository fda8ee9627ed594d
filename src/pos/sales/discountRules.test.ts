import { expect, test } from "vitest";
import {
  belowCostLines,
  type DiscountMode,
  lineDiscountAmount,
  spreadTicketDiscount,
} from "./discountRules";

test.each<[number, DiscountMode, string, number]>([
  [12.35, "PERCENT", "10", 1.24],
  [12.35, "PERCENT", "150", 12.35],
  [12.35, "PERCENT", "12,5", 1.54],
  [12.35, "AMOUNT", "2,5", 2.5],
  [12.35, "AMOUNT", "20", 12.35],
  [12.35, "AMOUNT", "gratis", 0],
  [12.35, "AMOUNT", "-5", 0],
  [12.35, "PERCENT", "-5", 0],
])("on %d soles, %s %j takes off %d", (listAmount, mode, text, discount) => {
  expect(lineDiscountAmount(listAmount, mode, text)).toBe(discount);
});

test("a discount on the ticket reaches its lines to the centimo", () => {
  expect(spreadTicketDiscount([10, 10, 10], "AMOUNT", "1")).toEqual([0.34, 0.33, 0.33]);
  expect(spreadTicketDiscount([10, 0, 5], "PERCENT", "100")).toEqual([10, 0, 5]);
  expect(spreadTicketDiscount([10, 5], "AMOUNT", "")).toEqual([0, 0]);
  expect(spreadTicketDiscount([], "AMOUNT", "1")).toEqual([]);
});

test("warns of the lines that a discount takes below their cost", () => {
  const lines = [
    { listAmount: 10, discount: 3, cost: 7.5 },
    { listAmount: 10, discount: 2.5, cost: 7.5 },
    { listAmount: 5, discount: 0, cost: 9 },
    { listAmount: 5, discount: 5, cost: 0 },
  ];
  expect(belowCostLines(lines)).toEqual([{ index: 0, loss: 0.5 }]);
});

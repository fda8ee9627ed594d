import { expect, test } from "vitest";
import { parseAmountInput } from "./soles";

test.each([
  ["12,5", 12.5],
  [" 12. ", 12],
  [".5", 0.5],
  ["-.5", -0.5],
  ["1.005", 1.01],
  ["1.234,5", 0],
  ["+5", 0],
  ["abc", 0],
  ["", 0],
  ["9".repeat(30), 0],
  [`1.${"1".repeat(30)}`, 1.11],
])("a field that holds %j reads %d", (text, amount) => {
  expect(parseAmountInput(text)).toBe(amount);
});

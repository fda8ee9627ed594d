import { expect, test } from "vitest";
import { documentTotal } from "./purchaseTaxRules";

const lines = [{ subtotal: 84.74 }, { subtotal: 16.95 }];

test.each([
  ["prices with IGV", false, null, 101.69],
  ["prices without it", true, null, 119.99],
  ["the printed total, a centimo away by rounding", true, 120, 120],
  ["the lines, where the paper says something else", true, 130, 119.99],
])("a document costs %s", (_case, pricesWithoutIgv, printed, total) => {
  expect(documentTotal(lines, pricesWithoutIgv, printed)).toBe(total);
});

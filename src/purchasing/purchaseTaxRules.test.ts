import { expect, test } from "vitest";
import { documentTotal } from "./purchaseTaxRules";

const lines = [{ subtotal: 84.74 }, { subtotal: 16.95 }];

test.each([
  ["prices with IGV", false, null, null, 101.69],
  ["prices without it", true, null, null, 119.99],
  ["the printed total, a centimo away by rounding", true, 120, 18.31, 120],
  ["the lines, where the paper says something else", true, 130, 18.31, 119.99],
  ["the printed total, where only one of them is taxed", true, 104.74, 3.05, 104.74],
])("a document costs %s", (_case, pricesWithoutIgv, total, igv, expected) => {
  expect(documentTotal(lines, pricesWithoutIgv, { total, igv })).toBe(expected);
});

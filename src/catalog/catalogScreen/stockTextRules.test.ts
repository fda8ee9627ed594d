/*
 * Pins down how a stock, a margin and a deletion are put into words and colours, largely by tables
 * of cases that sit near the borders between two answers. The products come from testProduct with
 * just the fields that matter replaced, so a case that names no unit relies on the default there.
 */
import { expect, test } from "vitest";
import type { Product } from "#core/db/records/product";
import { testProduct } from "../../../testing/records";
import {
  deletionWarning,
  marginText,
  matchesStockFilter,
  phoneStockText,
  phoneStockTone,
  type StockFilter,
  stockBadge,
} from "./stockTextRules";

// The borders are 0 and 5: exactly 5 is still LOW, 5.5 is IN.
test.each<[stock: number, filters: StockFilter[], tone: string]>([
  [-1, ["ALL"], "danger"],
  [0, ["ALL", "OUT"], "warning"],
  [0.5, ["ALL", "LOW"], "warning"],
  [5, ["ALL", "LOW"], "warning"],
  [5.5, ["ALL", "IN"], "neutral"],
])("a stock of %d is found under %j and is %s on a phone", (currentStock, filters, tone) => {
  const all: StockFilter[] = ["ALL", "IN", "LOW", "OUT"];
  const product = testProduct({ currentStock });
  // filter keeps the order of all, so the expected lists have to follow ALL, IN, LOW, OUT.
  expect(all.filter((filter) => matchesStockFilter(product, filter))).toEqual(filters);
  expect(phoneStockTone(product)).toBe(tone);
});

// The badge rounds 3.456 to 3.46 and names "und"; the phone does neither. For the badge 0 is the
// worst case and below zero a warning.
test.each<[Partial<Product>, variant: string, text: string, phoneText: string]>([
  [{ currentStock: 0, unit: "KG" }, "danger", "Agotado", "0 kg"],
  [{ currentStock: -2 }, "warning", "-2 und", "-2"],
  [{ currentStock: 3.456, unit: "KG" }, "warning", "3.46 kg", "3.456 kg"],
  [{ currentStock: 8 }, "success", "8 und", "8"],
])("%j is a badge and a phone's figure", (fields, variant, text, phoneText) => {
  const product = testProduct(fields);
  expect(stockBadge(product)).toEqual({ variant, text });
  expect(phoneStockText(product)).toBe(phoneText);
});

test("a dish is neither sold out nor in stock", () => {
  const dish = testProduct({ isMenuItem: true, currentStock: 0 });
  expect(stockBadge(dish)).toBeUndefined();
  expect([phoneStockText(dish), phoneStockTone(dish)]).toEqual(["—", "neutral"]);
  expect([matchesStockFilter(dish, "OUT"), matchesStockFilter(dish, "ALL")]).toEqual([false, true]);
});

test("a record without a unit counts pieces", () => {
  // Takes the key out altogether, which the type doesn't allow for, hence the cast below.
  const { unit: _, ...product } = testProduct({ currentStock: 8 });
  expect(stockBadge(product as Product)?.text).toBe("8 u");
});

// 0.4 and 0.18 give 0.22 / 0.4 = 55%. A price of 0 gives 0% instead of a division by zero, and a
// loss stays negative: (1 - 1.5) / 1 = -50%.
test.each([
  [2, 0, "–"],
  [0.4, 0.18, "55%"],
  [0, 1, "0%"],
  [1, 1.5, "-50%"],
])("sold at %d and bought at %d, %s stays", (price, costPrice, expected) => {
  expect(marginText({ price, costPrice })).toBe(expected);
});

test("whoever deletes something hears what is lost with it", () => {
  const water = testProduct({ currentStock: 72 });
  const orders = [{ orderNumber: "OC-000006" }, { orderNumber: "OC-000008" }];
  expect(deletionWarning(water, [])).toBe("Hay 72 UND en stock.");
  // With a stock below zero there is nothing on the shelf to lose, so just the orders are named.
  expect(deletionWarning({ ...water, currentStock: -1 }, orders)).toBe(
    "Está por llegar con OC-000006, OC-000008: ya no se podrá recibir.",
  );
  expect(deletionWarning({ ...water, currentStock: 0 }, [])).toBe("");
});

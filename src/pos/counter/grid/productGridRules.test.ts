/*
 * Checks the grid's category chips, search, stock limits and stock labels, and the rules for
 * typing a quantity. Three products and one box serve the grid tests, and the stock cases copy the
 * soda with another stock.
 */
import { expect, test } from "vitest";
import { testProduct } from "../../../../testing/records";
import {
  canSellOneMore,
  categoryChoices,
  filterGridProducts,
  stockLabel,
} from "./productGridRules";
import { editQuantityText, pressQuantityKey } from "./quantityEntryRules";

const box = { id: "box", name: "Caja", unitsPerPackage: 12, price: 40, barcode: "88A" };
/**
 * Capitals and an accent in the name let the searches "pan F" and "frances" show that neither
 * matters.
 */
const bread = testProduct({ id: "bread", name: "PAN francés", category: "Panes", barcode: "775" });
const soda = testProduct({ id: "soda", name: "Gaseosa", category: "Bebidas", packagings: [box] });
const loose = testProduct({ id: "loose", name: "Sin categoría", category: "" });
const products = [bread, soda, loose];

test("the chips stay where they are, whatever a product is called", () => {
  expect(categoryChoices([...products, bread])).toEqual(["Todos", "Bebidas", "Panes"]);
});

test.each([
  ["Todos", "", ["bread", "soda", "loose"]],
  ["Todos", "pan F", ["bread"]],
  ["Todos", "frances", ["bread"]],
  ["Todos", "75", ["bread"]],
  ["Todos", "8A", ["soda"]],
  ["Todos", "8a", []],
  ["Bebidas", "a", ["soda"]],
])("in %s, %s finds %j", (category, search, expected) => {
  // "75" is found inside the code 775 and "8A" inside the box's 88A. "8a" finds nothing, because
  // codes keep their case.
  expect(filterGridProducts(products, category, search).map(({ id }) => id)).toEqual(expected);
});

test("one more needs stock that the ticket doesn't hold yet, unless it is a dish", () => {
  const stocked = { ...soda, currentStock: 30 };
  // 30 less 18 leaves exactly the 12 units of a box; half a unit more in the ticket leaves 11.5,
  // which is too few.
  expect(canSellOneMore(stocked, box, 18, false)).toBe(true);
  expect(canSellOneMore(stocked, box, 18.5, false)).toBe(false);
  expect(canSellOneMore(stocked, box, 24, true)).toBe(true);
  expect(canSellOneMore(stocked, undefined, 29, false)).toBe(true);
  expect(canSellOneMore(stocked, undefined, 30, false)).toBe(false);
  const soup = { ...soda, currentStock: 0, isMenuItem: true };
  expect([box, undefined].map((size) => canSellOneMore(soup, size, 1, false))).toEqual([
    true,
    true,
  ]);
  // The sale would refuse it.
  expect(canSellOneMore({ ...soda, currentStock: 11.9996 }, box, 0, false)).toBe(false);
});

test("stock is shown whole, or with two decimals", () => {
  expect([184, 3.2, -1, 6.355].map(stockLabel)).toEqual(["184", "3.20", "-1", "6.36"]);
});

test.each([
  ["", "1,5", "1.5"],
  ["1.5", "1.5a", "1.5"],
  ["1.234", "1.2345", "1.234"],
  ["123", "1234", "123"],
  ["1.2", "1.2.", "1.2"],
  ["1", "", ""],
])("typing turns %s into %s: %s", (current, edited, expected) => {
  // A refused edit gives back the current text whole: a fourth decimal or a second point isn't cut
  // off, the edit is dropped.
  expect(editQuantityText(current, edited)).toBe(expected);
});

test("the point alone begins a fraction", () => {
  // The first point becomes "0.", the second is refused, and the digits then follow.
  expect([..."..45"].reduce(pressQuantityKey, "")).toBe("0.45");
});

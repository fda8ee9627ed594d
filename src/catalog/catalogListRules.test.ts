import { expect, test } from "vitest";
import type { Product } from "#core/db/records/product";
import { testProduct } from "../../testing/records";
import {
  allCategories,
  catalogCategories,
  catalogTotals,
  filterCatalogProducts,
} from "./catalogListRules";

const products = [
  testProduct({ id: "water", name: "Agua", category: "Bebidas", barcode: "7750182AB" }),
  testProduct({ id: "coffee", name: "Café", category: "Abarrotes" }),
  testProduct({ id: "tea", name: "Té", category: "Bebidas", barcode: "775999" }),
  testProduct({ id: "lost", name: "Sobrante", category: "" }),
];

test.each([
  ["", allCategories, ["water", "coffee", "tea", "lost"]],
  ["BEB", allCategories, ["water", "tea"]],
  ["cafe", allCategories, ["coffee"]],
  [" 0182ab", allCategories, ["water"]],
  ["775", "Abarrotes", []],
  ["", "Bebidas", ["water", "tea"]],
])("%o in %s finds %o", (search, category, ids) => {
  expect(filterCatalogProducts(products, search, category).map(({ id }) => id)).toEqual(ids);
  expect(catalogCategories(products)).toEqual([allCategories, "Abarrotes", "Bebidas"]);
});

test("totals count what is below zero, and margins only where there is a price and a cost", () => {
  const item = (currentStock: number, costPrice: number, price: number): Product =>
    testProduct({ currentStock, costPrice, price });
  expect(catalogTotals([item(10, 2, 0), item(-3, 5, 0)])).toEqual({
    productCount: 2,
    inventoryValue: 5,
    averageMarginPct: "0",
  });
  // 37.5 on average; a product without a cost would make it 58.
  const priced = [item(0.1, 5, 10), item(0, 15, 20), item(4, 0, 8)];
  expect(catalogTotals(priced)).toMatchObject({ inventoryValue: 0.5, averageMarginPct: "38" });
});

/*
 * Runs the inventory filters over one small shelf, changing one setting at a time, and checks the
 * limits between the stock states. Products and raw materials are tested side by side because
 * their limits differ: a product has a fixed one, a material one that follows its own alert level.
 */
import { expect, test } from "vitest";
import type { Product } from "#core/db/records/product";
import { testProduct } from "../../../testing/records";
import { filterAllValue } from "../filters/brandSupplierFilterRules";
import {
  filterInventory,
  type InventoryFilters,
  inventoryCategories,
  noInventoryFilters,
  stockStatusLabels,
  stockStatusOf,
} from "./inventoryFilterRules";
import { materialStatusOf } from "./rawMaterialStockRules";

/**
 * The stocks sit on the limits: 5 is the last that counts as little, 5.5 is just above it, and 0
 * and -2 are both out. " panes" and "Panes " differ in case and spaces to show that they are one
 * category.
 */
const shelf: readonly Product[] = [
  testProduct({ name: "Pan", category: " panes", currentStock: 5.5, price: 1, barcode: "775" }),
  testProduct({ name: "Café", category: "Bebidas", currentStock: 5, price: 3, brand: "Altomayo" }),
  testProduct({ name: "Bollo", category: "Panes ", currentStock: 0, price: 2 }),
  testProduct({ name: "Torta", category: "", currentStock: -2, price: 9 }),
];

// Names are joined in the order found, so each row checks the sorting along with the filtering.
// The rows that set no `sortOption` also prove that the shelf keeps its own order.
test.each<[string, Partial<InventoryFilters>, string]>([
  ["everything as it comes", {}, "Pan Café Bollo Torta"],
  ["a name without its accent", { searchQuery: " CAFE" }, "Café"],
  ["a code", { searchQuery: "775" }, "Pan"],
  ["a category in any spelling", { selectedCategory: "PANES" }, "Pan Bollo"],
  ["below zero", { stockFilter: "NEGATIVE" }, "Torta"],
  ["out of stock, below zero too", { stockFilter: "OUT_OF_STOCK" }, "Bollo Torta"],
  ["5 is little", { stockFilter: "LOW_STOCK" }, "Café"],
  ["5.5 is enough", { stockFilter: "IN_STOCK" }, "Pan"],
  ["what must be bought soon", { isLowStockFilterActive: true }, "Café Bollo Torta"],
  ["the emptiest first", { sortOption: "STOCK_ASC" }, "Torta Bollo Café Pan"],
  ["the dearest first", { sortOption: "PRICE_DESC" }, "Torta Café Bollo Pan"],
  ["by name", { sortOption: "NAME_ASC" }, "Bollo Café Pan Torta"],
])("the inventory finds %s", (_case, changes, expected) => {
  // `noInventoryFilters` says nothing of brand and supplier, so both are opened here; otherwise
  // `filterInventory` would lack two of its filters.
  const everyone = { brandFilter: filterAllValue, supplierFilter: filterAllValue };
  const found = filterInventory(shelf, { ...noInventoryFilters, ...everyone, ...changes });
  expect(found.map(({ name }) => name).join(" ")).toBe(expected);
});

// The first spelling met is " panes", which is trimmed and given its capital; "Panes " adds
// nothing, and Torta's empty category is dropped.
test("each category is there once, with a capital letter", () => {
  expect(inventoryCategories(shelf)).toEqual(["Bebidas", "Panes"]);
});

test("says how much there is", () => {
  // 0.5 is little and not out: anything above zero still counts as stock.
  const labels = [-2, 0, 0.5, 5, 5.5].map((stock) => stockStatusLabels[stockStatusOf(stock)]);
  expect(labels).toEqual(["Agotado", "Agotado", "Poco stock", "Poco stock", "En stock"]);
  const ofMaterial = (currentStock: number, minStockAlert: number) =>
    materialStatusOf({ currentStock, minStockAlert });
  // With an alert level of 10 the LOW band ends at 10 × 1.5 = 15. Both ends are inclusive: 10
  // itself is OUT and 15 is still LOW.
  expect([ofMaterial(10, 10), ofMaterial(15, 10), ofMaterial(15.1, 10)]).toEqual([
    "OUT",
    "LOW",
    "IN",
  ]);
  // -1 lies above its alert level of -5 but is OUT, as anything below zero is. For 0.2 the band
  // ends at 0.3, which still belongs to it.
  expect([ofMaterial(-1, -5), ofMaterial(0.3, 0.2)]).toEqual(["OUT", "LOW"]);
});

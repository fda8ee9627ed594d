/*
 * Decides which products the inventory list shows and in what order, and names the states of their
 * stock. `stockStatusOf` is the one place where the limits are drawn; the stock filter and the low
 * stock switch both ask it. `filterInventory` first applies the text search, then requires every
 * other filter to pass, and sorts last. Categories are compared by their search text, so spellings
 * that differ in case or accents count as one.
 */
import { allCategories, filterCatalogProducts } from "#catalog/catalogListRules";
import { lowStock } from "#catalog/catalogScreen/stockTextRules";
import { compareByName, compareTexts } from "#catalog/nameRules";
import type { Product } from "#core/db/records/product";
import { searchText } from "#core/searchText";
import { matchesBrandFilter, matchesSupplierFilter } from "../filters/brandSupplierFilterRules";

export type StockStatus = "OUT" | "LOW" | "IN";

/** Below zero it is out, too. */
export function stockStatusOf(stock: number): StockStatus {
  if (stock <= 0) return "OUT";
  // `lowStock` itself is still little: 5 is LOW and 5.5 is IN. Fractions above zero, such as 0.5,
  // are LOW as well.
  return stock <= lowStock ? "LOW" : "IN";
}

export const stockStatusLabels: Readonly<Record<StockStatus, string>> = {
  OUT: "Agotado",
  LOW: "Poco stock",
  IN: "En stock",
};

export const stockFilterOptions = [
  { value: "ALL", label: "Todos los estados" },
  { value: "NEGATIVE", label: "En negativo (menos de 0)" },
  { value: "OUT_OF_STOCK", label: "Agotados (0 un.)" },
  { value: "LOW_STOCK", label: "Poco stock (1 a 5 un.)" },
  { value: "IN_STOCK", label: "En stock normal" },
] as const;

/**
 * Drawn from the options above, so a new option does not compile until `passesStock` has a rule
 * for it.
 */
export type StockFilter = (typeof stockFilterOptions)[number]["value"];

const passesStock: Readonly<Record<StockFilter, (stock: number) => boolean>> = {
  ALL: () => true,
  // Overlaps with OUT_OF_STOCK: a stock of -2 passes both, while 0 passes only the latter.
  NEGATIVE: (stock) => stock < 0,
  OUT_OF_STOCK: (stock) => stockStatusOf(stock) === "OUT",
  LOW_STOCK: (stock) => stockStatusOf(stock) === "LOW",
  IN_STOCK: (stock) => stockStatusOf(stock) === "IN",
};

export const catalogSortOptions = [
  { value: "DEFAULT", label: "Por defecto" },
  { value: "NAME_ASC", label: "Nombre (A - Z)" },
  { value: "STOCK_ASC", label: "Menor stock primero" },
  { value: "PRICE_DESC", label: "Mayor precio de venta" },
  { value: "PRICE_ASC", label: "Menor precio de venta" },
] as const;

export type CatalogSort = (typeof catalogSortOptions)[number]["value"];

/**
 * Each order compares two products as `Array.sort` expects: a negative result puts `a` first.
 */
const orders: Readonly<Record<CatalogSort, (a: Product, b: Product) => number>> = {
  // Calls all products equal, and as sorting is stable they stay in the order they came in.
  DEFAULT: () => 0,
  NAME_ASC: compareByName,
  STOCK_ASC: (a, b) => a.currentStock - b.currentStock,
  PRICE_DESC: (a, b) => b.price - a.price,
  PRICE_ASC: (a, b) => a.price - b.price,
};

/** Each category once, in its first spelling and with a capital letter. */
export function inventoryCategories(products: readonly Product[]): string[] {
  const byKey = new Map<string, string>();
  for (const { category } of products) {
    const key = searchText(category);
    // The key only tells spellings apart; what is shown comes from the first product that has it.
    // " panes" followed by "Panes " gives a single "Panes", and a blank category gives an empty
    // key and is skipped.
    if (key && !byKey.has(key)) byKey.set(key, capitalised(category.trim()));
  }
  return [...byKey.values()].sort(compareTexts);
}

const capitalised = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

export interface InventoryFilters {
  readonly searchQuery: string;
  readonly selectedCategory: string;
  readonly stockFilter: StockFilter;
  /** Only what must be bought soon. */
  readonly isLowStockFilterActive: boolean;
  readonly sortOption: CatalogSort;
}

/**
 * Leaves out brand and supplier, which `filterInventory` needs as well, so this alone is not a
 * full set of filters.
 */
export const noInventoryFilters: InventoryFilters = {
  searchQuery: "",
  selectedCategory: allCategories,
  stockFilter: "ALL",
  isLowStockFilterActive: false,
  sortOption: "DEFAULT",
};

interface BrandAndSupplier {
  readonly brandFilter: string;
  readonly supplierFilter: string;
}

export function filterInventory(
  products: readonly Product[],
  filters: InventoryFilters & BrandAndSupplier,
): Product[] {
  const { selectedCategory, stockFilter, isLowStockFilterActive } = filters;
  // Normalised once here, ahead of the loop, and compared with each product's category in the same
  // form, so "PANES" finds " panes".
  const category = searchText(selectedCategory);
  // The catalog filter does the text search only. It is given `allCategories` on purpose, as the
  // category is matched below by its search text. Sorting in place at the end is harmless to
  // `products`, because `filter` has already made a new array.
  return filterCatalogProducts(products, filters.searchQuery, allCategories)
    .filter(
      (product) =>
        (selectedCategory === allCategories || searchText(product.category) === category) &&
        matchesBrandFilter(product.brand, filters.brandFilter) &&
        matchesSupplierFilter(product.supplierId, filters.supplierFilter) &&
        (!isLowStockFilterActive || stockStatusOf(product.currentStock) !== "IN") &&
        passesStock[stockFilter](product.currentStock),
    )
    .sort(orders[filters.sortOption]);
}

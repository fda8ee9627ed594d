import type { Product } from "#core/db/records/product";
import { searchText } from "#core/searchText";
import {
  categoryMergeMap,
  distinctCategories,
  includesCategory,
  normalizeCategory,
} from "./categories/categoryRules";

// Restaurants sell dishes beside ordinary products. Their menus list the dishes by category.

export const isDish = (product: Pick<Product, "isMenuItem">): boolean =>
  product.isMenuItem === true;

export const hasMenuItems = (products: readonly Product[]): boolean => products.some(isDish);

/** Whether there is a stock of it: dishes are cooked, and some packs are put together when they are sold. */
export const isStocked = ({ combo, isMenuItem }: Pick<Product, "combo" | "isMenuItem">): boolean =>
  !isMenuItem && combo?.type !== "VIRTUAL";

/** Only the dishes, or only the rest. */
export const filterByMenuFlag = (products: readonly Product[], wantsDishes: boolean): Product[] =>
  products.filter((product) => isDish(product) === wantsDishes);

/** What a selling screen lists. Where there are no dishes, both views have everything. */
export const productsForMenuView = (
  products: readonly Product[],
  view: "DISHES" | "PRODUCTS",
): Product[] =>
  hasMenuItems(products) ? filterByMenuFlag(products, view === "DISHES") : [...products];

/** Every category once, in the spelling that most products use. */
export function listMenuCategories(products: readonly Product[]): string[] {
  const categories = products.map(({ category }) => category.trim()).filter(Boolean);
  const merges = categoryMergeMap(categories);
  return distinctCategories(categories.map((name) => merges.get(name) ?? name)).sort(
    compareLetters,
  );
}

const defaultMenuCategories: readonly string[] = [
  "Platos",
  "Entradas",
  "Sopas",
  "Platos de fondo",
  "Ensaladas",
  "Postres",
  "Bebidas",
  "Menú del día",
];

/** The categories in use, followed by the usual ones that are missing. */
export const withDefaultMenuCategories = (categories: readonly string[]): string[] => [
  ...categories,
  ...defaultMenuCategories.filter((name) => !includesCategory(categories, name)),
];

export interface MenuGroup {
  readonly category: string;
  readonly items: readonly Product[];
}

/** The dishes that the search finds, by category and by name. */
export function groupMenuItemsByCategory(
  products: readonly Product[],
  search: string,
): MenuGroup[] {
  const categories = products.map(({ category }) => category.trim()).filter(Boolean);
  const merges = categoryMergeMap(categories);
  const groups = new Map<string, { category: string; items: Product[] }>();
  for (const dish of products.filter((product) => isDish(product) && isFound(product, search))) {
    const own = dish.category.trim();
    const category = (merges.get(own) ?? own) || "Sin categoría";
    const key = normalizeCategory(category);
    const group = groups.get(key) ?? { category, items: [] };
    groups.set(key, group);
    group.items.push(dish);
  }
  return [...groups.values()]
    .map(({ category, items }) => ({ category, items: items.sort(compareNames) }))
    .sort((a, b) => compareLetters(a.category, b.category));
}

/** What isn't a dish and is found, by name. */
export const searchRetailProducts = (products: readonly Product[], search: string): Product[] =>
  products.filter((product) => !isDish(product) && isFound(product, search)).sort(compareNames);

const isFound = ({ name, category }: Product, search: string): boolean =>
  searchText(`${name} ${category}`).includes(searchText(search));

/** Spanish order in which case and accents don't count. */
const { compare: compareLetters } = new Intl.Collator("es", { sensitivity: "base" });

const compareNames = (a: Product, b: Product): number => compareLetters(a.name, b.name);

import { expect, test } from "vitest";
import { testProduct } from "../../testing/records";
import {
  groupMenuItemsByCategory,
  isStocked,
  listMenuCategories,
  productsForMenuView,
  searchRetailProducts,
  withDefaultMenuCategories,
} from "./menuItemRules";

const dish = (name: string, category: string) =>
  testProduct({ id: name, name, category, isMenuItem: true });
const menu = [
  dish("Suspiro", "postre"),
  dish("Arroz con leche", "Postres"),
  dish("Lomo saltado", "Fondos"),
  dish("Ají de gallina", "Fondos"),
  dish("Pan al ajo", " "),
  testProduct({ id: "soda", name: "Gaseosa", category: "Bebidas" }),
  testProduct({ id: "cake", name: "Alfajor", category: "Postres" }),
];

const grouped = (search: string) =>
  groupMenuItemsByCategory(menu, search).map(({ category, items }) => [
    category,
    ...items.map(({ name }) => name),
  ]);

test("dishes are grouped by category, whatever its spelling", () => {
  expect(grouped("")).toEqual([
    ["Fondos", "Ají de gallina", "Lomo saltado"],
    ["Postres", "Arroz con leche", "Suspiro"],
    ["Sin categoría", "Pan al ajo"],
  ]);
  expect(grouped(" POSTRE ")).toEqual([["Postres", "Arroz con leche", "Suspiro"]]);
  expect(searchRetailProducts(menu, "").map(({ id }) => id)).toEqual(["cake", "soda"]);
});

test("the usual categories follow those that the menu has", () => {
  expect(listMenuCategories(menu)).toEqual(["Bebidas", "Fondos", "Postres"]);
  expect(withDefaultMenuCategories(["Bebida", "Fondos"])).toEqual([
    "Bebida",
    "Fondos",
    "Platos",
    "Entradas",
    "Sopas",
    "Platos de fondo",
    "Ensaladas",
    "Postres",
    "Menú del día",
  ]);
});

test("a store without dishes lists everything in either view", () => {
  const retail = menu.filter(({ isMenuItem }) => !isMenuItem);
  expect(productsForMenuView(retail, "DISHES")).toEqual(retail);
  expect(productsForMenuView(menu, "PRODUCTS")).toEqual(retail);
  expect(productsForMenuView(menu, "DISHES")).toHaveLength(5);
});

test("dishes and combos that are made when they are sold have no stock", () => {
  const combo = { components: [], sku: "", isActive: true, createdBy: "boss" };
  const window = { validFrom: null, validTo: null };
  expect(
    [
      testProduct({ isMenuItem: true }),
      testProduct({ combo: { ...combo, ...window, type: "VIRTUAL" } }),
      testProduct({ combo: { ...combo, ...window, type: "ARMADO" } }),
    ].map(isStocked),
  ).toEqual([false, false, true]);
});

import { expect, test } from "vitest";
import {
  canonicalCategory,
  categoryMergeMap,
  existingCategoryVariant,
  normalizeCategory,
} from "./categoryRules";
import { buildCategoryUsage, validateCategoryRename } from "./categoryUsageRules";

test.each([
  ["Bebidas", " bebida ", true],
  ["Lácteos", "lacteo", true],
  ["Platos  de fondo", "PLATO DE FONDOS", true],
  ["Gas", "Ga", false],
])("%s and %s are one category: %s", (a, b, isSame) => {
  expect(normalizeCategory(a) === normalizeCategory(b)).toBe(isSame);
});

test("a typed category takes the spelling in use, and a warning names it", () => {
  const categories = ["Bebidas", "Panes"];
  expect(canonicalCategory("  BEBIDA ", categories)).toBe("Bebidas");
  expect(canonicalCategory(" Pan   dulce ", categories)).toBe("Pan dulce");
  expect(existingCategoryVariant("bebida", categories)).toBe("Bebidas");
  expect(existingCategoryVariant("Bebidas ", categories)).toBeUndefined();
  expect(existingCategoryVariant("  ", ["", ...categories])).toBeUndefined();
});

test("spellings merge into the one that most products use, then into the finer one", () => {
  const products = [...Array(5).fill("Bebidas"), "bebidas", "bebidas", "BEBIDA", "Postre"];
  expect([...categoryMergeMap(products)]).toEqual([
    ["bebidas", "Bebidas"],
    ["BEBIDA", "Bebidas"],
  ]);
  expect([...categoryMergeMap(["postres", "Postre", "Postres"])]).toEqual([
    ["Postre", "Postres"],
    ["postres", "Postres"],
  ]);
});

test("the list holds what is used by name, then the suggestions that nobody hid", () => {
  const suggestions = ["Panes", "Otros", "Snacks", "Tortas"];
  const products = ["Ñoquis", "otros ", "Otros", "Nueces", "", undefined, "Panes", "Pan"];
  const usage = buildCategoryUsage(suggestions, products, ["snacks", "Otros"]);
  expect(
    usage.map(({ name, productCount, isSuggestion }) => [name, productCount, isSuggestion]),
  ).toEqual([
    ["Nueces", 1, false],
    ["Ñoquis", 1, false],
    ["otros", 2, true],
    ["Pan", 1, false],
    ["Panes", 1, true],
    ["Tortas", 0, true],
  ]);
});

test.each([
  ["  ", "Escribe el nombre de la categoria."],
  ["x".repeat(41), "Usa 40 letras como maximo."],
  ["x".repeat(40), undefined],
  ["bebidas ", "Es el mismo nombre."],
  ["Bebidas", undefined],
  ["LACTEOS", 'Ya existe "Lácteos". Para juntarlas elimina esta y mueve sus productos alli.'],
])("renaming bebidas to %o: %o", (name, problem) => {
  const usage = buildCategoryUsage([], ["bebidas", "Lácteos"], []);
  expect(validateCategoryRename("bebidas", name, usage)).toBe(problem);
});

/*
 * Runs typed drafts through validation and, where they pass, on to the payload that gets stored.
 * The refusals all start from one valid draft with a single field spoiled, so the expected errors
 * show that nothing else is complained about. The draft for the next article is checked at the
 * end.
 */
import { expect, test } from "vitest";
import {
  buildQuickProductPayload,
  emptyQuickDraft,
  nextQuickDraft,
  type QuickProductDraft,
  validateQuickProduct,
} from "./quickProductRules";

/**
 * Valid as it stands: the name is trimmed and the decimal comma is read as 1.5.
 */
const soap: QuickProductDraft = { ...emptyQuickDraft, name: " Jabón ", price: "1,5" };

test("what was typed is read as a product, whose empty fields get their usual value", () => {
  const check = validateQuickProduct({
    ...soap,
    barcode: " 775 0000000014 ",
    costPrice: "2.555",
    openingStock: "12",
    brand: " Bolívar ",
  });
  // Besides failing the test, this narrows the result so that its value can be read.
  if (!check.ok) throw new Error("refused");
  expect(buildQuickProductPayload(check.value, false)).toEqual({
    barcode: "7750000000014",
    name: "Jabón",
    price: 1.5,
    costPrice: 2.56,
    currentStock: 12,
    category: "General",
    brand: "Bolívar",
    isProducedInHouse: false,
    unit: "UND",
    currency: "PEN",
    allowFractionalSale: false,
  });
  // An empty code becomes null, not an empty text; empty cost and stock count as zero.
  expect(validateQuickProduct(soap)).toMatchObject({
    ok: true,
    value: { barcode: null, costPrice: 0, openingStock: 0 },
  });
});

// The lengths lie one above their limits, 121 over 120 and 41 over 40. "0.004" is positive as
// typed, but rounds to 0.00 and is refused for that.
test.each<[string, Partial<QuickProductDraft>, keyof QuickProductDraft, string]>([
  ["no name", { name: "  " }, "name", "Escribe el nombre."],
  ["a long name", { name: "a".repeat(121) }, "name", "El nombre es muy largo (maximo 120)."],
  ["no price", { price: "" }, "price", "El precio debe ser mayor a cero."],
  ["a price of letters", { price: "uno" }, "price", "El precio debe ser mayor a cero."],
  ["half a centimo", { price: "0.004" }, "price", "El precio debe ser mayor a cero."],
  ["a negative cost", { costPrice: "-1" }, "costPrice", "El costo no puede ser negativo."],
  [
    "half a piece",
    { openingStock: "2.5" },
    "openingStock",
    "El stock inicial de este producto va en unidades enteras.",
  ],
  ["a long code", { barcode: "7".repeat(41) }, "barcode", "El codigo es muy largo."],
])("refused: %s", (_case, typed, field, message) => {
  expect(validateQuickProduct({ ...soap, ...typed })).toEqual({
    ok: false,
    errors: { [field]: message },
  });
});

test("every wrong field is named at once", () => {
  const check = validateQuickProduct({ ...emptyQuickDraft, openingStock: "x" });
  // The names come in the order of the validator's list of checks, not in the order of typing.
  expect(check.ok ? [] : Object.keys(check.errors)).toEqual(["name", "price", "openingStock"]);
});

test("who sells nothing without stock must say how many there are", () => {
  // The empty stock of the soap is read as 0, which is refused only under this option.
  expect(validateQuickProduct(soap, { needsStock: true }).ok).toBe(false);
  expect(validateQuickProduct({ ...soap, openingStock: "1" }, { needsStock: true }).ok).toBe(true);
});

test("the next article of the shelf begins with what it often shares", () => {
  const shared = { category: "Limpieza", brand: "Bolívar", costPrice: "1", price: "1.50" };
  const draft = { barcode: "1", name: "a", openingStock: "2", imageUrl: "data:", ...shared };
  expect(nextQuickDraft(draft)).toEqual({ ...emptyQuickDraft, ...shared });
});

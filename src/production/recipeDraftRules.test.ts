/*
 * Checks the recipe rules as plain functions, without a database: costs and margin, the way from
 * recipe to draft and back, the errors of an incomplete draft, and the shortage that planRun
 * reports.
 */
import { expect, test } from "vitest";
import { bakeryMaterials, breadRecipe } from "../../testing/pages/workshop";
import { testProduct, testStoreId } from "../../testing/records";
import { planRun } from "./productionRunRules";
import { recipeCosts, unitMargin } from "./recipeCostRules";
import {
  draftOfRecipe,
  newIngredientLine,
  newRecipeDraft,
  recipeOfDraft,
} from "./recipeDraftRules";

/**
 * Fixed, so that `updatedAt` can be compared exactly.
 */
const now = "2026-07-15T15:00:00.000Z";
const bread = testProduct({ id: breadRecipe.productId, name: "Pan francés" });

test("what a recipe costs, and what stays of the price", () => {
  expect(recipeCosts([12.5, 3.25], 100)).toEqual({ batchCost: 15.75, unitCost: 0.1575 });
  expect(recipeCosts([10], 3).unitCost).toBe(3.3333);
  // Without a yield there is nothing to divide by, and the unit cost is 0 instead of infinite.
  expect(recipeCosts([10], 0).unitCost).toBe(0);
  // 0.3425 of 0.5 is 68.5 %, rounded to a whole 69.
  expect(unitMargin(0.5, 0.1575)).toEqual({ amount: 0.3425, percent: 69 });
  expect(unitMargin(0, 0.2).percent).toBe(0);
});

test("a recipe that is opened and saved stays itself, at what its materials cost now", () => {
  const dearer = bakeryMaterials.map((material) =>
    material.id === "flour" ? { ...material, costPerUnit: 4 } : material,
  );
  // Without its material, the yeast's unit cost is derived from the recipe and multiplied back, so
  // its line must come out unchanged.
  const withoutYeast = dearer.filter(({ id }) => id !== "yeast");
  const draft = draftOfRecipe(breadRecipe, withoutYeast);
  const saved = recipeOfDraft(draft, [bread], breadRecipe, testStoreId, now);
  const [flour, yeast] = breadRecipe.ingredients;
  // 5 of flour at 4 cost 20; with the yeast's 3 that makes 23 for 100 units, or 0.23 each.
  expect(saved).toEqual({
    ...breadRecipe,
    ingredients: [{ ...flour, costImpact: 20 }, yeast],
    estimatedUnitCost: 0.23,
    updatedAt: now,
  });
});

test("a recipe says what it lacks", () => {
  const draft = draftOfRecipe(breadRecipe, bakeryMaterials);
  // Starts from a valid draft and changes one thing at a time, so each error has a single cause.
  const save = (changes: Partial<typeof draft>, products = [bread]) =>
    recipeOfDraft({ ...draft, ...changes }, products, { id: "new" }, testStoreId, now);
  expect(() => save({ productId: newRecipeDraft.productId })).toThrow("seleccionar un producto");
  expect(() => save({ yieldQuantity: "" })).toThrow("El rendimiento base debe ser mayor a 0.");
  expect(() => save({ lines: [] })).toThrow("al menos un ingrediente");
  expect(() => save({ lines: [...draft.lines, newIngredientLine("new")] })).toThrow(
    "Elige el insumo de cada línea",
  );
  // The draft names a product, but the list doesn't hold it.
  expect(() => save({}, [])).toThrow("Producto no valido.");
  expect(() => save({ yieldQuantity: "1,000" })).toThrow("Escribe los miles sin coma: 1000.");
  const grams = { ...newIngredientLine("gr"), rawMaterialId: "salt", unitOfMeasure: "GR" } as const;
  expect(() => save({ lines: [{ ...grams, quantity: "5,000" }] })).toThrow("sin coma: 5000.");
  const cheese = { ...bread, unit: "KG" } as const;
  // For a product sold by the kilo the comma is a decimal one, whereas "1,000" pieces were refused
  // above.
  expect(save({ yieldQuantity: "1,250" }, [cheese]).yieldQuantity).toBe(1.25);
  expect(save({ yieldUnit: " ", instructions: " " })).toMatchObject({ yieldUnit: "unidades" });
});

test("a batch is short of what its stock doesn't hold, to the gram", () => {
  const flour = { id: "flour", name: "Harina", currentStock: 0.3 };
  const materials = bakeryMaterials.map((one) => (one.id === "flour" ? { ...one, ...flour } : one));
  const recipe = {
    ...breadRecipe,
    ingredients: breadRecipe.ingredients.map((one) => ({ ...one, quantityRequired: 0.1 })),
  };
  // In floating point 3 * 0.1 is slightly more than 0.3, which would report a shortage if planRun
  // didn't round.
  expect(planRun(recipe, 3, materials)).toMatchObject({ isShort: false, units: 300 });
  // 3.5 batches need 0.35 and 0.3 is there, so 0.05 is missing.
  expect(planRun(recipe, 3.5, materials)).toMatchObject({
    isShort: true,
    ingredients: [{ name: "Harina", missing: 0.05 }, { missing: 0 }],
  });
  // An unknown material counts as having no stock, so all of it is missing.
  expect(planRun(recipe, 1, []).ingredients[0]).toMatchObject({ stock: 0, missing: 0.1 });
});

/*
 * Gives tests a small bakery: raw materials in stock and a recipe that uses some of them. The
 * recipe refers to the materials by id and repeats their names, units and costs, so a change to
 * one has to be made in both. Flour costs 5 × 3.50 = 17.50 and yeast 0.15 × 20 = 3, which makes
 * 20.50 for 100 rolls, or 0.205 each. Butter is in no ingredient list.
 */
import type { RawMaterial } from "#core/db/records/product";
import type { Recipe } from "#core/db/records/production";
import { testStoreId } from "../records";

const createdAt = "2026-07-01T13:00:00.000Z";

/**
 * The alert is 5 for each material, so the yeast, with 2 in stock, is below it, while flour and
 * butter are above.
 */
const material = (
  id: string,
  name: string,
  currentStock: number,
  costPerUnit: number,
): RawMaterial => ({
  id,
  tenantId: testStoreId,
  name,
  category: "Harinas",
  unitOfMeasure: "KG",
  currentStock,
  minStockAlert: 5,
  costPerUnit,
  createdAt,
  updatedAt: createdAt,
});

/** What the bakery bakes with. */
export const bakeryMaterials: readonly RawMaterial[] = [
  material("flour", "Harina especial", 8, 3.5),
  material("yeast", "Levadura fresca", 2, 20),
  material("butter", "Mantequilla con sal", 6.5, 24),
];

/** 100 rolls of "Pan francés" out of 5 kg of flour. */
export const breadRecipe: Recipe = {
  id: "recipe-bread",
  tenantId: testStoreId,
  productId: "product-00000",
  productName: "Pan francés",
  yieldQuantity: 100,
  yieldUnit: "unidades",
  ingredients: [
    {
      id: "ingredient-flour",
      recipeId: "recipe-bread",
      rawMaterialId: "flour",
      rawMaterialName: "Harina especial",
      unitOfMeasure: "KG",
      quantityRequired: 5,
      costImpact: 17.5,
    },
    {
      id: "ingredient-yeast",
      recipeId: "recipe-bread",
      rawMaterialId: "yeast",
      rawMaterialName: "Levadura fresca",
      unitOfMeasure: "KG",
      quantityRequired: 0.15,
      costImpact: 3,
    },
  ],
  estimatedUnitCost: 0.205,
  createdAt,
  updatedAt: createdAt,
};

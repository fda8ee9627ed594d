import { divideRounded, multiplyRounded, sumRounded } from "#core/db/money/numbers";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { Recipe, RecipeIngredient } from "#core/db/records/production";
import { generateUuid } from "#core/uuid";

/** The recipes for which the store has both the product and what it is made of. */
export const demoRecipes = (
  products: readonly Product[],
  materials: readonly RawMaterial[],
): Recipe[] =>
  plans.flatMap((plan) => {
    const product = products.find(({ name }) => name.includes(plan.product));
    const found = plan.ingredients.map(([ingredient, quantity]) => ({
      ingredient,
      quantity,
      material: findMaterial(materials, ingredient),
    }));
    const isComplete = found.every((row) => row.material || row.ingredient === "improver");
    return product && isComplete ? [buildRecipe(plan, product, found)] : [];
  });

type Making = Pick<Recipe, "yieldQuantity"> & Partial<Pick<Recipe, "yieldUnit" | "instructions">>;

export function buildRecipe(
  { yieldQuantity, yieldUnit = "unidades", instructions }: Making,
  product: Product,
  found: readonly { quantity: number; material: RawMaterial | undefined }[],
): Recipe {
  const id = generateUuid();
  const now = new Date().toISOString();
  const ingredients = found.flatMap(({ quantity, material }) =>
    material ? [buildIngredient(id, material, quantity)] : [],
  );
  const batchCost = sumRounded(
    ingredients.map((ingredient) => ingredient.costImpact),
    6,
  );
  return {
    id,
    tenantId: product.tenantId,
    productId: product.id,
    productName: product.name,
    yieldQuantity,
    yieldUnit,
    ...(instructions && { instructions }),
    ingredients,
    estimatedUnitCost: divideRounded(batchCost, yieldQuantity, 4),
    createdAt: now,
    updatedAt: now,
  };
}

const buildIngredient = (
  recipeId: string,
  material: RawMaterial,
  quantityRequired: number,
): RecipeIngredient => ({
  id: generateUuid(),
  recipeId,
  rawMaterialId: material.id,
  rawMaterialName: material.name,
  unitOfMeasure: material.unitOfMeasure,
  quantityRequired,
  costImpact: multiplyRounded(quantityRequired, material.costPerUnit, 6),
});

type Ingredient = "flour" | "yeast" | "salt" | "butter" | "sugar" | "improver";

/** How each is found, and its place in the list when no name tells. */
const materialNames: Readonly<Record<Ingredient, { name: RegExp; place: number }>> = {
  flour: { name: /Harina Especial/, place: 0 },
  yeast: { name: /Levadura Fresca/, place: 1 },
  salt: { name: /^Sal /, place: 2 }, // not the salted butter
  butter: { name: /Mantequilla/, place: 3 },
  sugar: { name: /Azúcar/, place: 4 },
  improver: { name: /Mejorador/, place: 5 },
};

function findMaterial(
  materials: readonly RawMaterial[],
  ingredient: Ingredient,
): RawMaterial | undefined {
  const { name, place } = materialNames[ingredient];
  return materials.find((material) => name.test(material.name)) ?? materials[place];
}

interface RecipePlan {
  readonly product: string;
  readonly yieldQuantity: number;
  readonly instructions: string;
  /** In kilos. */
  readonly ingredients: readonly (readonly [Ingredient, number])[];
}

const plans: readonly RecipePlan[] = [
  {
    product: "Pan Francés",
    yieldQuantity: 100,
    instructions:
      "Amasar 12 min, fermentar 90 min, dividir en bollos de 45 g y hornear a 200 °C por 18 min.",
    ingredients: [
      ["flour", 5],
      ["yeast", 0.15],
      ["salt", 0.1],
      ["improver", 0.05],
    ],
  },
  {
    product: "Pan Baguette",
    yieldQuantity: 50,
    instructions:
      "Amasar 10 min, reposar 60 min, formar barras, fermentar 45 min y hornear con vapor a 220 °C por 20 min.",
    ingredients: [
      ["flour", 3],
      ["yeast", 0.05],
      ["salt", 0.06],
    ],
  },
  {
    product: "Croissant",
    yieldQuantity: 30,
    instructions:
      "Laminar la masa fría con la mantequilla en 3 pliegues, formar, fermentar 2 h y hornear a 190 °C por 16 min.",
    ingredients: [
      ["flour", 2.5],
      ["butter", 1.2],
      ["sugar", 0.3],
      ["yeast", 0.08],
    ],
  },
];

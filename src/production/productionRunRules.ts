import { limaDate } from "#core/calendar";
import {
  divideRounded,
  multiplyRounded,
  roundTo,
  subtractRounded,
  sumRounded,
} from "#core/db/money/numbers";
import type { IsoTime } from "#core/db/records/ids";
import type { RawMaterial } from "#core/db/records/product";
import type { ProductionRun, Recipe } from "#core/db/records/production";
import type { User } from "#core/db/records/user";

/** Enough decimals for grams at a price per kilo: what is stored or shown is rounded there. */
const exact = 12;

/** What some batches of a recipe take out of stock, what they give and what they cost. */
export function planRun(recipe: Recipe, batches: number, rawMaterials: readonly RawMaterial[]) {
  const ingredients = recipe.ingredients.map((ingredient) => {
    const { rawMaterialId, quantityRequired, costImpact } = ingredient;
    const material = rawMaterials.find(({ id }) => id === rawMaterialId);
    const needed = multiplyRounded(quantityRequired, batches, exact);
    const stock = material?.currentStock ?? 0;
    // Of a material that somebody deleted, the recipe remembers the cost.
    const unitCost =
      material?.costPerUnit ?? divideRounded(costImpact, quantityRequired || 1, exact);
    return {
      id: ingredient.id,
      rawMaterialId,
      name: material?.name ?? ingredient.rawMaterialName,
      unit: material?.unitOfMeasure ?? ingredient.unitOfMeasure,
      needed,
      stock,
      missing: Math.max(0, subtractRounded(needed, stock, 4)),
      cost: multiplyRounded(needed, unitCost, exact),
    };
  });
  const units = multiplyRounded(recipe.yieldQuantity, batches, 4);
  const totalCost = sumRounded(
    ingredients.map(({ cost }) => cost),
    exact,
  );
  return {
    ingredients,
    isShort: ingredients.some(({ missing }) => missing > 0),
    units,
    totalCost,
    unitCost: divideRounded(totalCost, units, exact),
  };
}

/** Why nobody can bake so many, or nothing. */
export const batchesError = (batches: number): string | undefined =>
  Number.isFinite(batches) && batches > 0
    ? undefined
    : "La cantidad de tandas / lotes debe ser mayor a cero.";

/** Nothing could come in: flour and yeast would be used up for nobody. */
export const productGoneText = (productName: string): string =>
  `"${productName}" ya no existe en el catálogo: no se puede hornear. Créalo de nuevo, con otra receta.`;

/**
 * Whether nobody here bakes so much at once: 61 typed for 6 must not become thousands of loaves. `runs` are the
 * recipe's own.
 */
export function isUnusualRun(batches: number, runs: readonly ProductionRun[]): boolean {
  const sizes = runs.map(({ batchesProduced }) => batchesProduced).sort((a, b) => a - b);
  const usual = sizes[Math.floor(sizes.length / 2)] ?? 2;
  return batches > 5 * Math.max(1, usual);
}

export type RunPlan = ReturnType<typeof planRun>;

export interface ProductionRunRequest {
  readonly recipe: Recipe;
  readonly batches: number;
  /** Only their costs are read here. */
  readonly rawMaterials: readonly RawMaterial[];
  readonly currentUser: Pick<User, "id" | "name">;
  readonly notes?: string | undefined;
}

/** What is kept of it. */
export function productionRunOf(
  { recipe, batches, currentUser, notes }: ProductionRunRequest,
  { units, totalCost, unitCost }: RunPlan,
  id: string,
  producedAt: IsoTime,
): ProductionRun {
  const { productId, productName } = recipe;
  return {
    id,
    tenantId: recipe.tenantId,
    recipeId: recipe.id,
    recipeName: productName,
    productId,
    productName,
    batchesProduced: batches,
    unitsProduced: units,
    totalProductionCost: roundTo(totalCost, 2),
    unitCost: roundTo(unitCost, 4),
    producedByUserId: currentUser.id,
    producedByName: currentUser.name,
    ...(notes && { notes }),
    producedAt,
  };
}

/** The runs of one day in Peru, and what they made. */
export function runsOfDay(runs: readonly ProductionRun[], day: string) {
  const ofDay = runs.filter(({ producedAt }) => limaDate(producedAt) === day);
  const sumOf = (value: (run: ProductionRun) => number) => sumRounded(ofDay.map(value), 4);
  return {
    count: ofDay.length,
    units: sumOf(({ unitsProduced }) => unitsProduced),
    cost: sumOf(({ totalProductionCost }) => totalProductionCost),
  };
}

/** "1 tanda", "2.5 tandas" */
export const batchesText = ({ batchesProduced }: ProductionRun): string =>
  `${batchesProduced} ${batchesProduced === 1 ? "tanda" : "tandas"}`;

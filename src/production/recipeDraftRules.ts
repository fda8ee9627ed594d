/*
 * Turns a stored recipe into a form draft, whose quantities are text, and back into a record.
 * draftOfRecipe opens the form, draftCosts prices it while somebody types, and recipeOfDraft
 * checks it and builds what is stored. Pricing and storing read quantities through the same
 * helpers, so the cost shown is the cost saved. withDraftChanges comes in between when the stored
 * recipe may have changed meanwhile; it treats yield and lines as belonging together.
 */
import { quantityLimitError } from "#catalog/itemLimitRules";
import { withOwnChanges } from "#core/changedFieldsRules";
import { divideRounded, finiteOrZero, multiplyRounded } from "#core/db/money/numbers";
import { commaQuantityError, parseQuantityInput } from "#core/db/money/soles";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { Recipe, RecipeIngredient } from "#core/db/records/production";
import { requireStoreId } from "#core/requireStoreId";
import { recipeCosts } from "./recipeCostRules";

/** A recipe as somebody types it. */
export interface RecipeDraft {
  readonly productId: string;
  /**
   * Kept as typed, even when empty or half finished; draftYield makes the number, according to the
   * product's unit.
   */
  readonly yieldQuantity: string;
  readonly yieldUnit: string;
  readonly instructions: string;
  readonly lines: readonly IngredientDraft[];
}

/**
 * Name and unit are copied from the material, so a line can still be shown and saved after the
 * material is deleted.
 */
export interface IngredientDraft
  extends Pick<RecipeIngredient, "id" | "rawMaterialId" | "rawMaterialName" | "unitOfMeasure"> {
  readonly quantity: string;
  /**
   * For one unit of the material, unlike the stored `costImpact`, which is for the whole quantity.
   */
  readonly costPerUnit: number;
}

const usualYieldUnit = "unidades";

/** What the store makes itself. */
export const producedProducts = (products: readonly Product[]): readonly Product[] =>
  products.filter(({ isProducedInHouse }) => isProducedInHouse !== false);

/**
 * The empty product and the empty list of lines can't be saved as they are: recipeOfDraft refuses
 * both.
 */
export const newRecipeDraft: RecipeDraft = {
  productId: "",
  yieldQuantity: "100",
  yieldUnit: usualYieldUnit,
  instructions: "",
  lines: [],
};

/** With what the raw materials cost now. */
export const draftOfRecipe = (
  recipe: Recipe,
  rawMaterials: readonly RawMaterial[],
): RecipeDraft => ({
  productId: recipe.productId,
  yieldQuantity: String(recipe.yieldQuantity),
  yieldUnit: recipe.yieldUnit || usualYieldUnit,
  instructions: recipe.instructions ?? "",
  lines: recipe.ingredients.map((ingredient) => {
    const { id, rawMaterialId, rawMaterialName, unitOfMeasure } = ingredient;
    const { quantityRequired, costImpact } = ingredient;
    const material = rawMaterials.find((one) => one.id === rawMaterialId);
    // A material that still exists gives its present cost, even if that is 0. Otherwise the cost
    // is worked back from the recipe: 10 for a quantity of 4 makes 2.5 a unit. Twelve decimals
    // keep the rounding far below the four that recipeCosts keeps.
    return {
      ...{ id, rawMaterialId, rawMaterialName, unitOfMeasure },
      quantity: String(quantityRequired),
      costPerUnit: material?.costPerUnit ?? divideRounded(costImpact, quantityRequired, 12),
    };
  }),
});

/** The recipe as it stands now, with what was changed in the form since it was opened. */
export const withDraftChanges = (
  opened: RecipeDraft,
  draft: RecipeDraft,
  stored: RecipeDraft,
): RecipeDraft => withOwnChanges(opened, draft, stored, [["yieldQuantity", "lines"]]);

/** What a line says about its raw material. */
export const lineOfMaterial = (material: RawMaterial) => ({
  rawMaterialId: material.id,
  rawMaterialName: material.name,
  unitOfMeasure: material.unitOfMeasure,
  costPerUnit: material.costPerUnit,
});

/**
 * The empty `rawMaterialId` means that nothing has been chosen yet, and blocks saving until
 * lineOfMaterial has filled it.
 */
export const newIngredientLine = (id: string): IngredientDraft => ({
  id,
  rawMaterialId: "",
  rawMaterialName: "",
  unitOfMeasure: "",
  quantity: "1",
  costPerUnit: 0,
});

/** Nothing can be taken out of stock by less than nothing. */
const requiredQuantity = ({ quantity, unitOfMeasure }: IngredientDraft): number =>
  Math.max(0, finiteOrZero(parseQuantityInput(quantity, unitOfMeasure)));

/** How much of the product a batch gives. */
export const draftYield = ({ yieldQuantity }: RecipeDraft, product: Product | undefined): number =>
  finiteOrZero(parseQuantityInput(yieldQuantity, product?.unit));

/**
 * A negative quantity counts as 0 and so costs nothing; 1.5 at 4 a unit costs 6.
 */
export const lineCost = (line: IngredientDraft): number =>
  multiplyRounded(requiredQuantity(line), line.costPerUnit, 12);

/**
 * Works on an unfinished draft too: with a yield of 0 the unit cost is 0.
 */
export const draftCosts = (draft: RecipeDraft, product: Product | undefined) =>
  recipeCosts(draft.lines.map(lineCost), draftYield(draft, product));

/** The record to store. Fails with what has to be put right first. */
export function recipeOfDraft(
  draft: RecipeDraft,
  products: readonly Product[],
  ids: Pick<Recipe, "id"> & Partial<Pick<Recipe, "createdAt">>,
  storeId: TenantId,
  now: IsoTime,
): Recipe {
  // May find nothing. That is reported only at the end, after the errors that the form's own
  // fields can explain.
  const product = products.find(({ id }) => id === draft.productId);
  const yieldQuantity = draftYield(draft, product);
  if (!draft.productId) throw new Error("Debes seleccionar un producto para esta receta.");
  // Has to come before the checks on size, which see only the parsed number: "1,000" pieces should
  // get the hint about the comma, not a complaint about the amount. The first error found is the
  // one reported, the yield's before those of the lines.
  const mistyped = [
    commaQuantityError(draft.yieldQuantity, product?.unit),
    ...draft.lines.map((line) => commaQuantityError(line.quantity, line.unitOfMeasure)),
  ].find((error) => error !== undefined);
  if (mistyped) throw new Error(mistyped);
  if (yieldQuantity <= 0) throw new Error("El rendimiento base debe ser mayor a 0.");
  if (draft.lines.length === 0) {
    throw new Error("Debes agregar al menos un ingrediente a la receta.");
  }
  if (draft.lines.some(({ rawMaterialId }) => !rawMaterialId)) {
    throw new Error("Elige el insumo de cada línea o quítala.");
  }
  // Measured on the parsed numbers that will be stored, each line with its own unit.
  const tooMuch = [
    quantityLimitError(yieldQuantity),
    ...draft.lines.map((line) => quantityLimitError(requiredQuantity(line), line.unitOfMeasure)),
  ].find((error) => error !== undefined);
  if (tooMuch) throw new Error(tooMuch);
  // Reached when the chosen product isn't in the list; from here on it is known to exist.
  if (!product) throw new Error("Producto no valido.");
  const instructions = draft.instructions.trim();
  // For an edit, `ids` is the stored recipe, so id and creation time stay; a new recipe brings
  // only an id and is created `now`. Each ingredient gets the same id as its `recipeId`. Blank
  // instructions are left out, so clearing the field removes them from the record.
  return {
    id: ids.id,
    tenantId: requireStoreId(product.tenantId, storeId),
    productId: product.id,
    productName: product.name,
    yieldQuantity,
    yieldUnit: draft.yieldUnit.trim() || usualYieldUnit,
    ...(instructions && { instructions }),
    ingredients: draft.lines.map((line) => ({
      id: line.id,
      recipeId: ids.id,
      rawMaterialId: line.rawMaterialId,
      rawMaterialName: line.rawMaterialName,
      unitOfMeasure: line.unitOfMeasure,
      quantityRequired: requiredQuantity(line),
      costImpact: lineCost(line),
    })),
    estimatedUnitCost: draftCosts(draft, product).unitCost,
    createdAt: ids.createdAt ?? now,
    updatedAt: now,
  };
}

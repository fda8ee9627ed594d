/*
 * Exercises production runs and recipes through InventoryService, against a test database that
 * each test fills anew with openBakery. The tests follow a run into raw materials, product, sync
 * queue and stock card, and check that refused runs leave no trace. The later ones cover saving
 * recipes, the question about unusual batch counts, and edits that meet a change made elsewhere.
 */
import { expect, test } from "vitest";
import type { Recipe } from "#core/db/records/production";
import { InventoryService } from "#stock/inventoryService";
import { loadKardex } from "#stock/stockCard/loadKardex";
import { bakeryMaterials, breadRecipe } from "../../testing/pages/workshop";
import { testProduct, testStoreId, testUser } from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { isUnusualRun } from "./productionRunRules";
import {
  draftOfRecipe,
  type RecipeDraft,
  recipeOfDraft,
  withDraftChanges,
} from "./recipeDraftRules";

const baker = testUser({ role: "BAKER", name: "Tomás Huanca" });

/**
 * Starts with 40 units of the product and the bakery's raw materials, 8 of them flour.
 */
async function openBakery() {
  const db = openTestDatabase();
  await db.products.add(testProduct({ id: breadRecipe.productId, currentStock: 40 }));
  await db.rawMaterials.bulkAdd([...bakeryMaterials]);
  const inventory = new InventoryService(db);
  // The materials in the request are separate from those in the database, so a test can let the
  // two differ: the first decide the cost, the second the stock.
  const bake = (recipe: Recipe, batches: number, rawMaterials = bakeryMaterials) =>
    inventory.executeProductionRun({ recipe, batches, rawMaterials, currentUser: baker });
  const stockOf = async (id: string) => (await db.rawMaterials.get(id))?.currentStock;
  return { db, inventory, bake, stockOf };
}

test("a batch takes its raw materials, below zero if need be, and gives bread at its cost", async () => {
  const { db, inventory, bake, stockOf } = await openBakery();
  await bake(breadRecipe, 2);

  // 8 in stock less twice 5 leaves -2.
  expect(await stockOf("flour")).toBe(-2);
  expect(await inventory.getNegativeStock(testStoreId)).toMatchObject([
    { name: "Harina especial", currentStock: -2, daysNegative: 0 },
  ]);
  expect(await stockOf("yeast")).toBe(1.7);
  const [run] = await inventory.getProductionRuns(testStoreId);
  // A batch costs 20.5 and gives 100 units, so two cost 41, and 41 / 200 = 0.205 a unit.
  expect(run).toMatchObject({
    batchesProduced: 2,
    unitsProduced: 200,
    totalProductionCost: 41,
    unitCost: 0.205,
    producedByName: "Tomás Huanca",
  });
  // Without notes the key is left out altogether, not stored as undefined.
  expect(run).not.toHaveProperty("notes");
  // 40 units were there and 200 came in.
  expect(await db.products.get(breadRecipe.productId)).toMatchObject({
    currentStock: 240,
    costPrice: 0.205,
    restockedAt: run?.producedAt,
  });
  expect(await db.syncQueue.toArray()).toMatchObject([
    { eventType: "ADJUST_STOCK", payload: { type: "PRODUCTION_RUN", runId: run?.id } },
  ]);
});

test("a material that was deleted costs what the recipe remembers; other stores keep theirs", async () => {
  const { db, inventory, bake, stockOf } = await openBakery();
  await db.rawMaterials.delete("yeast");
  await db.rawMaterials.update("flour", { tenantId: "other" });
  // With no materials in the request, planRun falls back on each ingredient's costImpact. The
  // yield of 3 forces a rounding: 20.5 / 3 is kept as 6.8333.
  await bake({ ...breadRecipe, yieldQuantity: 3 }, 1, []);
  // The flour now belongs to another store, so the run passes over it and its 8 stay.
  expect(await stockOf("flour")).toBe(8);
  expect(await inventory.getProductionRuns(testStoreId)).toMatchObject([
    { totalProductionCost: 20.5, unitCost: 6.8333 },
  ]);
});

test("bread of flour without a cost keeps its own, also on the stock card", async () => {
  const { db, bake } = await openBakery();
  const { productId } = breadRecipe;
  await db.products.update(productId, { costPrice: 0.2, openingCost: 0.2 });
  // A cost of 0 is a known value, so planRun doesn't fall back on the recipe's cost. The run then
  // costs 0 a unit, and the product's 0.2 must survive.
  await bake(
    breadRecipe,
    1,
    bakeryMaterials.map((material) => ({ ...material, costPerUnit: 0 })),
  );
  const card = await loadKardex(testStoreId, productId, db);
  expect(card?.product.costPrice).toBe(0.2);
  expect(card?.movements).toMatchObject([{ kind: "PRODUCTION", quantity: 100 }]);
  expect(card?.movements[0]).not.toHaveProperty("unitCost");
});

test("less than nothing can't be baked, nor what isn't in the store's catalogue", async () => {
  const { db, inventory, bake, stockOf } = await openBakery();
  // NaN needs its own case: it is neither above nor below zero, and is caught by the check for a
  // finite number.
  for (const batches of [-1, 0, Number.NaN]) {
    await expect(bake(breadRecipe, batches)).rejects.toThrow("debe ser mayor a cero");
  }
  expect(await stockOf("flour")).toBe(8);
  expect(await inventory.getProductionRuns(testStoreId)).toEqual([]);

  // First the product belongs to another store, then it is gone; both end in the same error.
  await db.products.update(breadRecipe.productId, { tenantId: "other" });
  await expect(bake(breadRecipe, 1)).rejects.toThrow("ya no existe en el catálogo");
  await db.products.delete(breadRecipe.productId);
  await expect(bake(breadRecipe, 1)).rejects.toThrow("ya no existe en el catálogo");
  // The product is checked before any material is touched, and the transaction would undo it
  // anyway.
  expect(await stockOf("flour")).toBe(8);
  expect(await inventory.getProductionRuns(testStoreId)).toEqual([]);
});

test("a saved recipe has exactly the ingredients that it names", async () => {
  const { db, inventory } = await openBakery();
  await inventory.saveRecipe(breadRecipe);
  const [flour] = breadRecipe.ingredients;
  const plain = { ...breadRecipe, ingredients: flour ? [flour] : [] };
  // The second save drops the yeast: its row has to go, and its deletion has to be noted for
  // syncing.
  await inventory.saveRecipe(plain);

  expect(await inventory.getRecipes(testStoreId)).toEqual([plain]);
  expect(await db.recipeIngredients.toArray()).toEqual([flour]);
  expect(await db.syncDeletes.toArray()).toMatchObject([{ recordId: "ingredient-yeast" }]);

  // The recipe's id is already taken by the first store, so another one can't save over it.
  await expect(inventory.saveRecipe({ ...plain, tenantId: "other" })).rejects.toThrow(
    "no se puede sobrescribir receta de otra tienda",
  );
  expect(await inventory.getRecipes("other")).toEqual([]);
});

// The limit is five times the middle size of earlier runs. For 5, 6 and 7 that is 30, so 20 passes
// and 61 doesn't; one earlier 61 leaves the middle at 6. Without any runs the usual size counts as
// 2, which makes the limit 10.
test.each([
  ["what is baked every day", 6, [6, 5, 7], false],
  ["a digit too much", 61, [6, 5, 7], true],
  ["the same, though it slipped through once", 61, [61, 5, 6], true],
  ["a feast day", 20, [6, 5, 7], false],
  ["the first run of a recipe", 6, [], false],
  ["a first run with a digit too much", 61, [], true],
])("a question is due for an unusual run: %s", async (_case, batches, before, expected) => {
  const { inventory, bake } = await openBakery();
  for (const size of before) await bake(breadRecipe, size);
  const runs = await inventory.getProductionRuns(testStoreId);
  expect(isUnusualRun(batches, runs)).toBe(expected);
});

test("a recipe keeps what another device changed while its form was open", async () => {
  const { db, inventory } = await openBakery();
  await inventory.saveRecipe(breadRecipe);
  const opened = draftOfRecipe(breadRecipe, bakeryMaterials);
  const products = await db.products.toArray();
  const save = (draft: RecipeDraft) =>
    inventory.editRecipe(breadRecipe.id, (stored) => {
      // The stored recipe becomes a draft too, so that all three states can be compared field by
      // field.
      const now = draftOfRecipe(stored, bakeryMaterials);
      const changed = withDraftChanges(opened, draft, now);
      return recipeOfDraft(changed, products, stored, testStoreId, new Date().toISOString());
    });

  await save({ ...opened, lines: opened.lines.slice(0, 1) });
  // This form was opened before the yeast was removed and still lists it. Its lines equal the
  // opened ones, so they count as unchanged and the stored single line stays.
  await save({ ...opened, instructions: "Reposar 40 minutos" });
  const stored = await db.recipes.get(breadRecipe.id);
  expect(stored).toMatchObject({ instructions: "Reposar 40 minutos" });
  expect(stored?.ingredients).toHaveLength(1);
  expect(await db.recipeIngredients.count()).toBe(1);

  // An edit must not bring a deleted recipe back.
  await db.recipes.delete(breadRecipe.id);
  await expect(save(opened)).rejects.toThrow("Esta receta ya no existe");
});

/*
 * Writes a recipe and its ingredient rows in one transaction, so that neither table changes
 * without the other. An edit reads the stored recipe inside the transaction that also saves it, so
 * the change is applied to what is stored at that moment.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Recipe } from "#core/db/records/production";

/** Stores a recipe, new or changed, with a row for each of its ingredients. */
export async function saveRecipe(db: LocalDatabase, recipe: Recipe): Promise<void> {
  const { recipes, recipeIngredients } = db;
  await db.transaction("rw", recipes, recipeIngredients, async () => {
    const stored = await recipes.get(recipe.id);
    if (stored && stored.tenantId !== recipe.tenantId) {
      throw new Error(
        "Violacion de seguridad multi-tenant: no se puede sobrescribir receta de otra tienda",
      );
    }
    await recipes.put(recipe);
    // With ingredients a and b stored and b and c given, a is deleted here, then b is overwritten
    // and c added below.
    const kept = new Set(recipe.ingredients.map(({ id }) => id));
    await recipeIngredients
      .where("recipeId")
      .equals(recipe.id)
      .filter(({ id }) => !kept.has(id))
      .delete();
    await recipeIngredients.bulkPut([...recipe.ingredients]);
  });
}

export async function editRecipe(
  db: LocalDatabase,
  recipeId: Recipe["id"],
  change: (stored: Recipe) => Recipe,
): Promise<void> {
  await db.transaction("rw", db.recipes, db.recipeIngredients, async () => {
    const stored = await db.recipes.get(recipeId);
    if (!stored) throw new Error("Esta receta ya no existe: la eliminaron mientras la editabas.");
    await saveRecipe(db, change(stored));
  });
}

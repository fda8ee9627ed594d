/*
 * Writes demo rows into the local Dexie database, with one exported function for each kind of
 * data. Stores go in first, because fill skips a refilled store that has no row in tenants.
 * Products, raw materials and customers share fill, while recipes are built from the bakery's
 * stored products and materials and so need those two steps done before them. Each step looks for
 * existing rows in the same read-write transaction in which it adds, so a second run or a second
 * tab does not add the same rows twice.
 */
import type { Table } from "dexie";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { demoBakeryProducts, demoRawMaterials } from "./demoBakeryProducts";
import { demoCustomers } from "./demoCustomers";
import { demoRecipes } from "./demoRecipes";
import { demoBakeryId, demoHardwareStoreId, refilledStores } from "./demoStoreIds";
import { demoStores } from "./demoStores";
import { hardwareDemoCatalog } from "./hardwareDemoCatalog";

export async function seedDemoStores(db: LocalDatabase): Promise<void> {
  await db.transaction("rw", db.tenants, async () => {
    // The count covers the whole table: a single tenant of any kind is enough to keep the demo
    // stores out.
    if ((await db.tenants.count()) === 0) await db.tenants.bulkAdd(demoStores());
  });
}

/**
 * The hardware store is the one exception; any other store that fill asks for gets the bakery
 * products under its own id.
 */
export const seedDemoProducts = (db: LocalDatabase, isDemo: boolean): Promise<void> =>
  fill(db, db.products, isDemo, (storeId) =>
    storeId === demoHardwareStoreId ? hardwareDemoCatalog(storeId) : demoBakeryProducts(storeId),
  );

export const seedDemoRawMaterials = (db: LocalDatabase, isDemo: boolean): Promise<void> =>
  fill(db, db.rawMaterials, isDemo, demoRawMaterials);

export const seedDemoCustomers = (db: LocalDatabase, isDemo: boolean): Promise<void> =>
  fill(db, db.customers, isDemo, demoCustomers);

/** The first demo bakery's recipes, made of its own products and materials. */
export async function seedDemoRecipes(db: LocalDatabase): Promise<void> {
  const recipeIngredients = db.table("recipeIngredients");
  // Dexie rejects access to a table that is not named in the transaction, so the two tables that
  // are merely read are listed as well.
  const tables = [db.recipes, recipeIngredients, db.products, db.rawMaterials];
  await db.transaction("rw", tables, async () => {
    // One recipe of any tenant stops the seeding. Returning here ends the transaction normally,
    // with nothing written.
    if ((await db.recipes.count()) > 0) return;
    const ofBakery = { tenantId: demoBakeryId };
    // Both lists are read back from the database, so the recipes are built from the rows that are
    // really stored. Run before the products and materials are seeded, this would hand over empty
    // lists.
    const recipes = demoRecipes(
      await db.products.where(ofBakery).toArray(),
      await db.rawMaterials.where(ofBakery).toArray(),
    );
    await db.recipes.bulkAdd(recipes);
    // Ingredients also get rows in a table of their own: two recipes with 3 and 2 ingredients give
    // 5 rows. If this add fails, the transaction takes the recipes back too, so the next run can
    // start again.
    await recipeIngredients.bulkAdd(recipes.flatMap((recipe) => recipe.ingredients));
  });
}

/** Fills an empty table for the first demo bakery when asked for demo data, and the other demo stores always. */
async function fill<Row>(
  db: LocalDatabase,
  table: Table<Row, string>,
  isDemo: boolean,
  build: (storeId: TenantId) => Row[],
): Promise<void> {
  // The tenants table is in the scope because the loop reads it. A failed bulkAdd, for example on
  // a key that is already taken, rejects and undoes what this call added for the earlier stores.
  await db.transaction("rw", [table, db.tenants], async () => {
    // This must come before the loop. On an empty table the loop may add rows for another store,
    // and the count would then no longer be 0, leaving the bakery without its data.
    if (isDemo && (await table.count()) === 0) await table.bulkAdd(build(demoBakeryId));
    for (const storeId of refilledStores) {
      const isHere = (await db.tenants.get(storeId)) !== undefined;
      // Counted per store, unlike the check above, so rows of other stores do not matter. A store
      // whose rows were all deleted is filled again on the next run. The lookup needs an index on
      // tenantId.
      const isEmpty = (await table.where({ tenantId: storeId }).count()) === 0;
      if (isHere && isEmpty) await table.bulkAdd(build(storeId));
    }
  });
}

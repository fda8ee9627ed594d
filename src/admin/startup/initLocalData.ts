import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import { normalizeProducts } from "#core/db/startup/normalizeProducts";
import { removePlaintextSecrets, revokeLegacyCredentials } from "#core/db/startup/oldCredentials";
import { runOnce } from "#core/db/startup/runOnce";
import { addCoreModules, addFiadosModule } from "#core/db/startup/storeModules";
import {
  seedDemoCustomers,
  seedDemoProducts,
  seedDemoRawMaterials,
  seedDemoRecipes,
  seedDemoStores,
} from "../demo/seedDemoData";

const running = new WeakMap<LocalDatabase, Promise<void>>();

/**
 * Brings the stored data up to date before any screen reads it. Calls during a run share it, whatever they ask for.
 */
export function initLocalData(options = { includeDemoData: false }, db = localDb): Promise<void> {
  const current = running.get(db);
  if (current) return current;
  const run = bringUpToDate(db, options.includeDemoData).finally(() => running.delete(db));
  running.set(db, run);
  return run;
}

async function bringUpToDate(db: LocalDatabase, isDemo: boolean): Promise<void> {
  if (isDemo) await seedDemoStores(db);
  // The markers are already stored on devices: a new name runs the change again.
  await runOnce(db, "migrate:core-modules:v1", () => addCoreModules(db));
  await runOnce(db, "migrate:fiados-module:v1", () => addFiadosModule(db));
  await runOnce(db, "migrate:product-normalization:v1", () => normalizeProducts(db));
  await seedDemoProducts(db, isDemo);
  await seedDemoRawMaterials(db, isDemo);
  if (isDemo) await seedDemoRecipes(db);
  await seedDemoCustomers(db, isDemo);
  await runOnce(db, "migrate:revoke-legacy-credentials:v2", () => revokeLegacyCredentials(db));
  await removePlaintextSecrets(db);
}

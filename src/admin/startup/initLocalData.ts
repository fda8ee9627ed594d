import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import { normalizeProducts } from "#core/db/startup/normalizeProducts";
import { removePlaintextSecrets, revokeLegacyCredentials } from "#core/db/startup/oldCredentials";
import { setPhotosApart } from "#core/db/startup/photosApart";
import { runOnce } from "#core/db/startup/runOnce";
import { addCoreModules, addFiadosModule } from "#core/db/startup/storeModules";
import { refilledStores } from "../demo/demoStoreIds";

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
  const demo = await loadDemoData(db, isDemo);
  if (isDemo) await demo?.seedDemoStores(db);
  // The markers are already stored on devices: a new name runs the change again.
  await runOnce(db, "migrate:core-modules:v1", () => addCoreModules(db));
  await runOnce(db, "migrate:fiados-module:v1", () => addFiadosModule(db));
  await runOnce(db, "migrate:product-normalization:v1", () => normalizeProducts(db));
  await runOnce(db, "migrate:photos-apart:v1", () => setPhotosApart(db));
  await demo?.seedDemoProducts(db, isDemo);
  await demo?.seedDemoRawMaterials(db, isDemo);
  if (isDemo) await demo?.seedDemoRecipes(db);
  await demo?.seedDemoCustomers(db, isDemo);
  await runOnce(db, "migrate:revoke-legacy-credentials:v2", () => revokeLegacyCredentials(db));
  await removePlaintextSecrets(db);
}

/** The lists of the demo stores are fetched only where somebody wants them. */
async function loadDemoData(db: LocalDatabase, isDemo: boolean) {
  const load = () => import("../demo/seedDemoData");
  if (isDemo) return load();
  const stores = await db.tenants.bulkGet(refilledStores);
  return stores.some(Boolean) ? load().catch(() => null) : null; // without connection they are filled another day
}

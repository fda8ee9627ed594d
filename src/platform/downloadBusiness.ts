import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { storeGroupIds } from "#core/db/storeGroup";
import { downloadToEnter } from "#core/sync/firstDownload";
import { needsFirstDownload } from "#core/sync/needsFirstDownload";
import { purgeStoreData } from "#core/sync/purgeStoreData";
import { countPendingChanges } from "#core/sync/pushPlan";
import { addListedStores } from "./platformDirectory";

/**
 * Brings a business to this computer before anybody looks into it, the first time in sight. Fails with the sentence to
 * show, and then leaves nothing of a half download behind.
 */
export async function downloadBusiness(storeId: TenantId, db: LocalDatabase): Promise<void> {
  const isNew = await needsFirstDownload(storeId, db);
  const outcome = await downloadToEnter(storeId, db);
  if (outcome.success) return;

  if (isNew) await forgetHalfDownload(storeId, db);
  const reason = outcome.isNetworkError ? "Sin conexión con la nube." : (outcome.error ?? "");
  throw new Error(`No se pudo abrir el negocio. ${reason} Intente de nuevo.`.replace("  ", " "));
}

/** The stores stay on the list. */
async function forgetHalfDownload(storeId: TenantId, db: LocalDatabase): Promise<void> {
  const storeIds = await storeGroupIds(db, storeId);
  if ((await countPendingChanges(storeIds, db)) > 0) return;
  const stores = (await db.tenants.bulkGet(storeIds)).flatMap((store) => store ?? []);
  await purgeStoreData(db, storeIds);
  await addListedStores(db, stores);
}

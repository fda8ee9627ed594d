import { callDeviceProcedure } from "#access/terminals/deviceProcedures";
import { assertNotProtectedTenant } from "#admin/stores/protectedCompany";
import type { TenantService } from "#admin/stores/tenantService";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { runTenantHydration } from "#core/sync/firstDownload";
import { fetchMissingPhotos } from "#core/sync/missingPhotos";
import { syncStore } from "#core/sync/syncCycle";
import { saveOrShareFile } from "../host/saveOrShareFile";
import { backupFile, buildTenantBackup } from "./tenantBackup";

const outside = { bringDown, deliver: saveOrShareFile, callBackend: callDeviceProcedure };

/**
 * Deletes a business for good, here and in the cloud. First all its records are brought to this device and handed over
 * as a file: whatever fails or is called off on the way leaves everything as it was.
 */
export async function deleteTenantWithBackup(
  storeId: TenantId,
  db: LocalDatabase,
  tenants: Pick<TenantService, "getTenantById" | "deleteTenantPermanently">,
  { bringDown, deliver, callBackend } = outside,
): Promise<void> {
  assertNotProtectedTenant(storeId);
  await bringDown(storeId, db);

  const store = await tenants.getTenantById(storeId);
  const backup = await buildTenantBackup(storeId, db);
  const outcome = await deliver(backupFile(backup, store?.tradeName || storeId));
  if (outcome === "cancelled" || outcome === "unsupported") {
    throw new Error("No se guardó el respaldo, así que el negocio no se eliminó.");
  }

  const procedure = store?.isSandbox ? "delete_sandbox_store" : "close_store";
  await callBackend(procedure, { p_tenant_id: storeId });
  await tenants.deleteTenantPermanently(storeId);
}

/** The platform's owner looks into many businesses: this device may hold a part of this one, or an old state. */
async function bringDown(storeId: TenantId, db: LocalDatabase): Promise<void> {
  const download = await runTenantHydration(storeId, db, { silent: true });
  const isWhole = download.success && download.mismatches.length === 0;
  const isCurrent =
    isWhole && (!download.alreadyHydrated || (await syncStore(storeId, db)).success);
  const arePhotosHere = await fetchMissingPhotos(db).then(
    () => true,
    () => false,
  );
  if (!isCurrent || !arePhotosHere) {
    throw new Error(
      "No se pudieron descargar todos los datos del negocio, así que no se eliminó. Revise la conexión e inténtelo de nuevo.",
    );
  }
}

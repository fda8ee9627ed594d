import { renewNativeIdentity } from "#app/host/nativeIdentity";
import type { TenantId } from "#core/db/records/ids";
import { forgetBusinessKeys } from "#core/device/businessKeys";
import { forgetDeviceStates } from "#core/device/deviceState";
import { syncManager } from "#core/sync/syncManager";
import { forgetDeviceSeries } from "#einvoice/deviceSeriesCache";
import { wipeTenantIfIdle } from "../session/wipeTenantIfIdle";

/**
 * Makes this till another device, which has to ask for access and numbers its sales anew. What was sold here is sent first:
 * under the new identity it couldn't be any more.
 */
export async function becomeNewTill(
  storeId: TenantId | null,
  sendDocuments: () => Promise<void>,
): Promise<void> {
  await syncManager.syncOnce(storeId ?? undefined);
  await sendDocuments();
  syncManager.stop(); // or it would fetch again what leaves
  try {
    const { wiped, pendingCount } = await wipeTenantIfIdle(null, undefined, true);
    if (!wiped) {
      throw new Error(
        `Todavía hay ${pendingCount} registros por enviar. Revisa la conexión y vuelve a intentarlo.`,
      );
    }
    // Both come again from the backend, should the computer refuse the next step.
    forgetDeviceStates();
    forgetDeviceSeries();
    await renewNativeIdentity();
  } catch (error) {
    syncManager.start();
    throw error;
  }
  forgetBusinessKeys();
  location.reload();
}

import type { TenantId } from "#core/db/records/ids";
import { type BackendClient, backendClient } from "#core/device/backendClient";
import { isNetworkFailure } from "#core/device/networkFailure";

/** Gives the store its RUC, which the backend decides on, and answers it as it is stored there. */
export async function registerTaxId(
  storeId: TenantId,
  taxId: string,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<string> {
  const { data, error } = await backend.rpc("platform_set_tenant_tax_id", {
    p_tenant_id: storeId,
    p_ruc: taxId,
  });
  if (error) {
    const isOffline = !error.message || isNetworkFailure(error.message);
    const reason = isOffline ? "sin conexion con la nube" : error.message.replace(/\.$/, "");
    throw new Error(`No se pudo cambiar el RUC: ${reason}.`);
  }
  return typeof data === "string" ? data : taxId;
}

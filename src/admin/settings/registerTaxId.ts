import type { TenantId } from "#core/db/records/ids";
import { type BackendClient, backendClient } from "#core/device/backendClient";
import { isNetworkFailure } from "#core/device/networkFailure";

/** Gives the store its RUC, which the backend decides on, and answers it as it is stored there. */
export async function registerTaxId(
  storeId: TenantId,
  taxId: string,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<string> {
  const register = () =>
    backend.rpc("platform_set_tenant_tax_id", { p_tenant_id: storeId, p_ruc: taxId });
  let { data, error } = await register();
  // The answer can have been lost after the change: asked again, the backend says so.
  if (isUnanswered(error)) ({ data, error } = await register());
  if (isUnanswered(error)) {
    throw new Error(
      "No se sabe si el RUC cambió: sin conexión con la nube. Vuelve a guardar cuando haya internet.",
    );
  }
  if (error) throw new Error(`No se pudo cambiar el RUC: ${error.message.replace(/\.$/, "")}.`);
  return typeof data === "string" ? data : taxId;
}

const isUnanswered = (error: { readonly message: string } | null): boolean =>
  Boolean(error) && (!error?.message || isNetworkFailure(error.message));

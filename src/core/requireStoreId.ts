import type { TenantId } from "#core/db/records/ids";

/** The first of these ids that names a store. Nothing is written for no store. */
export function requireStoreId(...ids: readonly (TenantId | null | undefined)[]): TenantId {
  const storeId = ids.find((id) => id?.trim());
  if (storeId) return storeId;
  throw new Error(
    "Violacion de seguridad multi-tenant: no hay una tienda activa para esta operacion",
  );
}

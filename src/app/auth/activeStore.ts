import type { TenantId } from "#core/db/records/ids";
import { readStored, removeStored, writeStored } from "#core/device/browserStorage";

const storageKey = "cirvanta_active_tenant_id"; // already saved on devices

/** The store in which somebody last worked here; empty when there is none. */
export const readActiveStore = (): TenantId => readStored("localStorage", storageKey) ?? "";

export const writeActiveStore = (storeId: TenantId): void => {
  if (storeId) writeStored("localStorage", storageKey, storeId);
};

export const forgetActiveStore = (): void => removeStored("localStorage", storageKey);

import type { TenantId } from "#core/db/records/ids";
import { readStoredJson, writeStored } from "#core/device/browserStorage";

/** The suggested categories that this store doesn't want to see on this device. */
export function readHiddenCategories(storeId: TenantId): string[] {
  const stored = storeId ? readStoredJson(hiddenCategoriesKey(storeId)) : null;
  return Array.isArray(stored) ? stored.filter((name) => typeof name === "string") : [];
}

export const writeHiddenCategories = (storeId: TenantId, categories: readonly string[]): void =>
  writeStored("localStorage", hiddenCategoriesKey(storeId), JSON.stringify(categories));

const hiddenCategoriesKey = (storeId: TenantId) => `vendrix_hidden_categories_${storeId}`; // already saved on devices

import type { TenantId } from "./records/ids";

/** What was counted so far of a store's shelves, in `appMeta`: one entry for each product, until the count is finished. */
export const openCountPrefix = (storeId: TenantId): string => `open-count:${storeId}:`;

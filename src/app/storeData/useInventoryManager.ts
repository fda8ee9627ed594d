/*
 * Holds three live lists of the store and loads them in two steps: products first, then raw
 * materials and adjustments together. Products are passed through withPresentCosts on the way out,
 * again only when their rows change.
 */
import { useMemo } from "react";
import type { TenantId } from "#core/db/records/ids";
import { withPresentCosts } from "#stock/comboStockRules";
import { adjustmentSource, productSource, rawMaterialSource } from "./recordSources";
import { useStoreRecords } from "./useStoreRecords";

/** What the store sells and keeps, and what was written off or found. */
export function useInventoryManager(storeId: TenantId | null) {
  const products = useStoreRecords(productSource, storeId);
  const laterStoreId = products.hasAll ? storeId : null; // the till needs its products first
  const rawMaterials = useStoreRecords(rawMaterialSource, laterStoreId);
  const adjustments = useStoreRecords(adjustmentSource, laterStoreId);

  return {
    products: useMemo(() => withPresentCosts(products.rows), [products.rows]),
    rawMaterials: rawMaterials.rows,
    adjustments: adjustments.rows,
    hasProducts: products.hasAll,
    reloadProducts: products.reload,
    // A list that has no store yet resolves at once, so this doesn't wait for the second step.
    async reloadInventory(): Promise<void> {
      await Promise.all([products, rawMaterials, adjustments].map(({ reload }) => reload()));
    },
  };
}

import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import type { TenantId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import { type NegativeStockEntry, negativeStockSignature } from "./negativeStockRules";

/** What is below zero in the store. Read again when the stock of such an item changes, not on other edits. */
export function useNegativeStock(
  storeId: TenantId | null,
  products: readonly Product[],
  rawMaterials: readonly RawMaterial[],
): readonly NegativeStockEntry[] {
  const [entries, setEntries] = useState<readonly NegativeStockEntry[]>([]);
  const signature = negativeStockSignature(products, rawMaterials);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the signature says when the answer changes
  useEffect(() => {
    let isCurrent = true;
    const show = (found: readonly NegativeStockEntry[]) => {
      if (isCurrent) setEntries(found);
    };
    if (storeId) serviceRegistry.inventory.getNegativeStock(storeId).then(show, () => show([]));
    else show([]);
    return () => {
      isCurrent = false;
    };
  }, [storeId, signature]);

  return entries;
}

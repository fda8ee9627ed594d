import { useEffect, useMemo, useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { Product } from "#core/db/records/product";
import { describeCategoryMerges, repeatedSpellings } from "./categoryMoveRules";

/** Makes one category of those that differ only in how they are written, and says so. */
export function useCategoryAutoMerge(products: readonly Product[], isEnabled: boolean) {
  const { storeId } = useSession();
  const [notice, setNotice] = useState<string | null>(null);
  const merges = useMemo(
    () => (isEnabled ? repeatedSpellings(products.map(({ category }) => category)) : []),
    [products, isEnabled],
  );

  // The products change while they are being merged.
  const tried = useRef(new Set<string>());
  useEffect(() => {
    const signature = JSON.stringify([storeId, merges]);
    if (merges.length === 0 || tried.current.has(signature)) return;
    tried.current.add(signature);
    serviceRegistry.kitchenConfig.mergeCategories({ tenantId: storeId, storeId }, merges).then(
      (count) => {
        if (count === 0) return;
        setNotice(`Se unieron categorías repetidas: ${describeCategoryMerges(merges)}.`);
      },
      (error: unknown) => {
        console.error("[salon]", error);
        tried.current.delete(signature); // tried again when the products change
      },
    );
  }, [merges, storeId]);

  return { notice, dismiss: () => setNotice(null) };
}

import { useState } from "react";
import type { ProductId, TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";

/** The products that somebody chose in a store's list. They stay chosen while a filter hides them. */
export function useProductSelection(storeId: TenantId) {
  const [shownStoreId, setShownStoreId] = useState(storeId);
  const [ids, setIds] = useState<ReadonlySet<ProductId>>(new Set());
  const clear = () => setIds(new Set());
  if (shownStoreId !== storeId) {
    setShownStoreId(storeId);
    clear();
  }

  return {
    ids,
    clear,
    setMany: (products: readonly Product[], isChosen: boolean) =>
      setIds((current) => {
        const chosen = new Set(current);
        for (const { id } of products) {
          if (isChosen) chosen.add(id);
          else chosen.delete(id);
        }
        return chosen;
      }),
  };
}

export type ProductSelection = ReturnType<typeof useProductSelection>;

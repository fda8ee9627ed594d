import { useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { Product } from "#core/db/records/product";
import { isSameName } from "../nameRules";
import { categorySuggestionsFor } from "../productSuggestionRules";
import { buildCategoryUsage } from "./categoryUsageRules";
import { readHiddenCategories, writeHiddenCategories } from "./hiddenCategories";

/** The categories of the store, and what can be done to them. `products` is the frame's list. */
export function useCategoryManager(products: readonly Product[]) {
  const { storeId, store } = useSession();
  const businessType = store?.businessType;
  const [hidden, setHidden] = useState(() => readHiddenCategories(storeId));
  const usage = useMemo(() => {
    const inUse = products.map(({ category }) => category);
    return buildCategoryUsage(categorySuggestionsFor(businessType), inUse, hidden);
  }, [products, businessType, hidden]);

  return {
    usage,
    /** Renames a category, or empties it into another one. Answers how many products moved. */
    moveCategory: (from: string, to: string): Promise<number> =>
      serviceRegistry.inventory.renameProductCategory(from, to, storeId),
    hideSuggestion(name: string): void {
      const next = [...hidden.filter((other) => !isSameName(other, name)), name];
      setHidden(next);
      writeHiddenCategories(storeId, next);
    },
  };
}

import { useMemo } from "react";
import { isBakery } from "#admin/stores/businessTypeRules";
import { useTillKeyboard } from "#app/scanner/useTillKeyboard";
import { useSession } from "#app/session";
import type { StoreCatalog } from "#catalog/catalogScreen/CatalogDialogs";
import { isStocked } from "#catalog/menuItemRules";
import { useNegativeStock } from "../useNegativeStock";
import { useInventoryFilters } from "./useInventoryFilters";

export interface StoreInventory extends StoreCatalog {
  /** Missing where somebody can't receive goods. */
  readonly onPurchase: (() => void) | undefined;
  readonly canCount: boolean;
}

/** What both layouts of the inventory stand on. */
export function useInventory(props: StoreInventory) {
  const { products: allProducts, rawMaterials } = props;
  const { user, store, storeId, isReadOnly } = useSession();
  const products = useMemo(() => allProducts.filter(isStocked), [allProducts]);
  const filters = useInventoryFilters(products);
  useTillKeyboard({
    onScan(searchQuery) {
      filters.resetAllFilters(); // or one of them hides what was read
      filters.changeFilters({ searchQuery });
    },
  });
  return {
    products,
    filters,
    negativeEntries: useNegativeStock(storeId, products, rawMaterials),
    /** Whoever creates and deletes here, and sees what raw materials cost. */
    isAdmin: user.role === "ADMIN" && !isReadOnly,
    isReadOnly,
    /** Raw materials can be counted: afterwards the lists are read anew. */
    onCounted: props.canCount && !isReadOnly ? props.onRefreshInventory : undefined,
    hasMaterials: isBakery(store?.businessType) && rawMaterials.length > 0,
  };
}

export type Inventory = ReturnType<typeof useInventory>;

import { useDeferredValue, useMemo, useState } from "react";
import { takeAskedFilter } from "#app/widgets/askedFilter";
import { allCategories } from "#catalog/catalogListRules";
import type { Product } from "#core/db/records/product";
import { useBrandSupplierFilters } from "../filters/useBrandSupplierFilters";
import {
  filterInventory,
  type InventoryFilters,
  inventoryCategories,
  noInventoryFilters,
  type StockFilter,
  stockStatusOf,
} from "./inventoryFilterRules";

/** Which products the inventory shows, on wide screens and on phones. */
export function useInventoryFilters(products: readonly Product[]) {
  const [chosen, setChosen] = useState<InventoryFilters>(() => ({
    ...noInventoryFilters,
    stockFilter: takeAskedFilter(["OUT_OF_STOCK"]) ?? "ALL",
  }));
  const brandSupplier = useBrandSupplierFilters(products);
  const { brandFilter, supplierFilter } = brandSupplier;
  const categories = useMemo(() => inventoryCategories(products), [products]);

  const filters = useMemo(() => {
    // The last product of a category can leave the list.
    const isListed = categories.includes(chosen.selectedCategory);
    return isListed ? chosen : { ...chosen, selectedCategory: allCategories };
  }, [chosen, categories]);
  const { stockFilter, sortOption, isLowStockFilterActive } = filters;

  const applied = useDeferredValue(filters); // a long list may follow a little later than the field
  const filteredProducts = useMemo(
    () => filterInventory(products, { ...applied, brandFilter, supplierFilter }),
    [products, applied, brandFilter, supplierFilter],
  );
  const counts = useMemo(() => {
    const countOf = (status: string) =>
      products.filter(({ currentStock }) => stockStatusOf(currentStock) === status).length;
    return { outOfStockCount: countOf("OUT"), lowStockCount: countOf("LOW") };
  }, [products]);

  const changeFilters = (changes: Partial<InventoryFilters>) =>
    setChosen((current) => ({ ...current, ...changes }));

  return {
    ...filters,
    ...counts,
    brandSupplier,
    categories,
    filteredProducts,
    /** The search that the products were found with. */
    appliedSearch: applied.searchQuery,
    /** Changes with every filter, but not with the products. */
    listKey: [...Object.values(applied), brandFilter, supplierFilter].join("\n"),
    hasActiveAdvancedFilters: stockFilter !== "ALL" || sortOption !== "DEFAULT",
    changeFilters,
    setStockFilterClean: (filter: StockFilter): void =>
      changeFilters({ stockFilter: filter, isLowStockFilterActive: false }),
    toggleLowStockFilter: (): void =>
      changeFilters({ stockFilter: "ALL", isLowStockFilterActive: !isLowStockFilterActive }),
    resetAllFilters(): void {
      setChosen(noInventoryFilters);
      brandSupplier.reset();
    },
  };
}

export type InventoryFilterState = ReturnType<typeof useInventoryFilters>;

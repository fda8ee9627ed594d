/*
 * Holds the chosen brand and supplier, works out which ones the given products offer, and returns
 * a test to filter the list with. The raw choice stays in state, while the filter that applies is
 * derived from it in each render.
 */
import { useMemo, useState } from "react";
import { distinctBrands } from "#catalog/brands/brandRules";
import type { Product } from "#core/db/records/product";
import { useSupplierList } from "#purchasing/suppliers/useSupplierList";
import {
  filterAllValue,
  matchesBrandFilter,
  matchesSupplierFilter,
  offeredFilter,
} from "./brandSupplierFilterRules";

/** Which brand and which supplier a list of products is narrowed to. `BrandSupplierFilters` shows the choices. */
export function useBrandSupplierFilters(products: readonly Product[]) {
  const [chosenBrand, setBrandFilter] = useState(filterAllValue);
  const [chosenSupplier, setSupplierFilter] = useState(filterAllValue);
  const { suppliers: known } = useSupplierList();
  const brands = useMemo(() => distinctBrands(products), [products]);
  // A supplier none of the products names is left out, since choosing it would empty the list.
  const suppliers = useMemo(() => {
    const named = new Set(products.map(({ supplierId }) => supplierId));
    return known.filter(({ id }) => named.has(id));
  }, [products, known]);
  // With Gloria chosen and only Laive left, this is the filter for all. The state still says
  // Gloria, so that choice applies again once such a product is back.
  const brandFilter = offeredFilter(chosenBrand, brands);
  const supplierFilter = offeredFilter(
    chosenSupplier,
    suppliers.map(({ id }) => id),
  );

  return {
    brands,
    /** Those from whom one of the products comes. */
    suppliers,
    brandFilter,
    setBrandFilter,
    supplierFilter,
    setSupplierFilter,
    // Uses the derived filters, not the raw choices, so the list agrees with what the selects
    // show.
    matches: ({ brand, supplierId }: Product): boolean =>
      matchesBrandFilter(brand, brandFilter) && matchesSupplierFilter(supplierId, supplierFilter),
    reset(): void {
      setBrandFilter(filterAllValue);
      setSupplierFilter(filterAllValue);
    },
  };
}

export type BrandSupplierFilterState = ReturnType<typeof useBrandSupplierFilters>;

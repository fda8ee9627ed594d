import { useMemo, useState } from "react";
import { distinctBrands } from "#catalog/brands/brandRules";
import type { Product } from "#core/db/records/product";
import { useSupplierList } from "#purchasing/suppliers/useSupplierList";
import {
  filterAllValue,
  matchesBrandFilter,
  matchesSupplierFilter,
} from "./brandSupplierFilterRules";

/** Which brand and which supplier a list of products is narrowed to. `BrandSupplierFilters` shows the choices. */
export function useBrandSupplierFilters(products: readonly Product[]) {
  const [brandFilter, setBrandFilter] = useState(filterAllValue);
  const [supplierFilter, setSupplierFilter] = useState(filterAllValue);
  const { suppliers } = useSupplierList();

  return {
    brands: useMemo(() => distinctBrands(products), [products]),
    /** Those from whom one of the products comes. */
    suppliers: useMemo(() => {
      const named = new Set(products.map(({ supplierId }) => supplierId));
      return suppliers.filter(({ id }) => named.has(id));
    }, [products, suppliers]),
    brandFilter,
    setBrandFilter,
    supplierFilter,
    setSupplierFilter,
    matches: ({ brand, supplierId }: Product): boolean =>
      matchesBrandFilter(brand, brandFilter) && matchesSupplierFilter(supplierId, supplierFilter),
    reset(): void {
      setBrandFilter(filterAllValue);
      setSupplierFilter(filterAllValue);
    },
  };
}

export type BrandSupplierFilterState = ReturnType<typeof useBrandSupplierFilters>;

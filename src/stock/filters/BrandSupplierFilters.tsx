/*
 * Draws the brand and supplier selects over the state that `useBrandSupplierFilters` returns, and
 * hands each choice straight to its setters. It holds no state of its own, so whoever calls the
 * hook owns the choice and filters the list. Each select begins with the entry for all and ends
 * with the one for none.
 */
import { SelectField } from "#app/widgets/SelectField";
import { supplierDisplayName } from "#purchasing/suppliers/supplierMatchRules";
import { filterAllValue, filterNoneValue } from "./brandSupplierFilterRules";
import type { BrandSupplierFilterState } from "./useBrandSupplierFilters";

/** Two selects for a toolbar. One without anything to choose isn't there. */
export function BrandSupplierFilters({ filters }: { filters: BrandSupplierFilterState }) {
  const { brands, suppliers } = filters;
  // Suppliers are chosen by id and only shown by name, because the filter compares ids; a brand is
  // its own value. The selected values have been through `offeredFilter`, so they are among the
  // options even once the chosen brand is gone.
  return (
    <>
      {brands.length > 0 && (
        <SelectField
          label="Filtrar por marca"
          isLabelHidden
          options={[
            { value: filterAllValue, label: "Todas las marcas" },
            ...brands.map((brand) => ({ value: brand, label: brand })),
            { value: filterNoneValue, label: "Sin marca" },
          ]}
          value={filters.brandFilter}
          onChange={filters.setBrandFilter}
        />
      )}
      {suppliers.length > 0 && (
        <SelectField
          label="Filtrar por proveedor"
          isLabelHidden
          options={[
            { value: filterAllValue, label: "Todos los proveedores" },
            ...suppliers.map((supplier) => ({
              value: supplier.id,
              label: supplierDisplayName(supplier),
            })),
            { value: filterNoneValue, label: "Sin proveedor" },
          ]}
          value={filters.supplierFilter}
          onChange={filters.setSupplierFilter}
        />
      )}
    </>
  );
}

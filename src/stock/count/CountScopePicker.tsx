/*
 * Lets the user choose what a count covers: everything, one brand or one supplier. The scope is
 * held by the caller; each choice hands back a complete new scope, and its kind decides which
 * second field is drawn.
 */
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { SelectField } from "#app/widgets/SelectField";
import type { CountScope } from "#core/db/records/stock";
import { supplierDisplayName } from "#purchasing/suppliers/supplierMatchRules";
import type { BrandSupplierFilterState } from "../filters/useBrandSupplierFilters";
import { allItemsCountScope } from "./countScopeRules";

/**
 * The values double as keys of emptyScopes, and as const keeps them literal so that the compiler
 * checks the lookup.
 */
const countScopeOptions = [
  { value: "ALL", label: "Todo" },
  { value: "BRAND", label: "Una marca" },
  { value: "SUPPLIER", label: "Un proveedor" },
] as const;

/** Nothing is chosen yet. */
const emptyScopes: Readonly<Record<CountScope["kind"], CountScope>> = {
  ALL: allItemsCountScope,
  BRAND: { kind: "BRAND", brand: "" },
  SUPPLIER: { kind: "SUPPLIER", supplierId: "", supplierName: "" },
};

interface CountScopePickerProps {
  /**
   * May still be incomplete: picking a kind replaces the whole scope with its empty form, so going
   * from a brand to a supplier and back loses the brand. An empty brand or supplierId means that
   * the second choice is still to be made.
   */
  scope: CountScope;
  onChange: (scope: CountScope) => void;
  /** The brands and suppliers that the products have. */
  filters: Pick<BrandSupplierFilterState, "brands" | "suppliers">;
}

export function CountScopePicker({ scope, onChange, filters }: CountScopePickerProps) {
  const { brands, suppliers } = filters;
  return (
    <>
      <SegmentedField
        label="Qué se cuenta"
        options={countScopeOptions}
        value={scope.kind}
        onChange={(kind) => onChange(emptyScopes[kind])}
      />
      {scope.kind === "BRAND" && (
        <SelectField
          label="Marca a contar"
          placeholder={brands.length > 0 ? "Elige la marca" : "Ningún producto tiene marca"}
          options={brands.map((brand) => ({ value: brand, label: brand }))}
          value={scope.brand}
          onChange={(brand) => onChange({ kind: "BRAND", brand })}
        />
      )}
      {scope.kind === "SUPPLIER" && (
        <SelectField
          label="Proveedor a contar"
          placeholder={
            suppliers.length > 0 ? "Elige el proveedor" : "Ningún producto tiene proveedor"
          }
          options={suppliers.map((supplier) => ({
            value: supplier.id as string,
            label: supplierDisplayName(supplier),
          }))}
          value={scope.supplierId}
          onChange={(supplierId) => {
            // The field gives back only the id, while the scope carries the name as well, so the
            // supplier is looked up again. An id that isn't in the list is kept with an empty
            // name.
            const supplier = suppliers.find(({ id }) => id === supplierId);
            const supplierName = supplier ? supplierDisplayName(supplier) : "";
            onChange({ kind: "SUPPLIER", supplierId, supplierName });
          }}
        />
      )}
    </>
  );
}

import { SelectField } from "#app/widgets/SelectField";
import type { SupplierId } from "#core/db/records/ids";
import type { Supplier } from "#core/db/records/supplier";
import { supplierDisplayName } from "#purchasing/suppliers/supplierMatchRules";

interface MainSupplierSelectProps {
  /** Empty for none. */
  value: SupplierId | "";
  onChange: (supplierId: SupplierId | "") => void;
  suppliers: readonly Supplier[];
  emptyLabel?: string | undefined;
}

/** The supplier from whom a product usually comes. One who is no longer active can stay, but not be chosen. */
export function MainSupplierSelect(props: MainSupplierSelectProps) {
  const { value, onChange, suppliers, emptyLabel = "Sin proveedor" } = props;
  const offered = suppliers.filter(({ id, active }) => active || id === value);
  return (
    <SelectField
      label="Proveedor principal"
      options={[
        { value: "", label: emptyLabel },
        ...offered.map((supplier) => ({
          value: supplier.id,
          label: supplierDisplayName(supplier),
        })),
      ]}
      value={value}
      onChange={onChange}
    />
  );
}

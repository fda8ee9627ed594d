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
  /** Lets people add one that isn't there yet. */
  onRequestNew?: (() => void) | undefined;
}

const newSupplier = "new";

/** The supplier from whom a product usually comes. One who is no longer active can stay, but not be chosen. */
export function MainSupplierSelect(props: MainSupplierSelectProps) {
  const { value, onChange, suppliers, emptyLabel = "Sin proveedor", onRequestNew } = props;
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
        ...(onRequestNew ? [{ value: newSupplier, label: "Nuevo proveedor..." }] : []),
      ]}
      value={value}
      onChange={(chosen) => (chosen === newSupplier ? onRequestNew?.() : onChange(chosen))}
    />
  );
}

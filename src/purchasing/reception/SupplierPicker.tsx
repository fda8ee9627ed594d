import { UserPlus } from "lucide-react";
import { useState } from "react";
import { barcodeInputMarker } from "#app/scanner/useKeyboardWedgeScanner";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { IconButton } from "#app/widgets/IconButton";
import { TextField } from "#app/widgets/TextField";
import type { Supplier } from "#core/db/records/supplier";
import { SupplierFormModal } from "../suppliers/SupplierFormModal";
import {
  findMatchingSupplier,
  isRucOf,
  searchSuppliers,
  supplierDisplayName,
} from "../suppliers/supplierMatchRules";
import { useSupplierList } from "../suppliers/useSupplierList";
import { DropDown, PickList } from "./DropDown";
import styles from "./SupplierPicker.module.css";
import type { SupplierChoice } from "./useSupplierChoice";

interface SupplierPickerProps {
  value: SupplierChoice;
  onChange: (choice: SupplierChoice) => void;
  label?: string | undefined;
}

const mostSuggestions = 6;

/** Somebody of the list, or a name that comes into it with the goods. */
export function SupplierPicker(props: SupplierPickerProps) {
  const { value, onChange, label = "Proveedor *" } = props;
  const { store, isReadOnly } = useSession();
  const { suppliers, businessId } = useSupplierList();
  const [isOpen, setIsOpen] = useState(false);
  const [isFormOpen, setIsFormOpen] = useState(false);
  const active = suppliers.filter((supplier) => supplier.active);
  const suggestions = searchSuppliers(active, value.name).slice(0, mostSuggestions);

  function choose(supplier: Supplier) {
    const { id: supplierId, ruc } = supplier;
    onChange({ name: supplierDisplayName(supplier), supplierId, ruc });
    setIsOpen(false);
  }

  return (
    <div className={styles.picker}>
      <DropDown
        onClose={() => setIsOpen(false)}
        list={
          isOpen &&
          suggestions.length > 0 && (
            <PickList
              label="Proveedores"
              items={suggestions}
              listKey={value.name}
              keyOf={({ id }) => id}
              title={supplierDisplayName}
              detail={({ ruc, tradeName, legalName }) =>
                ruc ? `RUC ${ruc}` : tradeName && legalName
              }
              onPick={choose}
            />
          )
        }
      >
        <TextField
          label={label}
          placeholder="Busca o escribe el proveedor"
          hint={hintOf(value, suppliers)}
          value={value.name}
          onChange={(name) => {
            // What was read from the document stays while its name is corrected.
            const isOther = value.supplierId !== undefined || !name.trim();
            onChange({ name, ruc: isOther ? undefined : value.ruc });
            setIsOpen(true);
          }}
          onFocus={() => setIsOpen(true)}
          {...{ [barcodeInputMarker]: true }}
        />
      </DropDown>
      {!isReadOnly && (
        <IconButton
          icon={UserPlus}
          label="Nuevo proveedor"
          framed
          onClick={() => setIsFormOpen(true)}
        />
      )}
      <SupplierFormModal
        isOpen={isFormOpen}
        initialName={value.supplierId ? "" : value.name}
        onClose={() => setIsFormOpen(false)}
        onSubmit={async (input) => {
          if (isRucOf(store, input.ruc)) {
            throw new Error("Ese RUC es el de esta tienda: escribe el del proveedor.");
          }
          choose(await serviceRegistry.suppliers.save(businessId, input));
          setIsFormOpen(false);
        }}
      />
    </div>
  );
}

function hintOf(
  { name, supplierId, ruc }: SupplierChoice,
  suppliers: readonly Supplier[],
): string | undefined {
  const linked = suppliers.find(({ id }) => id === supplierId);
  if (linked) return linked.ruc ? `RUC ${linked.ruc}` : "Sin RUC en la lista";
  if (!name.trim()) return undefined;
  const match = findMatchingSupplier(suppliers, name, ruc);
  if (match) return `Se une a ${supplierDisplayName(match)} de la lista`;
  return `Proveedor nuevo: se agrega a la lista al registrar${ruc ? ` (RUC ${ruc})` : ""}`;
}

import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { useAction } from "#app/widgets/useAction";
import type { SupplierId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { useSupplierList } from "#purchasing/suppliers/useSupplierList";
import { BrandSelectField } from "../brands/BrandSelectField";
import { canonicalBrand, distinctBrands } from "../brands/brandRules";
import { MainSupplierSelect } from "../productForm/MainSupplierSelect";

interface BulkAssignDialogProps {
  mode: "BRAND" | "SUPPLIER";
  chosen: readonly Product[];
  /** All of the store: their brands are offered. */
  products: readonly Product[];
  onClose: () => void;
  /** Gets how many products changed. */
  onAssigned: (count: number) => Promise<void>;
}

/** Gives the chosen products one brand or one main supplier, or takes it away. */
export function BulkAssignDialog(props: BulkAssignDialogProps) {
  const { mode, chosen, products, onClose, onAssigned } = props;
  const { storeId } = useSession();
  const { suppliers } = useSupplierList();
  const [brand, setBrand] = useState("");
  const [isNewBrand, setIsNewBrand] = useState(false);
  const [supplierId, setSupplierId] = useState<SupplierId | "">("");
  const brands = distinctBrands(products);

  const assign = useAction(async () => {
    const count = await serviceRegistry.inventory.assignProducts(
      chosen.map(({ id }) => id),
      mode === "BRAND" ? { brand: canonicalBrand(brand, brands) } : { supplierId },
      storeId,
    );
    await onAssigned(count);
  }, "No se pudo asignar.");

  return (
    <FormDialog
      title={`${mode === "BRAND" ? "Asignar marca" : "Asignar proveedor"} a ${countText(chosen.length)}`}
      submitLabel="Asignar"
      canSubmit={!isNewBrand || brand.trim() !== ""}
      action={assign}
      onClose={onClose}
    >
      {mode === "BRAND" ? (
        <BrandSelectField
          value={brand}
          onChange={setBrand}
          onTypingChange={setIsNewBrand}
          brands={brands}
          emptyLabel="Quitar la marca"
        />
      ) : (
        <MainSupplierSelect
          value={supplierId}
          onChange={setSupplierId}
          suppliers={suppliers}
          emptyLabel="Quitar el proveedor"
        />
      )}
    </FormDialog>
  );
}

/** "1 producto elegido", "40 productos elegidos" */
export function countText(count: number, state = ""): string {
  const ending = count === 1 ? "" : "s";
  return `${count} producto${ending}${state && ` ${state}${ending}`}`;
}

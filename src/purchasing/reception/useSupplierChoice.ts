import { useState } from "react";
import { chainRootId } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { SupplierId } from "#core/db/records/ids";
import { validRuc } from "../suppliers/supplierMatchRules";

/** Who brought the goods: somebody of the list, or a name that may be new. */
export interface SupplierChoice {
  readonly name: string;
  readonly supplierId?: SupplierId | undefined;
  readonly ruc?: string | undefined;
}

export const noSupplier: SupplierChoice = { name: "" };

export function useSupplierChoice() {
  const { storeId, stores } = useSession();
  const [supplierChoice, setSupplierChoice] = useState(noSupplier);

  return {
    supplierChoice,
    setSupplierChoice,
    /** What the receipt says of the supplier, who is in the list from then on. */
    async resolveSupplier() {
      const supplierName = supplierChoice.name.trim();
      const supplierRuc = validRuc(supplierChoice.ruc);
      const { supplierId } = supplierChoice;
      if (supplierId) return { supplierName, supplierId, supplierRuc };
      try {
        const businessId = chainRootId(storeId, stores);
        const named = { name: supplierName, ruc: supplierRuc };
        const supplier = await serviceRegistry.suppliers.ensure(businessId, named);
        return { supplierName, supplierId: supplier.id, supplierRuc: supplier.ruc ?? supplierRuc };
      } catch (error) {
        // The goods are here, whatever the list of suppliers says.
        console.error("[recepcion] El proveedor no entró a la lista", error);
        return { supplierName, supplierRuc };
      }
    },
  };
}

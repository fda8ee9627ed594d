import { serviceRegistry } from "#app/serviceRegistry";
import { useKeptState } from "#app/widgets/keptState";
import type { SupplierId } from "#core/db/records/ids";
import { findMatchingSupplier, validRuc } from "../suppliers/supplierMatchRules";
import { useSupplierList } from "../suppliers/useSupplierList";

/** Who brought the goods: somebody of the list, or a name that may be new. */
export interface SupplierChoice {
  readonly name: string;
  readonly supplierId?: SupplierId | undefined;
  readonly ruc?: string | undefined;
}

export const noSupplier: SupplierChoice = { name: "" };

export function useSupplierChoice() {
  const { suppliers, businessId } = useSupplierList();
  const [supplierChoice, setSupplierChoice] = useKeptState("reception.supplier", noSupplier);
  const { supplierId, ruc } = supplierChoice;
  const listed = supplierId
    ? suppliers.find(({ id }) => id === supplierId)
    : findMatchingSupplier(suppliers, supplierChoice.name, ruc);

  return {
    supplierChoice,
    setSupplierChoice,
    /** Typed or chosen, somebody of the list is known by the id. */
    knownSupplier: { ...supplierChoice, supplierId: supplierId ?? listed?.id },
    /** What the receipt says of the supplier, who is in the list from then on. The registers need the legal name. */
    async resolveSupplier() {
      const supplierName = supplierChoice.name.trim();
      const supplierRuc = validRuc(ruc);
      if (supplierId) {
        return { supplierName: listed?.legalName ?? supplierName, supplierId, supplierRuc };
      }
      try {
        const named = { name: supplierName, ruc: supplierRuc };
        const supplier = await serviceRegistry.suppliers.ensure(businessId, named);
        return {
          supplierName: supplier.legalName,
          supplierId: supplier.id,
          supplierRuc: supplier.ruc ?? supplierRuc,
        };
      } catch (error) {
        // The goods are here, whatever the list of suppliers says.
        console.error("[recepcion] El proveedor no entró a la lista", error);
        return { supplierName, supplierRuc };
      }
    },
  };
}

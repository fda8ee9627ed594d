import { useState } from "react";
import { isManagerRole } from "#admin/staff/roleRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { QuickProductSheet } from "#catalog/quickEntry/QuickProductSheet";
import type { Product } from "#core/db/records/product";
import { isNegativeStockAllowed } from "#stock/negativeStockRules";
import { ManagerPasswordDialog } from "./ManagerPasswordDialog";

export interface CreateFromCodeProps {
  isOpen: boolean;
  code: string;
  /** Everything that the store has, also what can't be sold at this hour. */
  products: readonly Product[];
  /** A product for the ticket: just created, or found under another code. */
  onProduct: (product: Product) => Promise<void>;
  onClose: () => void;
}

/** From a code that nobody knows to its product: only a manager may create it. */
export const CreateFromCode = ({ isOpen, ...props }: CreateFromCodeProps) =>
  isOpen && <Steps {...props} />;

function Steps({ code, products, onProduct, onClose }: Omit<CreateFromCodeProps, "isOpen">) {
  const { user, store, storeId } = useSession();
  const [isApproved, setIsApproved] = useState(() => isManagerRole(user.role));

  /** It gets the code that was read, unless it has one: the next reading finds it. */
  async function sellExisting(product: Product, newCode: string) {
    if (newCode && !product.barcode) {
      await serviceRegistry.inventory
        .saveProduct({
          productPayload: { ...product, barcode: newCode },
          productToEdit: { id: product.id, opened: product },
          tenantId: storeId,
        })
        .catch((cause: unknown) => console.error("[productos] El código no se guardó", cause));
    }
    await onProduct(product);
  }

  if (!isApproved) {
    return <ManagerPasswordDialog onApproved={() => setIsApproved(true)} onClose={onClose} />;
  }
  return (
    <QuickProductSheet
      products={products}
      initialBarcode={code}
      needsStock={!isNegativeStockAllowed(store)}
      onClose={onClose}
      onSaved={onProduct}
      onFinished={onClose}
      onOpenExisting={(product, newCode) => {
        void sellExisting(product, newCode);
        onClose();
      }}
    />
  );
}

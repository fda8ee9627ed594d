import { useState } from "react";
import { isManagerRole } from "#admin/staff/roleRules";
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
  const { user, store } = useSession();
  const [isApproved, setIsApproved] = useState(() => isManagerRole(user.role));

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
      onOpenExisting={(product) => {
        void onProduct(product);
        onClose();
      }}
    />
  );
}

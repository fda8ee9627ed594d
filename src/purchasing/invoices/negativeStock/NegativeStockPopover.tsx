/*
 * Draws a button with the number of products in negative stock, and opens their list. Badge and
 * dialog get the same entries, so the number and the list agree.
 */
import { PackageMinus } from "lucide-react";
import { useState } from "react";
import { isAdminUser } from "#admin/staff/roleRules";
import { useSession } from "#app/session";
import { CountBadge } from "#app/widgets/CountBadge";
import { IconButton } from "#app/widgets/IconButton";
import type { Product, RawMaterial } from "#core/db/records/product";
import { useNegativeStock } from "#stock/useNegativeStock";
import { NegativeStockDialog } from "./NegativeStockDialog";
import styles from "./NegativeStockPopover.module.css";

interface NegativeStockPopoverProps {
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  onNavigateToReception?: (() => void) | undefined;
}

/** For administrators: how much was sold before its invoice came, and what it is. */
export function NegativeStockPopover(props: NegativeStockPopoverProps) {
  const { user, storeId } = useSession();
  const isAdmin = isAdminUser(user);
  // React needs the same hooks in every render, so this one runs for everybody, with null in place
  // of the store for those who aren't administrators. The early return has to stay below the last
  // hook.
  const entries = useNegativeStock(isAdmin ? storeId : null, props.products, props.rawMaterials);
  // The dialog is mounted only while this is true, so its own live query doesn't run behind a
  // closed button.
  const [isOpen, setIsOpen] = useState(false);
  if (!isAdmin) return null;
  return (
    <span className={styles.frame}>
      <IconButton
        icon={PackageMinus}
        label="Productos en negativo"
        framed
        onClick={() => setIsOpen(true)}
      />
      <CountBadge count={entries.length} />
      {isOpen && (
        <NegativeStockDialog
          entries={entries}
          onClose={() => setIsOpen(false)}
          onNavigateToReception={props.onNavigateToReception}
        />
      )}
    </span>
  );
}

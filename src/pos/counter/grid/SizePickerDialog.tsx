/*
 * Shows a dialog with one button for each packaging of a product, with its name and price, and
 * reports the pressed one. It neither closes itself nor touches the cart; the caller does both in
 * onPick. A product without packagings gives an empty dialog.
 */
import { useId } from "react";
import { ModalShell } from "#app/widgets/ModalShell";
import { packagingDisplayName } from "#catalog/packagingRules";
import type { Packaging, Product } from "#core/db/records/product";
import { salePriceText } from "#pos/sales/cartRules";
import { canSellOneMore } from "./productGridRules";
import styles from "./SizePickerDialog.module.css";

interface SizePickerDialogProps {
  product: Product;
  allowNegativeStock: boolean;
  /**
   * Single units already in the cart. They are taken off the stock before a size is checked, so a
   * size can be disabled while stock remains.
   */
  reservedUnits: number;
  onPick: (size: Packaging) => void;
  onClose: () => void;
}

export function SizePickerDialog(props: SizePickerDialogProps) {
  const { product, allowNegativeStock, reservedUnits, onPick, onClose } = props;

  return (
    <ModalShell id={useId()} title={`Tamaño de ${product.name}`} onClose={onClose}>
      <div className={styles.sizes}>
        {product.packagings?.map((size) => (
          <button
            key={size.id}
            type="button"
            className={styles.size}
            disabled={!canSellOneMore(product, size, reservedUnits, allowNegativeStock)}
            onClick={() => onPick(size)}
          >
            {packagingDisplayName(size)}
            <strong>{salePriceText(size.price)}</strong>
          </button>
        ))}
      </div>
    </ModalShell>
  );
}

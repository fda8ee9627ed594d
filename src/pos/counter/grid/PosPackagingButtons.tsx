/*
 * Draws the row of price buttons through which one product is sold packed. A dish gets a button
 * for each packaging and no stock check. Other products get the stock text, a button for the
 * single unit and then the packagings, each checked against the stock that the ticket hasn't taken
 * yet. Every press goes to onSelect with the packaging, or with none for the unit.
 */
import { packagingDisplayName, packagingStockText } from "#catalog/packagingRules";
import type { Product } from "#core/db/records/product";
import { salePriceText } from "#pos/sales/cartRules";
import styles from "./PosPackagingButtons.module.css";
import { canSellOneMore } from "./productGridRules";
import type { SelectProduct } from "./useProductSelection";

interface PosPackagingButtonsProps {
  product: Product;
  onSelect: SelectProduct;
  allowNegativeStock: boolean;
  /**
   * Counted in single units, not packages: with 30 in stock and 18 reserved, a box of 12 can still
   * be sold, with 19 reserved it can't.
   */
  reservedUnits?: number | undefined;
}

/** A button for each way in which the product is packed or served. */
export function PosPackagingButtons(props: PosPackagingButtonsProps) {
  const { product, onSelect, allowNegativeStock, reservedUnits = 0 } = props;
  const { packagings = [] } = product;

  if (product.isMenuItem) {
    return (
      <fieldset aria-label={`Presentaciones de ${product.name}`} className={styles.buttons}>
        {packagings.map((packaging) => (
          <PriceButton
            key={packaging.id}
            label={packagingDisplayName(packaging)}
            price={packaging.price}
            onClick={() => onSelect(product, packaging)}
          />
        ))}
      </fieldset>
    );
  }

  // Only the first packaging shapes this text. The list may be empty, and then undefined is
  // passed.
  const stockText = packagingStockText(product.currentStock, packagings[0]);
  return (
    <fieldset aria-label={`Empaques de ${product.name}`} className={styles.buttons}>
      {stockText && <p className={styles.stock}>{stockText}</p>}
      <PriceButton label="Unidad" price={product.price} onClick={() => onSelect(product)} />
      {packagings.map((packaging) => (
        <PriceButton
          key={packaging.id}
          label={`${packaging.name} x${packaging.unitsPerPackage}`}
          price={packaging.price}
          isOutOfStock={!canSellOneMore(product, packaging, reservedUnits, allowNegativeStock)}
          onClick={() => onSelect(product, packaging)}
        />
      ))}
    </fieldset>
  );
}

interface PriceButtonProps {
  label: string;
  price: number;
  /**
   * Left out by the dish buttons and by "Unidad", which stay enabled.
   */
  isOutOfStock?: boolean;
  onClick: () => void;
}

function PriceButton({ label, price, isOutOfStock = false, onClick }: PriceButtonProps) {
  return (
    <button
      type="button"
      className={styles.button}
      disabled={isOutOfStock}
      title={isOutOfStock ? "Stock insuficiente para este empaque" : undefined}
      onClick={onClick}
    >
      <span className={styles.label}>{label}</span>
      <strong>{salePriceText(price)}</strong>
    </button>
  );
}

/*
 * Draws one product of the grid as a list item with name, price, photo and stock. The card is a
 * single button unless the product has packagings that aren't sizes; then the face is plain and
 * the packaging buttons below it take the presses. A sold-out text turns any product back into one
 * disabled button. Both forms report the choice through onSelect, and the same face serves both.
 */
import { Package } from "lucide-react";
import { memo } from "react";
import { classNames } from "#app/widgets/classNames";
import { Photo } from "#app/widgets/Photo";
import { fromPrice, productSaleMode } from "#catalog/saleModeRules";
import type { Soles } from "#core/db/money/cents";
import { formatFixed } from "#core/db/money/numbers";
import { isReadable } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import { salePriceText } from "#pos/sales/cartRules";
import { PosPackagingButtons } from "./PosPackagingButtons";
import styles from "./PosProductCard.module.css";
import { stockLabel, stockLevel } from "./productGridRules";
import type { SelectProduct } from "./useProductSelection";

interface PosProductCardProps {
  product: Product;
  onSelect: SelectProduct;
  allowNegativeStock?: boolean | undefined;
  /** What the ticket holds of it already. */
  reservedUnits?: number | undefined;
  /** Why it can't be served. */
  soldOutText?: string | undefined;
}

/** One button, or one for each packaging. Drawn again only when something on it changes. */
export const PosProductCard = memo(function PosProductCard(props: PosProductCardProps) {
  // memo compares these props one by one by identity, so onSelect must stay the same function
  // between draws, or every card is drawn again.
  const { product, onSelect, allowNegativeStock = true, reservedUnits, soldOutText } = props;
  // Sizes stay with the single button, because the selection asks for them after the press. An
  // empty packagings list has length 0 and also counts as not packed.
  const isSoldPacked = productSaleMode(product) !== "SIZES" && product.packagings?.length;

  // A packed product that is sold out comes here too, so that none of its packagings can be
  // pressed.
  if (!isSoldPacked || soldOutText) {
    return (
      <li className={styles.item}>
        <button
          type="button"
          className={styles.card}
          disabled={soldOutText !== undefined}
          onClick={() => onSelect(product)}
        >
          <CardFace {...{ product, allowNegativeStock, soldOutText }} />
        </button>
      </li>
    );
  }
  // A div takes the place of the button here, since HTML allows no button inside another.
  return (
    <li className={classNames(styles.item, styles.tall)}>
      <div className={styles.card}>
        <CardFace {...{ product, allowNegativeStock, soldOutText }} />
        <PosPackagingButtons {...{ product, onSelect, allowNegativeStock, reservedUnits }} />
      </div>
    </li>
  );
});

interface CardFaceProps {
  product: Product;
  allowNegativeStock: boolean;
  soldOutText: string | undefined;
}

function CardFace({ product, allowNegativeStock, soldOutText }: CardFaceProps) {
  const { name, imageUrl, currentStock, isMenuItem, unit } = product;
  // The mark warns where selling goes on regardless: with a stock of 0 or -2 it shows only if
  // negative stock is allowed. Dishes never get it.
  const isWithoutStock = allowNegativeStock && currentStock <= 0 && !isMenuItem;
  return (
    <>
      <span className={styles.name}>{name}</span>
      <Price product={product} />
      <span className={styles.photo}>
        {imageUrl ? (
          <Photo source={imageUrl} />
        ) : (
          <span aria-hidden className={styles.noPhoto}>
            <Package size={28} />
            Sin foto
          </span>
        )}
        {soldOutText ? (
          <span className={classNames(styles.stock, styles.none)}>{soldOutText}</span>
        ) : (
          !isMenuItem && (
            <span
              className={classNames(styles.stock, styles[stockLevel(currentStock)])}
              title={`Stock disponible: ${stockLabel(currentStock)} ${unit || "UND"}`}
            >
              {stockLabel(currentStock)}
            </span>
          )
        )}
        {isWithoutStock && <span className={styles.withoutStock}>Sin stock en sistema</span>}
      </span>
    </>
  );
}

function Price({ product }: { product: Product }) {
  const { price, unit } = product;
  // Sizes each have their own price, so the card shows a starting price instead of the product's
  // own.
  if (productSaleMode(product) === "SIZES") {
    return (
      <span className={styles.price}>
        <span className={styles.soft}>Desde</span>
        <Amount price={fromPrice(product)} />
      </span>
    );
  }
  return (
    <span className={styles.price}>
      <span className={classNames(styles.soft, styles.behind)}>
        <span className="visually-hidden">Precio</span>
        {unit && unit !== "UND" && ` /${unit.toLowerCase()}`}
      </span>
      <Amount price={price} />
    </span>
  );
}

/**
 * A price of 0, or one that can't be read, has no figure to set in two parts; salePriceText words
 * it instead.
 */
const Amount = ({ price }: { price: Soles }) =>
  isReadable(price) && price !== 0 ? (
    <strong>
      <small>S/</small> {formatFixed(price, 2)}
    </strong>
  ) : (
    <strong>{salePriceText(price)}</strong>
  );

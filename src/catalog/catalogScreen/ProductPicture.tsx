import { classNames } from "#app/widgets/classNames";
import { Photo } from "#app/widgets/Photo";
import type { Product } from "#core/db/records/product";
import { categoryBadgeTone, productInitials } from "../productBadgeRules";
import styles from "./ProductPicture.module.css";

/** The photo of a product, or two letters in its place. */
export function ProductPicture({ product }: { product: Product }) {
  const { imageUrl, name } = product;
  return imageUrl ? (
    <span className={styles.picture}>
      <Photo source={imageUrl} />
    </span>
  ) : (
    <span aria-hidden className={classNames(styles.picture, styles[categoryBadgeTone(product)])}>
      {productInitials(name)}
    </span>
  );
}

import { packagingLabel } from "#catalog/packagingRules";
import { formatFixed } from "#core/db/money/numbers";
import { formatSoles } from "#core/db/money/soles";
import { type CartLine, lineUnitPrice, unitsInCart } from "#pos/sales/cartRules";

/** "Gaseosa 500 ml - Six pack x6" */
export const lineName = ({
  product,
  packaging,
}: Pick<CartLine, "product" | "packaging">): string =>
  packaging ? `${product.name} - ${packagingLabel(packaging)}` : product.name;

/** 12, or 0.450 */
export const quantityText = (quantity: number): string =>
  Number.isInteger(quantity) ? String(quantity) : formatFixed(quantity, 3);

/** "0.450 kg x S/ 24.00 / kg" */
export function linePriceText(line: CartLine): string {
  const unit = (line.packaging?.name ?? (line.product.unit || "UND")).toLowerCase();
  const price = formatSoles(lineUnitPrice(line));
  return `${quantityText(line.quantity)} ${unit} x S/ ${price} / ${unit}`;
}

/** Whether the whole ticket takes more of the product than there is. Dishes have no stock. */
export const lacksStock = ({ product }: CartLine, lines: readonly CartLine[]): boolean =>
  !product.isMenuItem && product.currentStock < unitsInCart(lines, product.id);

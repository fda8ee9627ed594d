import { productSaleMode } from "#catalog/saleModeRules";
import { sumRounded } from "#core/db/money/numbers";
import type { Product } from "#core/db/records/product";
import { type CartLine, cartLineKey, lineSubtotal, unsellableText } from "#pos/sales/cartRules";

/** What can be taken one by one: a product, or one of the sizes that it comes in. */
export type CreditItem = Pick<CartLine, "product" | "packaging">;

export const creditItemsOf = (product: Product): readonly CreditItem[] =>
  productSaleMode(product) === "SIZES" && product.packagings?.length
    ? product.packagings.map((packaging) => ({ product, packaging }))
    : [{ product }];

/** Puts more on the cart, or takes something out. */
export function stepQuantity(
  lines: readonly CartLine[],
  item: CreditItem,
  step: number,
): readonly CartLine[] {
  const known = lineOf(lines, item);
  return withQuantity(lines, item, sumRounded([known?.quantity ?? 0, step], 3));
}

/**
 * So much of it is taken. A discount on the line is lost: it was given for another quantity. What has no valid price, as
 * the list says, stays out.
 */
export function withQuantity(
  lines: readonly CartLine[],
  item: CreditItem,
  quantity: number,
): readonly CartLine[] {
  const known = lineOf(lines, item);
  if (quantity <= 0) return lines.filter((line) => line !== known);
  if (unsellableText(item)) return lines;
  const changed = { ...item, quantity, subtotal: lineSubtotal(item, quantity) };
  return known ? lines.map((line) => (line === known ? changed : line)) : [...lines, changed];
}

export const lineOf = (lines: readonly CartLine[], item: CreditItem): CartLine | undefined =>
  lines.find((line) => cartLineKey(line) === cartLineKey(item));

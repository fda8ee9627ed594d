import type { Product } from "#core/db/records/product";
import { type CartLine, lineSubtotal } from "#pos/sales/cartRules";

/** Puts one unit more on the cart, or takes one out. A discount on the line is lost: it was given for another quantity. */
export function stepQuantity(
  lines: readonly CartLine[],
  product: Product,
  step: 1 | -1,
): readonly CartLine[] {
  const known = lines.find((line) => line.product.id === product.id);
  const quantity = (known?.quantity ?? 0) + step;
  if (quantity <= 0) return lines.filter((line) => line !== known);
  const changed = { product, quantity, subtotal: lineSubtotal({ product }, quantity) };
  return known ? lines.map((line) => (line === known ? changed : line)) : [...lines, changed];
}

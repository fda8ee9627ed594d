import { multiplyRounded } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import { addUnits } from "#core/db/stockMoveRules";
import { type CartLine, lineStockUnits } from "#pos/sales/cartRules";
import type { ProductsById } from "#stock/comboStockRules";
import { insufficientStockText } from "#stock/negativeStockRules";

/** What a change of the ticket takes more of than there is, in the words in which the sale would be refused. */
export function newShortageText(
  before: readonly CartLine[],
  after: readonly CartLine[],
  products: ProductsById,
): string | undefined {
  if (after === before) return undefined; // another line was chosen, or a digit typed
  const takenBefore = unitsTaken(before, products);
  for (const [id, units] of unitsTaken(after, products)) {
    const product = products.get(id);
    const isMore = units > (takenBefore.get(id) ?? 0);
    if (product && isMore && product.currentStock < units) {
      return insufficientStockText(product, units);
    }
  }
  return undefined;
}

/** A combo made at the moment of sale takes what is in it. Dishes have no stock. */
function unitsTaken(lines: readonly CartLine[], products: ProductsById) {
  const taken = new Map<ProductId, number>();
  const take = (id: ProductId, units: number) => taken.set(id, addUnits(taken.get(id), units));
  for (const line of lines) {
    const { id, combo, isMenuItem } = line.product;
    if (combo?.type === "VIRTUAL") {
      for (const { productId, quantity } of combo.components) {
        if (products.get(productId)?.isMenuItem) continue;
        take(productId, multiplyRounded(quantity, line.quantity, 3));
      }
    } else if (!isMenuItem) take(id, lineStockUnits(line));
  }
  return taken;
}

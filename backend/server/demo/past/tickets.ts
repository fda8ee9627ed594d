import { multiplyRounded } from "#core/db/money/numbers";
import type { Product } from "#core/db/records/product";
import {
  applyLineDiscounts,
  type CartLine,
  cartLineKey,
  lineListAmount,
  lineStockUnits,
} from "#pos/sales/cartRules";
import type { SeededRandom } from "./seededRandom";
import type { StorePast } from "./storePast";

/** What a customer buys. An order is few things in large numbers. */
export function fillTicket(past: StorePast, isOrder: boolean, random: SeededRandom): CartLine[] {
  const { shelf, store } = past;
  const wanted = new Set<Product>();
  for (let count = random.whole(1, isOrder ? 2 : 3); count > 0; count -= 1) {
    const product = random.pickByWeight(store.products, ({ category }) => habitOf(category).weight);
    if (product) wanted.add(product);
  }

  const lines = [...wanted].flatMap((product): CartLine[] => {
    const left = shelf.get(product.id) ?? 0;
    const line = { product, ...quantityOf(product, isOrder, random) };
    const units = lineStockUnits(line);
    if (units > left) return [];
    shelf.set(product.id, left - units);
    return [{ ...line, subtotal: lineListAmount(line) }];
  });
  return random.chance(0.05) ? withDiscount(lines) : lines;
}

function quantityOf(
  product: Product,
  isOrder: boolean,
  random: SeededRandom,
): Pick<CartLine, "packaging" | "quantity"> {
  // In steps of 50 g, so that the price comes out without loose centimos.
  if (product.unit === "KG") return { quantity: multiplyRounded(random.whole(5, 25), 0.05, 3) };
  const isPacked = product.saleMode === "SIZES" || random.chance(0.3);
  const packaging = isPacked ? product.packagings?.[0] : undefined;
  if (packaging) return { packaging, quantity: 1 };
  const { most } = habitOf(product.category);
  return { quantity: isOrder ? random.whole(most, 4 * most) : random.whole(1, most) };
}

/** How often something of a category is bought, and how much of it at most. */
const habitOf = (category: string) => habits[category] ?? { weight: 4, most: 5 };

const habits: Readonly<Record<string, { weight: number; most: number }>> = {
  Panes: { weight: 6, most: 20 },
  Bebidas: { weight: 4, most: 3 },
  Velas: { weight: 0.2, most: 1 },
};

/** One sol less for a good customer. */
function withDiscount(lines: readonly CartLine[]): CartLine[] {
  const [first] = lines;
  return first && first.subtotal >= 5
    ? applyLineDiscounts(lines, new Map([[cartLineKey(first), 1]]))
    : [...lines];
}

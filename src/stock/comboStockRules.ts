import type { Soles } from "#core/db/money/cents";
import { divideRounded, multiplyRounded, sumRounded } from "#core/db/money/numbers";
import type { ProductId, TenantId } from "#core/db/records/ids";
import type { ComboComponent, Product } from "#core/db/records/product";
import { isDateWithin, scheduleMatchesAt } from "./scheduleRules";

export type ProductsById = ReadonlyMap<ProductId, Product>;

/**
 * The products as they can be sold now: promotion prices applied, combos outside their schedule left out, and
 * combos made at the moment of sale with the stock that their components allow. Without a time only the date
 * counts, and prices stay as they are.
 */
export function applyCombosAndPromos(
  products: readonly Product[],
  dateKey: string,
  time?: Date,
): Product[] {
  const productsById: ProductsById = new Map(products.map((product) => [product.id, product]));

  return products.flatMap((product) => {
    const { combo, isMenuItem } = product;
    const priced = time ? withPromoPrice(product, time) : product;
    if (!combo) return [priced];
    const isOffered = time ? isComboActiveAt(product, time) : isComboInDateRange(product, dateKey);
    if (!isOffered) return [];
    if (combo.type !== "VIRTUAL" || isMenuItem) return [priced];
    return [{ ...priced, currentStock: comboAvailableUnits(product, productsById) }];
  });
}

/** The same record when the price stays, so that screens need not draw it again. */
function withPromoPrice(product: Product, time: Date): Product {
  const price = effectivePromoPrice(product, time);
  return price === product.price ? product : { ...product, price };
}

export function effectivePromoPrice(product: Pick<Product, "price" | "promo">, time: Date): Soles {
  const { promo, price } = product;
  const holds = promo?.isActive && promo.price > 0 && scheduleMatchesAt(promo, time);
  return holds ? promo.price : price;
}

/** By its dates alone, whatever the week day and the hour. */
export const isComboInDateRange = ({ combo }: Pick<Product, "combo">, dateKey: string): boolean =>
  combo?.isActive === true && isDateWithin(combo, dateKey);

export const isComboActiveAt = ({ combo }: Pick<Product, "combo">, time: Date): boolean =>
  combo?.isActive === true && scheduleMatchesAt(combo, time);

/** How many of it can be sold. */
export function comboAvailableUnits(product: Product, productsById: ProductsById): number {
  const { combo, currentStock, tenantId } = product;
  if (!combo) return currentStock;
  return combo.type === "ARMADO"
    ? Math.max(0, Math.floor(currentStock))
    : virtualComboAvailability(combo.components, productsById, tenantId);
}

/** How many whole combos the stock of the components makes. Dishes in them have none, and limit nothing. */
export function virtualComboAvailability(
  components: readonly ComboComponent[],
  productsById: ProductsById,
  storeId: TenantId,
): number {
  const possible = components.flatMap(({ productId, quantity }) => {
    const product = productsById.get(productId);
    if (product?.tenantId !== storeId || !(quantity > 0)) return 0;
    if (product.isMenuItem) return [];
    // Rounded first: as floating-point numbers 0.6 kg hold 0.2 kg only twice.
    return Math.floor(divideRounded(product.currentStock, quantity, 9));
  });
  return possible.length > 0 ? Math.max(0, Math.min(...possible)) : 0;
}

/**
 * What the products in a combo cost together; those that are gone count for nothing. It is 0, which is no cost, as long as
 * one of them has none: the others alone would pass for all of it.
 */
export function packCost(components: readonly ComboComponent[], productsById: ProductsById): Soles {
  const costs = components.flatMap(({ productId, quantity }) => {
    const product = productsById.get(productId);
    return product ? multiplyRounded(product.costPrice || 0, quantity, 8) : [];
  });
  return costs.every((cost) => cost > 0) ? sumRounded(costs, 4) : 0;
}

/** What one unit costs now. A combo made at the moment of sale costs what is in it, as long as all of it is there. */
export function presentCost(
  { combo, costPrice }: Pick<Product, "combo" | "costPrice">,
  productsById: ProductsById,
): Soles {
  const isMadeWhenSold =
    combo?.type === "VIRTUAL" &&
    combo.components.every(({ productId }) => productsById.has(productId));
  return isMadeWhenSold ? packCost(combo.components, productsById) : costPrice || 0;
}

/** The products of a store with what their combos cost now: its record only says what one cost when it was saved. */
export function withPresentCosts(products: readonly Product[]): Product[] {
  const productsById: ProductsById = new Map(products.map((product) => [product.id, product]));
  return products.map((product) =>
    product.combo ? { ...product, costPrice: presentCost(product, productsById) } : product,
  );
}

/** Packages stand on the shelf. What is in them would be lost with the combo. */
export const hasAssembledPacks = ({
  combo,
  currentStock,
}: Pick<Product, "combo" | "currentStock">): boolean =>
  combo?.type === "ARMADO" && currentStock > 0;

export const assembledPacksMessage = "Desarma los paquetes armados antes de eliminar el combo";

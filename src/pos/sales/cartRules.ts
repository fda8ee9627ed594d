import type { Soles } from "#core/db/money/cents";
import { multiplyRounded, sumRounded } from "#core/db/money/numbers";
import {
  isReadable,
  moneyText,
  multiplySoles,
  roundSoles,
  subtractSoles,
} from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Packaging, Product } from "#core/db/records/product";

export interface CartLine {
  readonly product: Product;
  readonly packaging?: Packaging;
  /** Of packages, when the line has a packaging. */
  readonly quantity: number;
  /** The list amount minus the discount. */
  readonly subtotal: Soles;
  readonly discount?: Soles;
  /** Labour of a service order. */
  readonly isService?: true;
}

type PricedLine = Pick<CartLine, "product" | "packaging">;
type CountedLine = Pick<CartLine, "product" | "packaging" | "quantity">;

/** Tells the lines of a cart apart: a product can be in it loose and in each of its packagings. */
export const cartLineKey = ({ product, packaging }: PricedLine): string =>
  packaging ? `${product.id}:${packaging.id}` : product.id;

export const lineUnitPrice = ({ product, packaging }: PricedLine): Soles =>
  (packaging ?? product).price;

/** Why nothing can be sold at this price, or nothing. No price is typed where things are sold. */
export function unsellableText(line: PricedLine): string | undefined {
  const price = lineUnitPrice(line);
  const { name } = line.product;
  if (!isReadable(price)) {
    return `No se agregó: ${name} tiene un precio no válido. Corrígelo en Productos y precios.`;
  }
  return price > 0
    ? undefined
    : `No se agregó: ${name} no tiene precio. Escríbelo en Productos y precios.`;
}

/** What its button says. */
export const salePriceText = (price: Soles): string =>
  price === 0 ? "Sin precio" : moneyText(price);

/** How many units of the product the line takes. */
export const lineStockUnits = ({ packaging, quantity }: CountedLine): number =>
  packaging ? multiplyRounded(quantity, packaging.unitsPerPackage, 3) : quantity;

export const unitsInCart = (lines: readonly CartLine[], productId: ProductId): number =>
  sumRounded(lines.filter(({ product }) => product.id === productId).map(lineStockUnits), 3);

export const lineSubtotal = (line: PricedLine, quantity: number): Soles =>
  multiplySoles(lineUnitPrice(line), quantity);

/** What the line costs without any discount. */
export const lineListAmount = (line: CountedLine): Soles => lineSubtotal(line, line.quantity);

/** What the shop itself paid for the line. */
export const lineCost = (line: CountedLine): Soles =>
  multiplyRounded(line.product.costPrice ?? 0, lineStockUnits(line), 2);

/** Replaces the discount of every line; one without an entry loses what it had. */
export function applyLineDiscounts(
  lines: readonly CartLine[],
  discountsByKey: ReadonlyMap<string, Soles>,
): CartLine[] {
  return lines.map(({ discount: _replaced, ...line }) => {
    const listAmount = lineListAmount(line);
    const wanted = roundSoles(discountsByKey.get(cartLineKey(line)) ?? 0);
    const discount = Math.min(wanted, listAmount);
    return discount > 0
      ? { ...line, discount, subtotal: subtractSoles(listAmount, discount) }
      : { ...line, subtotal: listAmount };
  });
}

/** The packaging to sell, as the product knows it now. Combos and what is sold by weight have none. */
export function pickPackaging(
  product: Product,
  wanted: Pick<Packaging, "id"> | undefined,
): Packaging | undefined {
  if (!wanted || product.combo || product.allowFractionalSale) return undefined;
  return product.packagings?.find(({ id }) => id === wanted.id);
}

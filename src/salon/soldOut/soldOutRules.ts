import { packagingDisplayName } from "#catalog/packagingRules";
import { productSaleMode } from "#catalog/saleModeRules";
import type { ProductId } from "#core/db/records/ids";
import type { Packaging, Product } from "#core/db/records/product";
import type { OrderLine, SoldOutItem } from "#core/db/records/salon";

/** A product's id, or that of one of its sizes. */
export type SoldOutKey = string;

type SizedProduct = Pick<Product, "id" | "saleMode" | "isMenuItem" | "packagings">;

export const sizeSoldOutKey = (productId: ProductId, packagingId: string): SoldOutKey =>
  `${productId}::${packagingId}`;

/** The sizes that can be sold out one by one. */
export const sellableSizes = (product: SizedProduct): readonly Packaging[] =>
  productSaleMode(product) === "SIZES" ? (product.packagings ?? []) : [];

export const soldOutProductIds = (rows: readonly SoldOutItem[]): ReadonlySet<SoldOutKey> =>
  new Set(rows.filter(({ soldOut }) => soldOut).map(({ productId }) => productId));

export interface SoldOutChoice {
  readonly key: SoldOutKey;
  readonly label: string;
}

/** What can be marked: the product as a whole, then each size. */
export const soldOutChoices = (product: Product): SoldOutChoice[] => [
  { key: product.id, label: product.name },
  ...sellableSizes(product).map((size) => ({
    key: sizeSoldOutKey(product.id, size.id),
    label: `${product.name} ${packagingDisplayName(size)}`,
  })),
];

export const markedSoldOutChoices = (
  products: readonly Product[],
  marked: ReadonlySet<SoldOutKey>,
): SoldOutChoice[] => products.flatMap(soldOutChoices).filter(({ key }) => marked.has(key));

export const soldOutSizeIds = (
  product: SizedProduct,
  marked: ReadonlySet<SoldOutKey>,
): ReadonlySet<string> =>
  new Set(
    sellableSizes(product)
      .map(({ id }) => id)
      .filter((id) => marked.has(sizeSoldOutKey(product.id, id))),
  );

/** Nothing of it can be sold: it is marked itself, or every size is. */
export function isFullySoldOut(product: SizedProduct, marked: ReadonlySet<SoldOutKey>): boolean {
  const sizes = sellableSizes(product);
  return (
    marked.has(product.id) ||
    (sizes.length > 0 && soldOutSizeIds(product, marked).size === sizes.length)
  );
}

/** The dish for whose sake a combo can't be served. */
export const soldOutPart = (
  { combo }: Pick<Product, "combo">,
  productsById: ReadonlyMap<ProductId, Product>,
  marked: ReadonlySet<SoldOutKey>,
): Product | undefined =>
  combo?.components
    .map(({ productId }) => productsById.get(productId))
    .find((part) => part && isFullySoldOut(part, marked));

/** Why somebody who has its code can't sell it, or nothing. */
export function soldOutProblem(
  product: Product,
  size: Packaging | undefined,
  productsById: ReadonlyMap<ProductId, Product>,
  marked: ReadonlySet<SoldOutKey>,
): string | null {
  if (isFullySoldOut(product, marked)) return soldOutMessage(product.name);
  if (size && soldOutSizeIds(product, marked).has(size.id)) {
    return soldOutMessage(`${product.name} ${packagingDisplayName(size)}`);
  }
  const part = soldOutPart(product, productsById, marked);
  return part ? soldOutMessage(part.name) : null;
}

/** Whether the kitchen ran out of something that is on an account. */
export function isLineSoldOut(
  { productId, packagingId }: Pick<OrderLine, "productId" | "packagingId">,
  productsById: ReadonlyMap<ProductId, Product>,
  marked: ReadonlySet<SoldOutKey>,
): boolean {
  const product = productsById.get(productId);
  const size = product?.packagings?.find(({ id }) => id === packagingId);
  return product !== undefined && soldOutProblem(product, size, productsById, marked) !== null;
}

export const soldOutMessage = (name: string): string =>
  `${name} está agotado. Se vuelve a vender desde la Carta o la pantalla de cocina`;

export interface OrderedItem {
  readonly productId: ProductId;
  readonly packaging?: Pick<Packaging, "id" | "name"> | undefined;
  readonly comboParts?: readonly { readonly productId: ProductId }[] | undefined;
}

/** Why this can't be ordered, or nothing. */
export function soldOutLineMessage(
  marked: ReadonlySet<SoldOutKey>,
  { productId, packaging }: OrderedItem,
  name: string,
): string | null {
  if (marked.has(productId)) return soldOutMessage(name);
  const isSizeGone = packaging && marked.has(sizeSoldOutKey(productId, packaging.id));
  return isSizeGone ? soldOutMessage(`${name} ${packaging.name}`) : null;
}

import { categoriesByName } from "#catalog/categories/categoryRules";
import { packageSalePolicy } from "#catalog/packagingRules";
import { formatFixed } from "#core/db/money/numbers";
import type { Packaging, Product } from "#core/db/records/product";
import { addUnits } from "#core/db/stockMoveRules";
import { searchText } from "#core/searchText";

export const allCategories = "Todos";

/** The chips above the grid. */
export const categoryChoices = (products: readonly Product[]): string[] => [
  allCategories,
  ...categoriesByName(products),
];

/** Looks for the text in names, whatever their case and accents, and in barcodes as they are written. */
export function filterGridProducts(
  products: readonly Product[],
  category: string,
  search: string,
): Product[] {
  const name = searchText(search);
  return products.filter(
    (product) =>
      (category === allCategories || product.category === category) &&
      (searchText(product.name).includes(name) || hasBarcodeLike(product, search)),
  );
}

const hasBarcodeLike = ({ barcode, packagings = [] }: Product, text: string): boolean =>
  [barcode, ...packagings.map((packaging) => packaging.barcode)].some((code) =>
    code?.includes(text),
  );

/** Whether the stock that isn't in the ticket yet allows one more package, or one more unit. Dishes have no stock. */
export function canSellOneMore(
  product: Product,
  packaging: Pick<Packaging, "unitsPerPackage"> | undefined,
  reservedUnits: number,
  allowNegativeStock: boolean,
): boolean {
  if (product.isMenuItem) return true;
  const available = addUnits(product.currentStock, -reservedUnits);
  const policy = allowNegativeStock ? "ALLOW" : "BLOCK";
  return packageSalePolicy(available, packaging ?? { unitsPerPackage: 1 }, policy).allowed;
}

export const stockLabel = (stock: number): string =>
  Number.isInteger(stock) ? String(stock) : formatFixed(stock, 2);

export function stockLevel(stock: number): "good" | "low" | "none" {
  if (stock > 5) return "good";
  return stock > 0 ? "low" : "none";
}

import { compareByName } from "#catalog/nameRules";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { searchText } from "#core/searchText";

/** What can go into a slot: what is in stock, then the rest, each by name. */
export function choosableProducts(
  products: readonly Product[],
  takenIds: readonly ProductId[],
  search: string,
): Product[] {
  const wanted = searchText(search);
  const isOut = ({ currentStock }: Product) => Number(currentStock <= 0);
  return products
    .filter(
      ({ id, combo, name, barcode, category }) =>
        !combo &&
        !takenIds.includes(id) &&
        [name, barcode, category].some((text) => searchText(text).includes(wanted)),
    )
    .sort((a, b) => isOut(a) - isOut(b) || compareByName(a, b));
}

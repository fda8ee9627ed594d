import { compareByName } from "#catalog/nameRules";
import type { TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { ServiceLineKind } from "#core/db/records/serviceOrder";
import { searchText } from "#core/searchText";

/** Labour that the shop keeps in its catalogue. */
export const isServiceProduct = ({ category }: Pick<Product, "category">): boolean =>
  searchText(category).startsWith("servicio");

/** What a line of this kind can be out of the store's catalogue: what is in stock first. */
export function lineCatalogMatches(
  products: readonly Product[],
  storeId: TenantId,
  kind: ServiceLineKind,
  query: string,
): Product[] {
  const isLabour = kind === "LABOR";
  const wanted = searchText(query);
  const stands = ({ currentStock }: Product) => Number(!isLabour && currentStock > 0);
  return products
    .filter((product) => product.tenantId === storeId && isServiceProduct(product) === isLabour)
    .filter(
      ({ name, barcode }) =>
        !wanted || searchText(name).includes(wanted) || barcode === query.trim(),
    )
    .sort((a, b) => stands(b) - stands(a) || compareByName(a, b));
}

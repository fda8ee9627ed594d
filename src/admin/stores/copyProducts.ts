/*
 * Builds the copies in memory and leaves storing them to the caller. New ids are handed out for
 * the whole list first, so a combo can refer to a copy that comes later in it.
 */
import type { Combo, Product } from "#core/db/records/product";
import { generateUuid } from "#core/uuid";

/** The same products for another store. A combo that is copied holds the copies of its components. */
export function copyProducts(
  products: readonly Product[],
  storeId: Product["tenantId"],
  stockOf: (product: Product) => number,
): Product[] {
  const now = new Date().toISOString();
  const newIds = new Map(products.map((product) => [product.id, generateUuid()]));
  // A component outside the copied list keeps its old id.
  const newId = (id: Product["id"]) => newIds.get(id) ?? id;

  const copyCombo = (combo: Combo): Combo => ({
    ...combo,
    components: combo.components.map((component) => ({
      ...component,
      productId: newId(component.productId),
    })),
  });

  // Both fields are taken out here so that the spread can't carry them over, and stockOf doesn't
  // see them either. A stock of 5 gives openingStock 5; a stock of 0 leaves the field out.
  return products.map(({ openingStock: _ofTheSource, costCorrections: _itsCosts, ...product }) => {
    const currentStock = stockOf(product);
    return {
      ...product,
      id: newId(product.id),
      tenantId: storeId,
      currentStock,
      ...(currentStock > 0 && { openingStock: currentStock }),
      openingCost: product.costPrice,
      ...(product.combo && { combo: copyCombo(product.combo) }),
      createdAt: now,
      updatedAt: now,
    };
  });
}

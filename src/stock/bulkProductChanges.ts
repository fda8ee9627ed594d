import { canonicalCategory, distinctCategories } from "#catalog/categories/categoryRules";
import { itemLimitError } from "#catalog/itemLimitRules";
import { isSameName, spellingsIn } from "#catalog/nameRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ProductId, SupplierId, TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { generateUuid } from "#core/uuid";
import { moveKitchenCategories } from "#salon/kitchen/kitchenCategories";
import { applyChanges, type ItemChanges } from "./itemEditRules";
import { mergeImportedProducts } from "./productImportRules";

export interface ImportResult {
  /** Products that the store didn't have. */
  readonly imported: number;
  /** Those that it had, and that got a photo, code, brand or supplier. */
  readonly completed: number;
  readonly skipped: number;
}

/** What many products can get at once. An empty text takes it away. */
export type ProductAssignment = { readonly brand: string } | { readonly supplierId: SupplierId };

/**
 * Adds a list of products to a store, under the categories that it has. Importing it again adds nothing. One whose price
 * is too high to be true is skipped, and the others come in.
 */
export async function bulkImportProducts(
  db: LocalDatabase,
  products: readonly Product[],
  storeId: TenantId,
): Promise<ImportResult> {
  requireStore(storeId);
  return db.transaction("rw", db.products, async () => {
    const existing = await db.products.where("tenantId").equals(storeId).toArray();
    const sameIds = await db.products.bulkGet(products.map(({ id }) => id));
    const incoming = products.flatMap((product, index) => {
      if (itemLimitError(product)) return [];
      const isForeign = (sameIds[index]?.tenantId ?? storeId) !== storeId;
      return { ...product, tenantId: storeId, id: isForeign ? generateUuid() : product.id };
    });

    const { toInsert: added, completions } = mergeImportedProducts(existing, incoming);
    const categories = distinctCategories(existing.map(({ category }) => category ?? ""));
    const categoryOf = spellingsIn(categories, canonicalCategory);
    const toInsert = added.map((product) => ({
      ...product,
      category: categoryOf(product.category),
      openingCost: product.costPrice,
    }));
    const completed = existing.filter(({ id }) => completions.has(id));
    // Not all at once: the counter of this device sells meanwhile.
    for (let start = 0; start < toInsert.length; start += 500) {
      await db.products.bulkAdd(toInsert.slice(start, start + 500));
    }
    await putChanged(db, completed, ({ id }) => completions.get(id) ?? {});
    return {
      imported: toInsert.length,
      completed: completed.length,
      skipped: products.length - toInsert.length - completed.length,
    };
  });
}

/** Answers how many products changed. */
export async function assignProducts(
  db: LocalDatabase,
  productIds: readonly ProductId[],
  assignment: ProductAssignment,
  storeId: TenantId,
): Promise<number> {
  requireStore(storeId);
  const changes: ItemChanges<Product> =
    "brand" in assignment
      ? { brand: assignment.brand.trim() || undefined }
      : { supplierId: assignment.supplierId.trim() || undefined };
  const isOther = ({ brand, supplierId }: Product) =>
    "brand" in changes ? brand !== changes.brand : supplierId !== changes.supplierId;

  return db.transaction("rw", db.products, async () => {
    const chosen = await db.products.bulkGet([...productIds]);
    const changed = chosen.flatMap((product) =>
      product?.tenantId === storeId && isOther(product) ? [product] : [],
    );
    await putChanged(db, changed, () => changes);
    return changed.length;
  });
}

/** Moves the products of a category to another name. Answers how many changed. */
export async function renameProductCategory(
  db: LocalDatabase,
  from: string,
  to: string,
  storeId: TenantId,
): Promise<number> {
  requireStore(storeId);
  const category = to.trim();
  if (!category) throw new Error("La categoria nueva no puede quedar vacia");
  return db.transaction("rw", db.products, db.stations, db.modifierGroups, async () => {
    const products = await db.products.where("tenantId").equals(storeId).toArray();
    const moved = products.filter(
      (product) =>
        product.category && isSameName(product.category, from) && product.category !== category,
    );
    await putChanged(db, moved, () => ({ category }));
    const spellings = [...new Set([from, ...moved.map((product) => product.category)])];
    const merge = { to: category, from: spellings.filter((name) => name !== category) };
    const scope = { tenantId: storeId, storeId };
    await moveKitchenCategories(db, scope, [merge], new Date().toISOString());
    return moved.length;
  });
}

async function putChanged(
  db: LocalDatabase,
  products: readonly Product[],
  changesOf: (product: Product) => ItemChanges<Product>,
): Promise<void> {
  const updatedAt = new Date().toISOString();
  const edited = products.map((product) =>
    applyChanges(product, { ...changesOf(product), updatedAt }),
  );
  await db.products.bulkPut(edited);
}

function requireStore(storeId: TenantId): void {
  if (!storeId.trim()) {
    throw new Error("Violacion de seguridad multi-tenant: tenantId es obligatorio");
  }
}

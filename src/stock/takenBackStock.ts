import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, ProductId, TenantId } from "#core/db/records/ids";
import { withStockMoved } from "#core/db/stockMoveRules";
import { moveStockAsOf } from "#core/db/stockMoves";

/** How many units of each product moved. */
export type MovedUnits = Readonly<Record<ProductId, number>>;

/**
 * Takes a stock move back as if it had never been. Where the product was counted since, the count knows better. Belongs
 * in a transaction over `products` that moves no other stock.
 */
export async function takeBackStock(
  db: LocalDatabase,
  storeId: TenantId,
  moved: MovedUnits,
  movedAt: IsoTime,
): Promise<void> {
  moveStockAsOf(movedAt);
  const products = await db.products.bulkGet(Object.keys(moved));
  const updatedAt = new Date().toISOString();
  await db.products.bulkPut(
    products.flatMap((product) => {
      if (product?.tenantId !== storeId) return []; // deleted since
      if (product.lastCount && product.lastCount.at > movedAt) return [];
      return withStockMoved(product, -(moved[product.id] ?? 0), updatedAt);
    }),
  );
}

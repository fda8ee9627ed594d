/*
 * Turns a finished count into stock changes, adjustments and a session record. The counts are
 * checked first and compared with the books of their own moment; then everything is written in one
 * transaction, so a failure at any step leaves stock and open count as they were. The stock is
 * moved by the difference found and not set to the count, which keeps later sales in force.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import { roundTo } from "#core/db/money/numbers";
import { openCountPrefix } from "#core/db/openCount";
import type { IsoTime } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { PhysicalInventorySession, StockAdjustment } from "#core/db/records/stock";
import { addUnits, withStockMoved } from "#core/db/stockMoveRules";
import { requireStoreId } from "#core/requireStoreId";
import { generateUuid } from "#core/uuid";
import { withBooksWhenCounted } from "./booksWhenCounted";
import { type CountItem, mistypedCountError } from "./countRules";
import {
  countAdjustmentOf,
  countSessionOf,
  type FinishedCount,
  itemsInScope,
} from "./finishedCountRules";

/**
 * Brings the stock in line with what was found, and keeps the record of it. Each count holds for its moment: what was
 * sold since stays sold.
 */
export async function finalizePhysicalInventorySession(
  db: LocalDatabase,
  count: FinishedCount,
): Promise<PhysicalInventorySession> {
  const { currentTenant: store } = count;
  // Sessions are numbered and filed under the parent where there is one, while products and the
  // open count belong to the store itself.
  const tenantId = requireStoreId(store.parentTenantId, store.id);
  if (!itemsInScope(count).some(({ entry }) => entry)) {
    throw new Error("Todavía no contaste ningún producto: cuenta al menos uno antes de finalizar.");
  }
  const mistyped = mistypedCountError(itemsInScope(count));
  if (mistyped) throw new Error(mistyped);
  // Replaces the screen's idea of the stock: with 7 stored and 3 sold since the count, the books
  // stood at 10.
  const items = await withBooksWhenCounted(db, store.id, itemsInScope(count));
  const { products, stockAdjustments, physicalInventorySessions, appMeta } = db;
  const tables = [products, stockAdjustments, physicalInventorySessions, appMeta];
  return db.transaction("rw", tables, async () => {
    // Counted inside the transaction: another window's finish has to wait for this one and then
    // sees its session, so both don't take the same number.
    const earlier = await physicalInventorySessions.where("tenantId").equals(tenantId).count();
    const known = { ...count, countItemsSummary: items };
    const session = countSessionOf(known, {
      id: generateUuid(),
      tenantId,
      sequence: earlier + 1,
      createdAt: new Date().toISOString(),
    });
    await adjustStock(db, items, session);
    await physicalInventorySessions.add(session);
    // Deleted along with the other writes, so the open count disappears only if the session is
    // really stored.
    await appMeta.where("key").startsWith(openCountPrefix(store.id)).delete();
    return session;
  });
}

/** Writes only what the count decides on the products as they are stored: the screen's copies are hours old. */
async function adjustStock(
  db: LocalDatabase,
  items: readonly CountItem[],
  session: PhysicalInventorySession,
): Promise<void> {
  // Leaves out what nobody counted. `bulkGet` answers in the order of these ids, with undefined
  // for a missing one, so `stored[index]` belongs to the item at the same index.
  const counted = items.flatMap((item) => (item.entry ? [{ item, at: item.entry.at }] : []));
  const stored = await db.products.bulkGet(counted.map(({ item }) => item.product.id));
  const changed: Product[] = [];
  const adjustments: StockAdjustment[] = [];

  counted.forEach(({ item, at }, index) => {
    const product = stored[index];
    // A product that is gone fails the store check as well, since its tenant is undefined.
    if (product?.tenantId !== session.storeId || isCountedBy(product, at)) return;
    const { physicalCount, systemStock } = item;
    // Books of 10 and a count of 8 move the stored 7 by -2 to 5, while `lastCount` records the 8.
    changed.push({
      ...withStockMoved(product, addUnits(physicalCount, -systemStock), session.createdAt),
      lastCount: { id: session.id, at, stock: roundTo(physicalCount, 4) },
    });
    // The stock may have moved by a trace that `item.difference` gives as zero; that leaves no
    // adjustment.
    if (item.difference !== 0) adjustments.push(countAdjustmentOf(item, session, generateUuid()));
  });
  await db.products.bulkPut(changed);
  await db.stockAdjustments.bulkAdd(adjustments);
}

/** Somebody counted it later, or this very count was finished in another window. */
const isCountedBy = ({ lastCount }: Product, at: IsoTime): boolean =>
  lastCount !== undefined && lastCount.at >= at;

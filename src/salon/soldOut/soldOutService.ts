/*
 * Stores which dishes and sizes a store has run out of, and refuses orders that contain them.
 * Marks are rows keyed by store and product, written by SoldOutService and read back through
 * loadSoldOutItems. assertNotSoldOut turns the same rows into a set of keys and checks items
 * against it with the rules.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, UserId } from "#core/db/records/ids";
import type { SoldOutItem } from "#core/db/records/salon";
import { assertScope, type Scope } from "#core/db/scopeRules";
import {
  isFullySoldOut,
  type OrderedItem,
  type SoldOutKey,
  soldOutLineMessage,
  soldOutMessage,
  soldOutProductIds,
} from "./soldOutRules";

interface SoldOutChange {
  /**
   * Can also name one size, as in "pizza::large".
   */
  readonly productId: SoldOutKey;
  readonly soldOut: boolean;
  readonly actorId: UserId;
  readonly now: IsoTime;
}

/** What the kitchen can't serve any more today. */
export class SoldOutService {
  constructor(private readonly db: LocalDatabase) {}

  /** Every row of the store, also those that were taken back. */
  list(scope: Scope): Promise<SoldOutItem[]> {
    return loadSoldOutItems(this.db, scope);
  }

  /** Two devices that mark the same dish write the same record. */
  async setSoldOut(scope: Scope, change: SoldOutChange): Promise<SoldOutItem[]> {
    assertScope(scope);
    const { productId, soldOut, actorId, now } = change;
    if (!productId.trim()) throw new Error("Falta el producto");
    const { tenantId, storeId } = scope;
    // The id is built from store and key, so put() replaces the earlier row. Taking a mark back
    // writes soldOut false and keeps the row.
    const id = `${storeId}:${productId}`;
    // Write and read share one transaction, so the returned list includes this change.
    return this.db.transaction("rw", this.db.soldOutItems, async () => {
      const row = { id, tenantId, storeId, productId, soldOut, changedBy: actorId, updatedAt: now };
      await this.db.soldOutItems.put(row);
      return loadSoldOutItems(this.db, scope);
    });
  }
}

async function loadSoldOutItems(db: LocalDatabase, scope: Scope): Promise<SoldOutItem[]> {
  assertScope(scope);
  const { tenantId, storeId } = scope;
  return db.soldOutItems.where("[tenantId+storeId]").equals([tenantId, storeId]).toArray();
}

/** Refuses the first of these that is sold out. Runs inside the transaction that stores them. */
export async function assertNotSoldOut(
  db: LocalDatabase,
  scope: Scope,
  items: readonly OrderedItem[],
): Promise<void> {
  // The surrounding transaction must cover both soldOutItems and products, as Dexie refuses tables
  // outside its scope.
  const marked = soldOutProductIds(await loadSoldOutItems(db, scope));
  // The name is left empty because here it matters just whether there is a message.
  const gone = items.find((item) => soldOutLineMessage(marked, item, "") !== null);
  if (!gone) {
    // Combo parts are looked at once no item is marked itself.
    const parts = items.flatMap(({ comboParts = [] }) => comboParts);
    const products = await db.products.bulkGet(parts.map(({ productId }) => productId));
    // bulkGet() gives undefined for an unknown id, hence the check. A part with sizes counts as
    // gone when all of them are marked.
    const part = products.find((product) => product && isFullySoldOut(product, marked));
    if (part) throw new Error(soldOutMessage(part.name));
    return;
  }
  // The name is read just for the message, so orders that pass don't pay for it.
  const product = await db.products.get(gone.productId);
  throw new Error(soldOutLineMessage(marked, gone, product?.name ?? "El plato") ?? "");
}

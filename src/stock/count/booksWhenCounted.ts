/*
 * Works out what the stock of each counted product was at the moment of its count, by taking
 * today's stock and undoing every move dated later. The moves come from sales, cancellations,
 * receipts, production, pack moves, adjustments and transfers, all read in one transaction with
 * the stock itself. They are grouped by product, and each item then picks those after its own
 * count. Times are ISO strings throughout, so comparing them as text compares them as moments.
 */
import { affectsStock, stockUnitsOf } from "#catalog/saleLineRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import { sumRounded } from "#core/db/money/numbers";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";
import { syncStateKey } from "#core/db/syncState";
import { transferMovements } from "../transfers/transferMovements";
import { type CountItem, countItem } from "./countRules";

interface StockMove {
  readonly productId: StockAdjustment["itemId"] | undefined;
  readonly at: IsoTime;
  /**
   * Signed: what comes in is positive, what goes out negative.
   */
  readonly by: number;
}

/**
 * The same items, next to what the books say today about the moment in which each was counted. Since then another
 * till's count or its earlier sales may have arrived: what they explain is no difference any more.
 */
export function withBooksWhenCounted(
  db: LocalDatabase,
  storeId: TenantId,
  items: readonly CountItem[],
): Promise<readonly CountItem[]> {
  // The earliest count sets how far back the moves have to be read; sorting ISO texts puts it
  // first. Items nobody has counted contribute no time.
  const [first] = items.flatMap(({ entry }) => entry?.at ?? []).sort();
  if (first === undefined) return Promise.resolve(items);

  // A Dexie transaction reaches only the tables it was opened with, so whatever the helpers called
  // inside it read has to be listed here.
  const tables = [
    ...[db.products, db.sales, db.saleCancellations, db.purchaseReceipts, db.productionRuns],
    ...[db.stockAdjustments, db.physicalInventorySessions, db.storeTransfers, db.syncState],
    db.packMoves,
  ];
  // At one moment: or a sale made meanwhile would be among the moves, but not in the stock.
  return db.transaction("r", tables, async () => {
    // The result keeps the order of the ids and has undefined where a product is gone, which is
    // why an item can find its product by index below.
    const stored = await db.products.bulkGet(items.map(({ product }) => product.id));
    const products = stored.filter((product) => product !== undefined);
    const transfers = await transferMovements(db, storeId, products);
    const moves = new Map<StockMove["productId"], StockMove[]>();
    // These lists may hold moves older than a given item's count, since they go back to the
    // earliest one. The filter for each item drops those.
    for (const move of [
      ...(await movesSince(db, storeId, first)),
      ...transfers.map(({ productId, at, quantity: by }) => ({ productId, at, by })),
    ]) {
      const own = moves.get(move.productId);
      if (own) own.push(move);
      else moves.set(move.productId, [move]);
    }
    return items.map((item, index) => {
      const { product, entry } = item;
      const now = stored[index];
      // Without a count there is no moment to reckon for, and without a stored product no stock to
      // start from.
      if (!entry || !now) return item;
      // A move at the very instant of the count is taken as made before it.
      const since = (moves.get(product.id) ?? []).filter(({ at }) => at > entry.at);
      // With 105 in stock now and a sale of 5 since the count, 105 + 5 = 110 is what the books
      // should have said then. Rounding to 4 decimals removes the traces of binary sums.
      const systemStock = sumRounded([now.currentStock, ...since.map(({ by }) => -by)], 4);
      if (systemStock === item.systemStock) return item;
      // The count and its moment stay; only the books' side changes, and the difference and its
      // cost are reckoned anew.
      const known = countItem(product, { ...entry, systemStock });
      // A reason explains a difference, so it goes when there is none left.
      return known.difference === 0 ? { ...known, reason: undefined } : known;
    });
  });
}

/** All that moved stock after a moment. A count moves nothing: it finds out what had happened before. */
async function movesSince(
  db: LocalDatabase,
  storeId: TenantId,
  time: IsoTime,
): Promise<StockMove[]> {
  const isOwn = ({ tenantId }: { readonly tenantId: TenantId }) => tenantId === storeId;
  const sales = await db.sales.where("createdAt").above(time).and(isOwn).toArray();
  // A sale from before the count may have been cancelled after it. Its goods came back later, so
  // it is needed although its own date is too old for the query above.
  const voids = await db.saleCancellations.where("cancelledAt").above(time).and(isOwn).toArray();
  const voided = await db.sales.bulkGet(voids.map(({ saleId }) => saleId));
  // Sales made after this time are already in the first list; taking them again would undo them
  // twice.
  const earlier = voided.filter((sale) => sale !== undefined && sale.createdAt <= time) as Sale[];
  const receipts = await db.purchaseReceipts.where("createdAt").above(time).and(isOwn).toArray();
  const runs = await db.productionRuns
    .where("tenantId")
    .equals(storeId)
    .and(({ producedAt }) => producedAt > time)
    .toArray();
  const packMoves = await db.packMoves
    .where("[tenantId+createdAt]")
    .between([storeId, time], [storeId, "\uffff"], false)
    .toArray();
  const adjustments = await db.stockAdjustments.where("createdAt").above(time).and(isOwn).toArray();
  const counts = db.physicalInventorySessions.where("createdAt").above(time);
  // Reads only the times from the index, without loading the records and their lines.
  const countTimes = new Set(await counts.keys()); // a count's adjustments share its time

  const ofSales = [...sales, ...earlier];
  const heardOf = await timesOfArrival(db, storeId, ofSales);
  return [
    ...ofSales.flatMap((sale) => movesOfSale(sale, heardOf.get(sale.id))),
    ...receipts.flatMap(({ createdAt: at, items }) =>
      items.map(({ productId, quantity: by }) => ({ productId, at, by })),
    ),
    ...runs.map(({ productId, producedAt: at, unitsProduced: by }) => ({ productId, at, by })),
    ...packMoves.flatMap(({ createdAt: at, movedUnits }) =>
      Object.entries(movedUnits).map(([productId, by]) => ({ productId, at, by })),
    ),
    ...adjustments
      .filter(({ createdAt, isSurplus }) => !isSurplus && !countTimes.has(createdAt))
      .map(({ itemId, createdAt: at, quantity }) => ({ productId: itemId, at, by: -quantity })),
  ];
}

/** When the backend had each sale. */
async function timesOfArrival(
  db: LocalDatabase,
  storeId: TenantId,
  sales: readonly Sale[],
): Promise<ReadonlyMap<Sale["id"], IsoTime>> {
  const states = await db.syncState.bulkGet(
    sales.map(({ id }) => syncStateKey("sales", storeId, id)),
  );
  const times = new Map<Sale["id"], IsoTime>();
  for (const state of states) {
    // A sale without a time from the backend keeps the time of its own till.
    if (!state?.cloudUpdatedAt) continue;
    // Brought to the same ISO form as the other times, or comparing them as text would go wrong.
    times.set(state.recordId, new Date(state.cloudUpdatedAt).toISOString());
  }
  return times;
}

/** Another till's clock may run ahead: nothing was sold after the backend had heard of it. */
function movesOfSale(sale: Sale, heardOf: IsoTime | undefined): StockMove[] {
  // A cancelled sale without a time of cancellation counts as cancelled when it was made, so its
  // two moves cancel out.
  const { items, createdAt, status, cancelledAt = createdAt } = sale;
  // The earlier of the two: a sale dated 12:01 that the backend had at 12:00 counts as made at
  // 12:00.
  const timeOf = (time: IsoTime) => (heardOf && heardOf < time ? heardOf : time);
  return items.filter(affectsStock).flatMap((line) => {
    const { productId } = line;
    const units = stockUnitsOf(line);
    const sold = { productId, at: timeOf(createdAt), by: -units };
    if (status !== "CANCELLED") return [sold];
    // Both moves are kept because the count may lie between them: then only the return is undone.
    return [sold, { productId, at: timeOf(cancelledAt), by: units }];
  });
}

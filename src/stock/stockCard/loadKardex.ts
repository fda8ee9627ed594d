/*
 * Gathers the stored records that moved the stock or the cost of one product and turns them into
 * movements with a time, a kind, a document and a signed quantity. Sales and purchases are read
 * twice into the same maps: once beforehand, and again inside a read transaction, which fetches
 * only what is new or was cancelled since. The same transaction reads the product and the other
 * sources, so stock and movements belong to one moment. Balances aren't worked out here, and
 * nothing is written.
 */
import { affectsStock, stockUnitsOf } from "#catalog/saleLineRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, ProductId, SaleId, SaleItemId, TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import type { Sale, SaleItem } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";
import { requireStoreId } from "#core/requireStoreId";
import { paidPrice } from "#purchasing/purchaseTaxRules";
import { averagePrice } from "#purchasing/reception/averageCostRules";
import { countNumberOf } from "../count/finishedCountRules";
import { transferMovements } from "../transfers/transferMovements";
import type { KardexMovement } from "./kardexRules";
import { readMissing } from "./readMissing";

/** A product as it is now, and everything that is known to have changed its stock. */
export interface StockCard {
  readonly product: Product;
  /** Not sorted by time. What happened at the same moment is in the order in which the card shows it. */
  readonly movements: readonly KardexMovement[];
}

/** Null for a product that isn't the store's. */
export async function loadKardex(
  store: TenantId,
  productId: ProductId,
  db: LocalDatabase,
): Promise<StockCard | null> {
  // Comes first, so that a blank store id fails before any record is read.
  const storeId = requireStoreId(store);
  // The transaction may touch only the tables named here. A new source of movements needs its
  // table in this list, or reading it fails.
  const tables = [
    ...[db.products, db.saleItems, db.sales, db.stockAdjustments, db.physicalInventorySessions],
    ...[db.storeTransfers, db.purchaseReceipts, db.productionRuns, db.packMoves],
  ];
  const lasting: LastingRecords = { lines: new Map(), sales: new Map(), purchases: new Map() };
  // Years of them take their time. The shop goes on selling meanwhile.
  await readLasting(db, storeId, productId, lasting);
  // At one moment: or a sale made meanwhile would be among the movements, but not in the stock.
  return db.transaction("r", tables, async () => {
    // Only database calls may be awaited in here: IndexedDB ends a transaction that is left
    // without requests.
    const product = await db.products.get(productId);
    // Covers a product that doesn't exist and one of another store alike.
    if (product?.tenantId !== storeId) return null;
    // Short this time, as the maps are filled already.
    await readLasting(db, storeId, productId, lasting);
    const adjustments = await readAdjustments(db, product);
    // Adjustments that a count explains are left out below by the same key, createdAt. Otherwise a
    // difference would be on the card twice.
    const counts = await countMovements(db, product, adjustments);
    return {
      product,
      movements: [
        ...saleMovements(lasting, product),
        ...counts.values(),
        ...(await transferMovements(db, storeId, [product])),
        ...[...lasting.purchases.values()].flat(),
        ...adjustments.filter(({ createdAt }) => !counts.has(createdAt)).map(adjustmentMovement),
        ...(await productionMovements(db, product)),
        ...(await packMovements(db, product)),
        ...costMovements(product),
      ],
    };
  });
}

/** What stays as it was written, by id. */
interface LastingRecords {
  /**
   * Holds all lines of the product, also those that don't affect stock, because their number is
   * compared with that in the table.
   */
  readonly lines: Map<SaleItemId, SaleItem>;
  readonly sales: Map<SaleId, SaleTimes>;
  /**
   * A receipt without the product is kept with an empty list, so it isn't read again.
   */
  readonly purchases: Map<string, readonly KardexMovement[]>;
}

interface SaleTimes {
  readonly storeId: TenantId;
  readonly document: string;
  readonly createdAt: IsoTime;
  /**
   * Null says that the sale wasn't cancelled when it was read.
   */
  readonly cancelledAt: IsoTime | null;
}

/** Adds those that aren't known yet. */
async function readLasting(
  db: LocalDatabase,
  storeId: TenantId,
  productId: ProductId,
  { lines, sales, purchases }: LastingRecords,
): Promise<void> {
  const ofProduct = db.saleItems.where({ productId });
  // While nothing is known, all lines are read in one go. Later their number tells whether any are
  // new, which is enough as long as lines are added and not removed.
  if (lines.size === 0) for (const line of await ofProduct.toArray()) lines.set(line.id, line);
  else if ((await ofProduct.count()) !== lines.size) {
    await readMissing(db.saleItems, await ofProduct.primaryKeys(), lines, (line) => line);
  }

  // Only the ids of cancelled sales are read. A sale remembered as valid is forgotten here, so
  // that readMissing fetches it again with its cancellation. This has to come before that call,
  // which skips what is known.
  for (const id of await db.sales.where({ status: "CANCELLED" }).primaryKeys()) {
    if (sales.get(id)?.cancelledAt === null) sales.delete(id); // cancelled since it was read
  }
  const sold = [...lines.values()].filter(affectsStock);
  // Several lines may name the same sale; readMissing drops the repeats.
  const saleIds = sold.map(({ saleId }) => saleId);
  await readMissing(db.sales, saleIds, sales, timesOf);

  const receiptIds = await db.purchaseReceipts.where({ tenantId: storeId }).primaryKeys();
  await readMissing(db.purchaseReceipts, receiptIds, purchases, (receipt) =>
    purchaseMovements(receipt, productId),
  );
}

function saleMovements({ lines, sales }: LastingRecords, product: Product): KardexMovement[] {
  return [...lines.values()].filter(affectsStock).flatMap((line): KardexMovement[] => {
    const sale = sales.get(line.saleId);
    // Also skips a line whose sale wasn't found. Lines were looked up by product alone, so this is
    // where those of other stores drop out.
    if (sale?.storeId !== product.tenantId) return [];
    const { document, createdAt, cancelledAt } = sale;
    const units = stockUnitsOf(line);
    const sold = { at: createdAt, kind: "SALE", document, quantity: -units } as const;
    if (!cancelledAt) return [sold];
    // A cancelled sale stays on the card and is offset later: 3 units sold give -3 at the sale and
    // 3 at the cancellation.
    return [sold, { at: cancelledAt, kind: "SALE_CANCEL", document, quantity: units }];
  });
}

/**
 * A cancelled sale without a time of its own takes that of the sale. Null would make it count as
 * valid.
 */
const timesOf = (sale: Sale): SaleTimes => ({
  storeId: sale.tenantId,
  document: `${sale.series}-${sale.correlative}`,
  createdAt: sale.createdAt,
  cancelledAt: sale.status === "CANCELLED" ? (sale.cancelledAt ?? sale.createdAt) : null,
});

/**
 * The index knows only the item id; store and type are checked on each record found.
 */
const readAdjustments = (db: LocalDatabase, product: Product): Promise<StockAdjustment[]> =>
  db.stockAdjustments
    .where({ itemId: product.id })
    .and(({ tenantId, itemType }) => tenantId === product.tenantId && itemType === "PRODUCT")
    .toArray();

/**
 * What counts found too much or too little, by the time that a count shares with its adjustments. Most adjustments name
 * their count. The record of a full count is large: it is read only for one that doesn't.
 */
async function countMovements(
  db: LocalDatabase,
  product: Product,
  adjustments: readonly StockAdjustment[],
): Promise<ReadonlyMap<IsoTime, KardexMovement>> {
  const movements = new Map<IsoTime, KardexMovement>();
  for (const adjustment of adjustments) {
    const { createdAt: at, quantity, isSurplus } = adjustment;
    const document = countNumberOf(adjustment);
    if (!document) continue;
    // Quantities are stored without a sign: 2 units missing become -2, and a surplus of 2 stays 2.
    movements.set(at, { at, kind: "COUNT", document, quantity: isSurplus ? quantity : -quantity });
  }
  const times = new Set(adjustments.map(({ createdAt }) => createdAt));
  // If all adjustments name their count, the list of times is empty and no record is read.
  // Otherwise the large records pass one by one and aren't held together.
  await db.physicalInventorySessions
    .where("createdAt")
    .anyOf([...times].filter((time) => !movements.has(time)))
    .each(({ storeId, status, sessionNumber, createdAt, completedAt, items }) => {
      if (storeId !== product.tenantId || status !== "FINALIZADO") return;
      // A difference of zero is no movement.
      const item = items.find(
        ({ productId, difference }) => productId === product.id && difference,
      );
      if (!item) return;
      const at = completedAt || createdAt;
      const document = sessionNumber;
      // The key stays createdAt even where the card shows completedAt, because adjustments are
      // matched by createdAt.
      movements.set(createdAt, { at, kind: "COUNT", document, quantity: item.difference });
    });
  return movements;
}

/** Also of a count whose record hasn't arrived here yet. */
function adjustmentMovement(adjustment: StockAdjustment): KardexMovement {
  const { createdAt, reason, quantity, isSurplus } = adjustment;
  return {
    at: createdAt,
    kind: isSurplus ? "COUNT" : "WASTE",
    document: reason.toLowerCase().replaceAll("_", " "),
    quantity: isSurplus ? quantity : -quantity,
  };
}

const purchaseMovements = (
  { createdAt, invoiceNumber, supplierName, items, pricesWithoutIgv }: PurchaseReceipt,
  productId: ProductId,
): KardexMovement[] => {
  const lines = items.filter((item) => item.productId === productId && item.quantity > 0);
  // Each line keeps its own quantity, but all lines of the product on a receipt share one average
  // cost, with tax: 2 without IGV becomes 2.36.
  return lines.map(({ quantity }) => ({
    at: createdAt,
    kind: "PURCHASE",
    document: `${invoiceNumber} ${supplierName}`.trim(),
    quantity,
    unitCost: paidPrice(averagePrice(lines), pricesWithoutIgv),
  }));
};

async function productionMovements(db: LocalDatabase, product: Product): Promise<KardexMovement[]> {
  const runs = db.productionRuns.where({ tenantId: product.tenantId });
  const ofProduct = await runs.and(({ productId }) => productId === product.id).toArray();
  // A run without a cost above zero still adds units but leaves the cost alone.
  return ofProduct.map(({ producedAt, recipeName, unitsProduced, unitCost }) => ({
    at: producedAt,
    kind: "PRODUCTION",
    document: recipeName,
    quantity: unitsProduced,
    ...(unitCost > 0 && { unitCost, setsCost: true }),
  }));
}

/** Also of the pack itself. */
async function packMovements(db: LocalDatabase, product: Product): Promise<KardexMovement[]> {
  // The products a move touched are keys inside movedUnits, so all moves of the store are read and
  // looked through.
  const moves = await db.packMoves.where({ tenantId: product.tenantId }).toArray();
  return moves.flatMap(({ createdAt, productId, productName, quantity, movedUnits, unitCost }) => {
    const units = movedUnits[product.id];
    if (!units) return [];
    // Goes by the packs, not by this product: 2 packs made of 10 breads are PACKING on both cards,
    // with -10 for the bread and 2 for the pack.
    const kind = quantity > 0 ? "PACKING" : "UNPACKING";
    // The cost is that of a pack, so it goes only on the pack's own card.
    const cost = productId === product.id && unitCost !== undefined && { unitCost };
    return [{ at: createdAt, kind, document: productName, quantity: units, ...cost }];
  });
}

/**
 * The quantity is zero, so a correction changes the cost and leaves the balance as it is.
 */
const costMovements = ({ costCorrections = [] }: Product): KardexMovement[] =>
  costCorrections.map(({ at, unitCost }) => ({
    ...{ at, kind: "COST", document: "", quantity: 0 },
    ...{ unitCost, setsCost: true },
  }));

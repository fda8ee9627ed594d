import { affectsStock, stockUnitsOf } from "#catalog/saleLineRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, ProductId, SaleId, TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";
import { requireStoreId } from "#core/requireStoreId";
import { transferMovements } from "../transfers/transferMovements";
import type { KardexMovement } from "./kardexRules";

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
  const storeId = requireStoreId(store);
  const tables = [
    ...[db.products, db.saleItems, db.sales, db.stockAdjustments, db.physicalInventorySessions],
    ...[db.storeTransfers, db.purchaseReceipts, db.productionRuns],
  ];
  // At one moment: or a sale made meanwhile would be among the movements, but not in the stock.
  return db.transaction("r", tables, async () => {
    const product = await db.products.get(productId);
    if (product?.tenantId !== storeId) return null;
    const adjustments = await readAdjustments(db, product);
    const counts = await countMovements(db, product, adjustments);
    return {
      product,
      movements: [
        ...(await saleMovements(db, product)),
        ...counts.values(),
        ...(await transferMovements(db, storeId, [product])),
        ...(await purchaseMovements(db, product)),
        ...adjustments.filter(({ createdAt }) => !counts.has(createdAt)).map(adjustmentMovement),
        ...(await productionMovements(db, product)),
      ],
    };
  });
}

async function saleMovements(db: LocalDatabase, product: Product): Promise<KardexMovement[]> {
  const lines = (await db.saleItems.where({ productId: product.id }).toArray()).filter(
    affectsStock,
  );
  const sales = await readSales(db, product.tenantId, [
    ...new Set(lines.map(({ saleId }) => saleId)),
  ]);

  return lines.flatMap((line): KardexMovement[] => {
    const sale = sales.get(line.saleId);
    if (!sale) return [];
    const { document, createdAt, cancelledAt } = sale;
    const units = stockUnitsOf(line);
    const sold = { at: createdAt, kind: "SALE", document, quantity: -units } as const;
    if (!cancelledAt) return [sold];
    return [sold, { at: cancelledAt, kind: "SALE_CANCEL", document, quantity: units }];
  });
}

interface SaleTimes {
  readonly document: string;
  readonly createdAt: IsoTime;
  readonly cancelledAt: IsoTime | null;
}

const salesAtOnce = 500;

/** Bread is in nearly every sale of a bakery, and each brings its documents along: few are in memory at a time. */
async function readSales(
  db: LocalDatabase,
  storeId: TenantId,
  saleIds: readonly SaleId[],
): Promise<ReadonlyMap<SaleId, SaleTimes>> {
  const times = new Map<SaleId, SaleTimes>();
  for (let start = 0; start < saleIds.length; start += salesAtOnce) {
    const sales = await db.sales.bulkGet(saleIds.slice(start, start + salesAtOnce));
    for (const sale of sales) if (sale?.tenantId === storeId) times.set(sale.id, timesOf(sale));
  }
  return times;
}

const timesOf = ({ series, correlative, createdAt, status, cancelledAt }: Sale): SaleTimes => ({
  document: `${series}-${correlative}`,
  createdAt,
  cancelledAt: status === "CANCELLED" ? (cancelledAt ?? createdAt) : null,
});

const readAdjustments = (db: LocalDatabase, product: Product): Promise<StockAdjustment[]> =>
  db.stockAdjustments
    .where({ itemId: product.id })
    .and(({ tenantId, itemType }) => tenantId === product.tenantId && itemType === "PRODUCT")
    .toArray();

/**
 * What counts found too much or too little, by the time that a count shares with its adjustments. The record of a full
 * count is large: only those are read whose time an adjustment of the product names, one after the other.
 */
async function countMovements(
  db: LocalDatabase,
  product: Product,
  adjustments: readonly StockAdjustment[],
): Promise<ReadonlyMap<IsoTime, KardexMovement>> {
  const movements = new Map<IsoTime, KardexMovement>();
  const times = new Set(adjustments.map(({ createdAt }) => createdAt));
  await db.physicalInventorySessions
    .where("createdAt")
    .anyOf([...times])
    .each(({ storeId, status, sessionNumber, createdAt, completedAt, items }) => {
      if (storeId !== product.tenantId || status !== "FINALIZADO") return;
      const item = items.find(
        ({ productId, difference }) => productId === product.id && difference,
      );
      if (!item) return;
      const at = completedAt || createdAt;
      const document = sessionNumber;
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

async function purchaseMovements(db: LocalDatabase, product: Product): Promise<KardexMovement[]> {
  const receipts = await db.purchaseReceipts.where({ tenantId: product.tenantId }).toArray();
  return receipts.flatMap(({ createdAt, invoiceNumber, supplierName, items }) =>
    items
      .filter(({ productId, quantity }) => productId === product.id && quantity > 0)
      .map(({ quantity, unitPrice }) => ({
        at: createdAt,
        kind: "PURCHASE" as const,
        document: `${invoiceNumber} ${supplierName}`.trim(),
        quantity,
        unitCost: unitPrice,
      })),
  );
}

async function productionMovements(db: LocalDatabase, product: Product): Promise<KardexMovement[]> {
  const runs = db.productionRuns.where({ tenantId: product.tenantId });
  const ofProduct = await runs.and(({ productId }) => productId === product.id).toArray();
  return ofProduct.map(({ producedAt, recipeName, unitsProduced, unitCost }) => ({
    at: producedAt,
    kind: "PRODUCTION",
    document: recipeName,
    quantity: unitsProduced,
    unitCost,
  }));
}

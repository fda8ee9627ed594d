import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { PhysicalInventorySession, StockAdjustment } from "#core/db/records/stock";
import { testSale, testSaleItem } from "./records";

/** Everything that can happen to the stock of a product happened to this one, a second apart: 133 units more in the end. */
export async function addStockHistory(
  db: LocalDatabase,
  product: Product,
  start: Date,
): Promise<void> {
  const { id: productId, tenantId } = product;
  const after = (seconds: number): IsoTime =>
    new Date(start.getTime() + seconds * 1000).toISOString();

  await db.purchaseReceipts.add({
    id: "receipt",
    tenantId,
    supplierName: "Molinera Inca",
    invoiceNumber: "F001-77",
    items: [
      {
        itemType: "PRODUCT",
        productId,
        quantity: 100,
        unitPrice: 0.1,
        subtotal: 10,
        unitOfMeasure: "UND",
      },
    ],
    totalAmount: 10,
    receivedBy: "Rosa Quispe",
    createdAt: after(0),
  });

  const sold = testSaleItem({ id: "sold", saleId: "sold", productId, quantity: 12 });
  const returned = testSaleItem({
    ...{ id: "returned", saleId: "returned", productId, quantity: 1 },
    ...{ packagingId: "bag", unitsPerPackage: 6, stockUnits: 6 },
  });
  await db.saleItems.bulkAdd([sold, returned]);
  await db.sales.bulkAdd([
    testSale({ id: "sold", tenantId, correlative: 15, createdAt: after(1), items: [sold] }),
    testSale({
      ...{ id: "returned", tenantId, correlative: 16, createdAt: after(2), items: [returned] },
      ...{ status: "CANCELLED", cancelledAt: after(3) },
    }),
  ]);

  await db.stockAdjustments.bulkAdd([
    stockAdjustment(product, { id: "broken", quantity: 3, createdAt: after(4) }),
    stockAdjustment(product, { id: "missing", quantity: 2, createdAt: after(5) }),
  ]);
  await db.physicalInventorySessions.add(countOf(product, -2, after(5)));

  await db.productionRuns.add({
    id: "run",
    tenantId,
    recipeId: "recipe",
    recipeName: product.name,
    productId,
    productName: product.name,
    batchesProduced: 1,
    unitsProduced: 50,
    totalProductionCost: 6,
    unitCost: 0.12,
    producedByUserId: "user-1",
    producedByName: "Rosa Quispe",
    producedAt: after(6),
  });
}

export const stockAdjustment = (
  product: Product,
  fields: Partial<StockAdjustment>,
): StockAdjustment => ({
  id: "adjustment",
  tenantId: product.tenantId,
  itemType: "PRODUCT",
  itemId: product.id,
  itemName: product.name,
  quantity: 1,
  unit: "unidades",
  reason: "ROTURA_DETERIORO",
  costImpact: 0,
  authorizedBy: "Rosa Quispe",
  createdAt: product.createdAt,
  ...fields,
});

/** A count of one product that found that much more than the books said. */
export const countOf = (
  product: Product,
  difference: number,
  createdAt: IsoTime,
): PhysicalInventorySession => ({
  id: `count ${createdAt}`,
  tenantId: product.tenantId,
  storeId: product.tenantId,
  storeName: "Tienda Centro",
  sessionNumber: "INV-2026-0001",
  conductedByUserId: "user-1",
  conductedByUserName: "Rosa Quispe",
  items: [
    {
      productId: product.id,
      productName: product.name,
      category: product.category,
      unit: "UND",
      systemStock: 100,
      physicalCount: 100 + difference,
      difference,
      costPrice: product.costPrice,
      discrepancyCost: 0,
    },
  ],
  totalDiscrepancyUnits: Math.abs(difference),
  totalDiscrepancyCost: 0,
  status: "FINALIZADO",
  createdAt,
  completedAt: createdAt,
});

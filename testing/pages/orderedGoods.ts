import { addDays, limaDate, startOfDay } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Product } from "#core/db/records/product";
import type { PurchaseOrder, PurchaseOrderLine } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { normalizeSupplierName } from "#purchasing/suppliers/supplierMatchRules";
import {
  testProduct,
  testReceipt,
  testReceiptItem,
  testSale,
  testSaleItem,
  testStoreId,
} from "../records";

const createdAt = "2026-01-05T13:00:00.000Z";

const supplier: Supplier = {
  id: "norte",
  tenantId: testStoreId,
  legalName: "Distribuidora del Norte SAC",
  tradeName: "Del Norte",
  ruc: "20100047218",
  contactName: "Carmen Salas",
  whatsapp: "987654321",
  email: "pedidos@delnorte.pe",
  address: "Av. Argentina 2450, Lima",
  minimumOrderCents: 60_000,
  normalizedName: normalizeSupplierName("Distribuidora del Norte SAC"),
  active: true,
  createdAt,
  updatedAt: createdAt,
};

/** What a day sells, and what is left: all but the rice sell the same every day. */
const goods = [
  ["Arroz Costeño 1 kg", 4, 10, 2.5, 12],
  ["Aceite Primor 1 L", 2, 6, 7.2, 12],
  ["Leche Gloria 400 g", 6, 60, 3.3, 24],
  ["Fideos Don Vittorio 500 g", 3, 5, 2.1, 20],
  ["Atún Florida 170 g", 1, 40, 4.8, 1],
] as const;

const products = goods.map(
  ([name, _sold, currentStock, costPrice, size], index): Product =>
    testProduct({
      id: `norte-${index + 1}`,
      name,
      category: "Abarrotes",
      currentStock,
      costPrice,
      price: costPrice * 1.4,
      barcode: `775000200001${index}`,
      isProducedInHouse: false,
      supplierId: supplier.id,
      ...(size > 1 && {
        packagings: [
          { id: `box-${index}`, name: "Caja", unitsPerPackage: size, price: costPrice * size },
        ],
      }),
    }),
);

/** A supplier, eight weeks in which its products were sold, a purchase, and an order that is on its way. */
export async function addOrderedGoods(db: LocalDatabase, now: Date): Promise<void> {
  const today = limaDate(now);
  const noonOf = (daysAgo: number) =>
    new Date(startOfDay(addDays(today, -daysAgo)).getTime() + 43_200_000).toISOString();
  await db.suppliers.add(supplier);
  await db.products.bulkAdd(products);
  await db.sales.bulkAdd(
    Array.from({ length: 56 }, (_, index) => {
      const id = `norte-${index}`;
      // Rice sells 2 and 6 in turns: 4 a day, give or take 2.
      const items = goods.map(([productName, daily], place) =>
        testSaleItem({
          id: `${id}-${place}`,
          saleId: id,
          productId: `norte-${place + 1}`,
          productName,
          quantity: place === 0 ? 2 + 4 * (index % 2) : daily,
        }),
      );
      return testSale({ id, items, createdAt: noonOf(index + 1), correlative: 90_000 + index });
    }),
  );
  const bought = { quantity: 24, subtotal: 60, productName: goods[0][0], productId: "norte-1" };
  await db.purchaseReceipts.add(
    testReceipt({
      id: "norte-receipt",
      supplierName: supplier.legalName,
      supplierId: supplier.id,
      items: [testReceiptItem({ ...bought, unitPrice: 2.5 })],
      createdAt: noonOf(20),
    }),
  );
  const riceLine: PurchaseOrderLine = {
    id: "line-norte-1",
    productId: "norte-1",
    quantity: 12,
    unitCostCents: 2542,
    packSize: 12,
    packLabel: "Caja x 12",
    suggestedUnits: 12,
  };
  const order: PurchaseOrder = {
    id: "norte-order",
    tenantId: testStoreId,
    storeId: testStoreId,
    supplierId: supplier.id,
    orderNumber: "OC-000001",
    status: "ORDERED",
    lines: [riceLine],
    expectedDate: today,
    createdAt: noonOf(2),
    updatedAt: noonOf(2),
  };
  await db.purchaseOrders.add(order);
}

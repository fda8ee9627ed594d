import type { Product, RawMaterial } from "#core/db/records/product";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { testProduct, testStoreId } from "../records";

/** Sold before its invoice came, and known by the box of 12. */
export const soldRice: Product = testProduct({
  id: "rice",
  name: "Arroz Costeño 1 kg",
  category: "Abarrotes",
  price: 3.2,
  costPrice: 2,
  currentStock: -3,
  barcode: "7750001000018",
  isProducedInHouse: false,
  packagings: [
    { id: "rice-box", name: "Caja", unitsPerPackage: 12, price: 36, barcode: "17750001000015" },
  ],
});

const material = (id: string, fields: Partial<RawMaterial>): RawMaterial => ({
  id,
  tenantId: testStoreId,
  name: id,
  category: "Harinas",
  unitOfMeasure: "KG",
  currentStock: 20,
  minStockAlert: 10,
  costPerUnit: 3,
  createdAt: soldRice.createdAt,
  updatedAt: soldRice.updatedAt,
  ...fields,
});

export const deliveredMaterials: readonly RawMaterial[] = [
  material("flour", { name: "Harina especial saco 50kg" }),
  material("sugar", {
    name: "Azúcar rubia saco 50 kg",
    category: "Endulzantes",
    unitOfMeasure: "GR",
    costPerUnit: 0.004,
  }),
  material("yeast", { name: "Levadura fresca", category: "Levaduras", costPerUnit: 14.5 }),
];

/** From today into the past, three a day. */
export const pastReceipts = (count: number): PurchaseReceipt[] =>
  Array.from({ length: count }, (_, index) => ({
    id: `receipt-${index}`,
    tenantId: testStoreId,
    supplierName: ["Molinos del Sur", "Distribuidora Andina", "Mercado Mayorista"][index % 3] ?? "",
    invoiceNumber: `F001-${String(count - index).padStart(6, "0")}`,
    items: Array.from({ length: 1 + (index % 5) }, (_, item) => ({
      itemType: "PRODUCT",
      productId: `product-${String(item).padStart(5, "0")}`,
      productName: `Producto ${item + 1}`,
      quantity: 24,
      unitPrice: 2,
      subtotal: 48,
      enteredQuantity: 2,
      enteredUnit: "Caja x12",
      unitOfMeasure: "UND",
    })),
    totalAmount: 48 * (1 + (index % 5)),
    receivedBy: "Elena Rojas",
    createdAt: new Date(Date.now() - index * 28_800_000).toISOString(),
  }));

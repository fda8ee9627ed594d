import { expect, test } from "vitest";
import { SupplierService } from "#purchasing/suppliers/supplierService";
import { InventoryService } from "#stock/inventoryService";
import { testProduct, testStoreId } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { ProductImportService } from "./productImportService";
import type { ProductRow } from "./productRowRules";

function openStore() {
  const db = openTestDatabase();
  const inventory = new InventoryService(db);
  const suppliers = new SupplierService(db, () => false);
  return { db, service: new ProductImportService(db, inventory, suppliers) };
}

const row = (fields: Partial<ProductRow>): ProductRow => ({
  name: "Pan",
  category: "General",
  price: 1,
  costPrice: 0.5,
  currentStock: 0,
  barcode: null,
  unit: "UND",
  ...fields,
});

const hardwareStore = { id: testStoreId, businessType: "FERRETERIA" } as const;

test("what the store calls something already keeps its spelling", async () => {
  const { db, service } = openStore();
  await db.products.add(testProduct({ name: "Agua", category: "Bebidas", brand: "San Luis" }));
  const rows = [
    row({ name: "Jugo", category: "BEBIDA", brand: "SAN LUIS", supplierName: "Lindley S.A.C." }),
    row({ name: "Té", category: "Infusión", supplierName: "lindley", currentStock: 3 }),
    row({ name: "Mate", category: "INFUSION", barcode: "77 5" }),
  ];
  expect(await service.importRows(rows, hardwareStore, "")).toEqual({
    imported: 3,
    completed: 0,
    skipped: 0,
  });
  const [supplier, ...others] = await db.suppliers.toArray();
  expect(others).toEqual([]);
  const stored = await db.products.where("name").anyOf("Jugo", "Té", "Mate").sortBy("name");
  expect(stored).toMatchObject([
    { category: "Bebidas", brand: "San Luis", supplierId: supplier?.id, isProducedInHouse: false },
    { category: "Infusión", barcode: "775" },
    { category: "Infusión", supplierId: supplier?.id, currentStock: 3, openingStock: 3 },
  ]);
  expect(stored[0]).not.toHaveProperty("openingStock");

  expect(await service.importRows(rows, hardwareStore, "")).toMatchObject({ skipped: 3 });
});

test("a store without a business type bakes what it sells", async () => {
  const { db, service } = openStore();
  await service.importRows([row({})], null, testStoreId);
  expect(await db.products.toArray()).toMatchObject([{ isProducedInHouse: true }]);
  await expect(service.importRows([row({})], null, "")).rejects.toThrow("no hay una tienda activa");
});

test("an import that fails leaves no supplier behind", async () => {
  const { db, service } = openStore();
  const unreadable = { name: "Sal", price: Symbol("x") as never };
  await expect(
    service.importRows([row({ supplierName: "Lindley" }), row(unreadable)], null, testStoreId),
  ).rejects.toThrow();
  expect([await db.suppliers.count(), await db.products.count()]).toEqual([0, 0]);
});

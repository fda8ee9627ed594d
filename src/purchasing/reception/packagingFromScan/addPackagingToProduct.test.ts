/*
 * Runs addPackagingToProduct through an InventoryService on a test database, once with success and
 * then with cases that must be refused. The helper addSixPack prepares the products and answers
 * both the returned and the stored one, so that a test can compare them.
 */
import { expect, test } from "vitest";
import type { Product } from "#core/db/records/product";
import { InventoryService } from "#stock/inventoryService";
import { testProduct, testStoreId } from "../../../../testing/records";
import { openTestDatabase } from "../../../../testing/testDatabase";
import { addPackagingToProduct } from "./addPackagingToProduct";

/**
 * The given fields override those of the product that gets the packaging, which is priced at 2.50
 * otherwise. The second product is there to hold the barcode 999.
 */
async function addSixPack(product: Partial<Product>, unitsPerPackage = 6, barcode = "ABC-1234") {
  const db = openTestDatabase();
  await db.products.bulkAdd([
    testProduct({ price: 2.5, ...product }),
    testProduct({ id: "other", barcode: "999" }),
  ]);
  const packaging = { id: "six", name: "Paquete", unitsPerPackage, barcode };
  const inventory = new InventoryService(db);
  const added = await addPackagingToProduct(inventory, testStoreId, "product-1", packaging);
  return { added, stored: await db.products.get("product-1") };
}

// Six units at 2.50 make 15. The box keeps its 28, although 12 units would come to 30: packagings
// that are already there aren't priced anew.
test("a box of something known gets its code, at the price of its units", async () => {
  const box = { id: "box", name: "Caja", unitsPerPackage: 12, price: 28 };
  const { added, stored } = await addSixPack({ packagings: [box] });
  expect(stored).toEqual(added);
  expect(stored?.packagings).toMatchObject([box, { id: "six", price: 15, barcode: "ABC-1234" }]);
});

// In the first case the product exists but belongs to another tenant, so it isn't found among
// those of the store.
test.each<[string, Partial<Product>, number, string]>([
  ["gone", { tenantId: "elsewhere" }, 6, "El producto ya no existe en esta tienda."],
  ["without price", { price: 0 }, 6, "El producto no tiene precio de venta"],
  ["with a packaging of one unit", {}, 1, "Paquete debe contener 2 unidades o mas"],
])("a product %s gets none", async (_case, product, units, message) => {
  await expect(addSixPack(product, units)).rejects.toThrow(message);
});

test("a code that another product has isn't given away twice", async () => {
  await expect(addSixPack({}, 6, "999")).rejects.toThrow("999");
});

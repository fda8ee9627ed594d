/*
 * Checks the two steps of the inventory export: finding a supplier's name for each product, then
 * turning product and name into a row. The first test sets the main supplier against the receipts,
 * the second covers rounding and unusable numbers. The builders fill in what the records require,
 * so each case states only what it is about.
 */
import { expect, test } from "vitest";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { testProduct, testStoreId } from "../../../testing/records";
import { inventoryExportRow, withSupplierNames } from "./inventoryExport";

const createdAt = "2026-07-01T13:00:00.000Z";
const mill: Supplier = {
  ...{ id: "mill", tenantId: testStoreId, legalName: "MOLINERA INCA SA", tradeName: "Molinera" },
  ...{ normalizedName: "molinera inca", active: true, createdAt, updatedAt: createdAt },
};

/**
 * The receipt takes the supplier's name as its id too, and gets one item for each product id.
 * Quantities and amounts are fillers, as naming suppliers doesn't look at them.
 */
const receipt = (supplierName: string, ...productIds: string[]): PurchaseReceipt => ({
  ...{ id: supplierName, tenantId: testStoreId, supplierName, invoiceNumber: "F001-1", createdAt },
  ...{ totalAmount: 1, receivedBy: "Rosa Quispe" },
  items: productIds.map((productId) => ({
    ...{ itemType: "PRODUCT", productId, quantity: 1, unitPrice: 1, subtotal: 1 },
    unitOfMeasure: "UND",
  })),
});

test("a product is of its main supplier, else of who brought it last", () => {
  // Flour has a known main supplier, milk one that is not in the list, and salt none at all.
  const products = [
    testProduct({ id: "flour", supplierId: "mill" }),
    testProduct({ id: "milk", supplierId: "gone" }),
    testProduct({ id: "salt" }),
  ];
  // Milk passes over the blank name and takes "Gloria", trimmed, before the older "Laive". Flour
  // was brought by Gloria too but stays with its main supplier.
  const newestFirst = [
    receipt(" ", "milk"),
    receipt(" Gloria ", "milk", "flour"),
    receipt("Laive", "milk"),
  ];
  const supplied = withSupplierNames(products, [mill], newestFirst);
  expect(supplied.map(({ supplierName }) => supplierName)).toEqual(["Molinera", "Gloria", ""]);
});

test("what is owed to the shelf lowers its value, and half a centimo counts", () => {
  // The value is -3 × 1.005 = -3.015, which rounds away from zero to -3.02. Multiplying the
  // rounded cost of 1.01 would give -3.03.
  const product = testProduct({ price: 2.675, costPrice: 1.005, currentStock: -3, category: "" });
  expect(inventoryExportRow({ product, supplierName: "" })).toMatchObject({
    ...{ codigo: "product-1", categoria: "General", estado: "Agotado" },
    ...{ precio: 2.68, costo: 1.01, valor: -3.02 },
  });
  // The margin is (0.01 - 0.0045) / 0.01 = 0.55, which holds only if the cost is not rounded to
  // centimos first.
  const sugar = testProduct({ price: 0.01, costPrice: 0.0045, unit: "GR" });
  expect(inventoryExportRow({ product: sugar, supplierName: "" })).toMatchObject({ margen: 0.55 });
  // A price of 0 must not divide the margin by zero, and a stock that is not a number must count
  // as 0.
  const free = testProduct({ price: 0, currentStock: Number.NaN });
  expect(inventoryExportRow({ product: free, supplierName: "" })).toMatchObject({
    ...{ margen: 0, stock: 0, valor: 0 },
  });
});

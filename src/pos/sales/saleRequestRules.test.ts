import { expect, test } from "vitest";
import type { Sale, SaleItem } from "#core/db/records/sale";
import { testSale, testSaleItem, testStoreId } from "../../../testing/records";
import { validateSaleInput } from "./saleRequestRules";

const check = (sale: Partial<Sale>, tenantId = testStoreId) =>
  validateSaleInput({ sale: testSale(sale), tenantId });

test.each<[string, Partial<Sale>, string | undefined, string]>([
  ["without a store", {}, " ", "tenantId invalido o ausente"],
  ["of another store", { tenantId: "branch" }, undefined, "no coincide con la sesion activa"],
  ["without lines", { items: [] }, undefined, "No se puede procesar una venta sin items"],
])("refuses a sale %s", (_case, sale, tenantId, message) => {
  expect(() => check(sale, tenantId)).toThrow(message);
});

// Two empanadas for 9 soles.
test.each<[string, Partial<SaleItem>, string]>([
  ["of no product", { productId: "" }, "Item de venta invalido: productId requerido"],
  ["of nothing", { quantity: 0 }, "Cantidad invalida para el producto product-1: 0"],
  ["of no number", { quantity: Number.NaN }, "Cantidad invalida para el producto product-1: NaN"],
  ["of half a package", { packagingId: "p", unitsPerPackage: 6, quantity: 1.5 }, "enteros"],
  ["with a negative discount", { discount: -1 }, "Descuento invalido: -1 (producto product-1)"],
  ["discounted by more than it costs", { discount: 9.01 }, "El descuento supera el precio"],
  ["that doesn't add up", { discount: 1, subtotal: 8.01 }, "no cuadra con lo cobrado"],
])("refuses a line %s", (_case, fields, message) => {
  expect(() => check({ items: [testSaleItem(), testSaleItem(fields)] })).toThrow(message);
});

test("accepts lines with and without a discount", () => {
  const discounted = testSaleItem({
    quantity: 0.333,
    unitPrice: 10,
    subtotal: 3.03,
    discount: 0.3,
  });
  expect(() => check({ items: [testSaleItem(), discounted] })).not.toThrow();
});

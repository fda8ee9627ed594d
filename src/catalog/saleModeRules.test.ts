import { expect, test } from "vitest";
import type { Packaging, Product } from "#core/db/records/product";
import { testProduct } from "../../testing/records";
import {
  fromPrice,
  packagingsForSaleMode,
  productSaleMode,
  type SaleMode,
  saleModeError,
} from "./saleModeRules";
import { parseTypedQuantity, quantityPrompt, typedQuantityAmount } from "./typedQuantityRules";

const size = (price: number): Packaging => ({
  id: `${price}`,
  name: "x",
  unitsPerPackage: 1,
  price,
});

test.each<[string, Partial<Product>, SaleMode]>([
  ["a plain product", { packagings: [size(5)] }, "DIRECT"],
  ["sold by weight", { saleMode: "QUANTITY" }, "QUANTITY"],
  ["a dish with presentations", { isMenuItem: true, packagings: [size(5)] }, "SIZES"],
  ["a dish without", { isMenuItem: true }, "DIRECT"],
])("what a touch does: %s", (_case, fields, expected) => {
  expect(productSaleMode(testProduct(fields))).toBe(expected);
});

test("sizes need a size, and a typed quantity needs a measure", () => {
  expect(saleModeError("SIZES", "UND", 0)).toBe("Agrega al menos un tamaño con su precio.");
  expect(saleModeError("QUANTITY", "UND", 0)).toMatch(/^Para escribir la cantidad/);
  expect(saleModeError("QUANTITY", "GR", 0)).toBeUndefined();
  expect(saleModeError("DIRECT", "UND", 0)).toBeUndefined();
});

test("a product keeps only the packagings that its way of selling knows", () => {
  expect(packagingsForSaleMode("DIRECT", [size(5)], false)).toEqual([size(5)]);
  expect(packagingsForSaleMode("DIRECT", [size(5)], true)).toBeUndefined();
  expect(packagingsForSaleMode("QUANTITY", [size(5)], false)).toBeUndefined();
  expect(packagingsForSaleMode("SIZES", [], false)).toBeUndefined();
});

test("the price it starts from", () => {
  expect(fromPrice({ price: 9, packagings: [size(7.5), size(6.9)] })).toBe(6.9);
  expect(fromPrice({ price: 9 })).toBe(9);
});

test.each([
  [" 1,5 ", "1.5"],
  ["2.", "2"],
  ["999", "999"],
  ["0.125", "0.125"],
  ["999.5", undefined],
  ["1000", undefined],
  ["0.000", undefined],
  ["1.2345", undefined],
  ["1,2,3", undefined],
  [".267", "0.267"],
  [",5", "0.5"],
  [".", undefined],
])("reads the typed quantity %s as %s", (text, expected) => {
  expect(parseTypedQuantity(text)).toBe(expected);
});

test("asks how much, and says what it costs", () => {
  expect(quantityPrompt("KG")).toBe("¿Cuántos kilos?");
  expect(typedQuantityAmount(24.9, "0,45")).toBe(11.21);
  expect(typedQuantityAmount(24.9, "")).toBeUndefined();
});

import { expect, test } from "vitest";
import { testProduct } from "../../testing/records";
import { itemLimitError, priceLimitError, quantityLimitError } from "./itemLimitRules";
import { amountError } from "./typedAmountRules";

const barcode = 7_750_001_000_013;
const tooHigh = expect.stringContaining("El monto es muy alto");
const tooMany = expect.stringContaining("La cantidad es muy alta");

test.each([
  [undefined, 9_999_999.99, 999_999],
  ["KG", 9_999_999.99, 999_999],
  ["GR", 9_999.99, 999_999_999],
  ["ML", 9_999.99, 999_999_999],
])("of %s one costs up to %d, and there are up to %d", (unit, price, quantity) => {
  expect(priceLimitError(price, unit)).toBeUndefined();
  expect(priceLimitError(price + 0.01, unit)).toEqual(tooHigh);
  expect(quantityLimitError(quantity, unit)).toBeUndefined();
  expect(quantityLimitError(quantity + 1, unit)).toEqual(tooMany);
});

test("what a record holds already can stay, and what is typed anew can't be as high", () => {
  const size = { id: "size", name: "Chica", unitsPerPackage: 1, price: 5 };
  const promo = { price: barcode, isActive: true, validFrom: null, validTo: null };
  const stored = testProduct({
    price: barcode,
    costPrice: barcode,
    packagings: [{ ...size, price: barcode }],
  });
  expect(itemLimitError({ ...stored, name: "Pan" }, stored)).toBeUndefined();
  expect(itemLimitError({ ...stored, price: 2 }, stored)).toBeUndefined();
  expect(itemLimitError({ ...stored, price: barcode + 1 }, stored)).toEqual(tooHigh);
  expect(itemLimitError(stored)).toEqual(tooHigh);
  const bread = testProduct();
  expect(itemLimitError({ ...bread, promo })).toEqual(tooHigh);
  const packagings = [{ ...size, unitsPerPackage: barcode }];
  expect(itemLimitError({ ...bread, packagings })).toEqual(tooMany);
  expect(itemLimitError({ unitOfMeasure: "KG", minStockAlert: barcode })).toEqual(tooMany);
});

test.each([
  ["1,250", "Escribe los miles sin coma: 1250."],
  ["1,250.50", "Escribe los miles sin coma: 1250.50."],
  ["12,345,678", "Escribe los miles sin coma: 12345678."],
  ["0,045", "El monto admite hasta 2 decimales."],
  ["1,25", undefined],
  ["1250", undefined],
  ["357112104567890", tooHigh],
  ["dos", "Escribe un monto, por ejemplo 2.50."],
])("a price typed as %s", (text, expected) => {
  expect(amountError(text)).toEqual(expected);
});

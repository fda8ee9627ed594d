/*
 * Tests the rules of the product form without drawing it. Most cases start from one valid form,
 * change a few fields and check either the errors or the payload that would be saved. Others go
 * from a stored product to the form and back, which must not alter it.
 */
import { expect, test } from "vitest";
import type { Product } from "#core/db/records/product";
import { changedProductFields } from "#stock/itemEditRules";
import { testProduct } from "../../../testing/records";
import { codesOfOthers, emptyPackagingDraft, type PackagingDraft } from "./packagingDraftRules";
import {
  dollarsInSoles,
  formOfProduct,
  isBelowCost,
  newProductForm,
  type ProductForm,
  productFormErrors,
  productPayloadOf,
  withUnit,
} from "./productFormRules";

/**
 * The two ways of being new: typed in by hand, with an opening stock, or brought by a supplier,
 * whose stock comes with the receipt.
 */
const creating = { product: null, isReceived: false };
const receiving = { product: null, isReceived: true };
/**
 * Valid as it stands, so an error in a test comes from what that test changes. The spaces in the
 * name and the decimal comma are there on purpose: it is saved as "Pan" at 0.3.
 */
const bread: ProductForm = { ...newProductForm({}, "BODEGA"), name: " Pan ", price: "0,30" };
/**
 * Its id is fixed, so a second box in the same form needs another one.
 */
const box = (fields: Partial<PackagingDraft> = {}): PackagingDraft => ({
  ...emptyPackagingDraft("box"),
  name: "Caja",
  units: "12",
  price: "30",
  ...fields,
});
/**
 * The brand is there for other spellings to be matched with, and the code 666666 belongs to a
 * package while its product has no barcode, so that codes of packages are checked too.
 */
const shelf = [
  testProduct({ id: "milk", name: "Leche", brand: "Nestlé", barcode: "7750000000017" }),
  testProduct({
    id: "soda",
    name: "Gaseosa",
    barcode: null,
    packagings: [{ id: "p", name: "Six", unitsPerPackage: 6, price: 19, barcode: "666666" }],
  }),
];

test("a new form follows the line of business and what was typed before", () => {
  // Without a line of business the form starts as that of something baked in house.
  expect(newProductForm({}, undefined)).toMatchObject({
    category: "Panes",
    isProducedInHouse: true,
    cost: "0.00",
    stock: "0",
  });
  // A blank category and an empty cost count as not typed and get the defaults, while the name and
  // the stock of the draft are kept.
  const draft = { name: "Clavo", category: " ", costPrice: "", openingStock: "5" };
  expect(newProductForm(draft, "FERRETERIA")).toMatchObject({
    name: "Clavo",
    category: "Construcción",
    isProducedInHouse: false,
    cost: "0.00",
    stock: "5",
  });
});

// Each row gives its name, the changes to `bread`, the one field that must complain and the
// message.
test.each<[string, Partial<ProductForm>, string, string]>([
  ["no name", { name: " " }, "name", "El nombre del producto es obligatorio."],
  ["no category", { category: "" }, "category", "La categoría del producto es obligatoria."],
  ["no price", { price: "" }, "price", "El precio de venta debe ser mayor a cero."],
  ["half a centimo", { price: "1.005" }, "price", "El monto admite hasta 2 decimales."],
  [
    "a barcode for a price",
    { price: "7750001000013" },
    "price",
    "El monto es muy alto: puede ser hasta S/ 9999999.99.",
  ],
  [
    "thousands as invoices print them",
    { cost: "1,250" },
    "cost",
    "Escribe los miles sin coma: 1250.",
  ],
  [
    "a package with as many units as its barcode says",
    { packagings: [box({ units: "7750001000013" })] },
    "packagings",
    "La cantidad es muy alta: puede ser hasta 999999.",
  ],
  ["a cost below zero", { cost: "-1" }, "cost", "El costo unitario no puede ser negativo."],
  ["a cost that is no number", { cost: "1,2,3" }, "cost", "Escribe un monto, por ejemplo 2.50."],
  [
    "half a piece in stock",
    { stock: "1.5" },
    "stock",
    "El stock inicial de este producto va en unidades enteras.",
  ],
  ["no size", { saleMode: "SIZES" }, "saleMode", "Agrega al menos un tamaño con su precio."],
  [
    "a quantity of pieces",
    { saleMode: "QUANTITY" },
    "saleMode",
    "Para escribir la cantidad elige la unidad: kilo, litro, metro o gramo.",
  ],
  [
    "a package of 12,000",
    { packagings: [box({ units: "12,000" })] },
    "packagings",
    "Escribe los miles sin coma: 12000.", // not of 12
  ],
  [
    "packages of something weighed",
    { unit: "KG", packagings: [box()] },
    "packagings",
    "Un producto de venta fraccionada no puede tener empaques.",
  ],
  [
    "a package without units",
    { packagings: [box({ units: "" })] },
    "packagings",
    "Caja debe contener 2 unidades o mas, en numero entero.",
  ],
  [
    "a package that costs half a centimo",
    { packagings: [box({ price: "30.005" })] },
    "packagings",
    "El monto admite hasta 2 decimales.",
  ],
  [
    "the code of another product's package",
    { packagings: [box({ barcode: "666666" })] },
    "packagings",
    "El codigo 666666 ya lo usa otro producto de la tienda.",
  ],
  [
    "seven digits for the tax authority",
    { sunatCode: "1234567", unit: "KG", saleMode: "QUANTITY" },
    "sunatCode",
    "El codigo de producto SUNAT debe tener 8 digitos (catalogo 25).",
  ],
])("refuses %s", (_case, changes, field, message) => {
  // The whole object is compared, so a second error would fail the case as well. That is why the
  // case of the SUNAT code sets KG together with QUANTITY, a pair that raises no error of its own.
  const errors = productFormErrors({ ...bread, ...changes }, creating, codesOfOthers(shelf, null));
  expect(errors).toEqual({ [field]: message });
});

test("a package code that two products shared before doesn't stop either of them", () => {
  // A copy of the soda under another id, so both have a package with the code 666666.
  // `codesOfOthers` first collects it from the soda and then takes it out again, because the twin
  // already had it.
  const twin: Product = { ...(shelf[1] as Product), id: "twin" };
  const subject = { product: twin, isReceived: false };
  const form = formOfProduct(twin, "BODEGA");
  expect(productFormErrors(form, subject, codesOfOthers(shelf, twin))).toEqual({});
});

// Among these are stored records that a new form would refuse or write differently, such as a
// price above the limit or one with three decimals. Opening and saving them must still leave them
// as they are.
test.each<[string, Partial<Product>]>([
  ["a plain one", {}],
  [
    "one from before there were units",
    { unit: undefined as never, isProducedInHouse: undefined as never },
  ],
  [
    "a dish that asks for its size without saying so",
    { isMenuItem: true, packagings: shelf[1]?.packagings ?? [] },
  ],
  ["one that costs a barcode", { price: 7_750_001_000_013, costPrice: 7_750_001_000_013 }],
  ["screws at less than a centimo", { costPrice: 0.0048 }],
  ["grams at their average cost", { costPrice: 0.0026, unit: "GR" }],
  ["one whose price has three decimals", { price: 0.055, unit: "GR" }],
  ["one with another spelling of a brand", { brand: "NESTLE" }],
  ["one sold by weight", { unit: "KG", saleMode: "QUANTITY", currentStock: 2.345 }],
])("opening and saving a product changes nothing: %s", (_case, fields) => {
  const product = testProduct(fields);
  const subject = { product, isReceived: false };
  const opened = productPayloadOf(formOfProduct(product, "BODEGA"), subject, shelf);
  // The second payload is built with the product itself in the list, the first without it. Its
  // presence must make no difference, for example to the spelling chosen for "NESTLE" next to
  // "Nestlé".
  const saved = productPayloadOf(formOfProduct(product, "BODEGA"), subject, [...shelf, product]);
  expect(changedProductFields(opened, saved)).toEqual({});
  // Rules out just one complaint, that the price is too high: an amount that is already stored may
  // stay above the limit. Other errors would not fail this check.
  expect(productFormErrors(formOfProduct(product, "BODEGA"), subject, new Set())).not.toMatchObject(
    {
      price: expect.stringContaining("muy alto"),
    },
  );
});

test("what is saved follows the way of selling", () => {
  const payload = (changes: Partial<ProductForm>, subject = creating) =>
    productPayloadOf({ ...bread, ...changes }, subject, shelf);

  // "nestle" takes the spelling that the shelf already has, and a price in dollars makes the
  // currency USD while the price in soles stays at 0.3.
  expect(payload({ stock: "24", brand: "nestle", priceUsd: "20" })).toMatchObject({
    name: "Pan",
    price: 0.3,
    currentStock: 24,
    barcode: null,
    brand: "Nestlé",
    priceUSD: 20,
    currency: "USD",
    allowFractionalSale: false,
  });
  // The first size has blank units, which count as 1 for a size; for a package they would be
  // refused.
  const sizes = [box({ units: " ", price: "3" }), box({ id: "small", units: "1", price: "2,50" })];
  // The product's own price is empty and comes out as 2.5, the lower of the sizes at 3 and 2.50.
  expect(payload({ saleMode: "SIZES", packagings: sizes, price: "" })).toMatchObject({
    price: 2.5,
    saleMode: "SIZES",
    packagings: [{ unitsPerPackage: 1, price: 3, barcode: null }, { price: 2.5 }],
  });
  // The same rows are still in the form, yet nothing of them is saved for a product sold by
  // quantity.
  expect(payload({ saleMode: "QUANTITY", unit: "KG", packagings: sizes })).toMatchObject({
    saleMode: "QUANTITY",
    allowFractionalSale: true,
    packagings: undefined,
  });
});

test("goods that come in for the first time get their price, and their stock with the receipt", () => {
  // For received goods the category is left blank instead of following the line of business, so
  // somebody has to choose it.
  const form = newProductForm({ barcode: "775" }, "PANADERIA", true);
  expect(form).toMatchObject({ barcode: "775", category: "", isProducedInHouse: false });
  const errors = productFormErrors({ ...form, name: "Panetón" }, receiving, new Set());
  // The order counts too: the form shows the first of these messages when a save is refused.
  expect(Object.keys(errors)).toEqual(["category", "price"]);
  // The 9 typed as stock is ignored, or the receipt would add the same goods a second time.
  const payload = productPayloadOf({ ...bread, price: "25", stock: "9" }, receiving, shelf);
  expect(payload).toMatchObject({ price: 25, currentStock: 0 });
});

test("a product counted in pieces is no longer sold in parts", () => {
  // `allowsParts` must not outlive a change to pieces, but going from one measure to another, here
  // from grams to litres, keeps it.
  const ham: ProductForm = { ...bread, unit: "GR", allowsParts: true };
  expect(withUnit(ham, "UND").allowsParts).toBe(false);
  expect(withUnit(ham, "LT").allowsParts).toBe(true);
});

// 0.12 is less than 0.1673 and loses money, while a price equal to the cost doesn't. An empty
// price is one not typed yet and not a price of zero, so it raises no warning.
test.each([
  ["0,12", "0.1673", true],
  ["1.20", "0.1673", false],
  ["2", "2.00", false],
  ["", "2.00", false],
  ["1,250", "28", false], // refused: it could be read as 1.25
])("a price of %j for what costs %s loses money: %s", (price, cost, loses) => {
  expect(isBelowCost({ ...bread, price, cost })).toBe(loses);
  // With sizes the form's own price isn't used, so the same figures must give no warning.
  expect(isBelowCost({ ...bread, price, cost, saleMode: "SIZES" })).toBe(false);
});

test("dollars are shown in soles once there is a price", () => {
  // 20 × 3.75 = 75, as text with two decimals. Zero dollars give undefined instead of "0.00",
  // which is what hides the hint and the button in the form.
  expect(dollarsInSoles("20", 3.75)).toBe("75.00");
  expect(dollarsInSoles("0", 3.75)).toBeUndefined();
});

/*
 * Checks the rules for products that are also sold by the package: which packagings are valid, how
 * a stock divides into packages and is written in Spanish, and what selling one means for stock
 * and margin. Most tests start from the same valid box of 12 and change only the fields that
 * matter to them.
 */
import { expect, test } from "vitest";
import type { Packaging } from "#core/db/records/product";
import {
  largestPackaging,
  packageSalePolicy,
  packagesText,
  packagingCostMargin,
  packagingDisplayName,
  packagingStockText,
  splitIntoPackages,
  unitsFromPackages,
  validatePackagings,
} from "./packagingRules";

const box = (fields: Partial<Packaging> = {}): Packaging => ({
  id: "box",
  name: "Caja",
  unitsPerPackage: 12,
  price: 20,
  barcode: null,
  ...fields,
});

/**
 * The product's code has blanks around it, so a packaging with "775" clashes only because both
 * sides are trimmed. The code "999" belongs to another product of the store.
 */
const messagesFor = (
  packagings: Packaging[],
  product: { isMenuItem?: boolean; allowFractionalSale?: boolean } = {},
) =>
  validatePackagings({ barcode: " 775 ", packagings, ...product }, new Set(["999"])).map(
    ({ message }) => message,
  );

test("packagings without a fault pass, and so does a product without any", () => {
  // The second packaging needs its own name and code, since either would otherwise repeat the
  // first one's.
  expect(messagesFor([box({ barcode: "100" }), box({ name: "Pack", barcode: "200" })])).toEqual([]);
  expect(messagesFor([], { allowFractionalSale: true })).toEqual([]);
});

test("a product sold in fractions has no packagings, whatever else is wrong with them", () => {
  // The price of 0 would be a fault of its own, but the check for fractional sale returns first,
  // with a single message for the whole product.
  const product = { barcode: null, packagings: [box({ price: 0 })], allowFractionalSale: true };
  expect(validatePackagings(product, new Set())).toEqual([
    { packagingId: null, message: "Un producto de venta fraccionada no puede tener empaques." },
  ]);
});

test("names every fault of a packaging, in the order of its fields", () => {
  // With a blank name the messages call it "El empaque", and the one about the code writes that in
  // lower case.
  const blank = box({
    id: "blank",
    name: " ",
    unitsPerPackage: 1,
    price: Number.NaN,
    barcode: "775",
  });
  expect(messagesFor([blank])).toEqual([
    "El empaque necesita un nombre.",
    "El empaque debe contener 2 unidades o mas, en numero entero.",
    "El empaque necesita un precio mayor a 0.",
    "El codigo de el empaque es el mismo del producto.",
  ]);
  // For a menu item the minimum falls from 2 units to 1, so a size of one unit passes.
  expect(messagesFor([box({ unitsPerPackage: 1 })], { isMenuItem: true })).toEqual([]);
});

test("no name and no code is used twice", () => {
  // " caja " equals "Caja" once trimmed and in lower case. Both packagings have the code 999, yet
  // their messages differ: earlier packagings are looked at before the codes of other products, so
  // only the first is told about the store.
  const repeated = box({ id: "other", name: " caja ", barcode: "999" });
  expect(messagesFor([box({ barcode: "999" }), repeated])).toEqual([
    "El codigo 999 ya lo usa otro producto de la tienda.",
    'Ya hay otro empaque llamado "caja".',
    "El codigo 999 se repite en otro empaque.",
  ]);
});

// A stock of -3 stays loose, where rounding down would give -1 package and 9 loose units. The
// loose part of 12.1 is rounded to 3 decimals, as plain subtraction wouldn't give exactly 0.1.
test.each([
  [27, 12, { packages: 2, loose: 3 }],
  [5, 12, { packages: 0, loose: 5 }],
  [-3, 12, { packages: 0, loose: -3 }],
  [12.1, 12, { packages: 1, loose: 0.1 }],
  [8, 1, { packages: 0, loose: 8 }],
])("splits %d units into packages of %d", (quantity, unitsPerPackage, expected) => {
  expect(splitIntoPackages(quantity, { unitsPerPackage })).toEqual(expected);
});

test("counts packages and loose units together, and nothing that isn't a count", () => {
  // 2.9 packages count as 2, so 2 × 12 + 3 = 27. NaN and -1 each count as 0.
  expect(unitsFromPackages(2.9, 3, box())).toBe(27);
  expect(unitsFromPackages(Number.NaN, -1, box())).toBe(0);
});

test("writes a stock in packages", () => {
  expect(packagesText(27, box())).toBe("2 Caja x12 + 3 sueltas (27 unidades)");
  expect(packagesText(13, box())).toBe("1 Caja x12 + 1 suelta (13 unidades)");
  expect(packagesText(12, box())).toBe("1 Caja x12 (12 unidades)");
  expect(packagesText(5, box())).toBeUndefined();
  expect(packagingStockText(25, box())).toBe("2 cajas y 1 suelta");
  // A single package keeps its name in the singular, only in lower case.
  expect(packagingStockText(12, box({ name: "Bidon" }))).toBe("1 bidon");
  expect(packagingStockText(25, box({ name: "Bidon" }))).toBe("2 bidones y 1 suelta");
  expect(packagingStockText(24, box({ name: "Six pack" }))).toBe("2 six packs");
  // An ending in "ón" loses its accent in the plural.
  expect(packagingStockText(24, box({ name: "Galón" }))).toBe("2 galones");
  // Only the words before the contents become plural: "4 galones" stays as it is.
  expect(packagingStockText(24, box({ name: "Balde 4 galones" }))).toBe("2 baldes 4 galones");
  expect(packagingStockText(24, box({ name: "Caja x12" }))).toBe("2 cajas x12");
  expect(packagingStockText(26, box({ name: "Caja x 12" }))).toBe("2 cajas x 12 y 2 sueltas");
  expect(packagingStockText(24, box({ name: "Caja c/12" }))).toBe("2 cajas c/12");
  expect(packagingStockText(5, box())).toBe("5 sueltas");
  expect(packagingStockText(0, box())).toBeUndefined();
  expect(packagingDisplayName(box())).toBe("Caja x12");
  expect(packagingDisplayName(box({ name: "Caja de 12" }))).toBe("Caja de 12");
});

test("the largest packaging is the first of equals, and none where fractions or sizes are sold", () => {
  // The two boxes of 12 tie, and the earlier one stays because a later packaging has to be
  // strictly larger to replace it.
  const packagings = [box({ unitsPerPackage: 6 }), box({ id: "a" }), box({ id: "b" })];
  expect(largestPackaging({ packagings })?.id).toBe("a");
  expect(largestPackaging({ packagings, allowFractionalSale: true })).toBeUndefined();
  expect(largestPackaging({ packagings: [] })).toBeUndefined();
  expect(largestPackaging({ packagings: [box({ unitsPerPackage: 1 })] })).toBeUndefined();
});

test("a package is sold without stock only where the store allows it", () => {
  expect(packageSalePolicy(11, box(), "BLOCK")).toEqual({ allowed: false, warn: false });
  expect(packageSalePolicy(12, box(), "BLOCK")).toEqual({ allowed: true, warn: false });
  expect(packageSalePolicy(11, box(), "ALLOW")).toEqual({ allowed: true, warn: true });
});

// In the first row 2.1 × 12 = 25.2, which leaves 4.8 of 30, or 16 %. In the second the cost of 36
// exceeds the price by 6, hence -20 %. A negative unit cost counts as 0, and then no margin is
// given.
test.each([
  ["what is left of the price", 2.1, 12, 30, { cost: 25.2, marginPct: 16 }],
  ["sold below cost", 3, 12, 30, { cost: 36, marginPct: -20 }],
  ["no price yet", 2.1, 12, 0, { cost: 25.2 }],
  ["no usable cost", -1, 12, 30, { cost: 0 }],
])("cost and margin of a package: %s", (_case, unitCost, unitsPerPackage, price, expected) => {
  expect(packagingCostMargin(unitCost, { unitsPerPackage, price })).toEqual(expected);
});

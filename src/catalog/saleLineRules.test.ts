import { expect, test } from "vitest";
import type { SaleItem } from "#core/db/records/sale";
import { testSaleItem } from "../../testing/records";
import { affectsStock, checkPackagedSaleLine, packagedLineName } from "./saleLineRules";

const twoPacks = { packagingId: "pack", unitsPerPackage: 6, quantity: 2, stockUnits: 12 };

test.each<[string, Partial<SaleItem>, string | undefined]>([
  ["a line without package", { quantity: 0.5 }, undefined],
  ["two packs of six", twoPacks, undefined],
  ["a unit missing", { ...twoPacks, stockUnits: 11 }, "Unidades del empaque no cuadran"],
  ["half a pack", { ...twoPacks, quantity: 1.5, stockUnits: 9 }, "Los empaques se venden enteros"],
  ["no size", { ...twoPacks, unitsPerPackage: 0 }, "Empaque invalido"],
  ["units of no package", { stockUnits: 12 }, "Empaque invalido"],
])("checks a line sold by package: %s", (_case, fields, message) => {
  const problem = checkPackagedSaleLine(testSaleItem(fields));
  if (message) expect(problem).toMatch(new RegExp(`^${message}.*product-1\\)?$`));
  else expect(problem).toBeUndefined();
});

test.each<[string, Partial<SaleItem>, boolean]>([
  ["a plain line", {}, true],
  ["a dish or labour", { noStock: true }, false],
  ["a combo made on the spot", { comboType: "VIRTUAL" }, false],
  ["its component", { comboType: "VIRTUAL", comboParentId: "item-0" }, true],
  [
    "its component that is a dish",
    { comboType: "VIRTUAL", comboParentId: "item-0", noStock: true },
    false,
  ],
  ["a combo assembled before", { comboType: "ARMADO" }, true],
  ["its component", { comboType: "ARMADO", comboParentId: "item-0" }, false],
])("knows what moves stock: %s", (_case, fields, expected) => {
  expect(affectsStock(testSaleItem(fields))).toBe(expected);
});

test.each([
  ["Gaseosa", "Pack x6", 6, "Pack de Gaseosa x6"],
  ["Gaseosa", "Caja", 12, "Caja de Gaseosa x12"],
  ["Gaseosa", "X6", 6, "Gaseosa x6"],
  ["Pizza", "Familiar", 1, "Pizza Familiar"],
  ["Gaseosa", undefined, undefined, "Gaseosa"],
])("prints %s in %s of %s as %s", (productName, packagingName, unitsPerPackage, expected) => {
  const packaged = packagingName && unitsPerPackage ? { packagingName, unitsPerPackage } : {};
  expect(packagedLineName({ productName, ...packaged })).toBe(expected);
});

/*
 * Checks the demo catalogs and the assembled demo shop against fixed counts and rules. The catalog
 * tests build products for a made-up store and compare categories, units, brands, codes and
 * prices. The later tests build the whole shop, whose password hashing makes them async, and
 * follow products and raw materials into recipes. Since ids are new on every build, records are
 * compared by name, count or content, or by ids from within one build.
 */
import { expect, test } from "vitest";
import type { Product } from "#core/db/records/product";
import { verifyPassword } from "#core/device/passwordHash";
import { autoPartsDemoCatalog, autoPartsDemoRows } from "./autoPartsDemoCatalog";
import { demoRawMaterials } from "./demoBakeryProducts";
import { demoRecipes } from "./demoRecipes";
import { buildDemoShop } from "./demoShop";
import { demoBakeryId } from "./demoStoreIds";
import { generalStoreDemoCatalog, generalStoreDemoRows } from "./generalStoreDemoCatalog";
import { groceryDemoCatalog } from "./groceryDemoCatalog";
import { hardwareDemoCatalog } from "./hardwareDemoCatalog";

/**
 * Tallies products by the value of one field. A value that doesn't occur gets no key, so toEqual
 * also fails on an unexpected category or unit.
 */
const countBy = (products: readonly Product[], field: "category" | "unit") => {
  const counts: Record<string, number> = {};
  for (const product of products) counts[product[field]] = (counts[product[field]] ?? 0) + 1;
  return counts;
};

function isEan13(barcode: string | null): boolean {
  if (!barcode || !/^\d{13}$/.test(barcode)) return false;
  // Digits weigh 1 and 3 in turn, check digit included, and the sum must be a multiple of ten. For
  // "7750001000518" it is 7 + 21 + 5 + 1 + 5 + 3 + 8 = 50, which passes.
  const sum = [...barcode].reduce((total, digit, i) => total + Number(digit) * (i % 2 ? 3 : 1), 0);
  return sum % 10 === 0;
}

test("the grocery has 100 products that a scanner finds", () => {
  const products = groceryDemoCatalog("store-1", 5);

  expect(countBy(products, "category")).toEqual({
    Bebidas: 20,
    Lacteos: 15,
    Abarrotes: 25,
    Snacks: 20,
    Desayunos: 10,
    Limpieza: 10,
  });
  expect(countBy(products, "unit")).toEqual({ UND: 87, PQTE: 9, BOX: 3, KG: 1 });
  const barcodes = products.map((product) => product.barcode);
  expect(barcodes.filter(isEan13)).toHaveLength(100);
  // A repeated barcode would make the set smaller than 100.
  expect(new Set(barcodes).size).toBe(100);
  expect(products.every((product) => product.currentStock === 5)).toBe(true);
  // Without a second argument the stock is zero.
  expect(groceryDemoCatalog("store-1")[0]).toMatchObject({ tenantId: "store-1", currentStock: 0 });
});

// After the label, the builder and its rows come the number of products, the products per unit and
// the number of distinct brands. The units add up to the products: 48 + 7 = 55, and 39 + 2 + 2 + 1
// + 1 = 45.
test.each([
  ["auto parts", autoPartsDemoCatalog, autoPartsDemoRows, 55, { UND: 48, BOX: 7 }, 32],
  [
    "general store",
    generalStoreDemoCatalog,
    generalStoreDemoRows,
    45,
    { UND: 39, PQTE: 2, BOX: 2, MTR: 1, ROLL: 1 },
    17,
  ],
])("the %s has its rows as products", (_case, build, rows, count, units, brands) => {
  const products = build("store-1");
  // Codes must run from 1 without gaps, in the order of the products.
  expect(rows.map((row) => Number(row.code))).toEqual(products.map((_product, i) => i + 1));
  expect(products).toHaveLength(count);
  expect(countBy(products, "unit")).toEqual(units);
  expect(new Set(products.map((product) => product.brand)).size).toBe(brands);
  // The code is taken off before comparing, because a product must not carry it.
  const { code: _code, ...firstRow } = rows[0] ?? {};
  expect(products[0]).toMatchObject({ ...firstRow, barcode: null });
  expect(products[0]).not.toHaveProperty("code");
  // Building twice must not reuse ids.
  expect(build("store-1")[0]?.id).not.toBe(products[0]?.id);
});

test("nothing is sold below its cost, and all prices are whole centimos", () => {
  const builders = [
    groceryDemoCatalog,
    autoPartsDemoCatalog,
    generalStoreDemoCatalog,
    hardwareDemoCatalog,
  ];
  const products = builders.flatMap((build) => build("store-1"));
  // Gathers the offenders instead of a yes or no, so a failure shows which products they are. A
  // price equal to the cost counts as odd too. Rounding to two decimals must change nothing: 13.5
  // stays 13.5, while 0.125 would not survive.
  const odd = products.filter(
    ({ price, costPrice }) =>
      costPrice >= price ||
      [price, costPrice].some((amount) => Number(amount.toFixed(2)) !== amount),
  );
  expect(odd).toEqual([]);
});

test("the demo shop can sell in every way, and its staff can sign in", async () => {
  const shop = await buildDemoShop("una-clave-cualquiera");

  expect(shop.tenants).toMatchObject([
    { id: demoBakeryId, isSandbox: true, enableDualCurrency: true, businessType: "PANADERIA" },
  ]);
  const packed = shop.products.find((product) => product.packagings);
  // Exactly one packaging is expected, with a barcode that can be scanned.
  expect(packed?.packagings?.map((packaging) => isEan13(packaging.barcode ?? null))).toEqual([
    true,
  ]);
  expect(shop.products.filter((product) => product.allowFractionalSale)).toHaveLength(1);

  const cashier = shop.users.find((user) => user.role === "CASHIER");
  expect(await verifyPassword("una-clave-cualquiera", cashier ?? {})).toBe(true);
  expect(shop.users.find((user) => user.role === "ADMIN")).not.toHaveProperty("passwordHash");
});

test("bread is baked with salt, not with salted butter", async () => {
  const { recipes, products, rawMaterials } = await buildDemoShop("x");
  // Descending by name, this puts the salt before the salted butter, while the original list has
  // the butter first. Running both orders shows that the choice of material doesn't hang on which
  // comes first.
  const saltFirst = [...rawMaterials].sort((a, b) => (a.name < b.name ? 1 : -1));

  for (const materials of [rawMaterials, saltFirst]) {
    const [bread, , croissant] = demoRecipes(products, materials);
    expect(bread?.ingredients.map((row) => [row.rawMaterialName, row.costImpact])).toEqual([
      ["Harina Especial (Saco 50 kg)", 13],
      ["Levadura Fresca", 1.425],
      ["Sal de Mesa Yodada", 0.15],
      ["Mejorador de Masa Panario", 1.1],
    ]);
    // The four costs above add up to 15.675, and a hundredth of that is 0.1568 at four decimals.
    expect(bread?.estimatedUnitCost).toBe(0.1568);
    expect(croissant?.ingredients[1]?.rawMaterialName).toBe("Mantequilla con Sal (Bloque)");
  }
  expect(demoRecipes(products, rawMaterials)).toHaveLength(3);

  const produced = products.filter(({ isProducedInHouse }) => isProducedInHouse);
  // Sorted on both sides because order is irrelevant. A product without a recipe fails here, and
  // so does one with two.
  expect(recipes.map(({ productId }) => productId).sort()).toEqual(
    produced.map(({ id }) => id).sort(),
  );
  expect(recipes.flatMap(({ ingredients }) => ingredients)).toHaveLength(32); // none is missing
});

test("no recipe is made of nothing, and three materials run low", () => {
  expect(demoRecipes(hardwareDemoCatalog("s"), demoRawMaterials(demoBakeryId))).toEqual([]);
  // Strictly below: a material at exactly its minimum would not count.
  const low = demoRawMaterials(demoBakeryId).filter((row) => row.currentStock < row.minStockAlert);
  expect(low).toHaveLength(3);
});

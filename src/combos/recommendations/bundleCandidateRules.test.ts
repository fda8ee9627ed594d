/*
 * Checks the search for packs from the sorting of names into families, through prices and margins,
 * to the finished recommendations. Most cases build small inputs with a helper whose defaults are
 * neutral, change the one field that matters, and run the search generator to its end. The
 * expected amounts depend on the margin floor of 18 percent and the default discount of 15
 * percent, so changing either breaks them.
 */
import { expect, test } from "vitest";
import type { BusinessType } from "#core/db/records/tenant";
import { testProduct } from "../../../testing/records";
import {
  type BundleInput,
  estimateBundleInputs,
  findBundleCandidates,
} from "./bundleCandidateRules";
import { areBundleCompatible, classifyBundleCategory } from "./bundleFamilyRules";
import { priceBundle } from "./bundlePriceRules";
import { toFallbackRecommendations } from "./bundleTextRules";

// Both the word boundaries and the order of the families are pinned here. "Panetón" doesn't match
// "pan$", which needs a blank after it, while the brackets in "Pan (bolsa)" turn into blanks. Hot
// chocolate is a hot drink because that family is tried before the sweets.
test.each([
  ["Gaseosa Inka Kola", "BEVERAGES_COLD"], // it holds no "aseo"
  ["Chocolate Sublime", "SNACKS_SWEET"],
  ["CHOCOLATE CALIENTE", "BEVERAGES_HOT"],
  ["Aceite Primor", "OTHER"],
  ["Sprite 500ml", "BEVERAGES_COLD"],
  ["Té verde", "BEVERAGES_HOT"],
  ["Tecla", "OTHER"],
  ["Panetón", "OTHER"],
  ["Pan (bolsa)", "FOOD_BAKERY"],
  ["Galleta snack", "SNACKS_SWEET"],
  ["Snack de camote", "SNACKS_SAVORY"],
  ["Turrón", "OTHER"], // and this one no "ron"
])("%s is %s", (name, family) => {
  expect(classifyBundleCategory(name, undefined)).toBe(family);
});

// Two beers don't go together because the partners of alcohol leave out alcohol itself, whereas
// cleaning lists itself. Rice goes with milk since neither family is choosy.
test.each([
  ["Cerveza rubia", "Papas fritas", true],
  ["Cerveza rubia", "Galleta de vainilla", false],
  ["Cerveza rubia", "Pan francés", false],
  ["Cerveza rubia", "Cerveza negra", false],
  ["Detergente en polvo", "Jabón", true],
  ["Detergente en polvo", "Arroz", false],
  ["Pan francés", "Galleta", false],
  ["Pan francés", "Café", true],
  ["Caramelo", "Gaseosa", true],
  ["Caramelo", "Papas fritas", false],
  ["Arroz", "Leche", true],
])("%s with %s: %s", (a, b, expected) => {
  const [one, other] = [a, b].map((name) => ({ name, category: "" }));
  if (!one || !other) throw new Error("Two names are needed.");
  // Asked both ways round, because the answer must not depend on which article comes first.
  expect([areBundleCompatible(one, other), areBundleCompatible(other, one)]).toEqual([
    expected,
    expected,
  ]);
});

test.each([0, undefined])(
  "an article with the cost %s costs two thirds of its price",
  (costPrice) => {
    const soda = testProduct({ price: 3.5, costPrice: costPrice as number });
    // 3.5 times 0.65 is 2.275, rounded to 2.28. Both 0 and undefined are falsy and take this path.
    expect(estimateBundleInputs([soda])).toMatchObject([{ costPrice: 2.28 }]);
  },
);

/**
 * With these defaults an article earns two thirds of its price and may count as a good seller, but
 * its 5 days of stock don't make it a slow mover.
 */
const article = (name: string, fields: Partial<BundleInput> = {}): BundleInput => ({
  id: name,
  name,
  category: "",
  price: 3,
  costPrice: 1,
  currentStock: 20,
  dailyVelocity: 4,
  daysOfInventory: 5,
  ...fields,
});

test("a pack never earns less than 18 percent", () => {
  const prices = [
    { price: 3, costPrice: 2 },
    { price: 2, costPrice: 1.5 },
  ];
  // The cost of 3.5 divided by 0.82 gives a floor of 4.27. Taking 15 percent off 5 would give
  // 4.25, so the floor wins and the discount shrinks to 0.73 of 5, or 14.6 percent.
  expect(priceBundle(prices)).toEqual({
    baseCombinedPrice: 5,
    combinedCost: 3.5,
    minSafeBundlePrice: 4.27,
    suggestedPromoPrice: 4.27,
    discountPct: 14.6,
    projectedMarginPct: 18,
  });
  // With costs of 1 and 0.5 the floor falls to 1.83, so the full discount stands.
  const cheap = prices.map(({ price, costPrice }) => ({ price, costPrice: costPrice - 1 }));
  expect(priceBundle(cheap)).toMatchObject({
    suggestedPromoPrice: 4.25,
    discountPct: 15,
    projectedMarginPct: 64.7,
  });
});

function search(inputs: readonly BundleInput[], type?: BusinessType) {
  const steps = findBundleCandidates(inputs, type);
  // Stepping by hand is needed because for...of would throw away the value that the generator
  // returns.
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}

const packsOf = (inputs: readonly BundleInput[], type?: BusinessType) =>
  search(inputs, type).candidatePairs.map(
    ({ templateName, occasion, items }) =>
      `${templateName ?? occasion}: ${items.map(({ name }) => name).join(" + ")}`,
  );

test("what sells best is a quarter of what earns enough, and overstock lasts over 30 days", () => {
  // "thin" earns just under a fifth and "out" has no stock, which leaves five in the pool; a
  // quarter of five, rounded up, is two. "b" leads by velocity, and "a" comes next because the
  // sort keeps the order of equals. The pair of "a" and "e" is missing since three packs fill the
  // occasion.
  const inputs = [
    article("a", { costPrice: 2.4 }), // a fifth of the price, to the centimo
    article("b", { dailyVelocity: 9 }),
    article("c", { daysOfInventory: 31 }),
    article("d", { daysOfInventory: 30 }),
    article("e", { isNearExpiry: true }),
    article("thin", { costPrice: 2.41, dailyVelocity: 99 }),
    article("out", { currentStock: 0, daysOfInventory: 99 }),
  ];
  const { tractionProducts, slowMoverProducts, candidatePairs } = search(inputs);
  expect(tractionProducts.map(({ id }) => id)).toEqual(["b", "a"]);
  expect(slowMoverProducts.map(({ id }) => id)).toEqual(["c", "e"]);
  expect(candidatePairs.map(({ items }) => items.map(({ id }) => id).join(""))).toEqual([
    "bc",
    "be",
    "ac",
  ]);
});

test("each business gets what its customers use together", () => {
  const inputs = [
    ...["Pintura látex", "Brocha 3 pulgadas", "Cerveza", "Papas Lays", "Coca Cola"],
  ].map((name) => article(name));
  const kit = "Kit de Pintado: Pintura látex + Brocha 3 pulgadas";
  const snacks = ["Pack Futbolero: Cerveza + Papas Lays", "Duo Estadio: Coca Cola + Papas Lays"];
  expect(packsOf(inputs, "FERRETERIA")).toEqual([kit]);
  expect(packsOf(inputs, "BODEGA")).toEqual(snacks);
  expect(packsOf(inputs, "GENERAL")).toEqual([kit, ...snacks]);
  // Once a third product matches, the template gives only packs of three, so the pair alone is
  // gone.
  expect(packsOf([...inputs, article("Lija de agua")], "FERRETERIA")).toEqual([
    `${kit} + Lija de agua`,
  ]);
});

test("where no food is sold, overstock goes only with its own category", () => {
  // Categories are compared trimmed and in lower case, so the blank and the capital don't matter.
  // An empty category finds no partners.
  const inputs = [
    article("Martillo", { category: " Herramientas", dailyVelocity: 9 }),
    article("Alicate", { category: "herramientas", daysOfInventory: 90 }),
    article("Foco", { category: "Luz", daysOfInventory: 90 }),
    article("Sin categoría", { daysOfInventory: 90 }),
  ];
  expect(packsOf(inputs, "FERRETERIA")).toEqual(["SOBRESTOCK: Martillo + Alicate"]);
});

test("no more than three packs for an occasion, each once", () => {
  // Five drinks with one bag of crisps make five pairs, more than the limit of three.
  const inputs = [
    ...Array.from({ length: 5 }, (_, index) => article(`Gaseosa familiar ${index}`)),
    article("Papas familiares"),
  ];
  const packs = packsOf(inputs, "BODEGA");
  expect(packs.filter((pack) => pack.startsWith("Duo Estadio"))).toHaveLength(3);
  expect(packs.filter((pack) => pack.startsWith("Familiar Fin de Semana"))).toHaveLength(3);
  // Cutting off the template name leaves the products alone, so a set of products that came up
  // under two templates would make the count smaller.
  expect(new Set(packs.map((pack) => pack.split(": ")[1])).size).toBe(6);
});

test("how a product sells is guessed from its stock, and texts name price and margin", () => {
  // 124 units are over 10, so 4 a day are assumed and last 31 days; exactly 10 units count as few,
  // and at 0.4 a day last 25.
  const [many, few] = estimateBundleInputs([
    testProduct({ currentStock: 124, price: 3.3, costPrice: null as unknown as number }),
    testProduct({ currentStock: 10 }),
  ]);
  expect(many).toMatchObject({ dailyVelocity: 4, daysOfInventory: 31, costPrice: 2.15 });
  expect(few).toMatchObject({ dailyVelocity: 0.4, daysOfInventory: 25 });

  // Prices and costs add up to 5 and 3.5, as in the margin test above, hence 4.27 again.
  const items = [article("Café", { costPrice: 2 }), article("Torta", { price: 2, costPrice: 1.5 })];
  const [coffee] = toFallbackRecommendations(search(items, "PANADERIA").candidatePairs);
  expect(coffee).toMatchObject({
    bundleName: "Merienda Dulce: Café + Torta",
    tractionSkuId: "Café",
    slowMoverSkuId: "Torta",
    financialImpactText: "Margen proyectado del 18.0% con S/ 4.27.",
    finalPrice: 4.27,
  });
});

import { expect, test } from "vitest";
import type { Product } from "#core/db/records/product";
import type { ModifierGroup, OrderLine } from "#core/db/records/salon";
import { testProduct } from "../../../testing/records";
import { salonScope, testOrderLine } from "../../../testing/salonRecords";
import { menuPricesOfCheaperLines } from "./menuPriceRules";

const lastWeek = "2026-07-01T15:00:00.000Z";
const at = (time: string) => `2026-07-08T${time}:00.000-05:00`;

const lomo = testProduct({
  ...{
    id: "lomo",
    name: "Lomo",
    price: 38,
    isMenuItem: true,
    category: "Platos",
    updatedAt: lastWeek,
  },
  promo: {
    ...{ price: 25, isActive: true, validFrom: null, validTo: null },
    hours: { from: "17:00", to: "19:00" },
  },
});
const pizza = testProduct({
  ...{ id: "pizza", price: 20, isMenuItem: true, updatedAt: lastWeek },
  packagings: [
    { id: "personal", name: "Personal", unitsPerPackage: 1, price: 20 },
    { id: "familiar", name: "Familiar", unitsPerPackage: 1, price: 45 },
  ],
});
const combo = testProduct({
  ...{ id: "combo", price: 50, isMenuItem: true, updatedAt: lastWeek },
  combo: {
    ...{ type: "VIRTUAL", sku: "C", isActive: true, createdBy: "elena", validFrom: null },
    ...{ validTo: "2026-07-07", components: [{ productId: "lomo", quantity: 1 }] },
  },
});
const fish = testProduct({ id: "fish", price: 60, saleMode: "QUANTITY", updatedAt: lastWeek });
const beer = testProduct({ id: "beer", price: 9, updatedAt: at("21:30") }); // one was sold just now
const extras: ModifierGroup = {
  ...salonScope,
  ...{ id: "extras", name: "Extras", min: 0, max: 2, categories: ["platos"], productIds: [] },
  ...{ active: true, updatedAt: lastWeek },
  options: [
    { id: "a", name: "Con huevo", priceDeltaCents: 300 },
    { id: "b", name: "Media porción", priceDeltaCents: -1500 },
  ],
};
const sides: ModifierGroup = {
  ...{ ...extras, id: "sides", min: 1 },
  options: [{ id: "c", name: "Con papas", priceDeltaCents: 400 }],
};
const option = (name: string, priceDeltaCents: number) => ({
  modifiers: [{ name, priceDeltaCents }],
});

interface Menu {
  readonly dish?: Partial<Product>;
  readonly group?: Partial<ModifierGroup>;
}

/** At ten in the evening. */
function menuPriceOf(line: Partial<OrderLine>, { dish, group }: Menu = {}) {
  const products = [lomo, pizza, combo, fish, beer].map((product) => ({ ...product, ...dish }));
  const ordered = testOrderLine({ productId: "lomo", createdAt: at("21:00"), ...line });
  return menuPricesOfCheaperLines(
    [ordered],
    new Map(products.map((product) => [product.id, product])),
    [{ ...extras, ...group }, sides],
    new Date(at("22:00")),
  ).get(ordered.id);
}

test.each<[string, Partial<OrderLine>, number]>([
  ["a dish for a centimo", { unitPriceCents: 1 }, 3800],
  ["from a device that calls itself the till", { unitPriceCents: 1, deviceId: "till-1" }, 3800],
  ["the happy hour's price after its end", { unitPriceCents: 2500 }, 3800],
  ["a time of long ago", { unitPriceCents: 1, createdAt: "2020-01-01T12:00:00.000Z" }, 3800],
  ["no time at all", { unitPriceCents: 1, createdAt: "ayer" }, 3800],
  ["an option that doesn't exist", { unitPriceCents: 3800, ...option("Vale", -3700) }, 3800],
  ["an option for less", { unitPriceCents: 3800, ...option("Con huevo", -3000) }, 4100],
  ["a hundredth of a dish", { unitPriceCents: 3800, quantity: 0.01 }, 3800],
  ["a large size", { productId: "pizza", packagingId: "familiar", unitPriceCents: 2000 }, 4500],
  ["a size that doesn't exist", { productId: "pizza", packagingId: "x", unitPriceCents: 1 }, 2000],
  ["a combo", { productId: "combo", unitPriceCents: 1 }, 5000],
  [
    "a combo with a part's option for less",
    { productId: "combo", unitPriceCents: 5000, ...option("Lomo: con papas", 0) },
    5400,
  ],
  ["a drink that others bought since", { productId: "beer", unitPriceCents: 1 }, 900],
])("names the menu's price: %s", (_case, line, price) => {
  expect(menuPriceOf(line)).toBe(price);
});

test.each<[string, Partial<OrderLine>, Menu?]>([
  ["the menu's price", { unitPriceCents: 3800 }],
  ["more than that", { unitPriceCents: 4000 }],
  ["in the happy hour", { unitPriceCents: 2500, createdAt: at("18:59") }],
  ["begun in the happy hour", { unitPriceCents: 2500, createdAt: at("19:03") }],
  ["changed after the happy hour", { unitPriceCents: 2500, replacesLineId: "before" }],
  ["before its price was raised", { unitPriceCents: 3500 }, { dish: { updatedAt: at("21:40") } }],
  ["with its options", { unitPriceCents: 3800, ...option("Media porción", -1500) }],
  [
    "before an option's price was changed",
    { unitPriceCents: 3800, ...option("Con huevo", 200) },
    { group: { updatedAt: at("21:40") } },
  ],
  ["a small size", { productId: "pizza", packagingId: "personal", unitPriceCents: 2000 }],
  ["a combo whose days are over", { productId: "combo", unitPriceCents: 5000 }],
  ["what is weighed", { productId: "fish", unitPriceCents: 6000, quantity: 0.35 }],
  ["a product that was deleted", { productId: "gone", unitPriceCents: 1 }],
])("says nothing of what was ordered rightly: %s", (_case, line, menu) => {
  expect(menuPriceOf(line, menu)).toBeUndefined();
});

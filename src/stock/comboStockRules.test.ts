import { expect, test } from "vitest";
import type { Combo, ComboComponent, Product } from "#core/db/records/product";
import { testProduct } from "../../testing/records";
import { applyCombosAndPromos, comboAvailableUnits } from "./comboStockRules";

const combo = (fields: Partial<Combo> = {}): Combo => ({
  type: "VIRTUAL",
  components: [
    { productId: "a", quantity: 2 },
    { productId: "b", quantity: 3 },
  ],
  sku: "DES",
  isActive: true,
  createdBy: "user-1",
  validFrom: null,
  validTo: null,
  ...fields,
});
const a = testProduct({ id: "a", currentStock: 5 });
const b = testProduct({ id: "b", currentStock: 7 });
const breakfast = testProduct({ id: "combo", currentStock: 0, combo: combo() });

const availableUnits = (product: Product, ...stock: readonly Product[]) =>
  comboAvailableUnits(product, new Map(stock.map((item) => [item.id, item])));

const madeOf = (...components: ComboComponent[]): Product =>
  testProduct({ id: "combo", combo: combo({ components }) });

test.each<[string, Product, Product[], number]>([
  ["the scarcest component decides", breakfast, [a, b], 2],
  ["below zero is none", breakfast, [testProduct({ id: "a", currentStock: -1 }), b], 0],
  ["a component is missing", breakfast, [b], 0],
  ["a component of another store", breakfast, [{ ...a, tenantId: "other" }, b], 0],
  ["a dish limits nothing", breakfast, [a, testProduct({ id: "b", isMenuItem: true })], 2],
  ["no components", madeOf(), [a], 0],
  ["a component of nothing", madeOf({ productId: "a", quantity: 0 }), [a], 0],
  [
    "0.6 kg make three of 0.2 kg",
    madeOf({ productId: "a", quantity: 0.2 }),
    [testProduct({ id: "a", currentStock: 0.6 })],
    3,
  ],
  ["assembled before", testProduct({ currentStock: 2.7, combo: combo({ type: "ARMADO" }) }), [], 2],
  ["no combo at all", testProduct({ currentStock: 2.7 }), [], 2.7],
])("how many can be sold: %s", (_case, product, stock, expected) => {
  expect(availableUnits(product, ...stock)).toBe(expected);
});

const friday = new Date("2025-08-01T18:00");
const happyHour = { price: 3, isActive: true, validFrom: null, validTo: null };

test.each([
  ["in its hours", { ...happyHour, hours: { from: "17:00", to: "19:00" } }, 3],
  ["outside them", { ...happyHour, hours: { from: "19:00", to: "20:00" } }, 4.5],
  ["paused", { ...happyHour, isActive: false }, 4.5],
  ["without a price", { ...happyHour, price: 0 }, 4.5],
])("a promotion price counts %s", (_case, promo, price) => {
  const product = testProduct({ promo });
  expect(applyCombosAndPromos([product], "2025-08-01", friday)[0]?.price).toBe(price);
  expect(applyCombosAndPromos([product], "2025-08-01")).toEqual([product]);
});

test("combos come and go with their schedule; what they are made of stays", () => {
  const onSaturdays = { ...breakfast, combo: combo({ days: [6], validFrom: "2025-08-01" }) };
  const products = [a, onSaturdays, b];
  const saturday = new Date("2025-08-02T18:00");

  expect(applyCombosAndPromos(products, "2025-08-01", friday)).toEqual([a, b]);
  expect(applyCombosAndPromos(products, "2025-08-02", saturday)).toEqual([
    a,
    { ...onSaturdays, currentStock: 2 },
    b,
  ]);
  // Without a time only the dates count.
  expect(applyCombosAndPromos(products, "2025-08-01")).toHaveLength(3);
  expect(applyCombosAndPromos(products, "2025-07-31")).toEqual([a, b]);
});

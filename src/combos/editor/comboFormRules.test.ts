import { expect, test } from "vitest";
import type { Product } from "#core/db/records/product";
import { testProduct, testStoreId } from "../../../testing/records";
import {
  type ComboForm,
  comboFormFromProduct,
  comboPricing,
  newComboForm,
  nextComboSku,
  validateComboDraft,
  withFormChanges,
  withSlotCount,
  withSlotQuantity,
} from "./comboFormRules";

const bread = testProduct({ id: "bread", name: "Pan", price: 2, costPrice: 1 });
const milk = testProduct({
  id: "milk",
  name: "Leche",
  price: 6,
  costPrice: 4,
  packagings: [{ id: "six", name: "Six pack", unitsPerPackage: 6, price: 20, barcode: "7750006" }],
});
const comboWith = (sku: string, fields: Partial<Product> = {}) =>
  testProduct({
    id: sku,
    name: sku,
    ...fields,
    combo: {
      type: "VIRTUAL",
      components: [{ productId: "bread", quantity: 1 }],
      sku,
      isActive: true,
      createdBy: "boss",
      validFrom: null,
      validTo: null,
    },
  });
const products = [bread, milk, comboWith("CMB-001"), comboWith("CMB-003")];

const filled: ComboForm = {
  ...newComboForm(),
  name: "Desayuno",
  sku: "CMB-009",
  promoPrice: "7",
  slots: [
    { productId: "bread", quantity: 1 },
    { productId: "milk", quantity: 1 },
  ],
};

test.each<[string, Partial<ComboForm>, string[]]>([
  ["nothing wrong", {}, []],
  [
    "nothing but a code",
    { ...newComboForm(), sku: "CMB-009", promoPrice: "1" },
    [
      "El combo necesita un nombre.",
      "Completa todos los productos del combo.",
      "Un combo lleva entre 2 y 5 productos.",
    ],
  ],
  [
    "the same product twice",
    { slots: [filled.slots[0] ?? null, filled.slots[0] ?? null] },
    ["No repitas un producto; sube su cantidad."],
  ],
  [
    "a combo and a deleted product inside",
    { slots: ["CMB-001", "gone"].map((productId) => ({ productId, quantity: 0.5 })) },
    [
      '"CMB-001" ya es un combo; no se pueden anidar.',
      "Las cantidades deben ser enteros mayores a 0.",
      "Hay un producto que no pertenece a esta tienda.",
    ],
  ],
  ["no price", { promoPrice: "x" }, ["El precio del combo debe ser mayor a 0."]],
  [
    "an end before the start",
    { validFrom: "2026-02-01", validTo: "2026-01-31" },
    ["La fecha de inicio es posterior a la de fin."],
  ],
  ["a code in use", { sku: "cmb-003 " }, ['El SKU CMB-003 ya lo usa "CMB-003".']],
  [
    "the barcode of a packaging",
    { barcode: "7750006" },
    ['El codigo de barras ya lo usa "Leche".'],
  ],
])("finds %s", (_case, changes, problems) => {
  expect(validateComboDraft({ ...filled, ...changes }, products, testStoreId)).toEqual(problems);
});

test("an edited combo keeps its own codes", () => {
  const form = { ...filled, productId: "CMB-003", sku: "CMB-003" };
  expect(validateComboDraft(form, products, testStoreId)).toEqual([]);
});

test("the next code is one that no combo has", () => {
  expect(nextComboSku(products)).toBe("CMB-004");
  expect(nextComboSku([])).toBe("CMB-001");
  expect(nextComboSku([...products, comboWith("cmb-004")])).toBe("CMB-005");
});

test.each<[number, object]>([
  [0, { regularTotal: 10, savings: 10, discountPct: 100, marginPct: 0 }],
  [8, { savings: 2, discountPct: 20, costTotal: 6, marginPct: 25 }],
  [10, { savings: 0, discountPct: 0, marginPct: 40 }],
  [5, { savings: 5, marginPct: -20 }],
])("at S/ %d two breads and a milk save and earn", (price, expected) => {
  const components = [
    { productId: "bread", quantity: 2 },
    { productId: "milk", quantity: 1 },
    { productId: "gone", quantity: 1 },
  ];
  const byId = new Map(products.map((product) => [product.id, product]));
  expect(comboPricing(components, byId, price)).toMatchObject(expected);
});

test("slots keep what they hold, and quantities stay between 1 and 99", () => {
  const four = { ...filled, slots: withSlotCount(filled, 4) };
  expect(four.slots).toEqual([...filled.slots, null, null]);
  expect(withSlotCount(four, 1)).toEqual(filled.slots);
  expect(withSlotCount(four, 9)).toHaveLength(5);
  const quantities = [0, Number.NaN, 2.5, 100].map(
    (asked) => withSlotQuantity(filled, 0, asked)[0]?.quantity,
  );
  expect(quantities).toEqual([1, 1, 3, 99]);
});

test("only what was changed in the form is taken over", () => {
  const opened = comboFormFromProduct(comboWith("CMB-001", { price: 7 }));
  const form = { ...opened, name: "Lonche", validFrom: "2026-03-01" };
  const stored = { ...opened, promoPrice: "8.00", validTo: "2026-01-31", isActive: false };
  expect(withFormChanges(opened, form, stored)).toEqual({
    ...stored,
    name: "Lonche",
    validFrom: "2026-03-01",
    validTo: null, // it belongs to the first day
  });
});

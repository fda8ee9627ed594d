import { expect, test } from "vitest";
import { withOwnChanges } from "#core/changedFieldsRules";
import type { Product } from "#core/db/records/product";
import { changedProductFields } from "#stock/itemEditRules";
import { testProduct } from "../../../testing/records";
import {
  type DishFormState,
  dishFormOf,
  dishPayloadOf,
  newDishForm,
  validateDishForm,
  withSaleMode,
} from "./dishFormRules";
import {
  addComboPart,
  keptByCombo,
  menuComboFormOf,
  menuComboSku,
  newMenuComboForm,
  stepPart,
  validateMenuCombo,
} from "./menuComboRules";
import { dishSummaryLines, manualCategoryMerge } from "./menuListRules";
import { scheduleFromWindow, windowFromSchedule } from "./scheduleFormRules";

const size = (name: string, price: string, units = "") => ({ id: name, name, units, price });
const pizza: DishFormState = {
  ...newDishForm(["Platos"]),
  name: "Pizza",
  saleMode: "SIZES",
  sizes: [size("Familiar", "12"), size("Personal", "9,5")],
};

test("a dish in sizes costs what the cheapest one does", () => {
  expect(validateDishForm(pizza)).toBeUndefined();
  const dish = dishPayloadOf(pizza, null, ["platos"]);
  expect(dish).toMatchObject({
    price: 9.5,
    category: "platos",
    saleMode: "SIZES",
    isMenuItem: true,
    allowFractionalSale: false,
    packagings: [{ unitsPerPackage: 1 }, { price: 9.5 }],
  });
});

test.each<[Partial<DishFormState>, string]>([
  [{ name: " " }, "El nombre del plato es obligatorio."],
  [{ category: "" }, "Elige o escribe la categoría del plato."],
  [{ sizes: [] }, "Agrega al menos un tamaño con su precio."],
  [{ sizes: [size(" ", "9")] }, "Cada presentación necesita un nombre"],
  [{ sizes: [size("Uno", "9"), size("uno", "9")] }, 'La presentación "uno" está repetida.'],
  [{ sizes: [size("Uno", "gratis")] }, 'El precio de "Uno" debe ser mayor a cero.'],
  [{ sizes: [size("Uno", "9", "2.5")] }, 'Las unidades de "Uno" van en número entero'],
  [{ sizes: [size("Uno", "9", "1,000")] }, 'Las unidades de "Uno" van en número entero'],
  [{ saleMode: "DIRECT", price: "0" }, "El precio de venta debe ser mayor a cero."],
])("refuses %o", (fields, message) => {
  expect(validateDishForm({ ...pizza, ...fields })).toContain(message);
});

test("only what was changed is saved, and sizes keep their codes", () => {
  const packagings = [{ id: "f", name: "Familiar", unitsPerPackage: 1, price: 12, barcode: "775" }];
  const dish = testProduct({ isMenuItem: true, packagings, saleMode: "SIZES", price: 12 });
  const opened = dishFormOf(dish, [dish.category]);
  const [family] = opened.sizes;
  if (!family) throw new Error("no size");
  const form = { ...opened, sizes: [{ ...family, price: "13" }] };
  const payload = (each: DishFormState) => dishPayloadOf(each, dish, [dish.category]);
  expect(changedProductFields(payload(opened), payload({ ...opened, name: "Otro" }))).toEqual({
    name: "Otro",
  });
  expect(changedProductFields(payload(opened), payload(form))).toMatchObject({
    price: 13,
    packagings: [{ price: 13, barcode: "775" }],
  });
});

test("a dish that is no longer weighed is sold whole again", () => {
  const dish = testProduct({
    isMenuItem: true,
    saleMode: "QUANTITY",
    unit: "KG",
    allowFractionalSale: true,
  });
  const form = withSaleMode(dishFormOf(dish, []), "DIRECT");
  expect(dishPayloadOf(form, dish, [])).toMatchObject({ unit: "UND", allowFractionalSale: false });
  expect(dishPayloadOf(form, dish, []).saleMode).toBeUndefined();
});

test("a schedule says as little as it can, and comes back as it was", () => {
  const window = { ...windowFromSchedule(undefined), days: [1, 0] };
  expect(scheduleFromWindow(window)).toEqual({ validFrom: null, validTo: null, days: [0, 1] });
  expect(scheduleFromWindow({ ...window, days: [0, 1, 2, 3, 4, 5, 6] })).not.toHaveProperty("days");
  const evening = { validFrom: null, validTo: null, hours: { from: "22:00", to: "02:00" } };
  expect(scheduleFromWindow(windowFromSchedule(evening))).toEqual(evening);
});

const combo: Product = testProduct({
  id: "lunch",
  name: "Menú ejecutivo",
  price: 25,
  combo: {
    type: "VIRTUAL",
    components: [
      { productId: "steak", quantity: 1 },
      { productId: "juice", quantity: 2 },
    ],
    sku: "X",
    validFrom: null,
    validTo: null,
    isActive: true,
    createdBy: "boss",
  },
});

test("a combo keeps what another device changed of it meanwhile", () => {
  const opened = menuComboFormOf(combo);
  const now = menuComboFormOf({ ...combo, name: "Menú del día" });
  const saved = withOwnChanges(opened, { ...opened, price: "27" }, now);
  expect(saved).toMatchObject({ name: "Menú del día", price: "27" });
});

test("a dish that a combo holds stays on the menu", () => {
  const steak = testProduct({ id: "steak", name: "Lomo" });
  expect(keptByCombo(steak, [steak, combo])).toBe(
    '"Lomo" es parte del combo "Menú ejecutivo". Quítalo del combo antes de quitarlo de la carta.',
  );
  expect(keptByCombo(combo, [steak, combo])).toBeUndefined();
});

test("a combo has two to five parts", () => {
  const parts = ["a", "b", "c", "d", "e"].reduce(addComboPart, newMenuComboForm.parts);
  expect(addComboPart(parts, "f")).toBe(parts);
  expect(addComboPart(parts, "a")[0]).toEqual({ productId: "a", quantity: "2" });
  expect(stepPart(parts, "a", -1)[0]?.quantity).toBe("1");
  const form = { ...newMenuComboForm, name: "Menú", price: "25" };
  expect(validateMenuCombo(form)).toBe("Un combo lleva entre 2 y 5 platos o productos.");
  expect(validateMenuCombo({ ...form, parts })).toBeUndefined();
  for (const quantity of ["2.5", "1,000"]) {
    const changed = parts.map((part) => ({ ...part, quantity }));
    expect(validateMenuCombo({ ...form, parts: changed })).toContain("Las cantidades van en");
  }
  expect(menuComboSku("Menú ejecutivo", "7f3a1234")).toBe("MENUEJECUT-7F3A");
  expect(menuComboSku("¡!", "7f3a1234")).toBe("COMBO-7F3A");
});

test("the menu says what a dish costs, and when", () => {
  const juice = testProduct({ id: "juice", name: "Chicha morada" });
  const byId = new Map([["juice", juice]]);
  expect(dishSummaryLines(combo, byId)).toEqual(["Combo S/ 25.00: 1 Producto + 2 Chicha morada"]);
  const happy = {
    price: 5,
    isActive: true,
    validFrom: null,
    validTo: null,
    hours: { from: "17:00", to: "19:00" },
  };
  expect(dishSummaryLines({ ...juice, price: 8, promo: happy }, byId)).toEqual([
    "S/ 8.00",
    "Promo S/ 5.00, 17:00 a 19:00",
  ]);
});

test("every spelling of a category moves", () => {
  const products = ["Ceviches", "ceviche ", "Postres"].map((category) => testProduct({ category }));
  expect(manualCategoryMerge(products, "Ceviches", "Entradas")).toEqual({
    to: "Entradas",
    from: ["Ceviches", "ceviche"],
  });
  expect(manualCategoryMerge(products, "Ceviches", "ceviche")).toBeUndefined();
});

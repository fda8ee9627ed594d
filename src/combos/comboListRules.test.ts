/*
 * Checks the status, content, availability and discount that a combo's row gets on a fixed day.
 * Each case changes a few fields of one pack, made of two breads and one milk, and looks at its
 * row.
 */
import { expect, test } from "vitest";
import type { Combo, Product } from "#core/db/records/product";
import { testProduct } from "../../testing/records";
import { comboRows } from "./comboListRules";

const today = "2026-03-10";
const bread = testProduct({ id: "bread", name: "Pan", price: 2, currentStock: 7 });
const milk = testProduct({ id: "milk", name: "Leche", price: 4, currentStock: 10 });

const rowOf = (
  changes: Partial<Combo>,
  price = 7,
  currentStock = 0,
  fields: Partial<Product> = {},
) => {
  const combo: Combo = {
    type: "VIRTUAL",
    components: [
      { productId: "bread", quantity: 2 },
      { productId: "milk", quantity: 1 },
    ],
    sku: "CMB-001",
    validFrom: null,
    validTo: null,
    isActive: true,
    createdBy: "boss",
    ...changes,
  };
  // The pack stands first, so its row is the one taken; bread and milk are there to supply names,
  // prices and stock.
  const [row] = comboRows(
    [testProduct({ id: "pack", price, currentStock, combo, ...fields }), bread, milk],
    today,
  );
  return row;
};

// The first and last valid day both count as valid. The last case is paused and expired at once,
// and paused wins.
test.each<[string, Partial<Combo>]>([
  ["VIGENTE", { validFrom: today, validTo: today }],
  ["VIGENTE", { days: [0], hours: { from: "03:00", to: "03:01" } }],
  ["VENCIDO", { validTo: "2026-03-09" }],
  ["PROGRAMADO", { validFrom: "2026-03-11" }],
  ["PAUSADO", { isActive: false, validTo: "2026-03-09" }],
])("is %s with %o", (status, changes) => {
  expect(rowOf(changes)?.status).toBe(status);
});

test("a row says what is in the combo, how many there are and what they save", () => {
  // The parts cost 2 x 2 + 4 = 8, so a price of 7 saves 12.5%. Seven breads are enough for 3
  // packs, fewer than the 10 milks allow.
  expect(rowOf({})).toMatchObject({
    content: "2 x Pan + 1 x Leche",
    available: 3,
    discountPct: 13, // 12.5
  });
  // A price of 9 is 12.5% above the parts, and the half rounds away from zero here too.
  // Availability is now the pack's own stock of 2.
  expect(rowOf({ type: "ARMADO" }, 9, 2)).toMatchObject({ available: 2, discountPct: -13 });
  expect(rowOf({}, 7, 0, { isMenuItem: true })?.available).toBeNull();
  const components = [{ productId: "gone", quantity: 1 }];
  expect(rowOf({ components })).toMatchObject({
    content: "1 x Producto eliminado",
    available: 0,
    discountPct: 0,
  });
});

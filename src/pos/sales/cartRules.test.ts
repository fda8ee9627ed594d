/*
 * Pins down the arithmetic of the cart: keys, units, cost, discounts and the choice of a
 * packaging. The tests share one product with a loose and a packed line, and make variants by
 * spreading them, so no test changes what another one sees.
 */
import { expect, test } from "vitest";
import { testProduct } from "../../../testing/records";
import {
  applyLineDiscounts,
  type CartLine,
  cartLineKey,
  lineCost,
  pickPackaging,
  unitsInCart,
} from "./cartRules";

const pack = { id: "pack", name: "Pack", unitsPerPackage: 12, price: 50 };
const soda = testProduct({ id: "soda", price: 4.5, costPrice: 2.105, packagings: [pack] });
const loose: CartLine = { product: soda, quantity: 3, subtotal: 13.5 };
const packed: CartLine = { product: soda, packaging: pack, quantity: 2, subtotal: 100 };

// The loose line takes 3 units and the packed one 2 × 12, so 27 in all; those 24 cost 24 × 2.105 =
// 50.52. Plain floating point would make 0.1 + 0.2 slightly more than 0.3, which toBe wouldn't
// accept.
test("a product is in the cart loose and by package, and both take its stock", () => {
  expect([loose, packed].map(cartLineKey)).toEqual(["soda", "soda:pack"]);
  expect(unitsInCart([loose, packed], "soda")).toBe(27);
  expect(lineCost(packed)).toBe(50.52);

  const cheese = testProduct({ id: "cheese" });
  const pieces = [0.1, 0.2].map((quantity) => ({ product: cheese, quantity, subtotal: 0 }));
  expect(unitsInCart(pieces, "cheese")).toBe(0.3);
});

// The new discount replaces the old one instead of adding to it. The line starts at 12.5 with 1
// off, so it is worth 13.5 in full: 3.5 off leaves 10, 20 is cut to 13.5, and -5 leaves no
// discount.
test.each<[string, number, Pick<CartLine, "subtotal" | "discount">]>([
  ["within the line", 3.5, { subtotal: 10, discount: 3.5 }],
  ["above the line", 20, { subtotal: 0, discount: 13.5 }],
  ["below 0", -5, { subtotal: 13.5 }],
])("a discount %s", (_case, discount, expected) => {
  const before = { ...loose, discount: 1, subtotal: 12.5 };
  const [after] = applyLineDiscounts([before], new Map([["soda", discount]]));
  expect(after).toEqual({ product: soda, quantity: 3, ...expected });
});

// The empty map names no line, so the 10 goes back onto the 90 and the line is again the one of
// 100 without a discount.
test("a line that the discounts don't name loses its own", () => {
  const discounted = { ...packed, discount: 10, subtotal: 90 };
  expect(applyLineDiscounts([discounted], new Map())).toEqual([packed]);
});

// An id that the product doesn't have gives undefined. So does a packaging that it does have, once
// the product may be sold in fractions.
test("only what is sold by unit has packagings", () => {
  expect(pickPackaging(soda, pack)).toBe(pack);
  expect(pickPackaging(soda, { id: "gone" })).toBeUndefined();
  expect(pickPackaging({ ...soda, allowFractionalSale: true }, pack)).toBeUndefined();
});

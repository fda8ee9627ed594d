import { expect, test } from "vitest";
import type { CartLine } from "#pos/sales/cartRules";
import { testProduct } from "../../../../testing/records";
import {
  changeDiscountMode,
  currentDiscounts,
  discountRows,
  discountTotals,
  freeThroughDiscount,
  isDiscountTyped,
  typeGeneralDiscount,
  typeLineDiscount,
} from "./ticketDiscountRules";

const line = (id: string, price: number, costPrice = 0): CartLine => ({
  product: testProduct({ id, price, costPrice }),
  quantity: 1,
  subtotal: price,
});
const three = [line("a", 10), line("b", 10), line("c", 10)];
const texts = (typed: ReturnType<typeof currentDiscounts>) => [...typed.textByKey.values()];

test("a general amount is spread to the centimo, and a change of one line leaves the others", () => {
  const typed = typeGeneralDiscount(three, currentDiscounts(three), "1");
  expect(texts(typed)).toEqual(["0.34", "0.33", "0.33"]);
  const changed = typeLineDiscount(typed, "b", "2");
  expect(changed.generalText).toBe("");
  expect(discountTotals(discountRows(three, changed))).toEqual({
    listTotal: 30,
    discount: 2.67,
    finalTotal: 27.33,
  });
});

test("a discount that was typed is lost with its dialog, one that was taken back isn't", () => {
  const opened = currentDiscounts(three);
  const typed = typeLineDiscount(opened, "a", "2");
  expect(isDiscountTyped(three, typed)).toBe(true);
  expect(isDiscountTyped(three, typeLineDiscount(typed, "a", ""))).toBe(false);
  expect(isDiscountTyped(three, typeGeneralDiscount(three, opened, "1"))).toBe(true);
});

test("a general percentage is rounded line by line", () => {
  const lines = [line("a", 12.35), line("b", 0.05)];
  const percent = changeDiscountMode(lines, currentDiscounts(lines), "PERCENT");
  const rows = discountRows(lines, typeGeneralDiscount(lines, percent, "10"));
  expect(rows.map(({ discount }) => discount)).toEqual([1.24, 0.01]);
});

test("changing the mode keeps the discount", () => {
  const lines = [{ ...line("a", 3), discount: 1, subtotal: 2 }, line("b", 5)];
  const amount = currentDiscounts(lines);
  expect(texts(amount)).toEqual(["1.00", ""]);
  const percent = changeDiscountMode(lines, amount, "PERCENT");
  expect(texts(percent)).toEqual(["33.3333", ""]);
  expect(texts(changeDiscountMode(lines, percent, "AMOUNT"))).toEqual(["1.00", ""]);
});

test.each([
  ["all of it", "50", false, "el ticket"],
  ["all but a centimo", "29.99", false, null],
  ["one line where lines can't be free", "10", true, "una línea"],
])("%s given away", (_case, text, blocksFreeLines, expected) => {
  const typed = blocksFreeLines
    ? typeLineDiscount(currentDiscounts(three), "a", text)
    : typeGeneralDiscount(three, currentDiscounts(three), text);
  expect(freeThroughDiscount(discountRows(three, typed), blocksFreeLines)).toBe(expected);
});

test("a loss is told only where the cost is known", () => {
  const lines = [line("a", 10, 8), line("b", 10)];
  const typed = typeLineDiscount(
    typeLineDiscount(currentDiscounts(lines), "a", "2.50"),
    "b",
    "9.99",
  );
  expect(discountRows(lines, typed).map(({ loss }) => loss)).toEqual([0.5, 0]);
});

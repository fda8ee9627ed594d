import { expect, test } from "vitest";
import { testServiceLine } from "../../../testing/serviceRecords";
import {
  changedDiscounts,
  discountCentsByLine,
  discountsBreakApproval,
  serviceDiscountItems,
} from "./lineDiscountRules";

const work = testServiceLine({ discountCents: 500 });
const screen = testServiceLine({ id: "screen", kind: "PART", productId: "glass", quantity: 2 });
const paid = testServiceLine({ id: "paid", saleId: "sale-1" });
const brought = testServiceLine({ id: "brought", kind: "CUSTOMER_PART", unitPriceCents: 0 });

test("the dialog shows what can still be discounted, each line by its own name and price", () => {
  const items = serviceDiscountItems([work, screen, paid, brought]);
  expect(items).toMatchObject([
    { product: { id: "work", price: 50 }, quantity: 1, subtotal: 45, discount: 5 },
    { product: { id: "screen", price: 50 }, quantity: 2, subtotal: 100 },
  ]);
  expect(items[1]).not.toHaveProperty("discount");
});

test("taking a discount back is a change, the same one again is none", () => {
  const discounts = discountCentsByLine(
    new Map([
      ["work", 0],
      ["screen", Number.NaN],
    ]),
  );
  expect(changedDiscounts([work, screen], discounts)).toEqual([work]);
});

test("only a discount that reaches into what the customer approved needs a manager", () => {
  const approved = testServiceLine({ approvedFloorCents: 4000 });
  const takes = (cents: number) => discountsBreakApproval([approved], new Map([["work", cents]]));
  expect([takes(1000), takes(1001)]).toEqual([false, true]);
  expect(discountsBreakApproval([screen], new Map([["screen", 9000]]))).toBe(false);
});

import { expect, test } from "vitest";
import { testProduct } from "../../../../testing/records";
import { stepQuantity } from "./creditCartRules";

const bread = testProduct({ id: "bread", price: 0.3 });
const cake = testProduct({ id: "cake", price: 6.5 });

test("a cart keeps its order, and no discount that was given for another quantity", () => {
  const one = stepQuantity(stepQuantity([], bread, 1), cake, 1);
  const discounted = one.map((line) => ({ ...line, discount: 0.1, subtotal: line.subtotal - 0.1 }));

  const three = stepQuantity(stepQuantity(discounted, bread, 1), bread, 1);
  expect(three).toEqual([{ product: bread, quantity: 3, subtotal: 0.9 }, discounted[1]]);

  const empty = stepQuantity(stepQuantity(one, bread, -1), cake, -1);
  expect(stepQuantity(empty, bread, -1)).toEqual([]);
});

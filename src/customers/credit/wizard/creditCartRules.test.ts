import { expect, test } from "vitest";
import { testProduct } from "../../../../testing/records";
import { creditItemsOf, stepQuantity } from "./creditCartRules";

const bread = { product: testProduct({ id: "bread", price: 0.3 }) };
const cake = { product: testProduct({ id: "cake", price: 6.5 }) };

test("a cart keeps its order, and no discount that was given for another quantity", () => {
  const one = stepQuantity(stepQuantity([], bread, 1), cake, 1);
  const discounted = one.map((line) => ({ ...line, discount: 0.1, subtotal: line.subtotal - 0.1 }));

  const three = stepQuantity(stepQuantity(discounted, bread, 1), bread, 1);
  expect(three).toEqual([{ ...bread, quantity: 3, subtotal: 0.9 }, discounted[1]]);

  const empty = stepQuantity(stepQuantity(one, bread, -1), cake, -1);
  expect(stepQuantity(empty, bread, -1)).toEqual([]);
});

test("what is weighed adds up by its grams", () => {
  const cookies = { product: testProduct({ id: "cookies", price: 22, unit: "KG" }) };
  const some = stepQuantity([], cookies, 0.1);
  expect(stepQuantity(some, cookies, 0.2)).toEqual([{ ...cookies, quantity: 0.3, subtotal: 6.6 }]);
});

test("every size costs what it costs", () => {
  const sizes = [
    { id: "m", name: "Mediana", unitsPerPackage: 1, price: 38 },
    { id: "g", name: "Grande", unitsPerPackage: 1, price: 56 },
  ];
  const frozen = testProduct({ price: 38, saleMode: "SIZES", packagings: sizes });
  const [medium, large] = creditItemsOf(frozen);
  if (!medium || !large) throw new Error("No sizes");
  const lines = [medium, large, large].reduce(
    (taken, item) => stepQuantity(taken, item, 1),
    stepQuantity([], cake, 1),
  );
  expect(lines.map(({ quantity, subtotal }) => [quantity, subtotal])).toEqual([
    [1, 6.5],
    [1, 38],
    [2, 112],
  ]);
  expect(creditItemsOf(testProduct({ packagings: sizes }))).toHaveLength(1);
});

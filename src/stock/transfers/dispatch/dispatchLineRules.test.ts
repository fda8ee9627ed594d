/*
 * Checks the rules for dispatch lines on plain values, without a component or a database. A
 * product joins once and only with stock, a typed quantity is kept even when it can't be sent, and
 * whole packages are added to the loose units.
 */
import { expect, test } from "vitest";
import { testProduct } from "../../../../testing/records";
import {
  addDispatchLine,
  additionProblem,
  changeDispatchQuantity,
  sentQuantityError,
  withPackages,
} from "./dispatchLineRules";

const bread = testProduct({ id: "bread", name: "Pan" });
const lines = [{ productId: "bread", quantity: 3 }];

test("a product joins the list once, and only with stock", () => {
  const soldOut = testProduct({ id: "cake", name: "Torta", currentStock: 0 });
  expect(addDispatchLine([], bread)).toEqual([{ productId: "bread", quantity: 1 }]);
  // toBe asks for the very same array: a refused product must not make a new one, which React
  // would take for a change.
  expect(addDispatchLine(lines, bread)).toBe(lines);
  expect(additionProblem(lines, bread)).toBe("Pan ya está en la lista");
  expect(additionProblem(lines, soldOut)).toBe("Torta no tiene stock en el origen");
});

test("what is typed stays, even when it is more than there is", () => {
  const changed = changeDispatchQuantity(lines, "bread", 11);
  expect(changed).toEqual([{ productId: "bread", quantity: 11 }]);
});

test.each([
  ["half a bottle", { unit: "UND" }, 0.5, false],
  ["two bottles", { unit: "UND" }, 2, true],
  ["more than there is", { currentStock: 1 }, 2, false],
  ["half a kilo", { unit: "KG" }, 0.5, true],
  ["a quarter of what is sold in parts", { unit: "UND", allowFractionalSale: true }, 0.25, true],
] as const)("%s can be sent, or not", (_case, product, quantity, isRight) => {
  expect(sentQuantityError(testProduct(product), quantity) === undefined).toBe(isRight);
});

test("the last 300 grams can be sent", () => {
  // With less than one unit left, the line starts at Math.min(1, 0.3), so 0.3.
  const cheese = testProduct({ id: "cheese", unit: "KG", currentStock: 0.3 });
  expect(addDispatchLine([], cheese)).toEqual([{ productId: "cheese", quantity: 0.3 }]);
});

test.each([
  [3, 37],
  [0.5, 7],
  [0, 1],
])("%d boxes of twelve and the loose one that was there are %d", (packages, units) => {
  const box = { id: "box", name: "Caja", unitsPerPackage: 12, price: 30 };
  // 25 is two boxes and 1 loose. The typed boxes replace those two: 36 + 1, 6 + 1 and 0 + 1.
  expect(withPackages(25, packages, box)).toBe(units);
});

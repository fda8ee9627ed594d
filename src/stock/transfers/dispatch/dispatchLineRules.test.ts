import { expect, test } from "vitest";
import { testProduct } from "../../../../testing/records";
import {
  addDispatchLine,
  additionProblem,
  changeDispatchQuantity,
  parseWholeUnits,
  withPackages,
} from "./dispatchLineRules";

const bread = testProduct({ id: "bread", name: "Pan" });
const lines = [{ productId: "bread", quantity: 3 }];

test("a product joins the list once, and only with stock", () => {
  const soldOut = testProduct({ id: "cake", name: "Torta", currentStock: 0 });
  expect(addDispatchLine([], bread)).toEqual([{ productId: "bread", quantity: 1 }]);
  expect(addDispatchLine(lines, bread)).toBe(lines);
  expect(additionProblem(lines, bread)).toBe("Pan ya está en la lista");
  expect(additionProblem(lines, soldOut)).toBe("Torta no tiene stock en el origen");
});

test.each([
  [8, 8],
  [11, 10],
  [-1, 0],
])("asking for %d of 10 sends %d", (quantity, sent) => {
  const changed = changeDispatchQuantity(lines, "bread", quantity, 10);
  expect(changed).toEqual([{ productId: "bread", quantity: sent }]);
});

test.each([
  ["", 0],
  ["12", 12],
  ["2.5", 2],
  ["x", undefined],
])('"%s" means %s whole units', (text, units) => {
  expect(parseWholeUnits(text)).toBe(units);
});

test("three boxes of twelve and the loose one that was there are 37", () => {
  expect(withPackages(25, 3, { id: "box", name: "Caja", unitsPerPackage: 12, price: 30 })).toBe(37);
});

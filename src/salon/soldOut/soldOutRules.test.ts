/*
 * Checks which message soldOutProblem gives for a plain dish, a combo and a dish with sizes. The
 * expected text is built with soldOutMessage, so rewording it doesn't break these cases.
 */
import { expect, test } from "vitest";
import { testProduct } from "../../../testing/records";
import { soldOutMessage, soldOutProblem } from "./soldOutRules";

/**
 * The ids of the sizes make up the second half of keys such as "pizza::large".
 */
const pizza = testProduct({
  ...{ id: "pizza", name: "Pizza", isMenuItem: true },
  packagings: [
    { id: "small", name: "Personal", unitsPerPackage: 1, price: 20 },
    { id: "large", name: "Familiar", unitsPerPackage: 1, price: 45 },
  ],
});
const soup = testProduct({ id: "soup", name: "Sopa", isMenuItem: true });
const combo = testProduct({
  ...{ id: "combo", name: "Menú", isMenuItem: true },
  combo: {
    ...{ type: "VIRTUAL", sku: "C", isActive: true, createdBy: "elena" },
    ...{ validFrom: null, validTo: null, components: [{ productId: "soup", quantity: 1 }] },
  },
});
const products = new Map([pizza, soup, combo].map((product) => [product.id, product]));

// Columns: case, product, size of the code, marked keys, and the name expected in the message or
// null if it can be sold.
test.each([
  ["the dish", soup, undefined, ["soup"], "Sopa"],
  ["a dish of the combo", combo, undefined, ["soup"], "Sopa"],
  ["the size of the code", pizza, pizza.packagings?.[1], ["pizza::large"], "Pizza Familiar"],
  ["another size", pizza, pizza.packagings?.[0], ["pizza::large"], null],
  ["every size", pizza, undefined, ["pizza::small", "pizza::large"], "Pizza"],
])("a code doesn't sell what is sold out: %s", (_case, product, size, marked, name) => {
  const problem = soldOutProblem(product, size, products, new Set(marked));
  // A null name passes through as null, the answer for no problem.
  expect(problem).toBe(name && soldOutMessage(name));
});

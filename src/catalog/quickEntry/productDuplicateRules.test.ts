/*
 * Checks by which code or name a draft is matched to a product of the store, and how the match is
 * worded.
 */
import { expect, test } from "vitest";
import { testProduct } from "../../../testing/records";
import { duplicateMessage, ProductDuplicateIndex } from "./productDuplicateRules";

/**
 * The double space, the capital letters and the accent must all vanish in the name key for " cafe
 * altomayo" to match.
 */
const coffee = testProduct({ id: "coffee", name: "Café  Altomayo", barcode: "0775000000014" });
const soda = testProduct({
  id: "soda",
  name: "Gaseosa",
  packagings: [{ id: "six", name: "Six pack", unitsPerPackage: 6, price: 19, barcode: "7750001" }],
});

test.each([
  ["the 12 digits of a code of 13", { barcode: "775000000014", name: "" }, "coffee"],
  ["a code with blanks", { barcode: " 0775 000000014", name: "" }, "coffee"],
  ["the code of a package", { barcode: "7750001", name: "Otra" }, "soda"],
  ["a new code under an old name", { barcode: "123456", name: " cafe altomayo" }, "coffee"],
  ["no name yet", { barcode: "", name: " " }, undefined],
  ["something new", { barcode: "123456", name: "Café" }, undefined],
])("finds the product behind %s", (_case, draft, id) => {
  // Codes are compared before names: "7750001" leads to soda through its package, whatever the
  // draft is called. A blank name matches nothing.
  expect(new ProductDuplicateIndex([coffee, soda]).find(draft)?.product.id).toBe(id);
});

test("the message says what is taken", () => {
  expect(duplicateMessage({ kind: "CODE", product: soda })).toBe('El codigo ya es de "Gaseosa".');
  expect(duplicateMessage({ kind: "NAME", product: soda })).toBe(
    'Ya existe "Gaseosa" con ese nombre.',
  );
});

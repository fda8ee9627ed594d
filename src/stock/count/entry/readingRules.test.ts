/*
 * Checks what a scanned code is worth in a count, using one product with a code of its own and
 * another on its box of 12.
 */
import { expect, test } from "vitest";
import { buildBarcodeIndex } from "#catalog/barcodeIndexRules";
import { testProduct } from "../../../../testing/records";
import { readForCount } from "./readingRules";

const milk = testProduct({
  name: "Leche",
  brand: "Gloria",
  barcode: "775000000001",
  packagings: [
    { id: "box", name: "Caja", unitsPerPackage: 12, price: 40, barcode: "775000000012" },
  ],
});
const barcodes = buildBarcodeIndex([milk]);

test("a code stands for one unit, that of a box for all in it", () => {
  const read = (code: string) => readForCount(barcodes, code, { kind: "ALL" });
  expect(read("775000000001")).toEqual({ product: milk, units: 1 });
  expect(read("775000000012")).toEqual({ product: milk, units: 12 });
  expect(read("1")).toBe("No hay un producto con el código 1");
  // The code is known here, but the brand differs from the one being counted, so the message names
  // the product instead of the code.
  expect(readForCount(barcodes, "775000000001", { kind: "BRAND", brand: "Laive" })).toBe(
    "Leche no es de este conteo",
  );
});

/*
 * Runs the reader of a typed opening stock over a table of texts, and compares either the number
 * it gives or the message with which it refuses.
 */
import { expect, test } from "vitest";
import type { ProductUnit } from "#core/db/records/product";
import { parseOpeningStock } from "./openingStockRules";

test.each<[string, boolean, string | number, ProductUnit?]>([
  ["", false, 0],
  [" 12 ", false, 12],
  ["1,25", true, 1.25],
  ["1,250", true, 1.25, "KG"],
  ["1,250", true, "Escribe los miles sin coma: 1250."],
  ["1.2345", true, "El stock inicial admite hasta 3 decimales."],
  ["2.5", false, "El stock inicial de este producto va en unidades enteras."],
  ["-1", true, "El stock inicial no puede ser negativo."],
  ["doce", false, "El stock inicial debe ser un numero."],
])("reads %o (in fractions: %s) as %o", (text, isFractional, expected, unit) => {
  const stock = parseOpeningStock(text, isFractional, unit);
  // One expected column serves both outcomes, a number for a value and a text for an error.
  expect(stock.ok ? stock.value : stock.error).toBe(expected);
});

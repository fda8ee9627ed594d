/*
 * Follows one typed quantity through the entry rules: its error, its estimated loss and the text
 * after adding one more.
 */
import { expect, test } from "vitest";
import { testProduct } from "../../../testing/records";
import {
  estimatedLoss,
  newWasteEntry,
  wastedItem,
  wasteQuantityError,
  withMoreWasted,
} from "./wasteEntryRules";

test.each([
  ["UND", "1000", undefined, 2000, "1001"],
  ["UND", "1,000", "Escribe los miles sin coma: 1000.", 0, "1"],
  ["KG", "1,250", undefined, 2.5, "2.25"],
  ["UND", "1001", "No puedes mermar mas del stock disponible (1000 unidades).", 2002, "1002"],
  ["KG", "1001", "No puedes mermar mas del stock disponible (1000 KG).", 2002, "1002"],
] as const)("of what is counted in %s, %s are lost", (unit, typed, error, loss, withOneMore) => {
  const product = testProduct({ unit, currentStock: 1000, costPrice: 2 });
  // At a cost of 2, "1,250" KG reads as 1.25 and loses 2.5, while "1,000" UND is refused, loses 0
  // and restarts from zero at "1".
  const item = wastedItem({ ...newWasteEntry, itemId: product.id }, [product], []);
  expect(wasteQuantityError(typed, item)).toBe(error);
  expect(estimatedLoss(typed, item)).toBe(loss);
  expect(withMoreWasted(typed, 1, item.countedIn)).toBe(withOneMore);
});

/*
 * Checks the way of a count from typed text to totals: reading the field, adding camera readings,
 * comparing with the books and summing up. Most cases build an entry with 10 counted and 10 in the
 * books and change only the fields that matter. One test compares objects by identity, because
 * unchanged items must be the very same ones.
 */
import { expect, test } from "vitest";
import { testProduct } from "../../../testing/records";
import {
  type CountEntry,
  countAfterReading,
  countFigures,
  countItem,
  mistypedCountError,
  quantityInput,
  readCount,
  rememberCountItems,
} from "./countRules";

const at = "2026-07-01T15:00:00.000Z";
const entryOf = (fields: Partial<CountEntry>): CountEntry => ({
  count: 10,
  at,
  systemStock: 10,
  ...fields,
});

// Text that is no usable number stays text, so the field can go on showing it. Without a unit
// "1,000" is such a text, while "1,5" is a number and "-3" is raised to 0.
test.each([
  ["", ""],
  ["7", 7],
  ["1,5", 1.5],
  ["0.", 0],
  [".", 0],
  ["-3", 0],
  ["1,000", "1,000"],
])("a field that holds %j counts %j", (text, count) => {
  expect(readCount(text)).toBe(count);
});

test("no count ends with a thousand screws that would be one; cheese has decimals", () => {
  const counted = (text: string, unit: "UND" | "KG") =>
    countItem(testProduct({ name: "Tornillos", unit }), entryOf({ count: readCount(text, unit) }));
  // The same text is fine for a product sold by the kilo, where the comma may stand before
  // decimals.
  expect(mistypedCountError([counted("1,000", "KG"), counted("1000", "UND")])).toBeUndefined();
  // The emptied field comes first but raises no error: it counts as none without being mistyped.
  expect(mistypedCountError([counted("", "UND"), counted("1,000", "UND")])).toBe(
    "Tornillos: Escribe los miles sin coma: 1000.",
  );
  // Until it is corrected, the text counts as 0 units.
  expect(counted("1,000", "UND").physicalCount).toBe(0);
});

// The minus is dropped rather than refused. After that one separator and up to three decimals may
// stand, so "12,125" passes and "1.2345" does not.
test.each([
  ["-35", "35"],
  ["12,125", "12,125"],
  ["1.2345", undefined],
  ["1.2.3", undefined],
  ["x", undefined],
])("typing %j into a quantity leaves %j", (text, typed) => {
  expect(quantityInput(text)).toBe(typed);
});

// Only an entry that was itself scanned is added to: a typed 7 gives way to 1, a scanned 12 and 12
// more make 24. Unrounded, 0.1 + 0.2 would give 0.30000000000000004.
test.each([
  ["replaces the stock", undefined, 1, 1],
  ["replaces what was typed", entryOf({ count: 7 }), 1, 1],
  ["adds to the readings before", entryOf({ count: 12, isScanned: true }), 12, 24],
  ["adds to a field that was emptied", entryOf({ count: "", isScanned: true }), 2, 2],
  ["adds without a trace of binary sums", entryOf({ count: 0.1, isScanned: true }), 0.2, 0.3],
])("a reading %s", (_case, entry, units, count) => {
  expect(countAfterReading(entry, units)).toBe(count);
});

test("a product follows the stock until it is counted; then its count holds for that moment", () => {
  const product = testProduct({ currentStock: 9 });
  expect(countItem(product)).toMatchObject({ systemStock: 9, physicalCount: 9, difference: 0 });
  // Somebody found 8 when there should have been 10, and another till has sold one since.
  expect(countItem(product, entryOf({ count: 8 }))).toMatchObject({
    systemStock: 10,
    difference: -2,
    discrepancyCost: -4.2,
  });
});

// Both sides are rounded to three decimals before subtracting, so 0.2345 becomes 0.235 and
// matches. Books below zero are taken as they are: 0 - (-3) = 3 over.
test.each([
  ["1.3 kg where sums have left 1.2999999999999998", 1.3, 1.2999999999999998, 0],
  ["an emptied field", "" as const, 4, -4],
  ["none where the books are below zero", 0, -3, 3],
  ["0.235 kg where the books have 0.2345 and show 0.235", 0.235, 0.2345, 0],
])("counts %s", (_case, count, systemStock, difference) => {
  expect(countItem(testProduct(), entryOf({ count, systemStock })).difference).toBe(difference);
});

test("a key pressed for one product leaves the items of all others as they were", () => {
  const itemsOf = rememberCountItems();
  // The same product objects go into both calls, since a remembered item is given back only for
  // the identical product and entry.
  const products = ["a", "b"].map((id) => testProduct({ id }));
  const before = itemsOf(products, new Map());
  const after = itemsOf(products, new Map([["b", entryOf({ count: 3 })]]));
  expect(after[0]).toBe(before[0]);
  expect(after[1]?.physicalCount).toBe(3);
  // A new object for the same id must be reckoned again, or the list would go on showing the old
  // stock.
  const sold = itemsOf([testProduct({ id: "a", currentStock: 5 })], new Map());
  expect(sold[0]?.systemStock).toBe(5);
});

test("the figures tell what is missing, what is over and who still has to explain", () => {
  const items = [
    countItem(testProduct({ costPrice: 0.1 }), entryOf({ count: 9, reason: "VENCIMIENTO" })),
    countItem(testProduct({ costPrice: 0.2 }), entryOf({ count: 9 })),
    countItem(testProduct({ costPrice: 0 }), entryOf({ count: 11, reason: "" })),
    countItem(testProduct(), entryOf({ count: 10 })),
    countItem(testProduct()), // nobody has counted it
  ];
  // One missing at 0.1 and one at 0.2 make -0.3; the surplus costs nothing. The empty reason
  // counts as none, so two differences lack one. The uncounted product is in the total but not
  // among the matching ones.
  expect(countFigures(items)).toEqual({
    totalProductsCount: 5,
    matchingCount: 1,
    missingCount: 2,
    surplusCount: 1,
    netFinancialImpact: -0.3,
    withoutReason: 2,
  });
});

/*
 * Pins down how kitchens are checked, how dishes find their way to them, how quantities read and
 * what a merge of categories does to the stations. Two stations, a grill and a bar, serve the
 * cases, which vary them by spreading into new objects, so no case changes them for the next.
 */
import { expect, test } from "vitest";
import type { Station } from "#core/db/records/salon";
import { testStation } from "../../../testing/salonRecords";
import { mergeStationCategories } from "./categoryMoveRules";
import { isValidPrinterTarget, quantityText, routeLine, validateStation } from "./stationRules";

const grill = testStation();
const bar = testStation({ id: "bar", name: "Bar", categories: ["Bebidas", "Jugos"] });

test.each([
  ["10.0.0.7:1", true],
  ["172.31.255.255:65535", true],
  ["192.168.0.20:9100", true],
  ["169.254.0.1:9100", true],
  ["192.168.0.020:9100", false],
  ["192.168.0.256:9100", false],
  ["172.32.0.1:9100", false],
  ["8.8.8.8:9100", false],
  ["192.168.0.20:0", false],
  ["192.168.0.20:65536", false],
  ["impresora:9100", false],
])("a printer at %s: %s", (target, isValid) => expect(isValidPrinterTarget(target)).toBe(isValid));

// Only the first problem is reported. "bebida" counts as the bar's "Bebidas", but a closed kitchen
// claims nothing, so the same category passes there.
test.each<[Partial<Station>, string | null]>([
  [{ categories: ["Parrillas", "parrilla"] }, "Hay categorias repetidas"],
  [{ categories: ["bebida"] }, "Estas categorias ya van a otra cocina: bebida"],
  [{ categories: ["bebida"], active: false }, null],
  [{ name: " bar " }, "Ya hay una cocina con ese nombre"],
  [{ backupStationId: "grill" }, "Una cocina no puede ser su propio respaldo"],
  [{ backupStationId: "gone" }, "La cocina de respaldo no existe"],
])("a kitchen with %o: %s", (fields, message) => {
  expect(validateStation({ ...grill, ...fields }, [bar])).toBe(message);
});

test("a dish goes to its kitchen, to that one's backup, or to the kitchen that prepares most", () => {
  const part = (stationId: string) => ({ productId: "p", name: "x", quantity: 2, stationId });
  const stations = [bar, grill];
  const combo = { comboParts: [part("grill"), part("bar"), part("grill")] };
  // The grill has two parts and is still told once, in the order of first appearance.
  expect(routeLine(combo, stations)).toEqual(["grill", "bar"]);
  const closed = { ...grill, active: false };
  const helped = { ...closed, backupStationId: "bar" };
  expect(routeLine({ stationId: "grill" }, [bar, helped])).toEqual(["bar"]);
  // Closed and without a backup, the grill gives way to the active kitchen with the most
  // categories.
  expect(routeLine({ stationId: "grill" }, [bar, closed])).toEqual(["bar"]);
});

test.each([
  [2, "2"],
  [0.5, "0.50"],
  [0.125, "0.125"],
])("a kitchen reads what was weighed: %d as %s", (quantity, text) =>
  expect(quantityText(quantity)).toBe(text),
);

test("a category that two kitchens would share stays with the one that had the remaining name", () => {
  const merge = { to: "Jugos", from: ["Parrillas"] };
  // The bar had "Jugos" already, so the grill just loses its category, and the unchanged bar is
  // not in the result.
  expect(mergeStationCategories([grill, bar], [merge])).toEqual([{ ...grill, categories: [] }]);
  const renamed = { to: "Brasas", from: ["Parrillas", "Bebidas"] };
  expect(mergeStationCategories([grill, bar], [renamed])).toEqual([
    { ...grill, categories: ["Brasas"] },
    { ...bar, categories: ["Jugos"] },
  ]);
});

/*
 * Checks how items of the base catalogue become products, how they are found by code or name, and
 * how their list is filtered and counted. The lookups, filters and counts share three items that
 * differ in code, picture, name and category.
 */
import { expect, test } from "vitest";
import {
  type CatalogPackItem,
  catalogPackStats,
  filterPackItems,
  findPackDuplicates,
  isValidPackBarcode,
  packItemToProduct,
} from "./catalogPackRules";

const item = (fields: Partial<CatalogPackItem> = {}): CatalogPackItem => ({
  id: "PE_RETAIL-1",
  pack: "PE_RETAIL",
  name: "Café Altomayo 50 g",
  category: "Desayunos",
  unit: "UND",
  price: 10.5,
  costPrice: 8,
  barcode: null,
  barcodeVerified: false,
  barcodeSource: null,
  suggestedBarcode: null,
  suggestedName: null,
  suggestedSource: null,
  suggestedMatch: null,
  image: null,
  hasImage: false,
  imageSource: null,
  sunatProductCode: null,
  isProducedInHouse: false,
  ...fields,
});

const at = "2026-07-01T13:00:00.000Z";

test("a product takes only a code that somebody has checked", () => {
  // The code is dropped because it isn't verified, "kg" isn't a known unit and becomes "UND", and
  // the empty SUNAT code leaves no field at all.
  const unsure = item({ barcode: "7751", unit: "kg", sunatProductCode: "" });
  expect(packItemToProduct(unsure, "store", "p", at)).toEqual({
    id: "p",
    tenantId: "store",
    name: "Café Altomayo 50 g",
    category: "Desayunos",
    price: 10.5,
    costPrice: 8,
    currentStock: 0,
    barcode: null,
    isProducedInHouse: false,
    unit: "UND",
    currency: "PEN",
    createdAt: at,
    updatedAt: at,
  });
  const sure = { barcodeVerified: true, unit: "KG", image: "data:", sunatProductCode: "50201706" };
  expect(packItemToProduct({ ...unsure, ...sure }, "store", "p", at)).toMatchObject({
    barcode: "7751",
    unit: "KG",
    imageUrl: "data:",
    sunatProductCode: "50201706",
  });
});

/**
 * One verified code, one open suggestion with a picture, and one item that shares its name with
 * the second but has neither code nor picture.
 */
const coffee = item({ id: "coffee", barcode: "7751", barcodeVerified: true });
const milk = item({ id: "milk", name: "Leche", suggestedBarcode: "7752", hasImage: true });
const sameMilk = item({ id: "same", name: " LECHE", category: "Lácteos" });
const items = [coffee, milk, sameMilk];
const idsOf = (found: readonly CatalogPackItem[]) => found.map(({ id }) => id);

// In the first row the code wins although the name belongs to other items. Blanks, capitals and
// accents make no difference to a name.
test.each<[string, string, string | null, string[]]>([
  ["its code", "Leche", " 7751 ", ["coffee"]],
  ["its name, when nobody has its code", "léche ", "999", ["milk", "same"]],
  ["nothing, when it has neither", " ", "", []],
])("a product is found by %s", (_case, name, barcode, found) => {
  expect(idsOf(findPackDuplicates(items, { name, barcode }))).toEqual(found);
});

// "775" finds the coffee by its own code and the milk by its suggested one, 7752. The milk still
// counts as having no code, since a suggestion isn't verified.
test.each<[Partial<Parameters<typeof filterPackItems>[1]>, string[]]>([
  [{ search: " cafe" }, ["coffee"]],
  [{ search: "775" }, ["coffee", "milk"]],
  [{ category: "Lácteos" }, ["same"]],
  [{ filter: "NO_IMAGE" }, ["coffee", "same"]],
  [{ filter: "NO_CODE" }, ["milk", "same"]],
  [{ filter: "SUGGESTED" }, ["milk"]],
])("the list shows what passes %j", (query, shown) => {
  expect(idsOf(filterPackItems(items, { search: "", filter: "ALL", ...query }))).toEqual(shown);
});

test("counts what is left to do", () => {
  expect(catalogPackStats(items)).toEqual({
    total: 3,
    withImage: 1,
    verified: 1,
    pendingSuggestions: 1,
  });
  // The limits are 4 and 14 digits: 3 are too few, 15 too many, and a letter is refused.
  expect(
    ["123", "1234", "12345678901234", "123456789012345", "12a4"].map(isValidPackBarcode),
  ).toEqual([false, true, true, false, false]);
});

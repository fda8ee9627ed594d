/*
 * Checks which items a typed code can find and which packs a business type looks in.
 */
import { expect, test } from "vitest";
import {
  catalogPacksForBusiness,
  findPackSuggestion,
  type PackSuggestion,
  verifiedPackCodes,
} from "./packSuggestionRules";

const item = (id: string, barcode: string | null, barcodeVerified = true): PackSuggestion => ({
  id,
  name: id,
  category: "",
  price: 1,
  costPrice: 0,
  barcode,
  barcodeVerified,
});

test("only codes that somebody has confirmed are recognised, in each of their forms", () => {
  const verified = verifiedPackCodes([
    item("first", " 775000000014 "),
    item("second", "775000000014"),
    item("guessed", "7750000000021", false),
    item("none", null),
  ]);
  // Without its blank the typed code has 13 digits, and the 12 stored for "first" are one of its
  // forms. "second" has the same code once trimmed, but comes later.
  expect(findPackSuggestion(verified, "0775 000000014")?.id).toBe("first");
  expect(findPackSuggestion(verified, "7750000000021")).toBeUndefined();
  expect(findPackSuggestion(verified, " ")).toBeUndefined();
});

test("a shop looks where its trade's articles are, and a bakery nowhere", () => {
  expect(catalogPacksForBusiness("GENERAL")).toEqual(["PE_GENERAL", "PE_RETAIL"]);
  // BODEGA has no entry of its own and gets the fallback; the empty list of PANADERIA is an entry,
  // so it stays empty.
  expect(catalogPacksForBusiness("BODEGA")).toEqual(["PE_RETAIL", "PE_LIQUOR"]);
  expect(catalogPacksForBusiness(undefined)).toEqual(["PE_RETAIL", "PE_LIQUOR"]);
  expect(catalogPacksForBusiness("PANADERIA")).toEqual([]);
});

import { expect, test } from "vitest";
import {
  brandFromProductName,
  canonicalBrand,
  distinctBrands,
  existingBrandVariant,
} from "./brandRules";

const brands = ["Gloria", "Coca Cola", "Cola Inglesa", "Nestlé"];

test("a brand is stored once, whatever its case, accents and blanks", () => {
  const products = [" Ñandú  Azul", "GLORIA", undefined, "  ", "Gloria", "nandu azul", "Nestlé"];
  expect(
    distinctBrands(products.map((brand) => ({ ...(brand !== undefined && { brand }) }))),
  ).toEqual(["GLORIA", "Nestlé", "Ñandú Azul"]);
  expect(canonicalBrand("  coca   COLA ", brands)).toBe("Coca Cola");
  expect(canonicalBrand("  inca   kola ", brands)).toBe("inca kola");
  expect(canonicalBrand("   ", brands)).toBe("");
  expect(existingBrandVariant("nestle", brands)).toBe("Nestlé");
  expect(existingBrandVariant("Nestlé", brands)).toBeUndefined();
});

test.each([
  ["Gaseosa COCA-COLA 500 ml", "Coca Cola"],
  ["Leche gloria azul", "Gloria"],
  ["Leche Gloriaza", undefined],
  ["Gloria sabor Coca Cola", "Coca Cola"],
  ["", undefined],
])("the name %o says the brand %o", (name, brand) => {
  expect(brandFromProductName(name, brands)).toBe(brand);
});

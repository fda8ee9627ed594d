import type { Product } from "#core/db/records/product";
import { cleanName, compareTexts, listedSpelling, nameKey, otherSpelling } from "../nameRules";

/** The brands of the products in alphabetical order, each in its first spelling. */
export function distinctBrands(products: readonly Pick<Product, "brand">[]): string[] {
  const byKey = new Map<string, string>();
  for (const { brand } of products) {
    const key = nameKey(brand);
    if (key && !byKey.has(key)) byKey.set(key, cleanName(brand));
  }
  return [...byKey.values()].sort(compareTexts);
}

/** What is stored for a typed brand: the spelling that is in use already. Empty for none. */
export const canonicalBrand = (input: string, brands: readonly string[]): string =>
  listedSpelling(input, brands, nameKey);

/** The listed brand that somebody is about to write in another way. */
export const existingBrandVariant = (
  input: string,
  brands: readonly string[],
): string | undefined => otherSpelling(input, brands, nameKey);

/** The brand that the product's name holds as whole words, the longest of several. */
export function brandFromProductName(
  productName: string,
  brands: readonly string[],
): string | undefined {
  const name = wordsOf(productName);
  const named = brands
    .map((brand) => ({ brand, words: wordsOf(brand) }))
    .filter(({ words }) => words.trim() && name.includes(words))
    .sort((a, b) => b.words.length - a.words.length);
  return named[0]?.brand;
}

/** " coca cola ": with blanks around it, what it holds are whole words. */
const wordsOf = (text: string): string =>
  ` ${nameKey(text)
    .replace(/[^a-z0-9]+/g, " ")
    .trim()} `;

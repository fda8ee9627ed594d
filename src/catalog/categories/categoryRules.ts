import { searchText } from "#core/searchText";
import { compareTexts, listedSpelling, otherSpelling } from "../nameRules";

/** As `nameKey`, but singular and plural are one category: "Bebidas" and "bebida". */
export const normalizeCategory = (category: string): string =>
  searchText(category)
    .split(/\s+/)
    .map((word) => (word.length >= 4 ? word.replace(/s$/, "") : word))
    .join(" ");

/** The listed category that somebody is about to write in another way. */
export const existingCategoryVariant = (
  input: string,
  categories: readonly string[],
): string | undefined => otherSpelling(input, categories, normalizeCategory);

/** What is stored for a typed category: the spelling that is in use already. */
export const canonicalCategory = (input: string, categories: readonly string[]): string =>
  listedSpelling(input, categories, normalizeCategory);

/** Each category once, in its first spelling. */
export function distinctCategories(categories: readonly string[]): string[] {
  const byKey = new Map<string, string>();
  for (const category of categories) {
    const key = normalizeCategory(category);
    if (key && !byKey.has(key)) byKey.set(key, category);
  }
  return [...byKey.values()];
}

/** The categories as they are written, by name: each keeps its place, whatever happens to the products. */
export const categoriesByName = (items: readonly { readonly category: string }[]): string[] =>
  [...new Set(items.map(({ category }) => category).filter(Boolean))].sort(compareTexts);

export const includesCategory = (categories: readonly string[], category: string): boolean =>
  categories.some((other) => normalizeCategory(other) === normalizeCategory(category));

/** Leads from every spelling that should go to the one that most products use. One entry for each product. */
export function categoryMergeMap(categories: readonly string[]): ReadonlyMap<string, string> {
  const uses = new Map<string, number>();
  for (const category of categories.map((name) => name.trim()).filter(Boolean)) {
    uses.set(category, (uses.get(category) ?? 0) + 1);
  }
  const merges = new Map<string, string>();
  const spellings = [...uses.keys()].sort(
    (a, b) => (uses.get(b) ?? 0) - (uses.get(a) ?? 0) || compareSpellings(a, b),
  );
  const canonical = new Map<string, string>();
  for (const spelling of spellings) {
    const key = normalizeCategory(spelling);
    const best = canonical.get(key);
    if (best === undefined) canonical.set(key, spelling);
    else merges.set(spelling, best);
  }
  return merges;
}

/** Of two equally used spellings the capitalised one is better, then the longer one. */
function compareSpellings(a: string, b: string): number {
  const isCapitalised = (text: string) => Number(/^\p{Lu}/u.test(text));
  return isCapitalised(b) - isCapitalised(a) || b.length - a.length || (a < b ? -1 : 1);
}

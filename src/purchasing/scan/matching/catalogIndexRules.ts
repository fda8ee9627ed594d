import { type CatalogItem, catalogItemKey } from "./catalogItemRules";
import { compareSizes, invoiceTokens, significantWords, sizeKeys } from "./invoiceTextRules";
import { wordSimilarity } from "./wordSimilarityRules";

/** A text as it is compared. */
interface TextForm {
  readonly words: readonly string[];
  readonly sizes: readonly string[];
}

export function textForm(text: string): TextForm {
  const tokens = invoiceTokens(text);
  return { words: significantWords(tokens), sizes: sizeKeys(tokens) };
}

interface ReadItem extends TextForm {
  readonly item: CatalogItem;
  readonly brandWords: readonly string[];
}

/** What its name says. The longest part of the work: with thousands of items it is done in turns. */
export const readCatalogItem = (item: CatalogItem): ReadItem => ({
  item,
  ...textForm(item.name),
  brandWords: significantWords(invoiceTokens(item.brand ?? "")),
});

interface IndexedItem extends ReadItem {
  /** Where its words stand among all different words of the catalogue. */
  readonly places: readonly number[];
}

/** The store's items, ready to be compared with what a supplier printed. */
export interface CatalogIndex {
  readonly items: readonly IndexedItem[];
  readonly byKey: ReadonlyMap<string, CatalogItem>;
  readonly byBarcode: ReadonlyMap<string, CatalogItem>;
  /** A word that few items have says more. */
  readonly weightOf: (word: string) => number;
  /** How alike a word is to each different word of the catalogue. */
  readonly similaritiesTo: (word: string) => Float64Array;
}

export function buildCatalogIndex(readItems: readonly ReadItem[]): CatalogIndex {
  const places = new Map<string, number>();
  const counts: number[] = [];
  const items = readItems.map((read) => {
    const own = read.words.map((word) => {
      const place = places.get(word) ?? places.size;
      places.set(word, place);
      counts[place] = (counts[place] ?? 0) + 1;
      return place;
    });
    return { ...read, places: own };
  });
  const words = [...places.keys()];
  const itemCount = Math.max(1, items.length);
  const compared = new Map<string, Float64Array>();

  return {
    items,
    byKey: new Map(items.map(({ item }) => [catalogItemKey(item), item])),
    byBarcode: barcodeOwners(items.map(({ item }) => item)),
    weightOf(word) {
      const place = places.get(word);
      return place === undefined
        ? Math.log(itemCount + 1) / 2 + 1
        : Math.log((itemCount + 1) / (counts[place] ?? 1)) + 1;
    },
    similaritiesTo(word) {
      let similarities = compared.get(word);
      if (!similarities) {
        similarities = Float64Array.from(words, (other) => wordSimilarity(word, other));
        compared.set(word, similarities);
      }
      return similarities;
    },
  };
}

/** A code belongs to its first owner, and products come before their packagings. */
function barcodeOwners(items: readonly CatalogItem[]): Map<string, CatalogItem> {
  const owners = new Map<string, CatalogItem>();
  const add = (code: string | null | undefined, owner: CatalogItem) => {
    const key = code?.trim();
    if (key && !owners.has(key)) owners.set(key, owner);
  };
  for (const item of items) add(item.barcode, item);
  for (const item of items) {
    for (const { barcode } of item.packagings ?? []) add(barcode, item);
  }
  return owners;
}

/** From 0 to 100: how well each item fits what is printed. */
export function scoreItems(query: TextForm, index: CatalogIndex): Map<CatalogItem, number> {
  const scores = new Map<CatalogItem, number>();
  const asked = query.words.map((word) => ({
    weight: index.weightOf(word),
    similarities: index.similaritiesTo(word),
  }));
  const askedWeight = sumOf(asked.map(({ weight }) => weight));
  for (const indexed of index.items) {
    const score = scoreOf(indexed);
    if (score > 0) scores.set(indexed.item, score);
  }
  return scores;

  function scoreOf({ words, places, sizes, brandWords }: IndexedItem): number {
    let found = 0;
    for (const { weight, similarities } of asked) {
      let best = 0;
      for (const place of places) best = Math.max(best, similarities[place] ?? 0);
      found += weight * best;
    }
    if (found === 0) return 0;

    let covered = 0;
    let ownWeight = 0;
    words.forEach((word, at) => {
      const weight = index.weightOf(word);
      let best = 0;
      for (const { similarities } of asked) {
        best = Math.max(best, similarities[places[at] ?? -1] ?? 0);
      }
      covered += weight * best;
      ownWeight += weight;
    });
    const likeness = 100 * (0.6 * (covered / ownWeight) + 0.4 * (found / askedWeight));
    const size = compareSizes(query.sizes, sizes);
    const sized = size === 1 ? likeness + 10 : size === -1 ? likeness * 0.4 : likeness;
    const isBrand = brandWords.length > 0 && brandWords.every((word) => query.words.includes(word));
    return Math.min(100, Math.round(isBrand ? sized + 5 : sized));
  }
}

const sumOf = (values: readonly number[]): number => values.reduce((sum, value) => sum + value, 0);

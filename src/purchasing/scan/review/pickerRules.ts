import { compareByName } from "#catalog/nameRules";
import { type CatalogItem, catalogItemKey } from "../matching/catalogItemRules";
import { normalizeInvoiceText } from "../matching/invoiceTextRules";
import type { LineMatch } from "../matching/matchLineRules";

interface SearchedItem {
  readonly item: CatalogItem;
  readonly text: string;
}

/** In the order of their names, with what people look for them by. */
export const itemSearchTexts = (items: readonly CatalogItem[]): SearchedItem[] =>
  [...items].sort(compareByName).map((item) => ({
    item,
    text: [item.name, item.brand ?? "", item.barcode ?? ""].map(normalizeInvoiceText).join(" "),
  }));

/** What fits every word. Without any, the proposals for the line come first. */
export function pickerItems(
  searched: readonly SearchedItem[],
  { candidates }: LineMatch,
  itemType: CatalogItem["itemType"] | null,
  search: string,
): CatalogItem[] {
  const words = normalizeInvoiceText(search).split(" ").filter(Boolean);
  const isOfType = (item: CatalogItem) => !itemType || item.itemType === itemType;
  const proposed = words.length > 0 ? [] : candidates.map(({ item }) => item).filter(isOfType);
  const proposedKeys = new Set(proposed.map(catalogItemKey));
  const fitting = searched
    .filter(({ item, text }) => isOfType(item) && words.every((word) => text.includes(word)))
    .map(({ item }) => item)
    .filter((item) => !proposedKeys.has(catalogItemKey(item)));
  return [...proposed, ...fitting];
}

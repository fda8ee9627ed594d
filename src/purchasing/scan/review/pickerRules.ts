import type { CatalogItem } from "../matching/catalogItemRules";
import { normalizeInvoiceText } from "../matching/invoiceTextRules";

const mostShown = 40;

const { compare } = new Intl.Collator("es");

interface PickerQuery {
  readonly search: string;
  /** Only these; null for all. */
  readonly itemType: CatalogItem["itemType"] | null;
  /** What the line may be. Without a search they stand first. */
  readonly proposed: readonly CatalogItem[];
}

/** What somebody can choose for a line, found by the words that an invoice would use. */
export function pickableItems(
  catalog: readonly CatalogItem[],
  { search, itemType, proposed }: PickerQuery,
): CatalogItem[] {
  const words = normalizeInvoiceText(search).split(" ").filter(Boolean);
  const isWanted = (item: CatalogItem) => itemType === null || item.itemType === itemType;
  const first = words.length === 0 ? proposed.filter(isWanted) : [];
  const found = catalog
    .filter((item) => {
      if (!isWanted(item) || first.includes(item)) return false;
      if (words.length === 0) return true;
      const text = [item.name, item.brand, item.barcode].map((part) =>
        normalizeInvoiceText(part ?? ""),
      );
      return words.every((word) => text.join(" ").includes(word));
    })
    .sort((a, b) => compare(a.name, b.name));
  return [...first, ...found].slice(0, mostShown);
}

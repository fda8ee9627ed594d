import { hasCommaThousands } from "#catalog/typedAmountRules";
import { type Cents, divideCents, toCentsOrZero } from "#core/db/money/cents";
import { multiplyRounded } from "#core/db/money/numbers";
import { readableOrZero } from "#core/db/money/soles";
import type { SavedReviewLine } from "#core/db/records/invoiceScan";
import { productInCents, readDecimal, textToCents } from "../checks/amountTextRules";
import type { CheckedInvoiceLine } from "../checks/scannedInvoiceRules";
import { type CatalogItem, catalogItemKey } from "../matching/catalogItemRules";
import type { LineMatch } from "../matching/matchLineRules";
import { type Presentation, presentationFromAlias } from "../matching/presentationRules";

/** A printed line, what the store knows of it, and what somebody decided. */
export interface ReviewLine extends SavedReviewLine {
  readonly printed: CheckedInvoiceLine;
  readonly match: LineMatch;
  /** What comes in; null while nobody has chosen it, and when it was deleted since. */
  readonly item: CatalogItem | null;
  readonly presentation: Presentation | null;
}

export type Catalog = ReadonlyMap<string, CatalogItem>;

/** The choice as the store's list has it now. */
export function reviewLine(
  saved: SavedReviewLine,
  printed: CheckedInvoiceLine,
  match: LineMatch,
  catalog: Catalog,
): ReviewLine {
  const { chosen } = saved;
  const item = chosen && catalog.get(catalogItemKey({ ...chosen, id: chosen.itemId }));
  return {
    ...saved,
    printed,
    match,
    item: item ?? null,
    presentation: item && chosen ? presentationFromAlias(item, chosen) : null,
  };
}

export type LineStatus = "REMOVED" | "SAFE" | "PROPOSED" | "NONE";

export function lineStatus({ removed, item, match }: ReviewLine): LineStatus {
  if (removed) return "REMOVED";
  if (item) return "SAFE";
  return match.state === "PROPOSED" ? "PROPOSED" : "NONE";
}

/** Without a product, or doubtful and nobody has said that it is right. */
export const isLineToReview = ({ removed, item, printed, reviewed }: ReviewLine): boolean =>
  !removed && (!item || (printed.review && !reviewed));

const typedNumber = /^\d+([.,]\d+)?$/;

const normalized = (typed: string): string => typed.trim().replace(",", ".");

export const isValidQuantity = (typed: string): boolean =>
  typedNumber.test(typed.trim()) && Number(normalized(typed)) > 0;

export const isValidCost = (typed: string): boolean =>
  /^\d+([.,]\d{1,4})?$/.test(typed.trim()) && !hasCommaThousands(typed);

export const costCents = (typed: string): Cents | null =>
  isValidCost(typed) ? textToCents(normalized(typed)) : null;

/** What the line costs, by whole centimos for each entered unit. */
export function lineAmount({
  quantity,
  entryCost,
}: Pick<SavedReviewLine, "quantity" | "entryCost">): Cents | null {
  const cents = costCents(entryCost);
  const count = isValidQuantity(quantity) ? readDecimal(normalized(quantity)) : null;
  return cents === null || !count
    ? null
    : productInCents({ mantissa: BigInt(cents), scale: 2 }, count);
}

/** What a quantity counts: "Caja", "BOX", "UND". */
export function lineUnitName({ item, presentation, printed }: ReviewLine): string {
  if (!item || !presentation) return printed.unit || "unidad";
  const { packagingId, unitsPerPack, entryUnit } = presentation;
  const packaging = item.packagings?.find(({ id }) => id === packagingId);
  return packaging?.name ?? (unitsPerPack > 1 ? entryUnit : item.baseUnit);
}

/** "2 Caja x 24 = 48 UND" */
export function lineQuantityText(line: ReviewLine): string | null {
  const { item, presentation, quantity } = line;
  if (!item || !presentation || !isValidQuantity(quantity)) return null;
  const typed = normalized(quantity);
  const { unitsPerPack } = presentation;
  const entered = `${typed} ${lineUnitName(line)}`;
  if (unitsPerPack <= 1) return entered;
  const base = multiplyRounded(Number(typed), unitsPerPack, 4);
  return `${entered} x ${unitsPerPack} = ${base} ${item.baseUnit}`;
}

const usualCostTolerancePercent = 30;

/** The cost differs so much from what the item cost until now that a digit may be wrong. */
export function isFarFromUsualCost({ item, presentation, entryCost }: ReviewLine): boolean {
  const usual = toCentsOrZero(readableOrZero(item?.usualCost ?? 0));
  const cents = costCents(entryCost);
  if (!presentation || cents === null || usual <= 0) return false;
  const perUnit = divideCents(cents, presentation.unitsPerPack);
  return Math.abs(perUnit - usual) * 100 > usualCostTolerancePercent * usual;
}

import { formatFixed, parseNumberInput, roundTo } from "#core/db/money/numbers";
import { commaThousandsError } from "#core/db/money/soles";
import type { Packaging, Product } from "#core/db/records/product";
import { packagingLimitError } from "../itemLimitRules";
import { type PackagingError, validatePackagings } from "../packagingRules";
import { barcodesInUse, trimOrEmpty } from "../productCodeRules";
import { amountError } from "../typedAmountRules";

/** A packaging or a size as it is typed. */
export interface PackagingDraft {
  readonly id: string;
  readonly name: string;
  readonly units: string;
  readonly price: string;
  readonly barcode: string;
}

export const emptyPackagingDraft = (id: string): PackagingDraft => ({
  id,
  name: "",
  units: "",
  price: "",
  barcode: "",
});

export const draftOfPackaging = (packaging: Packaging): PackagingDraft => ({
  id: packaging.id,
  name: packaging.name,
  units: String(packaging.unitsPerPackage),
  price: formatFixed(packaging.price, 2),
  barcode: packaging.barcode ?? "",
});

/** What would be saved. A size without units takes one out of stock. */
export function packagingOfDraft(draft: PackagingDraft, isSize: boolean): Packaging {
  return {
    id: draft.id,
    name: draft.name.trim(),
    unitsPerPackage: numberOr(isSize ? 1 : 0, draft.units),
    price: roundTo(numberOr(0, draft.price), 2),
    barcode: draft.barcode.trim() || null,
  };
}

const numberOr = (whenEmpty: number, text: string): number =>
  text.trim() ? parseNumberInput(text) : whenEmpty;

/**
 * Everything wrong with the rows of a form. `product` is what would be saved with all of them, `stored` what the record
 * holds.
 */
export function packagingDraftErrors(
  drafts: readonly PackagingDraft[],
  product: Parameters<typeof validatePackagings>[0] & Partial<Pick<Product, "unit">>,
  codesInUse: ReadonlySet<string>,
  stored: Product | null = null,
): PackagingError[] {
  const mistyped = drafts.flatMap(({ id, price, units }, index) => {
    const packaging = product.packagings?.[index];
    const known = stored?.packagings?.find((one) => one.id === id);
    const message =
      (price.trim() && amountError(price, { stored: known?.price })) ||
      commaThousandsError(units) ||
      (packaging && packagingLimitError(packaging, product.unit, known));
    return message ? [{ packagingId: id, message }] : [];
  });
  return mistyped.length > 0 ? mistyped : validatePackagings(product, codesInUse);
}

/**
 * The codes that a packaging of this product can't get, since other products have them. Those that its packagings had
 * before don't count: two products that share one can still be saved.
 */
export function codesOfOthers(
  products: readonly Product[],
  product: Product | null,
): ReadonlySet<string> {
  const codes = new Set(barcodesInUse(products, product?.id ?? ""));
  for (const { barcode } of product?.packagings ?? []) codes.delete(trimOrEmpty(barcode));
  return codes;
}

/*
 * Turns the texts of a short product form into a product that can be stored. A draft holds exactly
 * what was typed; validation parses it and gives back either a clean value or a message for each
 * wrong field. Only a checked value goes on to the payload, where the fields that the form doesn't
 * ask for are filled in. Nothing here keeps state, so a draft can be checked as often as needed.
 */
import type { Soles } from "#core/db/money/cents";
import { parseNumberInput, roundTo } from "#core/db/money/numbers";
import type { ProductPayload } from "#stock/itemEditRules";
import { parseOpeningStock } from "../openingStockRules";
import { withoutBlanks } from "../productCodeRules";
import { mistypedAmountError } from "../typedAmountRules";

/** The few fields of a new article, as they are typed. */
export interface QuickProductDraft {
  readonly barcode: string;
  readonly name: string;
  readonly price: string;
  readonly costPrice: string;
  readonly openingStock: string;
  readonly category: string;
  readonly brand: string;
  /** A data URL, or empty. */
  readonly imageUrl: string;
}

export const emptyQuickDraft: QuickProductDraft = {
  barcode: "",
  name: "",
  price: "",
  costPrice: "",
  openingStock: "",
  category: "",
  brand: "",
  imageUrl: "",
};

/** For the next article of the shelf: it often costs the same and stands under the same category. */
export const nextQuickDraft = (draft: QuickProductDraft): QuickProductDraft => ({
  ...emptyQuickDraft,
  category: draft.category,
  brand: draft.brand,
  costPrice: draft.costPrice,
  price: draft.price,
});

/**
 * A draft after validation: texts are trimmed, amounts have two decimals, and a missing code is
 * null.
 */
export interface QuickProduct {
  readonly barcode: string | null;
  readonly name: string;
  readonly price: Soles;
  readonly costPrice: Soles;
  readonly openingStock: number;
  readonly category: string;
  readonly brand?: string;
  readonly imageUrl?: string;
}

export type QuickProductErrors = Readonly<Partial<Record<keyof QuickProductDraft, string>>>;

/**
 * The value can be read only after `ok` has been tested.
 */
type QuickProductCheck =
  | { readonly ok: true; readonly value: QuickProduct }
  | { readonly ok: false; readonly errors: QuickProductErrors };

const quickDefaultCategory = "General";
/**
 * The message in nameError spells this number out, so both have to change together.
 */
const maxNameLength = 120;
const maxCodeLength = 40;

/** Reads what was typed. Every field that is wrong is named at once. */
export function validateQuickProduct(
  draft: QuickProductDraft,
  { isFractional = false, needsStock = false } = {},
): QuickProductCheck {
  const name = draft.name.trim();
  const price = amountOf(draft.price);
  // Only an empty cost means 0; anything typed is parsed, so "-1" reaches the check below.
  const costPrice = draft.costPrice.trim() ? amountOf(draft.costPrice) : 0;
  const stock = parseOpeningStock(draft.openingStock, isFractional);
  // Blanks go before the length is measured: "775 0000000014" counts as 13 characters.
  const barcode = withoutBlanks(draft.barcode);

  // Each entry pairs a field with its message or something falsy. A complaint about the way an
  // amount is typed comes before one about its size. The comparisons are negated so that NaN, for
  // which every comparison is false, is refused too.
  const checks: readonly (readonly [keyof QuickProductDraft, string | false])[] = [
    ["name", nameError(name) ?? false],
    [
      "price",
      mistypedAmountError(draft.price) ?? (!(price > 0) && "El precio debe ser mayor a cero."),
    ],
    [
      "costPrice",
      mistypedAmountError(draft.costPrice) ??
        (!(costPrice >= 0) && "El costo no puede ser negativo."),
    ],
    ["openingStock", stock.ok ? needsStock && stock.value === 0 && noStockError : stock.error],
    ["barcode", barcode.length > maxCodeLength && "El codigo es muy largo."],
  ];
  const wrong = checks.filter(([, message]) => message);
  // A bad stock is among the wrong fields already; testing it again lets the compiler allow
  // `stock.value` below.
  if (wrong.length > 0 || !stock.ok) return { ok: false, errors: Object.fromEntries(wrong) };

  // An empty brand or picture leaves its key out of the value altogether.
  const brand = draft.brand.trim();
  return {
    ok: true,
    value: {
      barcode: barcode || null,
      name,
      price,
      costPrice,
      openingStock: stock.value,
      category: draft.category.trim() || quickDefaultCategory,
      ...(brand && { brand }),
      ...(draft.imageUrl && { imageUrl: draft.imageUrl }),
    },
  };
}

const noStockError = "Escribe cuántos tienes: esta tienda no vende sin stock.";

/**
 * Expects a trimmed name, otherwise blanks alone would pass as one. 120 characters pass, 121
 * don't.
 */
function nameError(name: string): string | undefined {
  if (!name) return "Escribe el nombre.";
  return name.length > maxNameLength ? "El nombre es muy largo (maximo 120)." : undefined;
}

/**
 * Rounding comes before the checks, so they judge the amount that would be stored: 2.555 becomes
 * 2.56, and 0.004 becomes 0.
 */
const amountOf = (text: string): Soles => roundTo(parseNumberInput(text), 2);

/** What is left to the product form gets its usual value. */
export const buildQuickProductPayload = (
  { openingStock, ...product }: QuickProduct,
  isProducedInHouse: boolean,
): ProductPayload => ({
  ...product,
  currentStock: openingStock,
  isProducedInHouse,
  unit: "UND",
  currency: "PEN",
  allowFractionalSale: false,
});

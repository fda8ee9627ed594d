import { sunatProductCodeError, withoutBlanks } from "#catalog/productCodeRules";
import { mistypedAmountError } from "#catalog/typedAmountRules";
import { parseNumberInput } from "#core/db/money/numbers";
import { type CatalogPackItem, isValidPackBarcode, type ListedPackItem } from "../catalogPackRules";

/** An item on the screen. Its photo is known only when it was changed here. */
export type EditedPackItem = ListedPackItem & Partial<Pick<CatalogPackItem, "image">>;

/** What is written about an item, or why it can't be. */
export type PackChange =
  | { readonly ok: true; readonly value: Partial<Omit<CatalogPackItem, "id" | "hasImage">> }
  | { readonly ok: false; readonly error: string };

const refused = (error: string): PackChange => ({ ok: false, error });
const changed = (value: Extract<PackChange, { ok: true }>["value"]): PackChange => ({
  ok: true,
  value,
});

/** Somebody scanned or typed the code: it counts as checked. */
export function barcodeChange(typed: string): PackChange {
  const barcode = withoutBlanks(typed);
  return isValidPackBarcode(barcode)
    ? changed({ barcode, barcodeSource: "MANUAL", barcodeVerified: true })
    : refused("El codigo debe tener solo numeros (4 a 14).");
}

export function sunatCodeChange(typed: string): PackChange {
  const problem = sunatProductCodeError(typed);
  if (problem) return refused(problem);
  return changed({ sunatProductCode: withoutBlanks(typed) || null });
}

export const confirmedSuggestion = ({
  suggestedBarcode,
  suggestedSource,
}: ListedPackItem): PackChange =>
  changed({
    barcode: suggestedBarcode,
    barcodeSource: suggestedSource || "MANUAL",
    barcodeVerified: true,
  });

export const discardedSuggestion: PackChange = changed({
  suggestedBarcode: null,
  suggestedName: null,
  suggestedSource: null,
  suggestedMatch: null,
});

export interface PackItemForm {
  readonly name: string;
  readonly category: string;
  readonly unit: string;
  /** Empty counts as 0. */
  readonly price: string;
}

/** `stored` is the price that the item has. */
export function detailsChange(form: PackItemForm, stored?: number): PackChange {
  const name = form.name.trim();
  const price = form.price.trim() === "" ? 0 : parseNumberInput(form.price);
  const mistyped = mistypedAmountError(form.price, { unit: form.unit.trim(), stored });
  if (mistyped) return refused(mistyped);
  if (!name || !(price >= 0)) return refused("Escriba el nombre y un precio valido.");
  return changed({
    name,
    category: form.category.trim() || "General",
    unit: form.unit.trim() || "UND",
    price,
  });
}

const sourceLabels: Readonly<Record<string, string>> = {
  PLAZAVEA: "Plaza Vea",
  OFF: "Open Food Facts",
};

export const sourceLabel = (source: string | null): string =>
  sourceLabels[source ?? ""] ?? "la red";

/** The backend names the rule that a code broke; people need to know what it means. */
export const packFailureText = (message: string): string =>
  /duplicate|unique/i.test(message)
    ? "Ese codigo ya lo tiene otro producto del catalogo."
    : message;

export const categoriesOf = (items: readonly ListedPackItem[]): string[] =>
  [...new Set(items.map(({ category }) => category))].sort();

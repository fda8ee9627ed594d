/*
 * Turns the text typed as a new product's opening stock into a number, or into the one message
 * that refuses it.
 */
import { roundTo } from "#core/db/money/numbers";
import { commaQuantityError, parseQuantityInput } from "#core/db/money/soles";
import type { ProductUnit } from "#core/db/records/product";
import { quantityLimitError } from "./itemLimitRules";

type OpeningStock =
  { readonly ok: true; readonly value: number } | { readonly ok: false; readonly error: string };

/** Reads the stock with which a new product begins. Nothing typed is none. */
export function parseOpeningStock(
  text: string,
  isFractional: boolean,
  unit?: ProductUnit,
): OpeningStock {
  const value = text.trim() ? parseQuantityInput(text, unit) : 0;
  // The first fault found decides, so a misplaced comma is reported before anything about the
  // number.
  const error =
    commaQuantityError(text, unit) ??
    openingStockError(value, isFractional) ??
    quantityLimitError(value, unit);
  return error ? { ok: false, error } : { ok: true, value };
}

function openingStockError(value: number, isFractional: boolean): string | undefined {
  // NaN has to stop here: it would pass the check for negatives and be reported as a fraction or
  // as having too many decimals.
  if (!Number.isFinite(value)) return "El stock inicial debe ser un numero.";
  if (value < 0) return "El stock inicial no puede ser negativo.";
  if (!isFractional && !Number.isInteger(value)) {
    return "El stock inicial de este producto va en unidades enteras.";
  }
  return roundTo(value, 3) === value ? undefined : "El stock inicial admite hasta 3 decimales.";
}

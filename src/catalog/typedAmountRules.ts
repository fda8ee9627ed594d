import type { Soles } from "#core/db/money/cents";
import { parseNumberInput, roundTo } from "#core/db/money/numbers";
import { commaThousandsError, notAnAmountText } from "#core/db/money/soles";
import { priceLimitError } from "./itemLimitRules";

interface TypedAmount {
  /** What costs so much: "GR" is a gram. */
  readonly unit?: string | undefined;
  /** What the record holds already, however high it is. */
  readonly stored?: Soles | undefined;
}

/** What is wrong with a price or a cost as it was typed. */
export function amountError(
  text: string,
  { places = 2, ...typed }: TypedAmount & { readonly places?: number } = {},
): string | undefined {
  const mistyped = mistypedAmountError(text, typed);
  if (mistyped) return mistyped;
  const amount = parseNumberInput(text);
  if (!Number.isFinite(amount)) return notAnAmountText;
  return roundTo(amount, places) === amount
    ? undefined
    : `El monto admite hasta ${places} decimales.`;
}

/** "1,250" and what is too high to be meant. */
export function mistypedAmountError(
  text: string,
  { unit, stored }: TypedAmount = {},
): string | undefined {
  const amount = parseNumberInput(text);
  return (
    commaThousandsError(text) ?? (amount === stored ? undefined : priceLimitError(amount, unit))
  );
}

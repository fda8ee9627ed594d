import type { Cents } from "#core/db/money/cents";
import {
  divideHalfAway,
  type ExactDecimal,
  magnitude,
  parseDecimal,
  powerOfTen,
  rescaleDecimal,
} from "#core/db/money/exactDecimal";

// Amounts as they stand on a paper. What is no number wasn't read, and neither was what is too large for one: the lines
// of an invoice can be added up whatever they say.

const largestCents = BigInt(Number.MAX_SAFE_INTEGER) / 1000n;

export function readDecimal(text: string): ExactDecimal | null {
  try {
    return parseDecimal(text);
  } catch {
    return null;
  }
}

export function textToCents(text: string): Cents | null {
  const decimal = readDecimal(text);
  return decimal && decimalToCents(decimal);
}

/** With one rounding. */
export const productInCents = (a: ExactDecimal, b: ExactDecimal): Cents | null =>
  decimalToCents({ mantissa: a.mantissa * b.mantissa, scale: a.scale + b.scale });

const decimalToCents = (decimal: ExactDecimal) => readableCents(rescaleDecimal(decimal, 2));

export const readableCents = (cents: bigint): Cents | null =>
  magnitude(cents) > largestCents ? null : Number(cents);

/**
 * Whether an amount is quantity times price. The price was rounded to its last place, which counts for each piece, and
 * the amount to centimos.
 */
export function isProductOf(amount: Cents, quantity: ExactDecimal, price: ExactDecimal): boolean {
  const product = productInCents(quantity, price);
  if (product === null) return false;
  const halfPlaces = divideHalfAway(
    quantity.mantissa * 100n,
    powerOfTen(quantity.scale + price.scale) * 2n,
  );
  return BigInt(Math.abs(product - amount)) <= halfPlaces + 1n;
}

import {
  decimalFromNumber,
  divideHalfAway,
  formatScaled,
  powerOfTen,
  rescaleDecimal,
} from "./exactDecimal";

// Quantities, costs and soles are plain numbers. They are computed on the decimals that people see, and
// what isn't a number stays NaN instead of stopping a screen.

export const allFinite = (...values: readonly unknown[]): boolean =>
  values.every((value) => Number.isFinite(value));

export function roundTo(value: number, places: number): number {
  if (!allFinite(value)) return Number.NaN;
  return toNumber(rescaleDecimal(decimalFromNumber(value), places), places);
}

export function sumRounded(values: readonly number[], places: number): number {
  // Never spread into arguments: the lines of a year's sales are too many for a call.
  if (!values.every(Number.isFinite)) return Number.NaN;
  const decimals = values.map(decimalFromNumber);
  const scale = decimals.reduce((most, decimal) => Math.max(most, decimal.scale), places);
  const sum = decimals.reduce((total, decimal) => total + rescaleDecimal(decimal, scale), 0n);
  return roundTo(toNumber(sum, scale), places);
}

export const subtractRounded = (a: number, b: number, places: number): number =>
  sumRounded([a, -b], places);

export function multiplyRounded(a: number, b: number, places: number): number {
  if (!allFinite(a, b)) return Number.NaN;
  const left = decimalFromNumber(a);
  const right = decimalFromNumber(b);
  const product = left.mantissa * right.mantissa * powerOfTen(places);
  return toNumber(divideHalfAway(product, powerOfTen(left.scale + right.scale)), places);
}

/** Dividing by zero gives 0: an average over nothing is shown as nothing. */
export function divideRounded(a: number, b: number, places: number): number {
  if (!allFinite(a, b)) return Number.NaN;
  if (b === 0) return 0;
  const dividend = decimalFromNumber(a);
  const divisor = decimalFromNumber(b);
  return toNumber(
    divideHalfAway(
      dividend.mantissa * powerOfTen(divisor.scale + places),
      divisor.mantissa * powerOfTen(dividend.scale),
    ),
    places,
  );
}

/** How many percent of `whole` the part is. */
export const percentOf = (part: number, whole: number, places = 1): number =>
  divideRounded(multiplyRounded(part, 100, 12), whole, places);

/** Reads what a person typed: 1,5 and 12. are numbers; 1,234.5 and nothing at all give NaN. */
export function parseNumberInput(value: unknown): number {
  if (typeof value === "number") return value;
  const text = String(value ?? "")
    .trim()
    .replace(",", ".")
    .replace(/\.$/, "");
  return /^[+-]?(\d+(\.\d+)?|\.\d+)$/.test(text) ? Number(text) : Number.NaN;
}

export function parseNumberOrZero(value: unknown): number {
  const parsed = parseNumberInput(value);
  return Number.isNaN(parsed) ? 0 : parsed;
}

export function formatFixed(value: number, places: number): string {
  if (!allFinite(value)) return String(value);
  return formatScaled(rescaleDecimal(decimalFromNumber(value), places), places);
}

const toNumber = (mantissa: bigint, places: number) => Number(formatScaled(mantissa, places));

export const finiteOrZero = (value: number): number => (Number.isFinite(value) ? value : 0);

/** Thousandths: quantities are added as whole numbers, or 0.1 and 0.2 wouldn't make 0.3. */
export const toMilliUnits = (quantity: number): number =>
  Number.isFinite(quantity) ? Math.round(quantity * 1000) : 0;

export const fromMilliUnits = (thousandths: number): number => thousandths / 1000;

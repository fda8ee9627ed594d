import {
  decimalFromNumber,
  decimalOf,
  divideHalfAway,
  type ExactDecimal,
  formatScaled,
  magnitude,
  parseDecimal,
  powerOfTen,
  rescaleDecimal,
} from "./exactDecimal";

/** Whole centimos. A plain number passes for one, an amount in soles doesn't. */
export type Cents = number & { readonly __unit?: "cents" };

/** An amount in soles, as records keep it. Turn it into centimos before calculating. */
export type Soles = number & { readonly __unit?: "soles" };

export const zeroCents: Cents = 0;

export function centsFromBig(value: bigint): Cents {
  if (magnitude(value) > BigInt(Number.MAX_SAFE_INTEGER)) {
    throw new Error("Monto fuera del rango seguro de centimos");
  }
  return Number(value);
}

export function assertCents(value: number): Cents {
  if (!Number.isSafeInteger(value)) throw new Error(`Centimos invalidos: ${value}`);
  return value;
}

export const toCents = (soles: Soles): Cents =>
  centsFromBig(rescaleDecimal(decimalFromNumber(soles), 2));

export const toCentsOrZero = (soles: Soles): Cents => toCents(Number.isFinite(soles) ? soles : 0);

/** Reads an amount such as "S/ 12.50". More than two written decimals are refused, even zeros. */
export function parseAmountCents(text: string): Cents {
  const amount = parseDecimal(text.replace(/^S\/\s*/, ""));
  if (amount.scale > 2) throw new Error(`Monto con mas de 2 decimales: "${text}"`);
  return centsFromBig(rescaleDecimal(amount, 2));
}

export const addCents = (...amounts: readonly Cents[]): Cents => sumCents(amounts);

export const sumCents = (amounts: readonly Cents[]): Cents =>
  centsFromBig(amounts.reduce((sum, amount) => sum + toBig(amount), 0n));

export const subtractCents = (a: Cents, b: Cents): Cents => centsFromBig(toBig(a) - toBig(b));

export const negateCents = (amount: Cents): Cents => subtractCents(0, amount);

/** A price times a quantity. */
export function multiplyCents(amount: Cents, factor: number | string): Cents {
  const { mantissa, scale } = decimalOf(factor);
  return roundedQuotient(toBig(amount) * mantissa, powerOfTen(scale));
}

export function divideCents(amount: Cents, divisor: number | string): Cents {
  const { mantissa, scale } = decimalOf(divisor);
  return roundedQuotient(toBig(amount) * powerOfTen(scale), mantissa);
}

export function percentOfCents(amount: Cents, percent: number | string): Cents {
  const { mantissa, scale } = decimalOf(percent);
  return roundedQuotient(toBig(amount) * mantissa, 100n * powerOfTen(scale));
}

export const roundedQuotient = (dividend: bigint, divisor: bigint): Cents =>
  centsFromBig(divideHalfAway(dividend, divisor));

/**
 * Splits an amount in proportion to the weights; the parts always add up to it. The centimos left over go to
 * the largest remainders, among equals to the first. When all weights are zero the split is even.
 */
export function allocateCents(total: Cents, weights: readonly (number | string)[]): Cents[] {
  if (weights.length === 0) throw new Error("No hay partes para repartir");
  const shares = sharesOf(weights.map(decimalOf));
  const whole = shares.reduce((sum, share) => sum + share, 0n);
  const amount = toBig(total);

  const parts = shares.map((share, index) => {
    const portion = magnitude(amount) * share;
    return { index, cents: portion / whole, remainder: portion % whole };
  });
  const leftOver = parts.reduce((rest, part) => rest - part.cents, magnitude(amount));
  const luckyOnes = [...parts]
    .sort((a, b) =>
      a.remainder === b.remainder ? a.index - b.index : a.remainder > b.remainder ? -1 : 1,
    )
    .slice(0, Number(leftOver));
  for (const part of luckyOnes) part.cents += 1n;

  return parts.map(({ cents }) => centsFromBig(amount < 0n ? -cents : cents));
}

function sharesOf(weights: readonly ExactDecimal[]): bigint[] {
  if (weights.some((weight) => weight.mantissa < 0n)) {
    throw new Error("Los pesos del reparto no pueden ser negativos");
  }
  const scale = Math.max(...weights.map((weight) => weight.scale));
  const shares = weights.map((weight) => rescaleDecimal(weight, scale));
  return shares.some((share) => share > 0n) ? shares : shares.map(() => 1n);
}

/** 1250 as 12.50 */
export const formatCents = (amount: Cents): string => formatScaled(toBig(amount), 2);

export const centsToSoles = (amount: Cents): Soles => Number(formatCents(amount));

/** 1250 as S/ 12.50, -5 as -S/ 0.05 */
export function formatMoney(amount: Cents, symbol = "S/"): string {
  const sign = amount < 0 ? "-" : "";
  return `${sign}${symbol} ${formatScaled(magnitude(toBig(amount)), 2)}`;
}

export const compareCents = (a: Cents, b: Cents): -1 | 0 | 1 => (a === b ? 0 : a < b ? -1 : 1);

const toBig = (amount: Cents): bigint => BigInt(assertCents(amount));

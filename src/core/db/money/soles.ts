import {
  type Cents,
  centsToSoles,
  divideCents,
  formatCents,
  formatMoney,
  multiplyCents,
  type Soles,
  subtractCents,
  sumCents,
  toCentsOrZero,
} from "#core/db/money/cents";

// Records and fields hold soles. Every step from one amount to another goes through whole centimos.

export const sumSoles = (amounts: readonly Soles[]): Soles =>
  centsToSoles(sumCents(amounts.map(toCentsOrZero)));

export const subtractSoles = (a: Soles, b: Soles): Soles => centsToSoles(centsDifference(a, b));

export const centsDifference = (a: Soles, b: Soles): Cents =>
  subtractCents(toCentsOrZero(a), toCentsOrZero(b));

export const roundSoles = (amount: Soles): Soles => centsToSoles(toCentsOrZero(amount));

/** 12.5 as 12.50 */
export const formatSoles = (amount: Soles): string => formatCents(toCentsOrZero(amount));

const largestAmount = 1e10;

/** No shop has more. Records from before there was a limit can hold a barcode as their price. */
export const isReadable = (amount: Soles): boolean => !(Math.abs(amount) > largestAmount);

/** 12.5 as S/ 12.50. What isn't readable is said to be so: a screen that failed over it couldn't put it right. */
export const moneyText = (amount: Soles, symbol = "S/"): string =>
  isReadable(amount) ? formatMoney(toCentsOrZero(amount), symbol) : "Monto no válido";

/** For the figures over a list: they leave out what isn't readable. */
export const readableOrZero = (amount: Soles): Soles => (isReadable(amount) ? amount : 0);

export const multiplySoles = (amount: Soles, factor: number): Soles =>
  centsToSoles(multiplyCents(toCentsOrZero(amount), factor));

export const divideSoles = (amount: Soles, divisor: number): Soles =>
  centsToSoles(divideCents(toCentsOrZero(amount), divisor));

/** Dollars in soles. */
export const convertAtRate = (dollars: number, rate: number): Soles => multiplySoles(dollars, rate);

/** The amount in a field, read while it is being typed: "12,5" is 12.50, and what is no amount is 0. */
export function parseAmountInput(text: string): Soles {
  const typed = text.trim().replace(",", ".").replace(/\.$/, "");
  if (!/^-?(\d+(\.\d+)?|\.\d+)$/.test(typed)) return 0;
  const amount = Number(typed);
  return isReadable(amount) ? roundSoles(amount) : 0;
}

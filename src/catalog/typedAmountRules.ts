import { parseNumberInput, roundTo } from "#core/db/money/numbers";

/** An amount is a number with at most 2 decimals. */
export function amountError(text: string): string | undefined {
  const amount = parseNumberInput(text);
  if (!Number.isFinite(amount)) return "Escribe un monto, por ejemplo 2.50.";
  return roundTo(amount, 2) === amount ? undefined : "El monto admite hasta 2 decimales.";
}

import type { Soles } from "#core/db/money/cents";
import { moneyText, roundSoles } from "#core/db/money/soles";

/** Whether the drawer matches, holds more than expected, or less. */
export type DifferenceTone = "ok" | "over" | "short";

/** Counted minus expected, in words. One centimo is a difference. */
export function differenceText(
  difference: Soles,
  symbol = "S/",
): { readonly tone: DifferenceTone; readonly text: string } {
  const amount = roundSoles(difference);
  if (amount === 0) return { tone: "ok", text: "Cuadrado" };
  return amount > 0
    ? { tone: "over", text: `Sobra ${moneyText(amount, symbol)}` }
    : { tone: "short", text: `Falta ${moneyText(-amount, symbol)}` };
}

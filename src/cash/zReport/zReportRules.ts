import type { Soles } from "#core/db/money/cents";
import { formatSoles, roundSoles } from "#core/db/money/soles";
import type { DifferenceTone } from "../differenceRules";

/** How the cash count came out, as the report prints it. */
export function cashVerdict(
  difference: Soles,
  symbol = "S/",
): { tone: DifferenceTone; text: string } {
  const amount = roundSoles(difference);
  const text = `${symbol} ${formatSoles(amount)}`;
  if (amount === 0) return { tone: "ok", text: `CAJA CUADRADA (${text})` };
  return amount < 0
    ? { tone: "short", text: `FALTANTE EFECTIVO: ${text}` }
    : { tone: "over", text: `SOBRANTE EFECTIVO: + ${text}` };
}

/** The difference of a declared total; nothing when there is none. */
export function discrepancyText(difference: Soles | null | undefined): string | undefined {
  const amount = roundSoles(difference ?? 0);
  if (amount === 0) return undefined;
  return `${amount > 0 ? "+ " : ""}S/ ${formatSoles(amount)}`;
}

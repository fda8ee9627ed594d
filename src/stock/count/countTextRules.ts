import type { Soles } from "#core/db/money/cents";
import { roundTo } from "#core/db/money/numbers";
import { formatSoles } from "#core/db/money/soles";

/** A quantity as people say it, without the traces of earlier sums. */
export const plainQuantity = (quantity: number): string => String(roundTo(quantity, 3));

export const signedQuantity = (quantity: number): string =>
  `${quantity > 0 ? "+" : ""}${plainQuantity(quantity)}`;

/** +S/ 12.50, S/ -12.50 */
export const signedSoles = (amount: Soles): string =>
  `${amount > 0 ? "+" : ""}S/ ${formatSoles(amount)}`;

export const unitText = (unit: string | undefined): string => unit || "UND";

/** "Conforme", or how much is missing or over: "-2 UND" */
export const differenceText = (difference: number, unit: string | undefined): string =>
  difference === 0 ? "Conforme" : `${signedQuantity(difference)} ${unitText(unit)}`;

/** What is short is red, what is over blue. */
export function differenceTone(difference: number): "success" | "danger" | "info" {
  if (difference === 0) return "success";
  return difference < 0 ? "danger" : "info";
}

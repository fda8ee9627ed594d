import type { Soles } from "#core/db/money/cents";
import { roundTo } from "#core/db/money/numbers";
import { formatSoles, isReadable, moneyText } from "#core/db/money/soles";
import type { PhysicalInventoryItem, PhysicalInventorySession } from "#core/db/records/stock";
import { countReasonLabel } from "../countReasonRules";
import type { CountItem, TypedCount } from "./countRules";

/** A quantity as people say it, without the traces of earlier sums. */
export const plainQuantity = (quantity: number): string => String(roundTo(quantity, 3));

/** What the field of a count holds. */
export const countText = (count: TypedCount): string =>
  typeof count === "number" ? plainQuantity(count) : count;

export const signedQuantity = (quantity: number): string =>
  `${quantity > 0 ? "+" : ""}${plainQuantity(quantity)}`;

/** +S/ 12.50, S/ -12.50 */
export const signedSoles = (amount: Soles): string =>
  isReadable(amount) ? `${amount > 0 ? "+" : ""}S/ ${formatSoles(amount)}` : moneyText(amount);

export const unitText = (unit: string | undefined): string => unit || "UND";

/** "Conforme", or how much is missing or over: "-2 UND" */
export function differenceText({ entry, difference, product }: CountItem): string {
  if (!entry) return uncountedText;
  return difference === 0 ? "Conforme" : `${signedQuantity(difference)} ${unitText(product.unit)}`;
}

/** What is short is red, what is over blue. */
export function differenceTone({ entry, difference }: CountItem) {
  if (!entry) return "neutral";
  if (difference === 0) return "success";
  return difference < 0 ? "danger" : "info";
}

const uncountedText = "Sin contar";

/** Why a finished count found more or less of it, if it did. */
export function countedReasonText({ isUncounted, reason }: PhysicalInventoryItem): string {
  if (isUncounted) return uncountedText;
  return reason ? countReasonLabel(reason) : "Conforme";
}

/** "Elena Rojas (sesión de Rosa Quispe)" where somebody else was signed in than the one who is named. */
export const auditorText = ({
  conductedByUserName,
  signedInUserName,
}: Pick<PhysicalInventorySession, "conductedByUserName" | "signedInUserName">): string =>
  signedInUserName ? `${conductedByUserName} (sesión de ${signedInUserName})` : conductedByUserName;

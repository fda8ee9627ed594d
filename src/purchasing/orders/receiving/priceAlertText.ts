/*
 * Puts one price alert into a sentence: the invoice against the order, then against the last
 * purchase if there was one, then the extra cost.
 */
import { formatMoney } from "#core/db/money/cents";
import type { PriceJumpAlert } from "#core/db/records/purchase";
import { formatPercentChange } from "../orderFormat";

/** "Arroz: S/ 37.10 contra S/ 36.00 del pedido (+3.1 %). Pagas S/ 5.50 más." */
export function priceAlertText(alert: PriceJumpAlert): string {
  const { productName, invoiceCents, orderedCents, lastCents, extraCents } = alert;
  const against = `${productName}: ${formatMoney(invoiceCents)} contra ${formatMoney(orderedCents)} del pedido (${formatPercentChange(alert.percentVsOrder)})`;
  const last =
    lastCents === undefined
      ? ""
      : ` y ${formatMoney(lastCents)} de la última compra (${formatPercentChange(alert.percentVsLast)})`;
  // 186 extra cents end the text with "Pagas S/ 1.86 más."; at 0 nothing is added.
  return against + last + (extraCents > 0 ? `. Pagas ${formatMoney(extraCents)} más.` : "");
}

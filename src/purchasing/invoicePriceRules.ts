import type { Soles } from "#core/db/money/cents";
import { parseNumberInput, roundTo } from "#core/db/money/numbers";
import { commaThousandsError, withoutCurrency } from "#core/db/money/soles";
import { receivedCostError } from "./reception/receivedDocumentRules";

/** What a line of a supplier's document says that one costs: "S/ 12.50", "24,58", or "1.4407" for a metre of cable. */
export const readInvoicePrice = (text: string): Soles => parseNumberInput(withoutCurrency(text));

/** What has to be put right about a typed price, or nothing. Receipts hold four decimals of it. */
export function invoicePriceError(text: string, unit?: string): string | undefined {
  const price = readInvoicePrice(text);
  return (
    commaThousandsError(withoutCurrency(text)) ??
    receivedCostError(price, unit) ??
    (roundTo(price, 4) === price ? undefined : "El precio admite hasta 4 decimales.")
  );
}

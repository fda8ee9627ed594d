import { displayDate, limaDate } from "#core/calendar";
import { moneyText, sumSoles } from "#core/db/money/soles";
import type { Sale, SaleCancellation } from "#core/db/records/sale";
import { saleTaxBreakdown, type TaxBreakdown } from "#pos/sales/saleTaxRules";
import { isDeclarableSale } from "./registerLineRules";

/** The registers list voided sales too: what their credit notes take back must be deducted. */
export interface CreditNote extends TaxBreakdown {
  /** FC01-3 del 12/01/2027 */
  readonly name: string;
  /** What it takes back, "factura F001-3": notes and facturas of a till share their series. */
  readonly document: string;
}

/** The note that counts, or still waits for its answer. Without a state it is never sent. */
export function creditNoteOf(
  cancellation: SaleCancellation | undefined,
  sale: Sale,
): CreditNote | null {
  const { creditNoteSeries, creditNoteStatus } = cancellation ?? {};
  if (!cancellation || !creditNoteSeries || !creditNoteStatus) return null;
  if (["RECHAZADO", "EXCEPCION", "SIMULADO"].includes(creditNoteStatus)) return null;
  if (!isDeclarableSale(sale)) return null;
  const { creditNoteCorrelative, cancelledAt } = cancellation;
  return {
    name: `${creditNoteSeries}-${creditNoteCorrelative} del ${displayDate(limaDate(cancelledAt))}`,
    document: `${sale.documentType.toLowerCase()} ${sale.series}-${sale.correlative}`,
    ...saleTaxBreakdown(sale),
  };
}

/** Null in a month without any. */
export function creditNotesText(notes: readonly CreditNote[]): string | null {
  if (notes.length === 0) return null;
  const count = notes.length === 1 ? "1 nota de crédito" : `${notes.length} notas de crédito`;
  const sum = (part: keyof TaxBreakdown) => moneyText(sumSoles(notes.map((note) => note[part])));
  return `Falta descontar ${count} por ${sum("total")} (base ${sum("base")}, IGV ${sum("igv")}): las ventas anuladas siguen sumadas aquí, y tu contador debe restarlas.`;
}

export const creditNoteLine = ({ name, document, base, igv, total }: CreditNote): string =>
  `${name}, anula la ${document}: base ${moneyText(base)}, IGV ${moneyText(igv)}, total ${moneyText(total)}`;

import type { Soles } from "#core/db/money/cents";
import { moneyText, sumSoles } from "#core/db/money/soles";
import type { VoidedSale } from "#pos/sales/corrections/correctionRules";
import { isDeclarableSale } from "./registerLineRules";

/** The registers list voided sales too: what their credit notes take back must be deducted. */
export interface MonthCreditNotes {
  readonly count: number;
  readonly total: Soles;
}

export function sumCreditNotes(voidedSales: readonly VoidedSale[]): MonthCreditNotes {
  const notes = voidedSales.filter(hasCreditNote);
  return {
    count: notes.length,
    total: sumSoles(notes.map(({ cancellation }) => cancellation.refundAmount)),
  };
}

/** One that counts, or still waits for its answer. Without a state it is never sent. */
const hasCreditNote = ({ cancellation, sale }: VoidedSale): boolean => {
  const { creditNoteSeries, creditNoteStatus } = cancellation;
  return (
    Boolean(creditNoteSeries && creditNoteStatus) &&
    !["RECHAZADO", "EXCEPCION", "SIMULADO"].includes(creditNoteStatus ?? "") &&
    (!sale || isDeclarableSale(sale))
  );
};

/** Null in a month without any. */
export function creditNotesText({ count, total }: MonthCreditNotes): string | null {
  if (count === 0) return null;
  const notes = count === 1 ? "1 nota de crédito" : `${count} notas de crédito`;
  return `Falta descontar ${notes} por ${moneyText(total)}: las ventas anuladas siguen sumadas aquí, y tu contador debe restarlas.`;
}

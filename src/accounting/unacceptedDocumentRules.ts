import { displayDate, limaDate } from "#core/calendar";
import { moneyText, sumSoles } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { isRefused } from "#einvoice/sending/serviceAnswerRules";
import { saleTaxBreakdown, type TaxBreakdown } from "#pos/sales/saleTaxRules";
import { isWaitingStatus } from "#pos/sales/sunatStatus/sunatStatusRules";
import { taxAmountsText } from "./creditNoteRules";
import { isTrialDocument } from "./registerLineRules";

/** A sold boleta or factura that SUNAT hasn't accepted. */
export interface UnacceptedDocument extends TaxBreakdown {
  /** Factura F001-3 del 12/01/2027 */
  readonly name: string;
  /** The register leaves it out. All others wait for an answer, and are declared meanwhile. */
  readonly isRefused: boolean;
}

/** Null for accepted ones, for trials and for what was voided. */
export function unacceptedDocumentOf(sale: Sale): UnacceptedDocument | null {
  const { documentType, series, correlative, createdAt, sunatStatus } = sale;
  if (sale.status !== "COMPLETED" || sale.isSimulation !== false || isTrialDocument(sale)) {
    return null;
  }
  if (!isWaitingStatus(sunatStatus) && !isRefused(sunatStatus)) return null;
  const kind = documentType === "FACTURA" ? "Factura" : "Boleta";
  return {
    name: `${kind} ${series}-${correlative} del ${displayDate(limaDate(createdAt))}`,
    isRefused: isRefused(sunatStatus),
    ...saleTaxBreakdown(sale),
  };
}

/** Null in a month without any. */
export function waitingDocumentsText(documents: readonly UnacceptedDocument[]): string | null {
  if (documents.length === 0) return null;
  const { amount, summed, review } = wordsFor(documents);
  return `SUNAT aún no aceptó ${amount}, que ${summed} aquí: ${review} en Ventas.`;
}

/** Null in a month without any. */
export function refusedDocumentsText(documents: readonly UnacceptedDocument[]): string | null {
  if (documents.length === 0) return null;
  const { amount, summed, review } = wordsFor(documents);
  return `SUNAT rechazó ${amount}, que no ${summed} aquí: ${review} en Ventas, «Rechazados».`;
}

function wordsFor(documents: readonly UnacceptedDocument[]) {
  const total = moneyText(sumSoles(documents.map((document) => document.total)));
  return documents.length === 1
    ? { amount: `1 comprobante por ${total}`, summed: "está sumado", review: "revísalo" }
    : {
        amount: `${documents.length} comprobantes por ${total}`,
        summed: "están sumados",
        review: "revísalos",
      };
}

export const unacceptedDocumentLine = (document: UnacceptedDocument): string =>
  `${document.name}: ${taxAmountsText(document)}`;

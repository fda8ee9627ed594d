import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { listedStoreName } from "#app/widgets/displayNameRules";
import type { Tenant } from "#core/db/records/tenant";
import type { AccountingPeriod } from "./accountingPeriodRules";
import { creditNoteLine, creditNotesText, refusedNotesText } from "./creditNoteRules";
import { leftOutText } from "./purchaseChoiceRules";
import { repeatedInvoiceText } from "./repeatedInvoiceRules";
import {
  refusedDocumentsText,
  unacceptedDocumentLine,
  waitingDocumentsText,
} from "./unacceptedDocumentRules";

/** The business declares once for all its stores: those of the same RUC whose figures stand elsewhere, by name. */
export const storesDeclaredTogether = (tenant: Tenant, stores: readonly Tenant[]): string[] =>
  storeGroupOf(tenant.id, stores)
    .filter(({ id, taxId }) => id !== tenant.id && (!taxId || taxId === tenant.taxId))
    .map((store) => listedStoreName(store, stores));

export interface PeriodWarning {
  readonly text: string;
  /** One by one, what the text sums up. */
  readonly details: readonly string[];
}

/** What the figures leave out or can't be sure of, so that nobody declares them as they are. On the screen and in the files. */
export function periodWarnings(period: AccountingPeriod): PeriodWarning[] {
  const { otherStores, leftOut, trialDocuments } = period;
  const creditNotes = period.creditNotes.filter(({ isRefused }) => !isRefused);
  const refusedNotes = period.creditNotes.filter(({ isRefused }) => isRefused);
  const waiting = period.unaccepted.filter(({ isRefused }) => !isRefused);
  const refused = period.unaccepted.filter(({ isRefused }) => isRefused);
  const stores =
    otherStores.length > 0
      ? `Estas cifras son solo de esta tienda. Con el mismo RUC también declara: ${otherStores.join(", ")}. Tu contador debe sumarlas en una sola declaración.`
      : null;
  const trials =
    trialDocuments > 0
      ? `No cuentan las boletas y facturas de prueba, que no tienen valor tributario: ${trialDocuments} en el mes.`
      : null;
  return [
    { text: stores, details: [] },
    { text: trials, details: [] },
    { text: waitingDocumentsText(waiting), details: waiting.map(unacceptedDocumentLine) },
    { text: refusedDocumentsText(refused), details: refused.map(unacceptedDocumentLine) },
    { text: creditNotesText(creditNotes), details: creditNotes.map(creditNoteLine) },
    { text: refusedNotesText(refusedNotes), details: refusedNotes.map(creditNoteLine) },
    { text: leftOutText(leftOut), details: [] },
    ...period.repeatedInvoices.map((one) => ({ text: repeatedInvoiceText(one), details: [] })),
  ].flatMap(({ text, details }) => (text === null ? [] : [{ text, details }]));
}

export const periodWarningLines = (period: AccountingPeriod): string[] =>
  periodWarnings(period).flatMap(({ text, details }) => [text, ...details]);

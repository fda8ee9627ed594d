import type { Sale, SaleCancellation, SunatStatus } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { issuesDemonstrations } from "#einvoice/billingModeRules";

/** 20601234567-01-F001-15.xml, as the tax authority names it. */
export const documentFileName = (
  { documentType, series, correlative }: Sale,
  taxId: string | undefined,
): string => fileName(taxId, documentType === "FACTURA" ? "01" : "03", series, correlative);

export const creditNoteFileName = (
  { creditNoteSeries, creditNoteCorrelative }: SaleCancellation,
  taxId: string | undefined,
): string => fileName(taxId, "07", creditNoteSeries, creditNoteCorrelative);

const fileName = (taxId: string | undefined, ...parts: readonly unknown[]): string =>
  `${[taxId || "SIN-RUC", ...parts].join("-")}.xml`;

/** Can it be downloaded? What the authority has judged lies in the cloud; it answers nothing for what it won't take. */
export function hasDocumentFile(sale: Sale, file: "xml" | "cdr"): boolean {
  if (file === "xml" ? sale.xmlContent : sale.cdrContent) return true;
  return sale.isSimulation === false && isJudged(sale.sunatStatus);
}

export const isJudged = (status: SunatStatus | undefined): boolean =>
  status === "ACEPTADO" || status === "OBSERVADO" || status === "RECHAZADO";

export function isDemonstration(sale: Sale): boolean {
  const { isSimulation, sunatCdrDescription = "", sunatCdrResponseCode } = sale;
  return (
    isSimulation ?? (sunatCdrDescription.includes("MODO DEMO") || sunatCdrResponseCode === "DEMO")
  );
}

/** Only a store that issues demonstrations gets one: a real sale never shows an acceptance that nobody gave. */
export const lacksDemonstration = (sale: Sale, store: Tenant | null): boolean =>
  store !== null &&
  issuesDemonstrations(store) &&
  sale.isSimulation !== false &&
  !(sale.sunatHash && sale.xmlContent);

import type { Sale } from "#core/db/records/sale";
import { isSimulationSeries } from "#einvoice/documentSeriesRules";

/**
 * What a receipt may claim about its electronic document. SIGNED: nobody has accepted or rejected it yet.
 * PENDING: it still has to be signed. TEST, DEMO and SIMULATED have no value; the first is a document all the same.
 */
export type FiscalState =
  "ACCEPTED" | "SIGNED" | "PENDING" | "REJECTED" | "TEST" | "DEMO" | "SIMULATED";

export type FiscalFields = Pick<
  Sale,
  | "isSimulation"
  | "sunatStatus"
  | "sunatHash"
  | "sunatQrData"
  | "sunatCdrDescription"
  | "sunatCdrResponseCode"
  | "series"
  | "isTestDocument"
>;

export const simulationNotice = "SIMULACION - SIN VALOR TRIBUTARIO";

export const pendingExplanation =
  "Se firmará y enviará a SUNAT al volver la conexión. Solicite la reimpresión con código QR.";

export function fiscalStateOf(sale: FiscalFields): FiscalState {
  const { sunatStatus, sunatHash, sunatQrData } = sale;
  // The series decides from the start: a till with a key prints before anybody has answered.
  if (sunatStatus === "SIMULADO" || isSimulationSeries(sale.series)) return "SIMULATED";
  if (isDemoSale(sale)) return "DEMO";
  if (sunatStatus === "RECHAZADO" || sunatStatus === "EXCEPCION") return "REJECTED";
  if (sale.isTestDocument) return "TEST";
  if (sunatStatus === "ACEPTADO" || sunatStatus === "OBSERVADO") return "ACCEPTED";
  return sunatHash && sunatQrData ? "SIGNED" : "PENDING";
}

/** Whether the receipt will show a code that isn't there yet: who signs the document hasn't done so. */
export const lacksCode = (sale: FiscalFields & Pick<Sale, "documentType">): boolean =>
  sale.documentType !== "NOTA_VENTA" &&
  !sale.sunatQrData &&
  ["PENDING", "TEST"].includes(fiscalStateOf(sale));

/** Sales that don't say it themselves are told by the answer to their document. */
export function isDemoSale(sale: FiscalFields): boolean {
  const { isSimulation, sunatCdrDescription = "", sunatCdrResponseCode } = sale;
  if (isSimulation !== undefined) return isSimulation;
  return (
    /MODO DEMO|EMULACION/.test(sunatCdrDescription) ||
    !sunatCdrResponseCode ||
    sunatCdrResponseCode === "DEMO"
  );
}

/** Whether the receipt shows the code and the hash of an electronic document. */
export function isFiscalReceipt(sale: FiscalFields & Pick<Sale, "documentType">): boolean {
  if (sale.documentType === "NOTA_VENTA") return false;
  const state = fiscalStateOf(sale);
  return state === "TEST" ? Boolean(sale.sunatQrData) : ["ACCEPTED", "SIGNED"].includes(state);
}

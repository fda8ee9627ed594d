import { saveOrShareFile } from "#app/host/saveOrShareFile";
import { saveWorkbookFile } from "#documents/workbook/saveWorkbookFile";
import type { AccountingPeriod } from "./accountingPeriodRules";
import {
  type ExportFile,
  getFullBundle,
  getSireComprasFile,
  getSireVentasFile,
  zipForSire,
} from "./files/accountingFiles";
import {
  buildPurchasesRegisterWorkbook,
  buildSalesRegisterWorkbook,
  type NamedWorkbook,
} from "./files/registerWorkbookRules";
import { buildTaxSettlementWorkbook } from "./files/settlementFileRules";

/** What somebody can take from the screen. */
export type AccountingDownload =
  | "SALES_TEXT"
  | "SALES_ZIP"
  | "SALES_EXCEL"
  | "PURCHASES_TEXT"
  | "PURCHASES_ZIP"
  | "PURCHASES_EXCEL"
  | "SETTLEMENT_EXCEL"
  | "BUNDLE";

interface Download {
  readonly make: (period: AccountingPeriod) => ExportFile | NamedWorkbook;
  readonly doneText: (filename: string) => string;
}

const downloads: Readonly<Record<AccountingDownload, Download>> = {
  SALES_TEXT: {
    make: getSireVentasFile,
    doneText: (filename) => `Archivo SIRE RVIE descargado: ${filename}`,
  },
  SALES_ZIP: {
    make: (period) => zipForSire(getSireVentasFile(period)),
    doneText: () => "Archivo ZIP oficial SIRE RVIE descargado para SUNAT.",
  },
  SALES_EXCEL: {
    make: (period) => buildSalesRegisterWorkbook(period, new Date()),
    doneText: (filename) => `Reporte Excel de Ventas descargado: ${filename}`,
  },
  PURCHASES_TEXT: {
    make: getSireComprasFile,
    doneText: (filename) => `Archivo SIRE RCE descargado: ${filename}`,
  },
  PURCHASES_ZIP: {
    make: (period) => zipForSire(getSireComprasFile(period)),
    doneText: () => "Archivo ZIP oficial SIRE RCE descargado para SUNAT.",
  },
  PURCHASES_EXCEL: {
    make: (period) => buildPurchasesRegisterWorkbook(period, new Date()),
    doneText: (filename) => `Reporte Excel de Compras descargado: ${filename}`,
  },
  SETTLEMENT_EXCEL: {
    make: (period) => buildTaxSettlementWorkbook(period, new Date()),
    doneText: (filename) => `Hoja de Liquidación F621 descargada: ${filename}`,
  },
  BUNDLE: {
    make: getFullBundle,
    doneText: () => "Paquete mensual completo descargado con éxito para tu contador.",
  },
};

/** Hands a file over and answers the sentence that says so; null when the person closed the share sheet. */
export async function downloadFromPeriod(
  kind: AccountingDownload,
  period: AccountingPeriod,
): Promise<string | null> {
  const { make, doneText } = downloads[kind];
  const file = make(period);
  const outcome =
    "workbook" in file
      ? await saveWorkbookFile(file.workbook, file.filename)
      : await saveOrShareFile(file);
  if (outcome === "unsupported") throw new Error("Este navegador no permite descargar archivos.");
  return outcome === "cancelled" ? null : doneText(file.filename);
}

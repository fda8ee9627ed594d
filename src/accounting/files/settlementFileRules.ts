import { formatFixed, multiplyRounded } from "#core/db/money/numbers";
import { formatSoles } from "#core/db/money/soles";
import type { ColumnSpec, SheetRow } from "#documents/workbook/workbookRules";
import {
  type AccountingPeriod,
  declaringStoreName,
  rucOrPlaceholder,
} from "../accountingPeriodRules";
import { periodWarningLines } from "../periodWarningRules";
import type { TaxRegime, TaxSummary } from "../taxSummaryRules";
import { fileBusinessName, type NamedWorkbook, registerSheetTitle } from "./registerWorkbookRules";
import { csvContent, csvLine, csvText, type TextFile, underscored } from "./textFileRules";

/** What the business will owe, as a sheet for whoever fills in form 621. */
export function buildTaxSettlementCsv(period: AccountingPeriod): TextFile {
  const { tenant, summary } = period;
  const storeName = declaringStoreName(tenant, period.otherStores);
  const amountLine = (concept: string, amount: number | string) =>
    csvLine(concept, "", "", "", typeof amount === "number" ? formatSoles(amount) : amount);
  return {
    filename: `${fileStart}${underscored(tenant.tradeName ?? "")}_${underscored(summary.periodLabel)}.csv`,
    content: csvContent([
      csvLine("EMPRESA", csvText(tenant.tradeName || tenant.businessName)),
      ...(storeName ? [csvLine("TIENDA", csvText(storeName))] : []),
      csvLine("RUC", csvText(rucOrPlaceholder(tenant))),
      csvLine("PERIODO FISCAL", summary.periodLabel),
      csvLine("REGIMEN TRIBUTARIO", csvRegimeLabels[summary.regime]),
      "",
      "CONCEPTO;CANTIDAD_DOCS;BASE_IMPONIBLE_PEN;IGV_18_PEN;TOTAL_PEN",
      csvLine(
        "VENTAS DEL PERIODO (RVIE)",
        summary.salesCount,
        formatSoles(summary.totalSalesBase),
        formatSoles(summary.totalSalesIgv),
        formatSoles(summary.totalSalesAmount),
      ),
      csvLine(
        "COMPRAS ACREDITADAS (RCE)",
        summary.purchasesCount,
        formatSoles(summary.totalPurchasesBase),
        formatSoles(summary.totalPurchasesIgv),
        formatSoles(summary.totalPurchasesAmount),
      ),
      "",
      "DETERMINACION DE TRIBUTOS SUNAT (FORMULARIO VIRTUAL 621)",
      amountLine("DEBITO FISCAL (IGV VENTAS)", summary.totalSalesIgv),
      amountLine("CREDITO FISCAL (IGV COMPRAS)", summary.totalPurchasesIgv),
      amountLine("IGV NETO RESULTANTE", summary.netIgvPayable),
      amountLine(
        "ESTADO IGV",
        summary.netIgvPayable > 0 ? "A PAGAR A SUNAT" : "SALDO A FAVOR DEL NEGOCIO",
      ),
      amountLine(
        `PAGO A CUENTA IMPUESTO A LA RENTA (${incomeTaxPercent(summary)}%)`,
        summary.estimatedIncomeTax,
      ),
      amountLine("TOTAL ESTIMADO A TRIBUTAR A SUNAT", summary.totalEstimatedTaxes),
      ...periodWarningLines(period).map((warning) => csvLine("OJO", csvText(warning))),
    ]),
  };
}

const fileStart = "Liquidacion_Impuestos_F621_";

const csvRegimeLabels: Readonly<Record<TaxRegime, string>> = {
  RER: "Regimen Especial (RER)",
  MYPE: "Regimen MYPE Tributario",
  GENERAL: "Regimen General",
};

/** 1.5 */
export const incomeTaxPercent = ({ incomeTaxRate }: TaxSummary): string =>
  formatFixed(multiplyRounded(incomeTaxRate, 100, 1), 1);

export function buildTaxSettlementWorkbook(period: AccountingPeriod, now: Date): NamedWorkbook {
  const { tenant, summary } = period;
  return {
    filename: `${fileStart}${fileBusinessName(tenant)}_${underscored(summary.periodLabel)}.xlsx`,
    workbook: {
      title: "Liquidación de impuestos F621",
      sheets: [
        {
          name: "F621",
          title: registerSheetTitle(
            period,
            `Liquidación F621, ${regimeLabels[summary.regime]}`,
            now,
          ),
          columns: settlementColumns,
          rows: [
            ...settlementRows(summary),
            ...periodWarningLines(period).map((concepto) => ({ concepto })),
          ],
          totals: false,
        },
      ],
    },
  };
}

const regimeLabels: Readonly<Record<TaxRegime, string>> = {
  RER: "Régimen Especial (RER)",
  MYPE: "Régimen MYPE Tributario",
  GENERAL: "Régimen General",
};

const settlementColumns: readonly ColumnSpec[] = [
  { key: "concepto", header: "Concepto", kind: "text", width: 44 },
  { key: "documentos", header: "Documentos", kind: "integer", total: "none" },
  { key: "base", header: "Base imponible", kind: "money", total: "none" },
  { key: "igv", header: "IGV", kind: "money", total: "none" },
  { key: "monto", header: "Monto", kind: "money", total: "none" },
];

const settlementRows = (summary: TaxSummary): SheetRow[] => [
  {
    concepto: "Ventas del periodo (RVIE)",
    documentos: summary.salesCount,
    base: summary.totalSalesBase,
    igv: summary.totalSalesIgv,
    monto: summary.totalSalesAmount,
  },
  {
    concepto: "Compras acreditadas (RCE)",
    documentos: summary.purchasesCount,
    base: summary.totalPurchasesBase,
    igv: summary.totalPurchasesIgv,
    monto: summary.totalPurchasesAmount,
  },
  { concepto: "Débito fiscal (IGV de ventas)", monto: summary.totalSalesIgv },
  { concepto: "Crédito fiscal (IGV de compras)", monto: summary.totalPurchasesIgv },
  {
    concepto:
      summary.netIgvPayable > 0
        ? "IGV neto a pagar a SUNAT"
        : "IGV neto, saldo a favor del negocio",
    monto: summary.netIgvPayable,
  },
  {
    concepto: `Pago a cuenta del Impuesto a la Renta (${multiplyRounded(summary.incomeTaxRate, 100, 1)}%)`,
    monto: summary.estimatedIncomeTax,
  },
  { concepto: "Total estimado a pagar a SUNAT", monto: summary.totalEstimatedTaxes },
];

import { formatSoles } from "#core/db/money/soles";
import type { AccountingPeriod } from "../accountingPeriodRules";
import { registerState, type SirePurchaseLine, type SireSalesLine } from "../registerLineRules";
import { monthName } from "../taxMonthRules";
import { csvContent, csvLine, csvName, csvText, type TextFile, underscored } from "./textFileRules";

export const buildSalesRegisterCsv = (period: AccountingPeriod): TextFile => ({
  filename: registerName("Registro_Ventas", period),
  content: csvContent([salesHeader, ...period.sales.map(salesCsvLine)]),
});

export const buildPurchasesRegisterCsv = (period: AccountingPeriod): TextFile => ({
  filename: registerName("Registro_Compras", period),
  content: csvContent([purchasesHeader, ...period.purchases.map(purchaseCsvLine)]),
});

const registerName = (register: string, period: AccountingPeriod): string =>
  `${register}_${underscored(period.tenant.tradeName ?? "")}_${monthName(period)}_${period.year}.csv`;

const salesHeader = csvLine(
  ...["PERIODO", "FECHA_EMISION", "TIPO_COMPROBANTE", "SERIE", "CORRELATIVO"],
  ...["TIPO_DOC_CLIENTE", "NUMERO_DOC_CLIENTE", "RAZON_SOCIAL_CLIENTE"],
  ...["BASE_GRAVADA_PEN", "IGV_18_PEN", "TOTAL_PEN", "MONEDA", "ESTADO", "CAR_SUNAT"],
);

const salesCsvLine = (line: SireSalesLine): string =>
  csvLine(
    line.period,
    line.issueDate,
    line.docType === "01" ? "Factura" : "Boleta",
    csvText(line.series),
    line.correlative,
    { "6": "RUC", "1": "DNI" }[line.customerDocType as string] ?? "Sin Doc",
    csvText(line.customerDocNumber),
    csvName(line.customerName),
    formatSoles(line.taxableBase),
    formatSoles(line.igvAmount),
    formatSoles(line.totalAmount),
    line.currency,
    registerState(line, "Aceptado"),
    csvText(line.carSunat),
  );

const purchasesHeader = csvLine(
  ...["PERIODO", "FECHA_EMISION", "TIPO_COMPROBANTE", "SERIE", "CORRELATIVO"],
  ...["RUC_PROVEEDOR", "RAZON_SOCIAL_PROVEEDOR"],
  ...["BASE_GRAVADA_PEN", "CREDITO_FISCAL_IGV_PEN", "TOTAL_PEN", "CAR_SUNAT"],
);

const purchaseCsvLine = (line: SirePurchaseLine): string =>
  csvLine(
    line.period,
    line.issueDate,
    "Factura",
    csvText(line.series),
    csvText(line.correlative),
    csvText(line.supplierRuc),
    csvName(line.supplierName),
    formatSoles(line.taxableBase),
    formatSoles(line.igvAmount),
    formatSoles(line.totalAmount),
    csvText(line.carSunat),
  );

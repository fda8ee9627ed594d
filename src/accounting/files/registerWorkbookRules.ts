import { businessDisplayName } from "#app/widgets/displayNameRules";
import type { CustomerDocumentType } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { exportPeriodLabel } from "#documents/excelExport/exportPeriodRules";
import type {
  ColumnSpec,
  SheetRow,
  SheetTitle,
  WorkbookSpec,
} from "#documents/workbook/workbookRules";
import { type AccountingPeriod, declaringStoreName } from "../accountingPeriodRules";
import { registerState, type SirePurchaseLine, type SireSalesLine } from "../registerLineRules";
import { monthName } from "../taxMonthRules";
import { underscored } from "./textFileRules";

export interface NamedWorkbook {
  readonly filename: string;
  readonly workbook: WorkbookSpec;
}

export const buildSalesRegisterWorkbook = (period: AccountingPeriod, now: Date): NamedWorkbook => ({
  filename: registerName("Registro_Ventas", period),
  workbook: {
    title: "Registro de ventas",
    sheets: [
      {
        name: "VENTAS",
        title: registerSheetTitle(period, "Registro de ventas (RVIE)", now),
        columns: salesColumns,
        rows: period.sales.map(salesRow),
      },
    ],
  },
});

export const buildPurchasesRegisterWorkbook = (
  period: AccountingPeriod,
  now: Date,
): NamedWorkbook => ({
  filename: registerName("Registro_Compras", period),
  workbook: {
    title: "Registro de compras",
    sheets: [
      {
        name: "COMPRAS",
        title: registerSheetTitle(period, "Registro de compras (RCE)", now),
        columns: purchaseColumns,
        rows: period.purchases.map(purchaseRow),
      },
    ],
  },
});

export const registerSheetTitle = (
  { tenant, year, month, otherStores }: AccountingPeriod,
  report: string,
  generatedAt: Date,
): SheetTitle => ({
  business: businessDisplayName(tenant, "Mi negocio"),
  report,
  store: [declaringStoreName(tenant, otherStores), tenant.taxId && `RUC ${tenant.taxId}`]
    .filter(Boolean)
    .join(" · "),
  period: exportPeriodLabel({ kind: "MONTH", year, month: month - 1 }),
  generatedAt,
});

export const fileBusinessName = ({ tradeName, businessName }: Tenant): string =>
  underscored(tradeName || businessName || "Negocio");

const registerName = (register: string, period: AccountingPeriod): string =>
  `${register}_${fileBusinessName(period.tenant)}_${monthName(period)}_${period.year}.xlsx`;

const documentColumns: readonly ColumnSpec[] = [
  { key: "periodo", header: "Periodo", kind: "text" },
  { key: "fecha", header: "Fecha de emisión", kind: "date" },
  { key: "tipo", header: "Tipo", kind: "text" },
  { key: "serie", header: "Serie", kind: "text" },
  { key: "numero", header: "Número", kind: "text" },
];

const salesColumns: readonly ColumnSpec[] = [
  ...documentColumns,
  { key: "tipo_doc", header: "Doc. cliente", kind: "text" },
  { key: "documento", header: "Número de documento", kind: "text" },
  { key: "cliente", header: "Cliente o razón social", kind: "text", width: 30 },
  { key: "base", header: "Base gravada", kind: "money" },
  { key: "igv", header: "IGV", kind: "money" },
  { key: "total", header: "Total", kind: "money" },
  { key: "moneda", header: "Moneda", kind: "text" },
  { key: "estado", header: "Estado", kind: "text" },
  { key: "car", header: "CAR SUNAT", kind: "text" },
];

const customerDocuments: Readonly<Record<CustomerDocumentType | "0", string>> = {
  "0": "Sin documento",
  "1": "DNI",
  "4": "Carné de extranjería",
  "6": "RUC",
  "7": "Pasaporte",
};

const salesRow = (line: SireSalesLine): SheetRow => ({
  ...rowOf(line),
  tipo_doc: customerDocuments[line.customerDocType],
  documento: line.customerDocNumber,
  cliente: line.customerName,
  moneda: line.currency,
  estado: registerState(line, "Válido"),
});

const purchaseColumns: readonly ColumnSpec[] = [
  ...documentColumns,
  { key: "ruc", header: "RUC del proveedor", kind: "text" },
  { key: "proveedor", header: "Proveedor", kind: "text", width: 30 },
  { key: "base", header: "Base gravada", kind: "money" },
  { key: "igv", header: "IGV (crédito fiscal)", kind: "money" },
  { key: "total", header: "Total", kind: "money" },
  { key: "car", header: "CAR SUNAT", kind: "text" },
];

const purchaseRow = (line: SirePurchaseLine): SheetRow => ({
  ...rowOf(line),
  ruc: line.supplierRuc,
  proveedor: line.supplierName,
});

const rowOf = (line: SireSalesLine | SirePurchaseLine): SheetRow => ({
  periodo: line.period,
  fecha: line.issueDate.split("/").reverse().join("-"),
  tipo: line.docType === "01" ? "Factura" : "Boleta",
  serie: line.series,
  numero: line.correlative,
  base: line.taxableBase,
  igv: line.igvAmount,
  total: line.totalAmount,
  car: line.carSunat,
});

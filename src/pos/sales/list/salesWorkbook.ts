import { limaDate } from "#core/calendar";
import type { Sale } from "#core/db/records/sale";
import { mapInTurns } from "#core/inTurns";
import { saveWorkbookFile } from "#documents/workbook/saveWorkbookFile";
import type {
  ColumnSpec,
  SheetRow,
  SheetTitle,
  WorkbookSpec,
} from "#documents/workbook/workbookRules";
import { sumLineDiscounts } from "../discountRules";
import { saleTaxBreakdown } from "../saleTaxRules";
import { documentTypeLabels, paymentMethodLabels, saleNumber } from "../saleTextRules";
import { inOrderOfIssue } from "./salesFilterRules";

type SalesTitle = Omit<SheetTitle, "generatedAt"> & Partial<Pick<SheetTitle, "generatedAt">>;

/** Makes a workbook of the given sales and hands it over. "cancelled" when the person closed the share sheet. */
export async function exportSalesWorkbook(
  sales: readonly Sale[],
  title: SalesTitle,
  filePrefix = "ventas",
) {
  const filename = `${filePrefix}_${limaDate(new Date())}.xlsx`;
  return saveWorkbookFile(await buildSalesWorkbook(sales, title), filename);
}

/** One row for each sale, the oldest first, also for the cancelled ones. */
export async function buildSalesWorkbook(
  sales: readonly Sale[],
  title: SalesTitle,
): Promise<WorkbookSpec> {
  const sheet = {
    name: "VENTAS",
    title: { generatedAt: new Date(), ...title },
    columns,
    rows: await mapInTurns([...sales].sort(inOrderOfIssue), saleRow),
  };
  return { title: title.report, sheets: [sheet] };
}

const columns: readonly ColumnSpec[] = [
  { key: "fecha", header: "Fecha", kind: "datetime" },
  { key: "comprobante", header: "Comprobante", kind: "text" },
  { key: "tipo", header: "Tipo", kind: "text" },
  { key: "cliente", header: "Cliente o razón social", kind: "text", width: 28 },
  { key: "documento", header: "Documento o RUC", kind: "text" },
  { key: "cajero", header: "Cajero", kind: "text" },
  { key: "medio", header: "Medio de pago", kind: "text" },
  { key: "estado", header: "Estado", kind: "text" },
  { key: "subtotal", header: "Subtotal gravado", kind: "money" },
  { key: "igv", header: "IGV", kind: "money" },
  { key: "descuento", header: "Descuento", kind: "money" },
  { key: "total", header: "Total", kind: "money" },
  { key: "anulado", header: "Importe anulado", kind: "money" },
];

function saleRow(sale: Sale): SheetRow {
  const { base, igv, total } = saleTaxBreakdown(sale);
  // Whoever adds up a column gets what was collected.
  const isCharged = sale.status === "COMPLETED";
  return {
    fecha: sale.createdAt,
    comprobante: saleNumber(sale),
    tipo: documentTypeLabels[sale.documentType] ?? sale.documentType,
    cliente: sale.customerBusinessName || "Público general",
    documento: sale.customerDocumentNumber,
    cajero: sale.cashierName,
    medio: paymentMethodLabels[sale.paymentMethod] ?? sale.paymentMethod,
    estado: isCharged ? "Cobrado" : "Anulado",
    subtotal: isCharged ? base : 0,
    igv: isCharged ? igv : 0,
    descuento: isCharged ? sumLineDiscounts(sale.items ?? []) : 0,
    total: isCharged ? total : 0,
    anulado: isCharged ? 0 : total,
  };
}

/*
 * Describes to the Excel export how a stock card becomes a sheet: its columns, the time that dates
 * a row, and the cells made from it. The column keys and the keys that kardexExportRow returns are
 * the same names and have to change together.
 */
import { centsToSoles } from "#core/db/money/cents";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { SheetRow } from "#documents/workbook/workbookRules";
import { type KardexRow, kardexMovementLabels } from "./kardexRules";

export const kardexExportDefinition = (productName: string): ExportDefinition<KardexRow> => ({
  report: `Kardex de ${productName}`,
  filePrefix: "kardex",
  columns: [
    { key: "fecha", header: "Fecha", kind: "datetime" },
    { key: "movimiento", header: "Movimiento", kind: "text", width: 20 },
    { key: "documento", header: "Documento", kind: "text", width: 28 },
    { key: "entrada", header: "Entrada", kind: "quantity" },
    { key: "salida", header: "Salida", kind: "quantity" },
    { key: "saldo", header: "Saldo", kind: "quantity", total: "none" },
    { key: "costo", header: "Costo unitario", kind: "cost" },
    { key: "valor", header: "Saldo valorizado", kind: "money", total: "none" },
  ],
  dateOf: ({ at }) => at,
  toRows: (rows) => rows.map(kardexExportRow),
});

function kardexExportRow(row: KardexRow): SheetRow {
  // An opening row moves nothing and carries 0 both ways; null stands in its cells instead of that
  // 0.
  const isOpening = row.kind === "OPENING";
  // The card counts value in cents and the sheet in soles: 5808 becomes 58.08.
  return {
    fecha: row.at,
    movimiento: kardexMovementLabels[row.kind],
    documento: row.document,
    entrada: isOpening ? null : row.entry,
    salida: isOpening ? null : row.exit,
    saldo: row.balance,
    costo: row.unitCost,
    valor: centsToSoles(row.valueCents),
  };
}

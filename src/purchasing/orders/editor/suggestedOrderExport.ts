import { centsToSoles, multiplyCents } from "#core/db/money/cents";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import { costChangePercent } from "../orderCostRules";
import { formatPercentChange } from "../orderFormat";
import type { ReorderRow } from "../suggestion/reorderRowRules";

/** A product that is ordered. */
export interface SuggestedOrderEntry {
  readonly row: ReorderRow;
  readonly packs: number;
  readonly storeName: string;
}

export const suggestedOrderExport: ExportDefinition<SuggestedOrderEntry> = {
  report: "Pedido sugerido",
  filePrefix: "pedido",
  snapshot: { sheetName: "PEDIDO", emptyMessage: "Sin productos" },
  columns: [
    { key: "codigo", header: "Producto (código)", kind: "text" },
    { key: "descripcion", header: "Descripción", kind: "text", width: 36 },
    { key: "tienda", header: "Tienda", kind: "text", width: 20 },
    { key: "stock", header: "Stock", kind: "quantity", total: "none" },
    { key: "venta", header: "Venta promedio diaria", kind: "quantity", total: "none" },
    { key: "sugerido", header: "Sugerido", kind: "quantity", total: "none" },
    { key: "cantidad", header: "Cantidad a pedir", kind: "quantity", total: "none" },
    { key: "udm", header: "UdM", kind: "text" },
    { key: "precio", header: "Precio", kind: "money", total: "none" },
    { key: "variacion", header: "Variación", kind: "text" },
    { key: "subtotal", header: "Subtotal", kind: "money" },
  ],
  dateOf: () => null,
  toRows: (entries) =>
    entries.map(({ row, packs, storeName }) => {
      const change = costChangePercent(row.costCents, row.previousCostCents);
      return {
        codigo: row.code,
        descripcion: row.name,
        tienda: storeName,
        stock: row.stock,
        venta: row.dailyAverage,
        sugerido: row.suggestedPacks,
        cantidad: packs,
        udm: row.packLabel,
        precio: centsToSoles(row.costCents),
        variacion: change === undefined ? "" : formatPercentChange(change),
        subtotal: centsToSoles(multiplyCents(row.costCents, packs)),
      };
    }),
};

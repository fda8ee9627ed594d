import { roundCost } from "#catalog/unitCostRules";
import { multiplyRounded, roundTo } from "#core/db/money/numbers";
import { readableOrZero } from "#core/db/money/soles";
import type { RawMaterial } from "#core/db/records/product";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { ColumnSpec } from "#documents/workbook/workbookRules";
import { materialStatusLabels, materialStatusOf } from "./rawMaterialStockRules";

const costColumns: readonly ColumnSpec[] = [
  { key: "costo", header: "Costo unitario", kind: "cost" },
  { key: "valor", header: "Valorización", kind: "money" },
];

/** What a bakery bakes with, as it is now. Only administrators see what it costs. */
export const rawMaterialsExport = (showsCosts: boolean): ExportDefinition<RawMaterial> => ({
  report: "Materias primas",
  filePrefix: "materias_primas",
  columns: [
    { key: "insumo", header: "Insumo", kind: "text", width: 34 },
    { key: "categoria", header: "Categoría", kind: "text" },
    { key: "stock", header: "Stock actual", kind: "quantity", total: "none" },
    { key: "minimo", header: "Alerta mínima", kind: "quantity", total: "none" },
    { key: "unidad", header: "Unidad", kind: "text" },
    ...(showsCosts ? costColumns : []),
    { key: "estado", header: "Estado", kind: "text" },
  ],
  dateOf: () => null,
  toRows: (materials) =>
    materials.map((material) => {
      const { name, category, currentStock, minStockAlert, unitOfMeasure, costPerUnit } = material;
      const cost = readableOrZero(costPerUnit);
      return {
        insumo: name,
        categoria: category || "General",
        stock: roundTo(currentStock, 3),
        minimo: minStockAlert,
        unidad: unitOfMeasure,
        ...(showsCosts && {
          costo: roundCost(cost),
          valor: multiplyRounded(cost, currentStock, 2),
        }),
        estado: materialStatusLabels[materialStatusOf(material)],
      };
    }),
  snapshot: { sheetName: "MATERIAS PRIMAS", emptyMessage: "Sin insumos" },
});

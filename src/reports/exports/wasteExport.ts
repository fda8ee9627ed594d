import { toCents } from "#core/db/money/cents";
import type { StockAdjustment } from "#core/db/records/stock";
import { categoryMoneyChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { ColumnSpec } from "#documents/workbook/workbookRules";
import { computeWasteMetrics } from "../metrics/wasteMetricRules";
import { fractionOf } from "./fractionRules";

const sums: readonly ColumnSpec[] = [
  { key: "registros", header: "Registros", kind: "integer" },
  { key: "unidades", header: "Unidades", kind: "quantity" },
  { key: "costo", header: "Costo", kind: "money" },
];

const reasonsOf = (losses: readonly StockAdjustment[]) =>
  computeWasteMetrics(losses).wasteByReason.filter(({ records }) => records > 0);

export const wasteExport: ExportDefinition<StockAdjustment> = {
  report: "Análisis de mermas",
  filePrefix: "reporte_mermas",
  columns: [
    { key: "motivo", header: "Motivo", kind: "text", width: 26 },
    ...sums,
    { key: "participacion", header: "Participación", kind: "percent", total: "none" },
  ],
  dateOf: ({ createdAt }) => createdAt,
  toRows(losses) {
    const { totalWasteCost } = computeWasteMetrics(losses);
    return reasonsOf(losses)
      .sort((a, b) => b.total - a.total)
      .map(({ label, records, count, total }) => ({
        motivo: label,
        registros: records,
        unidades: count,
        costo: total,
        participacion: fractionOf(total, totalWasteCost),
      }));
  },
  summary: {
    columns: [{ key: "mes", header: "Mes", kind: "text" }, ...sums],
    row({ name }, losses) {
      const { wasteRecordsCount, totalWasteUnits, totalWasteCost } = computeWasteMetrics(losses);
      return {
        mes: name,
        registros: wasteRecordsCount,
        unidades: totalWasteUnits,
        costo: totalWasteCost,
      };
    },
  },
  charts: [
    {
      id: "por_motivo",
      label: "Costo por motivo",
      kinds: ["pie", "doughnut", "bar"],
      build: (losses, kind) =>
        categoryMoneyChart(
          reasonsOf(losses),
          kind,
          { title: "Costo por motivo", categoryHeader: "Motivo", seriesName: "Costo" },
          ({ label }) => label,
          ({ total }) => toCents(total),
        ),
    },
  ],
};

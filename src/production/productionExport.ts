/*
 * Defines the Excel export of production runs: detail rows, a summary by month and a chart by
 * product. loadRuns picks the runs of a period and sorts the new array that the filter made, so
 * the caller's list keeps its order. The definition itself holds only columns and functions that
 * turn runs into values.
 */
import { roundCost } from "#catalog/unitCostRules";
import { inTimeOrder } from "#core/calendar";
import { centsToSoles, sumCents, toCentsOrZero } from "#core/db/money/cents";
import { finiteOrZero, fromMilliUnits, toMilliUnits } from "#core/db/money/numbers";
import { roundSoles } from "#core/db/money/soles";
import type { ProductionRun } from "#core/db/records/production";
import { categoryQuantityChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import { type ExportRange, isInRange } from "#documents/excelExport/exportPeriodRules";

/** Those of a period, the oldest first. */
export const loadRuns = (runs: readonly ProductionRun[], range: ExportRange): ProductionRun[] =>
  runs
    .filter(({ producedAt }) => isInRange(producedAt, range))
    .sort((a, b) => inTimeOrder(a.producedAt, b.producedAt));

/**
 * Each column's key is also a property of the rows built below, in the detail and in the summary
 * alike; rename both together.
 */
export const productionExport: ExportDefinition<ProductionRun> = {
  report: "Producción",
  filePrefix: "produccion",
  columns: [
    { key: "fecha", header: "Fecha", kind: "datetime" },
    { key: "receta", header: "Receta", kind: "text", width: 28 },
    { key: "producto", header: "Producto", kind: "text", width: 30 },
    { key: "tandas", header: "Tandas", kind: "quantity" },
    { key: "unidades", header: "Unidades producidas", kind: "quantity" },
    { key: "costo_unitario", header: "Costo unitario", kind: "cost" },
    { key: "costo_total", header: "Costo total", kind: "money" },
    { key: "responsable", header: "Responsable", kind: "text" },
    { key: "notas", header: "Notas", kind: "text", width: 30 },
  ],
  // The same time by which loadRuns filters and sorts.
  dateOf: ({ producedAt }) => producedAt,
  // Missing notes become an empty text, so each row has a value for each column.
  toRows: (runs) =>
    runs.map((run) => ({
      fecha: run.producedAt,
      receta: run.recipeName,
      producto: run.productName,
      tandas: finiteOrZero(run.batchesProduced),
      unidades: finiteOrZero(run.unitsProduced),
      costo_unitario: roundCost(run.unitCost),
      costo_total: roundSoles(run.totalProductionCost),
      responsable: run.producedByName,
      notas: run.notes ?? "",
    })),
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      { key: "hornadas", header: "Hornadas", kind: "integer" },
      { key: "unidades", header: "Unidades producidas", kind: "quantity" },
      { key: "costo", header: "Costo total", kind: "money" },
    ],
    // Quantities are added as thousandths and money as cents, because whole numbers add up exactly
    // where 0.1 + 0.2 does not. `hornadas` counts runs, not batches: a run of 3 batches adds 1.
    row: ({ name }, runs) => ({
      mes: name,
      hornadas: runs.length,
      unidades: fromMilliUnits(sumCents(runs.map((run) => toMilliUnits(run.unitsProduced)))),
      costo: centsToSoles(sumCents(runs.map((run) => toCentsOrZero(run.totalProductionCost)))),
    }),
  },
  charts: [
    {
      id: "por_producto",
      label: "Unidades por producto",
      kinds: ["bar", "pie", "doughnut"],
      // Grouped by the name kept in the run, so runs from before a product was renamed stay under
      // the old name.
      build: (runs, kind) =>
        categoryQuantityChart(
          runs,
          kind,
          { title: "Unidades por producto", categoryHeader: "Producto", seriesName: "Unidades" },
          ({ productName }) => productName,
          ({ unitsProduced }) => unitsProduced,
        ),
    },
  ],
};

/*
 * Defines the Excel export of finished counts: detail rows, a monthly summary and a chart by
 * category. Counts are loaded for a period and then go through the same filter for differing lines
 * in all three outputs, so these agree on what a difference is. Costs are turned into cents before
 * they are added and back into soles for the sheet. A count without differences still gets a
 * detail row, which shows that it took place.
 */
import { roundCost } from "#catalog/unitCostRules";
import { inTimeOrder } from "#core/calendar";
import { type Cents, centsToSoles, sumCents, toCentsOrZero } from "#core/db/money/cents";
import { finiteOrZero, toMilliUnits } from "#core/db/money/numbers";
import type { TenantId } from "#core/db/records/ids";
import type { PhysicalInventoryItem, PhysicalInventorySession } from "#core/db/records/stock";
import { categoryMoneyChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import {
  type ExportMonth,
  type ExportRange,
  isInRange,
} from "#documents/excelExport/exportPeriodRules";
import type { SheetRow } from "#documents/workbook/workbookRules";
import { countReasonLabel } from "#stock/countReasonRules";
import type { CountService } from "../countService";
import { auditorText } from "../countTextRules";

/** Those of a period, with only the lines that differ. */
export async function loadFinalizedCounts(
  counts: CountService,
  storeId: TenantId,
  range: ExportRange,
): Promise<PhysicalInventorySession[]> {
  const found: PhysicalInventorySession[] = [];
  await counts.eachCount(storeId, (count) => {
    // The period is judged by when the count was completed, the same time that dates and sorts the
    // rows.
    if (count.status !== "FINALIZADO" || !isInRange(count.completedAt, range)) return;
    // The count is copied with a shorter list of lines, so the object handed in by the service
    // keeps all of its own. Dropping exact lines here also means that a long period holds only
    // what the export will show.
    found.push({ ...count, items: differentItems(count) });
  });
  return found;
}

/** What each count of a period found missing or over. */
export const physicalCountExport: ExportDefinition<PhysicalInventorySession> = {
  report: "Inventario físico",
  filePrefix: "inventario_fisico",
  columns: [
    { key: "fecha", header: "Fecha", kind: "datetime" },
    { key: "acta", header: "Acta", kind: "text" },
    { key: "responsable", header: "Responsable", kind: "text" },
    { key: "producto", header: "Producto", kind: "text", width: 34 },
    { key: "categoria", header: "Categoría", kind: "text" },
    { key: "unidad", header: "Unidad", kind: "text" },
    { key: "sistema", header: "Stock del sistema", kind: "quantity", total: "none" },
    { key: "conteo", header: "Conteo físico", kind: "quantity", total: "none" },
    { key: "diferencia", header: "Diferencia", kind: "quantity" },
    { key: "costo", header: "Costo unitario", kind: "cost" },
    { key: "costo_diferencia", header: "Costo de la diferencia", kind: "money" },
    { key: "motivo", header: "Motivo", kind: "text", width: 28 },
  ],
  dateOf: ({ completedAt }) => completedAt,
  toRows: physicalCountExportRows,
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      { key: "actas", header: "Actas", kind: "integer" },
      { key: "productos", header: "Productos con diferencia", kind: "integer" },
      { key: "faltante", header: "Faltante", kind: "money" },
      { key: "sobrante", header: "Sobrante", kind: "money" },
      { key: "neto", header: "Neto", kind: "formula", formula: "{faltante}+{sobrante}" },
    ],
    row: physicalCountMonthSummary,
  },
  charts: [
    {
      id: "por_categoria",
      label: "Diferencia por categoría",
      kinds: ["bar"],
      // The lines are filtered again because the definition accepts any counts, not only those
      // loaded above. On lines already filtered this changes nothing.
      build: (counts, kind) =>
        categoryMoneyChart(
          counts.flatMap(differentItems),
          kind,
          {
            title: "Diferencia por categoría",
            categoryHeader: "Categoría",
            seriesName: "Costo de la diferencia",
          },
          categoryOf,
          differenceCents,
        ),
    },
  ],
};

export function physicalCountExportRows(counts: readonly PhysicalInventorySession[]): SheetRow[] {
  // The array is copied first, as sort would otherwise reorder the caller's list.
  return [...counts].sort((a, b) => inTimeOrder(a.completedAt, b.completedAt)).flatMap(rowsOfCount);
}

function rowsOfCount(count: PhysicalInventorySession): SheetRow[] {
  // These three fields are repeated on each row of the count, so a row stays understandable after
  // the sheet is sorted or filtered.
  const ofCount = {
    fecha: count.completedAt,
    acta: count.sessionNumber,
    responsable: auditorText(count),
  };
  const items = differentItems(count);
  // The early return keeps the row below for counts without any differing line. There the count's
  // own notes fill the reason column, and the cost is an explicit 0.
  if (items.length > 0) return items.map((item) => ({ ...ofCount, ...rowOfItem(item) }));
  const motivo = count.notes ?? "";
  return [{ ...ofCount, producto: "Sin diferencias", costo_diferencia: 0, motivo }];
}

/**
 * Stocks and difference pass through finiteOrZero so that a value such as NaN doesn't reach the
 * sheet. The cost of the difference is the stored one, not unit cost times difference, which could
 * deviate by rounding: the unit cost 3.155 appears as 3.16, yet two missing units cost 6.31 and
 * not 6.32.
 */
const rowOfItem = (item: PhysicalInventoryItem): SheetRow => ({
  producto: item.productName,
  categoria: categoryOf(item),
  unidad: item.unit,
  sistema: finiteOrZero(item.systemStock),
  conteo: finiteOrZero(item.physicalCount),
  diferencia: finiteOrZero(item.difference),
  costo: roundCost(item.costPrice),
  costo_diferencia: centsToSoles(differenceCents(item)),
  motivo: item.reason ? countReasonLabel(item.reason) : "",
});

export function physicalCountMonthSummary(
  { name }: Pick<ExportMonth, "name">,
  counts: readonly PhysicalInventorySession[],
): SheetRow {
  // One entry for each differing line, including those that cost 0, so the length gives the number
  // of products. A product that differs in two counts of the month is counted twice.
  const costs = counts.flatMap(differentItems).map(differenceCents);
  // Shortages keep their minus sign, so the net is a plain sum: -631 and 420 cents give -211, or
  // -2.11 soles. This matches the sheet's own formula, which also adds the two columns.
  const missing = sumCents(costs.filter((cost) => cost < 0));
  const over = sumCents(costs.filter((cost) => cost > 0));
  return {
    mes: name,
    actas: counts.length,
    productos: costs.length,
    faltante: centsToSoles(missing),
    sobrante: centsToSoles(over),
    neto: centsToSoles(sumCents([missing, over])),
  };
}

/** The lines where something was missing or over. Less than half a thousandth is nothing. */
const differentItems = ({ items }: PhysicalInventorySession): PhysicalInventoryItem[] =>
  items.filter(({ difference }) => toMilliUnits(difference) !== 0);

/**
 * An empty category falls back as well as a missing one, so the rows and the chart group such
 * lines under the same name.
 */
const categoryOf = ({ category }: PhysicalInventoryItem): string => category || "General";

/**
 * Cents are whole numbers, so sums over many lines gather no floating-point remainders.
 */
const differenceCents = ({ discrepancyCost }: PhysicalInventoryItem): Cents =>
  toCentsOrZero(discrepancyCost);

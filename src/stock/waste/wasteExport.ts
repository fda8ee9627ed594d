/*
 * Prepares waste for an Excel workbook: detail rows, a summary per period and two cost charts.
 * loadWaste picks and orders the adjustments and pairs each with a category, and the definition
 * then works on those pairs alone. Row costs, summary totals and chart amounts all pass through
 * lossCents, so a surplus costs 0 in each of them.
 */
import { inTimeOrder } from "#core/calendar";
import { centsToSoles, sumCents, toCentsOrZero } from "#core/db/money/cents";
import { finiteOrZero } from "#core/db/money/numbers";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { StockAdjustment } from "#core/db/records/stock";
import { categoryMoneyChart } from "#documents/excelExport/exportChartRules";
import type { ChartOption, ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import { type ExportRange, isInRange } from "#documents/excelExport/exportPeriodRules";
import { lossOf } from "./wasteFigureRules";
import { wasteReasonLabel } from "./wasteReasonRules";

/** An adjustment with the category that its item has now. */
interface WasteRow {
  /**
   * Kept whole, so that a row's cost can still be worked out from isSurplus and costImpact.
   */
  readonly adjustment: StockAdjustment;
  readonly category: string;
}

/** Those of a period, the oldest first. */
export function loadWaste(
  adjustments: readonly StockAdjustment[],
  items: readonly (Product | RawMaterial)[],
  range: ExportRange,
): WasteRow[] {
  // Categories are looked up by id once, rather than searching the items again for each
  // adjustment.
  const categories = new Map<string, string>(items.map(({ id, category }) => [id, category]));
  // The filter returns a new array, so the sort after it leaves the caller's readonly list in its
  // own order.
  return adjustments
    .filter(({ createdAt }) => isInRange(createdAt, range))
    .sort((a, b) => inTimeOrder(a.createdAt, b.createdAt))
    .map((adjustment) => {
      // An item that is no longer in the list, or whose category is blank, falls under "General";
      // ?? in place of || would let the blank one through.
      const category = categories.get(adjustment.itemId)?.trim() || "General";
      return { adjustment, category };
    });
}

/**
 * The keys that toRows and summary.row return have to match the column keys declared beside them.
 */
export const wasteExport: ExportDefinition<WasteRow> = {
  report: "Informe de merma",
  filePrefix: "mermas",
  columns: [
    { key: "fecha", header: "Fecha", kind: "datetime" },
    { key: "producto", header: "Producto o insumo", kind: "text", width: 34 },
    { key: "categoria", header: "Categoría", kind: "text" },
    { key: "tipo", header: "Tipo", kind: "text" },
    { key: "cantidad", header: "Cantidad", kind: "quantity", total: "none" },
    { key: "unidad", header: "Unidad", kind: "text" },
    { key: "motivo", header: "Motivo", kind: "text" },
    { key: "costo", header: "Costo", kind: "money" },
    { key: "autoriza", header: "Autorizó", kind: "text" },
    { key: "notas", header: "Notas", kind: "text", width: 30 },
  ],
  dateOf: ({ adjustment }) => adjustment.createdAt,
  toRows: (rows) =>
    rows.map((row) => {
      const { adjustment, category } = row;
      // A surplus keeps its positive quantity, so only the suffix on its reason and its cost of 0
      // tell it from a loss.
      const { quantity, reason, isSurplus } = adjustment;
      return {
        fecha: adjustment.createdAt,
        producto: adjustment.itemName,
        categoria: category,
        tipo: adjustment.itemType === "RAW_MATERIAL" ? "Insumo" : "Producto",
        cantidad: finiteOrZero(quantity),
        unidad: adjustment.unit,
        motivo: `${wasteReasonLabel(reason)}${isSurplus ? " (sobrante)" : ""}`,
        costo: centsToSoles(lossCents(row)),
        autoriza: adjustment.authorizedBy,
        notas: adjustment.notes ?? "",
      };
    }),
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      { key: "registros", header: "Registros", kind: "integer" },
      { key: "costo", header: "Costo de la merma", kind: "money" },
    ],
    // Costs are added as whole cents and turned into soles once at the end, so fractions don't
    // pile up. Surpluses count among the records but add nothing to the cost.
    row: ({ name }, rows) => ({
      mes: name,
      registros: rows.length,
      costo: centsToSoles(sumCents(rows.map(lossCents))),
    }),
  },
  charts: [
    costChart("por_motivo", ["pie", "doughnut", "bar"], "Motivo", ({ adjustment }) =>
      wasteReasonLabel(adjustment.reason),
    ),
    costChart("por_categoria", ["bar", "pie", "doughnut"], "Categoría", ({ category }) => category),
  ],
};

const lossCents = ({ adjustment }: WasteRow) => toCentsOrZero(lossOf(adjustment));

/**
 * The definition above calls this while the module loads, which works because function
 * declarations are hoisted; as a const arrow down here it would throw. lossCents may be a const,
 * since it is only read once a chart is built.
 */
function costChart(
  id: string,
  kinds: ChartOption<WasteRow>["kinds"],
  categoryHeader: string,
  categoryOf: (row: WasteRow) => string,
): ChartOption<WasteRow> {
  const title = `Costo por ${categoryHeader.toLowerCase()}`;
  const labels = { title, categoryHeader, seriesName: "Costo" };
  // Without this filter a surplus would still put its reason or category on the chart, with an
  // amount of 0.
  const isLoss = ({ adjustment }: WasteRow) => !adjustment.isSurplus;
  return {
    id,
    label: title,
    kinds,
    build: (rows, kind) =>
      categoryMoneyChart(rows.filter(isLoss), kind, labels, categoryOf, lossCents),
  };
}

import { centsToSoles, type Soles, toCents } from "#core/db/money/cents";
import { subtractSoles } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { categoryMoneyChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { ColumnSpec } from "#documents/workbook/workbookRules";
import type { ProductsById, ServiceCosts } from "../metrics/lineCostRules";
import {
  type CategoryProfit,
  computeCategoryProfitability,
  computeCogsProfitMetrics,
} from "../metrics/profitRules";
import { tallyAtOnce } from "../salesTallyRules";
import { fractionOf } from "./fractionRules";

const amounts: readonly ColumnSpec[] = [
  { key: "ventas", header: "Ventas", kind: "money" },
  { key: "sin_costo", header: "Sin costo registrado", kind: "money" },
  { key: "costo", header: "Costo", kind: "money" },
  { key: "utilidad", header: "Utilidad", kind: "formula", formula: "{ventas}-{sin_costo}-{costo}" },
  { key: "margen", header: "Margen", kind: "percent", total: "none" },
];

export function costsProfitExport(
  products: ProductsById,
  serviceCosts: ServiceCosts,
): ExportDefinition<Sale> {
  const categoriesOf = (sales: readonly Sale[]): CategoryProfit[] =>
    computeCategoryProfitability(tallyAtOnce(sales), products, serviceCosts).sort(
      (a, b) => b.sales - a.sales || a.category.localeCompare(b.category, "es"),
    );
  return {
    report: "Costos y utilidad",
    filePrefix: "reporte_costos_utilidad",
    columns: [
      { key: "categoria", header: "Categoría", kind: "text", width: 24 },
      { key: "unidades", header: "Unidades", kind: "quantity" },
      ...amounts,
    ],
    dateOf: ({ createdAt }) => createdAt,
    toRows: (sales) =>
      categoriesOf(sales).map((row) => ({
        categoria: row.category,
        unidades: row.count,
        ...amountsOf(row.sales, row),
      })),
    summary: {
      columns: [{ key: "mes", header: "Mes", kind: "text" }, ...amounts],
      row({ name }, sales) {
        const tally = tallyAtOnce(sales);
        const metrics = computeCogsProfitMetrics(tally, products, serviceCosts);
        return {
          mes: name,
          ...amountsOf(centsToSoles(tally.total), {
            salesWithoutCost: metrics.salesWithoutCost,
            cost: metrics.totalCostOfGoodsSold,
            profit: metrics.grossProfit,
          }),
        };
      },
    },
    charts: [
      {
        id: "utilidad_por_categoria",
        label: "Utilidad por categoría",
        kinds: ["bar", "pie"],
        build: (sales, kind) =>
          categoryMoneyChart(
            categoriesOf(sales).filter(({ profit }) => profit !== null),
            kind,
            {
              title: "Utilidad por categoría",
              categoryHeader: "Categoría",
              seriesName: "Utilidad",
            },
            ({ category }) => category,
            ({ profit }) => toCents(profit ?? 0),
          ),
      },
      {
        id: "ventas_por_categoria",
        label: "Ventas por categoría",
        kinds: ["pie", "doughnut", "bar"],
        build: (sales, kind) =>
          categoryMoneyChart(
            categoriesOf(sales),
            kind,
            { title: "Ventas por categoría", categoryHeader: "Categoría", seriesName: "Ventas" },
            ({ category }) => category,
            (row) => toCents(row.sales),
          ),
      },
    ],
  };
}

const amountsOf = (
  sales: Soles,
  { salesWithoutCost, cost, profit }: Pick<CategoryProfit, "salesWithoutCost" | "cost" | "profit">,
) => ({
  ventas: sales,
  sin_costo: salesWithoutCost,
  costo: cost,
  utilidad: profit ?? "–",
  margen: profit === null ? "–" : fractionOf(profit, subtractSoles(sales, salesWithoutCost)),
});

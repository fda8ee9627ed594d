import { addCents, type Cents, centsToSoles, sumCents } from "#core/db/money/cents";
import { fromMilliUnits } from "#core/db/money/numbers";
import type { Sale } from "#core/db/records/sale";
import { categoryMoneyChart, topCategories } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { SheetRow } from "#documents/workbook/workbookRules";
import { type ProductsById, reportLineCostBasis } from "../metrics/lineCostRules";
import { computeRankingMetrics, rankedAs, soldName } from "../metrics/rankingRules";
import { type SalesTally, type SoldLines, tallyAtOnce } from "../salesTallyRules";
import { fractionOf } from "./fractionRules";

/** All sizes of a product count together here. */
export const productRankingExport = (products: ProductsById): ExportDefinition<Sale> => ({
  report: "Ranking de productos",
  filePrefix: "reporte_ranking",
  columns: [
    { key: "puesto", header: "Puesto", kind: "integer", total: "none" },
    { key: "producto", header: "Producto", kind: "text", width: 34 },
    { key: "categoria", header: "Categoría", kind: "text" },
    { key: "unidades", header: "Unidades", kind: "quantity" },
    { key: "ingresos", header: "Ingresos", kind: "money" },
    { key: "participacion", header: "Participación", kind: "percent", total: "none" },
  ],
  dateOf: ({ createdAt }) => createdAt,
  toRows: (sales) => rankingRows(tallyAtOnce(sales), products),
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      { key: "primero", header: "Producto más vendido", kind: "text", width: 34 },
      { key: "ingresos_primero", header: "Ingresos del primero", kind: "money" },
      { key: "ingresos", header: "Ingresos del mes", kind: "money" },
    ],
    row({ name }, sales) {
      const tally = tallyAtOnce(sales);
      const [first] = rankingRows(tally, products);
      return {
        mes: name,
        primero: first?.producto ?? "",
        ingresos_primero: first?.ingresos,
        ingresos: centsToSoles(revenueOf(tally)),
      };
    },
  },
  charts: [
    {
      id: "top_productos",
      label: "Los 10 productos que más ingresan",
      kinds: ["bar"],
      build: (sales, kind) =>
        topCategories(
          categoryMoneyChart(
            tallyAtOnce(sales).lines,
            kind,
            {
              title: "Productos que más ingresan",
              categoryHeader: "Producto",
              seriesName: "Ingresos",
            },
            (sold) => soldName(sold, products),
            ({ revenue }) => revenue,
          ),
          10,
        ),
    },
    {
      id: "por_dia_semana",
      label: "Ventas por día de la semana",
      kinds: ["bar", "line"],
      build(sales, kind) {
        const { salesByDayOfWeek } = computeRankingMetrics(tallyAtOnce(sales), products);
        const days = sales.length > 0 ? salesByDayOfWeek : [];
        return {
          kind,
          title: "Ventas por día de la semana",
          categoryHeader: "Día",
          categories: days.map((day) => day.name),
          series: [{ name: "Ingresos", values: days.map(({ total }) => total) }],
        };
      },
    },
  ],
});

function rankingRows(tally: SalesTally, products: ProductsById): SheetRow[] {
  const ranked = new Map<string, { first: SoldLines; units: number; revenue: Cents }>();
  for (const sold of tally.lines) {
    const key = rankedAs(sold, products);
    const { first = sold, units = 0, revenue = 0 } = ranked.get(key) ?? {};
    ranked.set(key, {
      first,
      units: units + sold.units,
      revenue: addCents(revenue, sold.revenue),
    });
  }
  const whole = revenueOf(tally);
  return [...ranked.values()]
    .map((entry) => ({ ...entry, name: soldName(entry.first, products) }))
    .sort((a, b) => b.revenue - a.revenue || a.name.localeCompare(b.name, "es"))
    .map(({ first, name, units, revenue }, index) => ({
      puesto: index + 1,
      producto: name,
      categoria: reportLineCostBasis(first.first, products, new Map()).category,
      unidades: fromMilliUnits(units),
      ingresos: centsToSoles(revenue),
      participacion: fractionOf(revenue, whole),
    }));
}

const revenueOf = ({ lines }: SalesTally): Cents => sumCents(lines.map(({ revenue }) => revenue));

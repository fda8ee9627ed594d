import { centsToSoles, sumCents, toCents } from "#core/db/money/cents";
import { sumRounded } from "#core/db/money/numbers";

/** Columns, lines with markers, a pie or a ring. */
export type ChartKind = "bar" | "line" | "pie" | "doughnut";

export type ChartValueKind = "money" | "integer" | "quantity" | "percent";

export interface ChartSpec {
  readonly kind: ChartKind;
  readonly title: string;
  /** What the categories are: "Mes", "Día", "Categoría". */
  readonly categoryHeader: string;
  readonly categories: readonly string[];
  /** One to eight. */
  readonly series: readonly ChartSeries[];
  /** Money when absent. */
  readonly valueKind?: ChartValueKind | undefined;
}

export interface ChartSeries {
  readonly name: string;
  /** One for each category. */
  readonly values: readonly number[];
}

/** A chart as it is drawn. */
export interface DrawnChart extends Omit<ChartSpec, "series"> {
  readonly valueKind: ChartValueKind;
  /** Null where there is no value to show. */
  readonly series: readonly {
    readonly name: string;
    readonly values: readonly (number | null)[];
  }[];
  /** The last category gathers the small ones. */
  readonly hasOthers: boolean;
}

const mostSeries = 8;
const mostSlices = 8;

export const isRound = ({ kind }: Pick<ChartSpec, "kind">): boolean =>
  kind === "pie" || kind === "doughnut";

export function drawnChart(chart: ChartSpec): DrawnChart {
  const { title, categories, series } = chart;
  if (series.length === 0) throw new Error(`El grafico "${title}" no tiene series`);
  if (series.length > mostSeries) {
    throw new Error(`El grafico "${title}" tiene mas de ${mostSeries} series`);
  }
  for (const { name, values } of series) {
    if (values.length !== categories.length) {
      throw new Error(`La serie "${name}" del grafico "${title}" no tiene un valor por categoria`);
    }
  }
  if (isRound(chart)) return inSlices(chart);
  return {
    ...chart,
    valueKind: chart.valueKind ?? "money",
    series: series.map(({ name, values }) => ({
      name,
      values: values.map((value) => (Number.isFinite(value) ? value : null)),
    })),
    hasOthers: false,
  };
}

/** The largest parts of the first series, and the rest of them as one. */
function inSlices(chart: ChartSpec): DrawnChart {
  const valueKind = chart.valueKind ?? "money";
  const [first] = chart.series;
  const parts = chart.categories
    .map((category, index) => ({ category, value: first?.values[index] ?? 0 }))
    .filter(({ value }) => Number.isFinite(value) && value > 0)
    .sort((a, b) => b.value - a.value);
  const others = parts.slice(mostSlices).map(({ value }) => value);
  const slices = parts.slice(0, mostSlices);
  if (others.length > 0) slices.push({ category: "Otros", value: sumOf(others, valueKind) });
  return {
    ...chart,
    valueKind,
    categories: slices.map(({ category }) => category),
    series: [{ name: first?.name ?? "", values: slices.map(({ value }) => value) }],
    hasOthers: others.length > 0,
  };
}

const sumOf = (values: readonly number[], kind: ChartValueKind): number =>
  kind === "money" ? centsToSoles(sumCents(values.map(toCents))) : sumRounded(values, 6);

/** The numbers of a chart on its sheet, and the chart beside them. */
export interface ChartBlock {
  readonly chart: DrawnChart;
  readonly titleRow: number;
  readonly headerRow: number;
  readonly firstDataRow: number;
  readonly lastDataRow: number;
  /** The last row that the block takes up, whatever it holds. */
  readonly endRow: number;
}

/** How many rows of the sheet a chart covers. */
export const chartRows = 18;
const rowsBetween = 2;

/** One below the other, from the top of the sheet. */
export function placeCharts(charts: readonly DrawnChart[]): ChartBlock[] {
  let titleRow = 1;
  return charts.map((chart) => {
    const headerRow = titleRow + 1;
    const lastDataRow = headerRow + chart.categories.length;
    const usedRows = Math.max(lastDataRow, headerRow + 1) - titleRow + 1;
    const endRow = titleRow + Math.max(usedRows, chartRows) - 1;
    const block = { chart, titleRow, headerRow, firstDataRow: headerRow + 1, lastDataRow, endRow };
    titleRow = endRow + rowsBetween + 1;
    return block;
  });
}

/*
 * Writes the XML of one chart whose series point at the cells of its block and also carry a copy
 * of their values. The kind of chart picks an entry from two tables, one for the plot and one for
 * the look of a series; pies and rings get no axes. Columns are counted from 0, with the
 * categories in the first and series n in column n + 1, the same layout that the sheet's rows are
 * written in. The order of the elements is part of the format, so new ones have to go in their
 * proper place.
 */
import { absoluteRange, numberText } from "./cells";
import {
  colors,
  fill,
  letters,
  line,
  noFill,
  noLine,
  paletteColor,
  shape,
  textLook,
  thick,
  thin,
} from "./chartLooks";
import {
  type ChartBlock,
  type ChartKind,
  type ChartValueKind,
  type DrawnChart,
  isRound,
} from "./chartRules";
import { moneyFormat } from "./styles";
import { element, escapeXml, namespaces, xmlDeclaration } from "./xml";

/**
 * The plot names both axes by these ids and each axis names the other as the one it crosses. The
 * values are free, but they must differ and agree in all those places.
 */
const categoryAxisId = 50_010;
const valueAxisId = 50_020;

/**
 * Used for the value axis and for the cached values of a series.
 */
const valueFormats: Readonly<Record<ChartValueKind, string>> = {
  money: moneyFormat,
  integer: "#,##0",
  quantity: "General",
  percent: "0.00%",
};

/** A chart that draws the cells of its block. */
export function chartXml(block: ChartBlock, sheetName: string): string {
  const { chart } = block;
  // The names, categories and values are read from the block's cells, so sheetName must be the
  // name that the sheet has in the workbook.
  const series = chart.series.map((_, index) => seriesXml(block, index, sheetName));
  // A missing value shows as a gap, not as a drop to zero, because dispBlanksAs is "gap".
  return (
    xmlDeclaration +
    element(
      "c:chartSpace",
      {
        "xmlns:c": namespaces.chart,
        "xmlns:a": namespaces.drawing,
        "xmlns:r": namespaces.relationships,
      },
      value("c:date1904", 0),
      value("c:lang", "es-PE"),
      value("c:roundedCorners", 0),
      element(
        "c:chart",
        {},
        titleXml(chart.title),
        value("c:autoTitleDeleted", 0),
        element(
          "c:plotArea",
          {},
          element("c:layout", {}),
          plots[chart.kind](series),
          isRound(chart) ? "" : axesXml(valueFormats[chart.valueKind]),
          shape(noFill, noLine),
        ),
        legendXml(chart),
        value("c:plotVisOnly", 1),
        value("c:dispBlanksAs", "gap"),
      ),
      shape(fill(colors.surface), line(thin, colors.grid)),
      textLook(1000, colors.ink),
    )
  );
}

/** Elements that say one thing. */
const value = (name: string, val: string | number): string => element(name, { val });

/**
 * Shared by columns and lines. Pies and rings leave it out, since axesXml isn't called for them.
 */
const axisIds = value("c:axId", categoryAxisId) + value("c:axId", valueAxisId);

/**
 * Series come already written. They must stand after varyColors and before the settings that close
 * each plot.
 */
const plots: Readonly<Record<ChartKind, (series: readonly string[]) => string>> = {
  // The space between categories is 80% of a column's width. The negative overlap leaves a thin
  // space between columns of the same category.
  bar: (series) =>
    element(
      "c:barChart",
      {},
      value("c:barDir", "col"),
      value("c:grouping", "clustered"),
      value("c:varyColors", 0),
      ...series,
      value("c:gapWidth", 80),
      value("c:overlap", -8),
      axisIds,
    ),
  line: (series) =>
    element(
      "c:lineChart",
      {},
      value("c:grouping", "standard"),
      value("c:varyColors", 0),
      ...series,
      value("c:marker", 1),
      axisIds,
    ),
  // With varyColors on, slices differ in color inside a single series, which is what a round chart
  // has after drawnChart.
  pie: (series) =>
    element("c:pieChart", {}, value("c:varyColors", 1), ...series, value("c:firstSliceAng", 0)),
  doughnut: (series) =>
    element(
      "c:doughnutChart",
      {},
      value("c:varyColors", 1),
      ...series,
      value("c:firstSliceAng", 0),
      value("c:holeSize", 60),
    ),
};

// Series

function seriesXml(block: ChartBlock, index: number, sheetName: string): string {
  // The name is a reference to the header cell: series 0 is in column 1, which is B, because A
  // holds the categories.
  const { chart, headerRow } = block;
  const name = chart.series[index]?.name ?? "";
  const nameCell = absoluteRange(sheetName, index + 1, headerRow);
  const data = dataXml(block, index, sheetName);
  return element(
    "c:ser",
    {},
    value("c:idx", index),
    value("c:order", index),
    element("c:tx", {}, textReference(nameCell, [name])),
    ...seriesLooks[chart.kind](data, paletteColor(index), chart),
  );
}

/**
 * Each entry gives the parts in the order the format asks for: the look, then points and labels,
 * then the data, and for lines the smoothing after it. Round charts ignore the series color and
 * color their slices one by one.
 */
const seriesLooks: Readonly<
  Record<ChartKind, (data: string, color: string, chart: DrawnChart) => string[]>
> = {
  // Negative columns keep their fill, because invertIfNegative is off.
  bar: (data, color) => [shape(fill(color), noLine), value("c:invertIfNegative", 0), data],
  line: (data, color) => [
    shape("", line(thick, color)),
    element(
      "c:marker",
      {},
      value("c:symbol", "circle"),
      value("c:size", 6),
      shape(fill(color), line(thin, colors.surface)),
    ),
    data,
    value("c:smooth", 0),
  ],
  pie: (data, _, chart) => [...slicesXml(chart), sliceLabels(), data],
  doughnut: (data, _, chart) => [...slicesXml(chart), data],
};

/**
 * Writes the categories and values of one series, both as a range and as a cache. The cache lets a
 * program draw the chart without reading the sheet first.
 */
function dataXml(block: ChartBlock, index: number, sheetName: string): string {
  const { chart, firstDataRow, lastDataRow } = block;
  const { categories, valueKind } = chart;
  const range = (column: number) => absoluteRange(sheetName, column, firstDataRow, lastDataRow);
  // A null writes no point, yet the others keep their index and ptCount still counts all
  // categories: 5, null, 7 gives points 0 and 2 out of 3.
  const points = (chart.series[index]?.values ?? []).map((number, place) =>
    number === null ? "" : pointXml(place, numberText(number, valueKind)),
  );
  return (
    element("c:cat", {}, textReference(range(0), categories)) +
    element(
      "c:val",
      {},
      element(
        "c:numRef",
        {},
        element("c:f", {}, escapeXml(range(index + 1))),
        element(
          "c:numCache",
          {},
          element("c:formatCode", {}, escapeXml(valueFormats[valueKind])),
          value("c:ptCount", categories.length),
          ...points,
        ),
      ),
    )
  );
}

/**
 * The range is escaped as well, since the name of a sheet may hold an ampersand or an apostrophe.
 */
const textReference = (range: string, texts: readonly string[]): string =>
  element(
    "c:strRef",
    {},
    element("c:f", {}, escapeXml(range)),
    element(
      "c:strCache",
      {},
      value("c:ptCount", texts.length),
      ...texts.map((text, index) => pointXml(index, escapeXml(text))),
    ),
  );

/**
 * The content goes in as it is, so texts have to be escaped before they get here.
 */
const pointXml = (idx: number, content: string): string =>
  element("c:pt", { idx }, element("c:v", {}, content));

const slicesXml = ({ categories, hasOthers }: DrawnChart): string[] =>
  categories.map((_, index) => {
    // The gathered slice has its own color, apart from the palette. With eleven positive
    // categories, eight stay and the rest become index 8, the last one. Without gathered parts the
    // last slice is an ordinary one.
    const gathers = hasOthers && index === categories.length - 1;
    return element(
      "c:dPt",
      {},
      value("c:idx", index),
      value("c:bubble3D", 0),
      shape(fill(gathers ? colors.others : paletteColor(index)), line(thick, colors.surface)),
    );
  });

/**
 * The program works out the share from the values: 30 of 120 shows as 25%. sourceLinked is 0 so
 * that this format counts and not the one of the cells. Only the pie uses these labels, and
 * "outEnd" is not a position that a ring accepts.
 */
const sliceLabels = (): string =>
  element(
    "c:dLbls",
    {},
    element("c:numFmt", { formatCode: "0%", sourceLinked: 0 }),
    shape(noFill, noLine),
    textLook(900, colors.ink),
    value("c:dLblPos", "outEnd"),
    value("c:showLegendKey", 0),
    value("c:showVal", 0),
    value("c:showCatName", 0),
    value("c:showSerName", 0),
    value("c:showPercent", 1),
    value("c:showBubbleSize", 0),
    value("c:showLeaderLines", 1),
  );

// Around the plot

const titleXml = (title: string): string =>
  element(
    "c:title",
    {},
    element(
      "c:tx",
      {},
      element(
        "c:rich",
        {},
        element("a:bodyPr", {}),
        element("a:lstStyle", {}),
        element(
          "a:p",
          {},
          element("a:pPr", {}, letters("a:defRPr", { sz: 1200, b: 1 }, colors.ink)),
          element(
            "a:r",
            {},
            letters("a:rPr", { lang: "es-PE", sz: 1200, b: 1 }, colors.ink),
            element("a:t", {}, escapeXml(title)),
          ),
        ),
      ),
    ),
    value("c:overlay", 0),
  );

function legendXml(chart: DrawnChart): string {
  // A single series of columns or lines gets no legend. A round chart needs one even with one
  // series, because there it names the slices.
  if (!isRound(chart) && chart.series.length < 2) return "";
  return element(
    "c:legend",
    {},
    value("c:legendPos", isRound(chart) ? "r" : "b"),
    value("c:overlay", 0),
    textLook(900, colors.ink),
  );
}

/**
 * Category labels sit at "low", so they stay at the foot of the plot when negative values move the
 * zero line up. "between" puts each category between two ticks, which keeps the first and last
 * columns whole.
 */
const axesXml = (valueFormat: string): string =>
  element(
    "c:catAx",
    {},
    value("c:axId", categoryAxisId),
    element("c:scaling", {}, value("c:orientation", "minMax")),
    value("c:delete", 0),
    value("c:axPos", "b"),
    element("c:numFmt", { formatCode: "General", sourceLinked: 0 }),
    value("c:majorTickMark", "none"),
    value("c:minorTickMark", "none"),
    value("c:tickLblPos", "low"),
    shape("", line(thin, colors.axis)),
    textLook(900, colors.muted),
    value("c:crossAx", valueAxisId),
    value("c:crosses", "autoZero"),
    value("c:auto", 1),
    value("c:lblAlgn", "ctr"),
    value("c:lblOffset", 100),
    value("c:noMultiLvlLbl", 0),
  ) +
  element(
    "c:valAx",
    {},
    value("c:axId", valueAxisId),
    element("c:scaling", {}, value("c:orientation", "minMax")),
    value("c:delete", 0),
    value("c:axPos", "l"),
    element("c:majorGridlines", {}, shape("", line(thin, colors.grid))),
    element("c:numFmt", { formatCode: valueFormat, sourceLinked: 0 }),
    value("c:majorTickMark", "none"),
    value("c:minorTickMark", "none"),
    value("c:tickLblPos", "nextTo"),
    shape("", noLine),
    textLook(900, colors.muted),
    value("c:crossAx", categoryAxisId),
    value("c:crosses", "autoZero"),
    value("c:crossBetween", "between"),
  );

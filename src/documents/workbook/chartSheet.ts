/*
 * Turns chart specs into the parts of one worksheet: the numbers in cells, a chart part for each
 * block that has categories, one drawing that places those charts, and the relationships that tie
 * them together. Specs pass through drawnChart and placeCharts first, and the blocks that come
 * back set the rows for both cells and drawing. Cell texts go into the shared string table handed
 * in, so that table must be written out after this sheet is built. Part names, relationship ids
 * and anchors all count the drawn blocks in the same order.
 */
import type { ZipPart } from "../zipArchive";
import { emptyCell, numberCell, numberText, rowXml, textCell } from "./cells";
import { type ChartBlock, type ChartSpec, chartRows, drawnChart, placeCharts } from "./chartRules";
import { chartXml } from "./chartXml";
import { pageMargins } from "./dataSheet";
import type { SharedStringTable } from "./sharedStrings";
import { columnLetters } from "./workbookRules";
import { element, namespaces, relationshipsXml, xmlDeclaration } from "./xml";

/**
 * Width of a chart, in sheet columns.
 */
const chartColumns = 9;

/** Every chart with its own numbers: when somebody changes one, the chart follows. */
export function writeChartSheet(
  charts: readonly ChartSpec[],
  name: string,
  sheetNumber: number,
  strings: SharedStringTable,
): { parts: ZipPart[]; drawnCharts: number } {
  // Empty charts are placed too, so their title and message keep rows of their own. A chart whose
  // series don't fit its categories throws here, before a part exists.
  const blocks = placeCharts(charts.map(drawnChart));
  const drawn = blocks.filter(({ chart }) => chart.categories.length > 0);
  // The widest chart decides for the whole sheet, so the charts line up at one left edge. With
  // series counts of 1 and 3 there are 4 columns: the categories and three of numbers.
  const columnCount = 1 + Math.max(...blocks.map(({ chart }) => chart.series.length));
  const sheet = `sheet${sheetNumber}.xml`;
  const parts = [
    {
      name: `xl/worksheets/${sheet}`,
      content: sheetXml(blocks, drawn.length, columnCount, strings),
    },
  ];
  // Without a chart there is no drawing part and no relationship, and sheetXml leaves out the
  // element that would point to one.
  if (drawn.length === 0) return { parts, drawnCharts: 0 };

  // The index runs over the drawn blocks only, so an empty chart leaves no gap in the numbers.
  // Part names and relationship targets both come from here and can't drift apart.
  const file = (index: number) => `chart${index + 1}.xml`;
  // A fixed name, as are the chart names, so a package has room for one sheet of this sort.
  const drawing = "drawing1.xml";
  parts.push(
    {
      name: `xl/worksheets/_rels/${sheet}.rels`,
      content: relationshipsXml([["drawing", `../drawings/${drawing}`]]),
    },
    ...drawn.map((block, index) => ({
      name: `xl/charts/${file(index)}`,
      content: chartXml(block, name),
    })),
    { name: `xl/drawings/${drawing}`, content: drawingXml(drawn, columnCount) },
    {
      name: `xl/drawings/_rels/${drawing}.rels`,
      content: relationshipsXml(drawn.map((_, index) => ["chart", `../charts/${file(index)}`])),
    },
  );
  return { parts, drawnCharts: drawn.length };
}

function sheetXml(
  blocks: readonly ChartBlock[],
  drawnCharts: number,
  columnCount: number,
  strings: SharedStringTable,
): string {
  const texts = blocks.flatMap(({ chart }) => [chart.categoryHeader, ...chart.categories]);
  // The first column fits the longest category or category header, within 14 and 40: 5 letters
  // give 14, 20 give 22 and 60 give 40.
  const longest = texts.reduce((length, text) => Math.max(length, text.length), 0);
  const widths = Array.from({ length: columnCount }, (_, index) =>
    element("col", {
      min: index + 1,
      max: index + 1,
      width: index === 0 ? Math.min(40, Math.max(14, longest + 2)) : 16,
      customWidth: 1,
    }),
  );
  // Counted from 0, as columnLetters expects. With 3 columns of numbers the charts end at 3 + 1 +
  // 9 = 13, which is N; without charts the last column is 2, which is C.
  const lastColumn = drawnCharts > 0 ? chartEdges(columnCount).right : columnCount - 1;
  const lastRow = blocks.at(-1)?.endRow ?? 1;
  // The format fixes the order of these children: cols before sheetData, and drawing after the
  // page settings.
  return (
    xmlDeclaration +
    element(
      "worksheet",
      { xmlns: namespaces.spreadsheet, "xmlns:r": namespaces.relationships },
      element("dimension", { ref: `A1:${columnLetters(lastColumn)}${lastRow}` }),
      element("sheetViews", {}, element("sheetView", { showGridLines: 0, workbookViewId: 0 })),
      element("sheetFormatPr", { defaultRowHeight: 15 }),
      element("cols", {}, ...widths),
      element("sheetData", {}, ...blocks.flatMap((block) => blockRows(block, strings))),
      pageMargins,
      element("pageSetup", { paperSize: 9, orientation: "landscape" }),
      drawnCharts > 0 ? element("drawing", { "r:id": "rId1" }) : "",
    )
  );
}

function blockRows(block: ChartBlock, strings: SharedStringTable): string[] {
  const { chart, titleRow, headerRow, firstDataRow } = block;
  const { series, valueKind } = chart;
  const headers = [chart.categoryHeader, ...series.map(({ name }) => name)];
  const rows = [
    rowXml(titleRow, textCell(`A${titleRow}`, chart.title, "heading", strings)),
    rowXml(
      headerRow,
      ...headers.map((header, index) =>
        textCell(columnLetters(index) + headerRow, header, "header", strings),
      ),
    ),
  ];
  // placeCharts reserves this row even when there are no categories, so the message never runs
  // into the next block.
  if (chart.categories.length === 0) {
    const message = textCell(`A${firstDataRow}`, "Sin movimientos", "meta", strings);
    return [...rows, rowXml(firstDataRow, message)];
  }
  return rows.concat(
    chart.categories.map((category, index) => {
      const row = firstDataRow + index;
      const values = series.map(({ values }, place) => {
        // A null stays an empty cell with the column's style, not a zero, which agrees with the
        // point that the chart leaves out.
        const value = values[index] ?? null;
        const reference = columnLetters(place + 1) + row;
        return value === null
          ? emptyCell(reference, valueKind)
          : numberCell(reference, numberText(value, valueKind), valueKind);
      });
      return rowXml(row, textCell(`A${row}`, category, "text", strings), ...values);
    }),
  );
}

/** The chart begins one column beside the numbers. Drawings count columns from 0. */
const chartEdges = (columnCount: number) => ({
  left: columnCount + 1,
  right: columnCount + 1 + chartColumns,
});

function drawingXml(drawn: readonly ChartBlock[], columnCount: number): string {
  const { left, right } = chartEdges(columnCount);
  const anchors = drawn.map(({ titleRow }, index) => {
    // Rows of the sheet count from 1 and those of a drawing from 0. A title in row 1 gives top 0
    // and bottom 18, so the chart covers rows 1 to 18.
    const top = titleRow - 1;
    return element(
      "xdr:twoCellAnchor",
      { editAs: "oneCell" },
      marker("xdr:from", left, top),
      marker("xdr:to", right, top + chartRows),
      element(
        "xdr:graphicFrame",
        { macro: "" },
        element(
          "xdr:nvGraphicFramePr",
          {},
          element("xdr:cNvPr", { id: index + 2, name: `Grafico ${index + 1}` }),
          element("xdr:cNvGraphicFramePr", {}),
        ),
        element(
          "xdr:xfrm",
          {},
          element("a:off", { x: 0, y: 0 }),
          element("a:ext", { cx: 0, cy: 0 }),
        ),
        element(
          "a:graphic",
          {},
          element(
            "a:graphicData",
            { uri: namespaces.chart },
            element("c:chart", {
              "xmlns:c": namespaces.chart,
              "xmlns:r": namespaces.relationships,
              "r:id": `rId${index + 1}`,
            }),
          ),
        ),
      ),
      element("xdr:clientData", {}),
    );
  });
  return (
    xmlDeclaration +
    element(
      "xdr:wsDr",
      { "xmlns:xdr": namespaces.spreadsheetDrawing, "xmlns:a": namespaces.drawing },
      ...anchors,
    )
  );
}

/**
 * Offsets of zero put the corner exactly on the border of a cell.
 */
const marker = (name: string, column: number, row: number): string =>
  element(
    name,
    {},
    element("xdr:col", {}, String(column)),
    element("xdr:colOff", {}, "0"),
    element("xdr:row", {}, String(row)),
    element("xdr:rowOff", {}, "0"),
  );

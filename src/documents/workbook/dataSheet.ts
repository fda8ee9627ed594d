/*
 * Writes a worksheet of records as XML, along with the range and headers from which tableXml makes
 * the table part. The writer is a generator: it stops after each record, after each total and
 * before the result, so the caller can let other work run, and the sheet is its return value, not
 * something it yields. The row numbers settled at the start hold for cells, formulas, validations,
 * totals and the table. Texts enter the shared string table along the way, so that table is
 * complete only when the generator has run to its end.
 */
import { displayDate, displayTime, limaDate } from "#core/calendar";
import { rowXml, textCell } from "./cells";
import type { SharedStringTable } from "./sharedStrings";
import {
  dataCell,
  type PlacedColumn,
  placeColumns,
  totalCell,
  validationsXml,
} from "./sheetColumns";
import { type StyleName, styleOf, tableStyleName } from "./styles";
import {
  columnWidth,
  type SheetRow,
  type SheetSpec,
  type SheetTitle,
  totalKindOf,
} from "./workbookRules";
import { element, namespaces, xmlDeclaration } from "./xml";

export interface DataSheet {
  readonly xml: string;
  /** What makes the rows a table that can be sorted and filtered; a sheet without rows has none. */
  readonly table: DataTable | null;
}

interface DataTable {
  /**
   * From the header to the last record. The row of totals stays outside, so sorting and filtering
   * don't move it.
   */
  readonly range: string;
  /**
   * They must match the texts in the header cells, or Excel finds the table damaged.
   */
  readonly headers: readonly string[];
}

/** Title lines, a header that stays in sight, one row for each record and a last one that adds up. */
export function* writeDataSheet(
  sheet: SheetSpec,
  name: string,
  strings: SharedStringTable,
): Generator<void, DataSheet> {
  const { rows } = sheet;
  // Throws on a sheet without columns or with a repeated key, before a row is written.
  const columns = placeColumns(sheet, name);
  const titles = sheet.title ? titleLines(sheet.title) : [];
  // One blank row parts the titles from the header: three title lines put it in row 5. Without
  // titles it is row 1.
  const headerRow = titles.length > 0 ? titles.length + 2 : 1;
  // With header row 5 and 10 records, firstRow is 6 and lastDataRow 15. Without records,
  // lastDataRow is the header row itself.
  const place = { firstRow: headerRow + 1, lastDataRow: headerRow + rows.length };

  const written = titles.map(([text, style], index) =>
    rowXml(index + 1, textCell(`A${index + 1}`, text, style, strings)),
  );
  const headerCells = columns.map(({ letters, header }) =>
    textCell(letters + headerRow, header, "header", strings),
  );
  written.push(rowXml(headerRow, ...headerCells));
  for (const [index, record] of rows.entries()) {
    const row = place.firstRow + index;
    written.push(rowXml(row, ...columns.map((column) => dataCell(column, row, record, strings))));
    yield;
  }

  let lastRow = place.lastDataRow;
  // The message takes the place of both records and totals, so an empty sheet never gets a row
  // that adds up.
  if (rows.length === 0) {
    lastRow += 1;
    const message = sheet.emptyMessage ?? "Sin movimientos";
    written.push(rowXml(lastRow, textCell(`A${lastRow}`, message, "meta", strings)));
  } else if (sheet.totals ?? sheet.columns.some((column) => totalKindOf(column) !== "none")) {
    // An explicit sheet.totals wins, even when it is false; only when absent do the columns
    // decide. This row has to be lastDataRow + 1, because totalCell works out its own reference
    // that way.
    lastRow += 1;
    const cells: string[] = [];
    for (const column of columns) {
      cells.push(totalCell(column, rows, place, strings));
      // A total may go through all the records, so each column is a step of its own.
      yield;
    }
    written.push(rowXml(lastRow, ...cells));
  }

  const lastLetters = columns.at(-1)?.letters;
  const hasTable = rows.length > 0;
  // The format fixes the order of the children: validations follow sheetData, and tableParts comes
  // last. Its rId1 needs a relationship for this sheet that leads to the table part.
  const xml =
    xmlDeclaration +
    element(
      "worksheet",
      { xmlns: namespaces.spreadsheet, "xmlns:r": namespaces.relationships },
      element("sheetPr", {}, element("pageSetUpPr", { fitToPage: 1 })),
      element("dimension", { ref: `A1:${lastLetters}${lastRow}` }),
      frozenBelow(headerRow),
      element("sheetFormatPr", { defaultRowHeight: 15 }),
      widthsXml(columns, rows),
      element("sheetData", {}, written.join("")),
      hasTable ? validationsXml(columns, place) : "",
      pageMargins,
      element("pageSetup", {
        paperSize: 9, // A4
        orientation: "landscape",
        fitToWidth: 1,
        fitToHeight: 0,
      }),
      hasTable ? element("tableParts", { count: 1 }, element("tablePart", { "r:id": "rId1" })) : "",
    );
  yield; // a text of many megabytes takes a turn of its own
  return {
    xml,
    table: hasTable
      ? {
          range: `A${headerRow}:${lastLetters}${place.lastDataRow}`,
          headers: columns.map(({ header }) => header),
        }
      : null,
  };
}

/**
 * The style on a column reaches cells that the sheet doesn't write, so text typed into an empty
 * row is formatted too.
 */
const widthsXml = (columns: readonly PlacedColumn[], rows: readonly SheetRow[]): string =>
  element(
    "cols",
    {},
    ...columns.map(({ column, header }, index) =>
      element("col", {
        min: index + 1,
        max: index + 1,
        width: columnWidth(column, header, rows),
        style: column.textInput ? styleOf("textInput") : undefined,
        customWidth: 1,
      }),
    ),
  );

/**
 * The number gives both the id and the name, and each must be unique among the tables of a
 * workbook. The filter covers the same range as the table.
 */
export function tableXml({ range, headers }: DataTable, number: number): string {
  const name = `Tabla${number}`;
  const columns = headers.map((header, index) =>
    element("tableColumn", { id: index + 1, name: header }),
  );
  return (
    xmlDeclaration +
    element(
      "table",
      {
        xmlns: namespaces.spreadsheet,
        id: number,
        name,
        displayName: name,
        ref: range,
        totalsRowShown: 0,
      },
      element("autoFilter", { ref: range }),
      element("tableColumns", { count: columns.length }, ...columns),
      element("tableStyleInfo", {
        name: tableStyleName,
        showFirstColumn: 0,
        showLastColumn: 0,
        showRowStripes: 1,
        showColumnStripes: 0,
      }),
    )
  );
}

/**
 * In inches. The chart sheet uses them too.
 */
export const pageMargins = element("pageMargins", {
  left: 0.5,
  right: 0.5,
  top: 0.75,
  bottom: 0.75,
  header: 0.3,
  footer: 0.3,
});

/**
 * Three to five lines, since store and period are left out when empty. The header row moves with
 * them, from 5 to 7.
 */
function titleLines(title: SheetTitle): [text: string, style: StyleName][] {
  const { business, report, store, period, generatedAt } = title;
  const day = displayDate(limaDate(generatedAt));
  return [
    [business, "title"],
    [report, "heading"],
    ...(store ? [[`Tienda: ${store}`, "meta"] satisfies [string, StyleName]] : []),
    ...(period ? [[`Periodo: ${period}`, "meta"] satisfies [string, StyleName]] : []),
    [`Generado el ${day} ${displayTime(generatedAt)}`, "meta"],
  ];
}

/**
 * ySplit counts the rows that stay in sight, titles included. With the header in row 5, scrolling
 * starts at A6, which is also the selected cell.
 */
function frozenBelow(headerRow: number): string {
  const cell = `A${headerRow + 1}`;
  const pane = "bottomLeft";
  return element(
    "sheetViews",
    {},
    element(
      "sheetView",
      { workbookViewId: 0 },
      element("pane", { ySplit: headerRow, topLeftCell: cell, activePane: pane, state: "frozen" }),
      element("selection", { pane, activeCell: cell, sqref: cell }),
    ),
  );
}

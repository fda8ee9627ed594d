/*
 * Turns a workbook's description into the parts of an xlsx file, and those into bytes that can be
 * saved or shared. `writeWorkbook` does the work as a generator that pauses between steps:
 * `buildWorkbookParts` runs it through at once, `buildWorkbookBytes` lets `inTurns` spread it out
 * and then zips the parts. The sheets are written first, since they fill the shared strings and
 * settle how many sheets, tables and charts the content types and relationships must list. Part
 * names, relationship ids and these counts have to agree, or spreadsheet programs report a damaged
 * file.
 */
import { type DeliveryOutcome, saveOrShareFile } from "#app/host/saveOrShareFile";
import { inTurns } from "#core/inTurns";
import { type ZipPart, zipParts } from "../zipArchive";
import { writeChartSheet } from "./chartSheet";
import { tableXml, writeDataSheet } from "./dataSheet";
import { SharedStringTable } from "./sharedStrings";
import { stylesXml } from "./styles";
import { type SheetSpec, uniqueSheetName, type WorkbookSpec } from "./workbookRules";
import { element, escapeXml, namespaces, relationshipsXml, xmlDeclaration } from "./xml";

// Writes Office Open XML workbooks (ECMA-376, transitional).

/** The parts of the file, in their order. Large workbooks better go through `buildWorkbookBytes`. */
export function buildWorkbookParts(workbook: WorkbookSpec, writtenAt = new Date()): ZipPart[] {
  // Nothing has run yet at this point: a generator starts with the first `next`, so errors in the
  // workbook are thrown inside the loop.
  const work = writeWorkbook(workbook, writtenAt);
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}

/** The file. The screen can answer while it is made. */
export const buildWorkbookBytes = async (
  workbook: WorkbookSpec,
  writtenAt = new Date(),
): Promise<Uint8Array<ArrayBuffer>> => zipParts(await inTurns(writeWorkbook(workbook, writtenAt)));

const xlsxMimeType = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";

/** Fails where the file can't be handed over at all; "cancelled" when the person closed the share sheet. */
export async function saveXlsxBytes(
  filename: string,
  content: Uint8Array<ArrayBuffer>,
): Promise<Exclude<DeliveryOutcome, "unsupported">> {
  const outcome = await saveOrShareFile({ filename, content, mimeType: xlsxMimeType });
  // Turned into an error here, which is why the return type can leave "unsupported" out.
  if (outcome === "unsupported") throw new Error("Este navegador no permite descargar archivos.");
  return outcome;
}

/**
 * The pauses come from `writeDataSheet` and `strings.xml`, to which it delegates with `yield*`. It
 * yields no values; the parts are what it returns.
 */
function* writeWorkbook(workbook: WorkbookSpec, writtenAt: Date): Generator<void, ZipPart[]> {
  const [firstSheet] = workbook.sheets;
  if (!firstSheet) throw new Error("El libro de Excel no tiene hojas");

  // One table for all the sheets, the chart sheet included. Its own part can only be written after
  // them, once every text is in.
  const strings = new SharedStringTable();
  const usedNames = new Set<string>();
  const sheets: ListedSheet[] = [];
  const parts: ZipPart[] = [];
  // Counted apart from the sheets, because not every sheet has a table. If only the first and
  // third do, the third sheet points to table2.xml.
  let tables = 0;
  for (const sheet of workbook.sheets) {
    // Goes in the order of the tabs, so of two equal names the earlier sheet keeps it and the
    // later one gets " (2)".
    const name = uniqueSheetName(sheet.name, usedNames);
    const { xml, table } = yield* writeDataSheet(sheet, name, strings);
    // Added before its part is named: `sheets.length` is from here on the number of this sheet,
    // counted from 1.
    sheets.push({ name, hidden: sheet.hidden });
    parts.push({ name: `xl/worksheets/sheet${sheets.length}.xml`, content: xml });
    if (!table) continue;
    tables += 1;
    parts.push(
      {
        name: `xl/worksheets/_rels/sheet${sheets.length}.xml.rels`,
        content: relationshipsXml([["table", `../tables/table${tables}.xml`]]),
      },
      { name: `xl/tables/table${tables}.xml`, content: tableXml(table, tables) },
    );
  }

  // Charts really drawn, which may be fewer than those asked for, since one without data is left
  // out. The content types must not list a chart that has no part.
  let charts = 0;
  if (workbook.charts?.length) {
    const name = uniqueSheetName("GRAFICOS", usedNames);
    sheets.push({ name });
    // Its name is already in the list, so `sheets.length` is the number of the chart sheet itself.
    const chartSheet = writeChartSheet(workbook.charts, name, sheets.length, strings);
    parts.push(...chartSheet.parts);
    charts = chartSheet.drawnCharts;
  }

  // The first of these that is present, down to the name of the first tab. An empty title counts
  // as present.
  const title = workbook.title ?? firstSheet.title?.report ?? sheets[0]?.name ?? "";
  return [
    { name: "[Content_Types].xml", content: contentTypesXml(sheets.length, tables, charts) },
    { name: "_rels/.rels", content: packageRelationships },
    { name: "docProps/core.xml", content: corePropertiesXml(title, writtenAt) },
    { name: "docProps/app.xml", content: appProperties },
    { name: "xl/workbook.xml", content: workbookXml(sheets) },
    { name: "xl/_rels/workbook.xml.rels", content: workbookRelationshipsXml(sheets.length) },
    { name: "xl/styles.xml", content: stylesXml() },
    ...parts,
    { name: "xl/sharedStrings.xml", content: yield* strings.xml() },
  ];
}

type ListedSheet = Pick<SheetSpec, "name" | "hidden">;

/**
 * Declares the type of each part. The counts have to match the parts written, numbered from 1
 * without gaps. However many charts there are, they share a single drawing.
 */
function contentTypesXml(sheets: number, tables: number, charts: number): string {
  const office = "application/vnd.openxmlformats-officedocument";
  // With a count of 2 and "xl/tables/table" it gives table1.xml and table2.xml; with 0 it gives
  // nothing.
  const numbered = (count: number, path: string, type: string) =>
    Array.from({ length: count }, (_, index) => [`${path}${index + 1}.xml`, type] as const);
  const overrides = [
    ["xl/workbook.xml", `${office}.spreadsheetml.sheet.main+xml`],
    ...numbered(sheets, "xl/worksheets/sheet", `${office}.spreadsheetml.worksheet+xml`),
    ...numbered(tables, "xl/tables/table", `${office}.spreadsheetml.table+xml`),
    ...numbered(charts > 0 ? 1 : 0, "xl/drawings/drawing", `${office}.drawing+xml`),
    ...numbered(charts, "xl/charts/chart", `${office}.drawingml.chart+xml`),
    ["xl/styles.xml", `${office}.spreadsheetml.styles+xml`],
    ["xl/sharedStrings.xml", `${office}.spreadsheetml.sharedStrings+xml`],
    ["docProps/core.xml", "application/vnd.openxmlformats-package.core-properties+xml"],
    ["docProps/app.xml", `${office}.extended-properties+xml`],
  ] as const;
  const relationships = "application/vnd.openxmlformats-package.relationships+xml";
  return (
    xmlDeclaration +
    element(
      "Types",
      { xmlns: namespaces.contentTypes },
      element("Default", { Extension: "rels", ContentType: relationships }),
      element("Default", { Extension: "xml", ContentType: "application/xml" }),
      ...overrides.map(([path, type]) =>
        element("Override", { PartName: `/${path}`, ContentType: type }),
      ),
    )
  );
}

/**
 * The core properties belong to the package namespace, so their type is written in full;
 * `relationshipsXml` completes the short ones.
 */
const packageRelationships = relationshipsXml([
  ["officeDocument", "xl/workbook.xml"],
  [`${namespaces.packageRelationships}/metadata/core-properties`, "docProps/core.xml"],
  ["extended-properties", "docProps/app.xml"],
]);

/**
 * The title comes from the user and is escaped here, because `element` takes its children as
 * finished XML.
 */
function corePropertiesXml(title: string, writtenAt: Date): string {
  // Drops the milliseconds: 2025-03-08T01:05:00.000Z becomes 2025-03-08T01:05:00Z. An invalid date
  // throws.
  const time = `${writtenAt.toISOString().slice(0, 19)}Z`;
  const timeType = { "xsi:type": "dcterms:W3CDTF" };
  return (
    xmlDeclaration +
    element(
      "cp:coreProperties",
      {
        "xmlns:cp": namespaces.coreProperties,
        "xmlns:dc": "http://purl.org/dc/elements/1.1/",
        "xmlns:dcterms": "http://purl.org/dc/terms/",
        "xmlns:dcmitype": "http://purl.org/dc/dcmitype/",
        "xmlns:xsi": "http://www.w3.org/2001/XMLSchema-instance",
      },
      element("dc:title", {}, escapeXml(title)),
      element("dc:creator", {}, "Zelto"),
      element("dcterms:created", timeType, time),
      element("dcterms:modified", timeType, time),
    )
  );
}

const appProperties =
  xmlDeclaration +
  element(
    "Properties",
    { xmlns: namespaces.extendedProperties },
    element("Application", {}, "Zelto"),
  );

/**
 * The ids must be those of `workbookRelationshipsXml`, where the sheet at index 0 is rId1 too. A
 * visible sheet gets no `state`. `fullCalcOnLoad` has the program work out the formulas anew on
 * opening, whatever results are stored.
 */
function workbookXml(sheets: readonly ListedSheet[]): string {
  const list = sheets.map(({ name, hidden }, index) =>
    element("sheet", {
      name,
      sheetId: index + 1,
      state: hidden ? "hidden" : undefined,
      "r:id": `rId${index + 1}`,
    }),
  );
  return (
    xmlDeclaration +
    element(
      "workbook",
      { xmlns: namespaces.spreadsheet, "xmlns:r": namespaces.relationships },
      element("bookViews", {}, element("workbookView", { activeTab: 0 })),
      element("sheets", {}, ...list),
      element("calcPr", { calcId: 191029, fullCalcOnLoad: 1 }),
    )
  );
}

/**
 * The sheets have to come first, because `workbookXml` counts on sheet n being rId n. With two
 * sheets the styles are rId3 and the shared strings rId4.
 */
const workbookRelationshipsXml = (sheets: number): string =>
  relationshipsXml([
    ...Array.from(
      { length: sheets },
      (_, index) => ["worksheet", `worksheets/sheet${index + 1}.xml`] as const,
    ),
    ["styles", "styles.xml"],
    ["sharedStrings", "sharedStrings.xml"],
  ]);

import { inTurns } from "#core/inTurns";
import { invalidWorkbookText, readZipDirectory, readZipEntry } from "./readZip";
import {
  firstSheetPath,
  parseDelimitedText,
  type SheetRow,
  sharedStrings,
  sheetRows,
  withoutPrefix,
} from "./sheetRules";

/** The rows of a spreadsheet that somebody chose: a workbook's first sheet, or a text file. */
export async function readSheet(file: File): Promise<SheetRow[]> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  return /\.xlsx$/i.test(file.name) ? readXlsxRows(bytes) : parseDelimitedText(decodeText(bytes));
}

/** Only the parts that it needs are unpacked, and of the sheets only the first. */
export async function readXlsxRows(file: Uint8Array<ArrayBuffer>): Promise<SheetRow[]> {
  const directory = readZipDirectory(file);
  const readPart = async (path: string) => {
    const entry = directory.get(path);
    return entry ? withoutPrefix(new TextDecoder().decode(await readZipEntry(file, entry))) : "";
  };
  const sheets = [...directory.keys()].filter((path) => /^xl\/worksheets\/[^/]+\.xml$/.test(path));
  const workbook = await readPart("xl/workbook.xml");
  const relationships = await readPart("xl/_rels/workbook.xml.rels");
  const path = firstSheetPath(workbook, relationships, sheets);
  if (path === undefined) throw new Error(invalidWorkbookText);

  const strings = await inTurns(sharedStrings(await readPart("xl/sharedStrings.xml")));
  return inTurns(sheetRows(await readPart(path), strings));
}

/** Excel writes a CSV in the code page of Windows and "Unicode text" in UTF-16; everybody else writes UTF-8. */
function decodeText(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  // No list holds a zero byte; pictures and old workbooks are full of them.
  if (bytes.includes(0)) {
    throw new Error("El archivo no es una lista de productos. Guardalo como .xlsx o .csv.");
  }
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder("windows-1252").decode(bytes);
  }
}

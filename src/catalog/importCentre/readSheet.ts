import { inTurns } from "#core/inTurns";
import { invalidWorkbookText, readZipDirectory, readZipEntry } from "./readZip";
import {
  parseDelimitedText,
  type SheetRow,
  sharedStrings,
  sheetPaths,
  sheetRows,
  withoutPrefix,
} from "./sheetRules";

/** The sheet that stands first in a file; a text file has no other one. */
interface FirstSheet {
  readonly name: string;
  readonly rows: readonly SheetRow[];
  /** Unpacked only once somebody asks for their rows. */
  readonly others: readonly {
    readonly name: string;
    readonly readRows: () => Promise<readonly SheetRow[]>;
  }[];
}

/** A spreadsheet that somebody chose: a workbook, or a text file. */
export async function readSheet(file: File): Promise<FirstSheet> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  return /\.xlsx$/i.test(file.name)
    ? readXlsxSheet(bytes)
    : { name: "", rows: parseDelimitedText(decodeText(bytes)), others: [] };
}

/** Only the parts that it needs are unpacked. */
export async function readXlsxSheet(file: Uint8Array<ArrayBuffer>): Promise<FirstSheet> {
  const directory = readZipDirectory(file);
  const readPart = async (path: string) => {
    const entry = directory.get(path);
    return entry ? withoutPrefix(new TextDecoder().decode(await readZipEntry(file, entry))) : "";
  };
  const paths = [...directory.keys()].filter((path) => /^xl\/worksheets\/[^/]+\.xml$/.test(path));
  const workbook = await readPart("xl/workbook.xml");
  const relationships = await readPart("xl/_rels/workbook.xml.rels");
  const [first, ...others] = sheetPaths(workbook, relationships, paths);
  if (!first) throw new Error(invalidWorkbookText);

  const strings = await inTurns(sharedStrings(await readPart("xl/sharedStrings.xml")));
  const readRows = async (path: string) => inTurns(sheetRows(await readPart(path), strings));
  return {
    name: first.name,
    rows: await readRows(first.path),
    others: others.map(({ name, path }) => ({ name, readRows: () => readRows(path) })),
  };
}

/** Excel writes a CSV in the code page of Windows and "Unicode text" in UTF-16; everybody else writes UTF-8. */
function decodeText(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  // No list holds a zero byte; pictures and old workbooks are full of them.
  if (bytes.includes(0)) {
    throw new Error("El archivo no es una lista de productos. Guárdalo como .xlsx o .csv.");
  }
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder("windows-1252").decode(bytes);
  }
}

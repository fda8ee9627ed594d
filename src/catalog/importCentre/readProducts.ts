import { firstOf, type ProductRows, parseProductRows } from "./productRowRules";
import { type FirstSheet, readSheet } from "./readSheet";

/** The products on the first sheet of a file, with a note when others hold some, too. */
export async function readProducts(file: File): Promise<ProductRows> {
  const sheet = await readSheet(file);
  const products = parseProductRows(sheet.rows);
  const left = await sheetsWithProducts(sheet.others);
  if (left.length === 0) return products;
  const note = `Solo se leyó la hoja ${sheet.name}. Faltan: ${firstOf(left)}.`;
  return { ...products, notes: [note, ...products.notes] };
}

/** A workbook can be made to hold thousands. */
const mostSheets = 50;

async function sheetsWithProducts(sheets: FirstSheet["others"]): Promise<string[]> {
  const names: string[] = [];
  for (const { name, readRows } of sheets.slice(0, mostSheets)) {
    const rows = await readRows().catch(() => []); // a damaged one doesn't keep the first from coming in
    // Instructions and lists to choose from have names at most.
    if (parseProductRows(rows).products.some(({ price }) => price > 0)) names.push(name);
  }
  return names;
}

import { cleanName } from "#catalog/nameRules";
import { normalizeUnitName } from "#catalog/productUnitRules";
import { parseNumberInput, roundTo } from "#core/db/money/numbers";
import type { Product } from "#core/db/records/product";
import { searchText } from "#core/searchText";
import { normalizeSupplierName } from "#purchasing/suppliers/supplierMatchRules";
import type { SheetCell, SheetRow } from "./sheetRules";

/** What a row of a spreadsheet says of a product. */
export type ProductRow = Pick<
  Product,
  "name" | "category" | "price" | "costPrice" | "currentStock" | "barcode" | "unit" | "brand"
> & { readonly supplierName?: string };

export interface ProductRows {
  readonly products: readonly ProductRow[];
  /** Why rows were left out: the first of them. */
  readonly warnings: readonly string[];
  /** How many there are of these rows in all. */
  readonly leftOutCount: number;
}

export const noProductRows: ProductRows = { products: [], warnings: [], leftOutCount: 0 };

const mostWarnings = 5;

export function parseProductRows(sheet: readonly SheetRow[]): ProductRows {
  const [header, ...rows] = sheet.filter(({ cells }) => cells.some((cell) => textOf(cell) !== ""));
  if (!header || rows.length === 0) {
    const warning = "El archivo debe contener una fila de encabezados y al menos un producto.";
    return { ...noProductRows, warnings: [warning] };
  }
  const columns = findColumns(header.cells);
  const products: ProductRow[] = [];
  const problems: string[] = [];
  for (const { number, cells } of rows) {
    const parsed = parseRow((field) => cells[columns[field]]);
    if (typeof parsed === "string") problems.push(`Fila ${number}: ${parsed}, fila ignorada.`);
    else products.push(parsed);
  }
  const warnings = problems.slice(0, mostWarnings);
  return { products, warnings, leftOutCount: problems.length };
}

const textOf = (cell: SheetCell | undefined): string => String(cell ?? "").trim();

// Which column holds what

type Field =
  "barcode" | "name" | "category" | "price" | "cost" | "stock" | "unit" | "brand" | "supplier";

/** By field; -1 for one that the file doesn't have. */
type Columns = Readonly<Record<Field, number>>;

const costWords = ["costo", "cost"];
const purchaseWords = ["preciocompra", "preciodecompra"];
const unitWords = ["unidad", "unit", "medida"];

function findColumns(header: readonly (SheetCell | undefined)[]): Columns {
  const titles = Array.from(header, (cell) => searchText(textOf(cell)).replace(/[^a-z0-9_]/g, ""));
  /** The first column from the left whose title holds one of the words and none of the others. */
  const find = (words: readonly string[], others: readonly string[] = [], except = -1) =>
    titles.findIndex((title, column) => {
      const holds = (word: string) => title.includes(word);
      return column !== except && words.some(holds) && !others.some(holds);
    });
  const findFirst = (...columns: readonly number[]) => columns.find((column) => column >= 0) ?? -1;

  const barcode = findFirst(find(["barra", "barcode"]), find(["codigo", "sku"]));
  const nameWords = ["nombre", "producto", "name", "descripcion"];
  return {
    barcode,
    name: findFirst(find(nameWords, [], barcode), barcode === 0 && titles.length > 1 ? 1 : 0),
    category: find(["categoria", "category", "rubro", "linea"]),
    price: findFirst(
      find(["precio", "pvp", "price"], [...costWords, ...purchaseWords]),
      find(["venta"], [...costWords, ...unitWords]),
    ),
    cost: findFirst(find(costWords), find(purchaseWords)),
    stock: find(["stock", "cantidad", "existencia", "qty"], ["minim", "maxim"]),
    unit: findFirst(
      titles.findIndex((title) => unitWords.includes(title)),
      find(unitWords, [...costWords, "precio", "price"]),
    ),
    brand: find(["marca", "brand"]),
    supplier: find(["proveedor", "supplier"]),
  };
}

// What a row says

/** The product, or why it can't be one. */
function parseRow(cellOf: (field: Field) => SheetCell | undefined): ProductRow | string {
  const name = textOf(cellOf("name"));
  if (!name) return "Nombre de producto vacio";

  const unit = normalizeUnitName(textOf(cellOf("unit")));
  const price = parseAmount(cellOf("price"), "Precio de venta");
  const cost = parseAmount(cellOf("cost"), "Costo unitario");
  const stock = parseAmount(cellOf("stock"), "Stock inicial");
  for (const amount of [price, cost, stock]) if (typeof amount === "string") return amount;
  if (!measuredUnits.includes(unit) && !Number.isInteger(stock)) {
    return "Stock inicial: este producto va en unidades enteras";
  }
  const brand = cleanName(textOf(cellOf("brand")));
  const supplierName = cleanName(textOf(cellOf("supplier")));
  return {
    name,
    category: textOf(cellOf("category")) || "General",
    price: roundTo(Number(price), 2),
    costPrice: roundTo(Number(cost), 2),
    currentStock: roundTo(Number(stock), 4),
    barcode: textOf(cellOf("barcode")) || null,
    unit,
    ...(brand && { brand }),
    ...(namesSupplier(supplierName) && { supplierName }),
  };
}

/** A company form alone names nobody, and neither does a dash. */
const namesSupplier = (name: string): boolean => normalizeSupplierName(`x ${name}`) !== "x";

const measuredUnits: readonly Product["unit"][] = ["KG", "LT", "GR", "MTR"];

/** The number of a cell, nothing being 0, or what is wrong with it. */
function parseAmount(cell: SheetCell | undefined, label: string): number | string {
  const text = textOf(cell);
  const amount = typeof cell === "number" ? cell : text ? parseLocaleNumber(text) : 0;
  if (amount === undefined) return `${label}: "${text}" no es un numero`;
  return amount < 0 ? `${label}: no puede ser negativo` : amount;
}

/**
 * A number as people type it: "S/ 1,234.50", "2,50", "1.234.567,8". With three digits behind it, a point or a comma
 * parts thousands, unless nothing but a zero stands before it.
 */
export function parseLocaleNumber(typed: string): number | undefined {
  const text = typed.replace(/S\/\.?/gi, "").replace(/\s/g, "");
  const number = parseNumberInput(plainNumber(text));
  return Number.isFinite(number) ? number : undefined;
}

function plainNumber(text: string): string {
  if (/^[+-]?[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/.test(text)) return text.replaceAll(",", "");
  if (/^[+-]?[1-9]\d{0,2}(\.\d{3})+(,\d*)?$/.test(text)) return text.replaceAll(".", "");
  return text;
}

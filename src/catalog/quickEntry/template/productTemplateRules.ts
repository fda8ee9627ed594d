/*
 * Describes the workbook in which a shop types its new products: a sheet to fill in, one with
 * instructions, and a hidden one with the values on offer. The names are first gathered from
 * products and suppliers; the same lists then fill the hidden sheet and size the ranges to which
 * the drop-downs point. Those ranges depend on the column order of the hidden sheet, which has to
 * stay in step with the indexes passed for each drop-down. The result is only a description;
 * writing the file is left to the caller.
 */
import { distinctBrands } from "#catalog/brands/brandRules";
import { distinctCategories } from "#catalog/categories/categoryRules";
import { compareTexts } from "#catalog/nameRules";
import { productUnits } from "#catalog/productUnitRules";
import type { Product } from "#core/db/records/product";
import type { Supplier } from "#core/db/records/supplier";
import {
  type ColumnSpec,
  columnLetters,
  type SheetSpec,
  type WorkbookSpec,
} from "#documents/workbook/workbookRules";
import { supplierDisplayName } from "#purchasing/suppliers/supplierMatchRules";

/** What the cells of the template offer to choose from. */
export interface TemplateLists {
  /**
   * The length of each list sets the end of its drop-down range, so both sheets must be built from
   * the same lists.
   */
  readonly categories: readonly string[];
  readonly brands: readonly string[];
  readonly suppliers: readonly string[];
}

/** Each name once, in the order of the alphabet. */
export const templateListsOf = (
  products: readonly Product[],
  suppliers: readonly Supplier[],
): TemplateLists => ({
  categories: distinctCategories(products.map(({ category }) => category?.trim() ?? "")).sort(
    compareTexts,
  ),
  brands: distinctBrands(products),
  suppliers: suppliers
    .filter(({ active }) => active)
    .map(supplierDisplayName)
    .sort(compareTexts),
});

export const templateFileName = "plantilla_productos_zelto.xlsx";

/**
 * Empty rows under the header, which is how far the drop-downs reach: rows 2 to 101. The
 * instructions mention the 100 as well.
 */
const templateRowCount = 100;
/**
 * Names the sheet and also stands unquoted in the range references; a name with a blank in it
 * would need quotes there.
 */
const listSheetName = "Listas";
const units: readonly string[] = productUnits;

/** A workbook to fill in. The import centre knows its headers. */
export const buildProductTemplate = (lists: TemplateLists): WorkbookSpec => ({
  title: "Plantilla de productos Zelto",
  sheets: [
    {
      name: "Productos",
      columns: templateProductColumns(lists),
      rows: Array.from({ length: templateRowCount }, () => ({})),
      totals: false,
    },
    {
      name: "Instrucciones",
      columns: [{ key: "paso", header: "Cómo llenar la plantilla", kind: "text", width: 110 }],
      rows: templateInstructions.map((paso) => ({ paso })),
      totals: false,
    },
    templateListsSheet(lists),
  ],
});

/**
 * The index given to listRangeRef is the column in the hidden sheet, not the position here:
 * categories 0, brands 1, suppliers 2, units 3. A wrong one would offer brands under suppliers
 * without any error. The headers are what the import goes by, so renaming one affects files that
 * are filled in later.
 */
const templateProductColumns = ({ categories, brands, suppliers }: TemplateLists): ColumnSpec[] => [
  // As text a code keeps the zeros it begins with.
  { key: "codigo", header: "Código de barras", kind: "text", width: 20, textInput: true },
  { key: "nombre", header: "Nombre del producto", kind: "text", width: 40 },
  {
    key: "categoria",
    header: "Categoría",
    kind: "text",
    width: 18,
    dropdown: listRangeRef(0, categories.length),
  },
  { key: "precio", header: "Precio de venta", kind: "text", width: 16 },
  { key: "costo", header: "Costo unitario", kind: "text", width: 16 },
  { key: "stock", header: "Stock inicial", kind: "text", width: 14 },
  {
    key: "unidad",
    header: "Unidad",
    kind: "text",
    width: 12,
    textInput: true,
    dropdown: listRangeRef(3, units.length),
  },
  {
    key: "marca",
    header: "Marca",
    kind: "text",
    width: 18,
    dropdown: listRangeRef(1, brands.length),
  },
  {
    key: "proveedor",
    header: "Proveedor",
    kind: "text",
    width: 22,
    dropdown: listRangeRef(2, suppliers.length),
  },
];

/**
 * The order of these columns is what the indexes in templateProductColumns count on: moving one
 * here means changing its index there.
 */
function templateListsSheet({ categories, brands, suppliers }: TemplateLists): SheetSpec {
  // The sheet is as long as its longest list, and shorter ones leave undefined cells at their end.
  // Since the units are counted too, a business without products or suppliers still gets its rows.
  const longest = Math.max(...[categories, brands, suppliers, units].map(({ length }) => length));
  return {
    name: listSheetName,
    columns: [
      { key: "categoria", header: "Categoría", kind: "text", width: 24 },
      { key: "marca", header: "Marca", kind: "text", width: 24 },
      { key: "proveedor", header: "Proveedor", kind: "text", width: 28 },
      { key: "unidad", header: "Unidad", kind: "text", width: 12 },
    ],
    rows: Array.from({ length: longest }, (_, index) => ({
      categoria: categories[index],
      marca: brands[index],
      proveedor: suppliers[index],
      unidad: units[index],
    })),
    totals: false,
    hidden: true,
  };
}

/** Where a list of the hidden sheet stands, below its header; nothing for an empty one. */
export function listRangeRef(listIndex: number, count: number): string | undefined {
  // Indexes count from 0, so 3 is column D. Values start in row 2, which puts the last one in row
  // count + 1: eleven units give Listas!$D$2:$D$12. The dollar signs keep the range the same for
  // every cell that uses it.
  const column = columnLetters(listIndex);
  return count > 0 ? `${listSheetName}!$${column}$2:$${column}$${count + 1}` : undefined;
}

/**
 * Each text becomes one row of the instructions sheet. They repeat facts kept elsewhere, such as
 * the sheet name Productos, the 100 rows, the units and the default category, so a change there
 * has to be made here by hand.
 */
const templateInstructions = [
  "Llena la hoja Productos, una fila por producto, y guarda el archivo como Excel (.xlsx).",
  "Luego entra a Productos, pulsa Importar catálogo, elige la pestaña Archivo y sube este mismo archivo.",
  "Solo el nombre es obligatorio. Las filas vacías se ignoran; hay espacio para 100 productos.",
  "Código de barras: tal como está en el producto, con sus ceros del inicio. Déjalo vacío si no tiene.",
  "Precio de venta, costo unitario y stock inicial: solo números, con punto para los decimales (2.50).",
  "Stock inicial: lo que tienes hoy en la tienda. Queda como existencia de apertura del producto.",
  "Unidad: UND, KG, LT, GR, PQTE, MTR, PZA, ROLL, BOX, BOLSA o VARILLA. Si la dejas vacía, será UND.",
  "Categoría, Unidad, Marca y Proveedor tienen lista desplegable con lo que ya existe en tu negocio: pulsa la flecha de la celda y elige.",
  "Si escribes algo que no está en la lista, se agrega como nuevo. Mayúsculas, tildes y espacios de más no crean duplicados.",
  "Categoría vacía: el producto entra en General. Marca y proveedor son opcionales.",
  "No cambies los títulos de la fila 1 ni borres columnas: así la importación sabe dónde leer.",
];

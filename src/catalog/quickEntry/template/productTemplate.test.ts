/*
 * Writes the template to real workbook bytes and reads it back, so that drop-downs, hidden sheet
 * and cell contents are checked as they end up in the file. One case has products and suppliers to
 * offer, the other a business with neither.
 */
import { beforeAll, expect, test } from "vitest";
import { buildWorkbookBytes } from "#documents/workbook/workbookWriter";
import { newSupplier } from "#purchasing/suppliers/supplierInputRules";
import { testProduct, testStoreId } from "../../../../testing/records";
import { ensureWorkbookTools, readWorkbook } from "../../../../testing/workbooks/workbookTools";
import { buildProductTemplate, type TemplateLists, templateListsOf } from "./productTemplateRules";

beforeAll(ensureWorkbookTools);

const read = async (lists: TemplateLists) =>
  readWorkbook(await buildWorkbookBytes(buildProductTemplate(lists))).sheets;

test("its cells offer what the business has, each name once", async () => {
  const supplier = (legalName: string, active = true) => ({
    ...newSupplier(legalName, testStoreId, { legalName }, "2026-07-01T13:00:00.000Z"),
    active,
  });
  // "Bebidas" and "bebida" count as one category, "Snacks " loses its blank, and the empty one is
  // dropped.
  const products = [
    testProduct({ category: "Snacks " }),
    testProduct({ category: "Bebidas", brand: "Gloria" }),
    testProduct({ category: "bebida" }),
    testProduct({ category: "" }),
  ];
  // The inactive supplier must not be offered.
  const suppliers = [supplier("Mayorista Sol"), supplier("Alicorp"), supplier("Antiguo", false)];
  const [rows, instructions, lists] = await read(templateListsOf(products, suppliers));

  expect(rows?.rows[0]).toEqual([
    "Código de barras",
    "Nombre del producto",
    "Categoría",
    "Precio de venta",
    "Costo unitario",
    "Stock inicial",
    "Unidad",
    "Marca",
    "Proveedor",
  ]);
  // Rows 2 to 101 are the 100 rows to fill in. Two categories take A2 to A3 of the hidden sheet,
  // eleven units D2 to D12.
  expect(Object.fromEntries(rows?.lists ?? [])).toEqual({
    "C2:C101": "Listas!$A$2:$A$3",
    "G2:G101": "Listas!$D$2:$D$12",
    "H2:H101": "Listas!$B$2:$B$2",
    "I2:I101": "Listas!$C$2:$C$3",
  });
  // A header and eleven instructions.
  expect(instructions?.rows).toHaveLength(12);
  expect(lists?.isHidden).toBe(true);
  // Shorter lists end in empty cells beside the longer ones.
  expect(lists?.rows.slice(0, 4)).toEqual([
    ["Categoría", "Marca", "Proveedor", "Unidad"],
    ["Bebidas", "Gloria", "Alicorp", "UND"],
    ["Snacks", null, "Mayorista Sol", "KG"],
    [null, null, null, "LT"],
  ]);
});

test("a new business chooses among units alone", async () => {
  const [rows, , lists] = await read(templateListsOf([], []));
  // Empty lists give their columns no drop-down at all.
  expect(rows?.lists).toEqual([["G2:G101", "Listas!$D$2:$D$12"]]);
  expect(lists?.rows).toHaveLength(12);
});

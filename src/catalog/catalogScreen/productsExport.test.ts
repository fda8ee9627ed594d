/*
 * Checks the product export at two levels: productExportRow alone, with its rounding and its
 * fallbacks, and the whole way through a workbook that readProducts reads again. The second ties
 * the export to the importer, so a change to either can break it.
 */
import { expect, test } from "vitest";
import { readProducts } from "#catalog/importCentre/readProducts";
import { buildSnapshotWorkbook } from "#documents/excelExport/exportWorkbook";
import { buildWorkbookBytes } from "#documents/workbook/workbookWriter";
import { testProduct } from "../../../testing/records";
import { productExportRow, productsExport } from "./productsExport";

test("a row holds what the accountant asks for, in whole centimos", () => {
  const packagings = [
    { id: "1", name: "Six pack", unitsPerPackage: 6, price: 19, barcode: " 7750001 " },
    { id: "2", name: "Caja", unitsPerPackage: 24, price: 72.5 },
  ];
  // The cost of 2.104 becomes 2.1 and the gain 3.5 - 2.1 = 1.4; the margin, (3.5 - 2.104) / 3.5 or
  // about 0.399, is given as 0.4. The box has no barcode, so it is missing from codigos_empaque
  // but not from empaques.
  const product = testProduct({ brand: " Gloria ", price: 3.5, costPrice: 2.104, packagings });
  expect(productExportRow(product)).toEqual({
    codigo: "",
    producto: "Empanada de carne",
    categoria: "Bocaditos",
    marca: "Gloria",
    unidad: "UND",
    precio: 3.5,
    costo: 2.1,
    ganancia: 1.4,
    margen: 0.4,
    codigos_empaque: "7750001",
    empaques: "Six pack x6 a S/ 19.00; Caja x24 a S/ 72.50",
    sunat: "",
  });
});

test("without a price there is no margin, and what is no number counts as 0", () => {
  // NaN is read as 0. As the cost is above 0, gain and margin are still filled in: 0 - 1 = -1.
  const product = testProduct({ price: Number.NaN, costPrice: 1, category: "" });
  expect(productExportRow(product)).toMatchObject({
    ...{ categoria: "General", precio: 0, ganancia: -1, margen: 0 },
  });
});

test("what one store exports, another one can import", async () => {
  // "0075" must keep its zeros, and a barcode of null, exported as empty text, must come back as
  // null.
  const products = [
    testProduct({ name: "Queso", barcode: "0075", price: 32.5, costPrice: 24, unit: "KG" }),
    testProduct({ name: "Pan", barcode: null, price: 0.3, costPrice: 0.1 }),
  ];
  const workbook = await buildSnapshotWorkbook(productsExport, products, {
    ...{ business: "Bodega Rosa", storeLabel: "Tienda Centro", charts: new Map(), now: new Date() },
  });
  const file = new File([await buildWorkbookBytes(workbook)], "productos.xlsx");
  const { products: imported, warnings, notes } = await readProducts(file);
  expect(imported).toMatchObject(
    products.map(({ name, barcode, price, costPrice, category, unit }) => ({
      ...{ name, barcode, price, costPrice, category, unit },
    })),
  );
  expect([imported.length, warnings, notes]).toEqual([2, [], []]);
});

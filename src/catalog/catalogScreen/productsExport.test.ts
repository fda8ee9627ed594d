import { expect, test } from "vitest";
import { testProduct } from "../../../testing/records";
import { productExportRow } from "./productsExport";

test("a row holds what the accountant asks for, in whole centimos", () => {
  const packagings = [
    { id: "1", name: "Six pack", unitsPerPackage: 6, price: 19, barcode: " 7750001 " },
    { id: "2", name: "Caja", unitsPerPackage: 24, price: 72.5 },
  ];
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
  const product = testProduct({ price: Number.NaN, costPrice: 1, category: "" });
  expect(productExportRow(product)).toMatchObject({
    ...{ categoria: "General", precio: 0, ganancia: -1, margen: 0 },
  });
});

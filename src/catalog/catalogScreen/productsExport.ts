/*
 * Defines the product report for the Excel export: its columns, and how a product becomes a row.
 * toRows runs productExportRow over the products, and the keys of the object it builds have to
 * match those in columns. Prices and costs are rounded on the way, and missing texts become an
 * empty string or a default.
 */
import { marginShare, roundCost } from "#catalog/unitCostRules";
import { subtractRounded } from "#core/db/money/numbers";
import { moneyText, readableOrZero, roundSoles } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { SheetRow } from "#documents/workbook/workbookRules";

export const productsExport: ExportDefinition<Product> = {
  report: "Productos",
  filePrefix: "productos",
  columns: [
    { key: "codigo", header: "Código de barras", kind: "text" },
    { key: "producto", header: "Producto", kind: "text", width: 34 },
    { key: "categoria", header: "Categoría", kind: "text" },
    { key: "marca", header: "Marca", kind: "text" },
    { key: "unidad", header: "Unidad", kind: "text" },
    { key: "precio", header: "Precio de venta", kind: "money", total: "none" },
    { key: "costo", header: "Costo unitario", kind: "cost" },
    { key: "ganancia", header: "Ganancia por unidad", kind: "money", total: "none" },
    { key: "margen", header: "Margen", kind: "percent", total: "none" },
    { key: "codigos_empaque", header: "Códigos de empaques", kind: "text", width: 28 },
    { key: "empaques", header: "Empaques", kind: "text", width: 40 },
    { key: "sunat", header: "Código SUNAT", kind: "text" },
  ],
  // No row belongs to a date: the report shows the catalogue as it stands.
  dateOf: () => null,
  toRows: (products) => products.map(productExportRow),
  snapshot: { sheetName: "PRODUCTOS", emptyMessage: "Sin productos" },
};

/**
 * Without a cost above 0 the keys ganancia and margen are left out, since spreading false adds
 * nothing; a price of 3.5 would otherwise look like pure gain. The gain is taken from the rounded
 * figures, so it agrees with the two columns before it: 3.5 - 2.1 = 1.4. The margin gets the
 * unrounded ones.
 */
export function productExportRow(product: Product): SheetRow {
  // The default covers undefined, not null. Without packagings both of their columns hold an empty
  // string.
  const { packagings = [] } = product;
  const price = readableOrZero(product.price);
  const costPrice = readableOrZero(product.costPrice);
  return {
    codigo: product.barcode?.trim() ?? "",
    producto: product.name,
    categoria: product.category || "General",
    marca: product.brand?.trim() ?? "",
    unidad: product.unit || "UND",
    precio: roundSoles(price),
    costo: roundCost(costPrice),
    ...(costPrice > 0 && {
      ganancia: subtractRounded(roundSoles(price), roundCost(costPrice), 2),
      margen: marginShare(price, costPrice),
    }),
    codigos_empaque: packagings
      .map(({ barcode }) => barcode?.trim())
      .filter(Boolean)
      .join(", "),
    empaques: packagings
      .map(
        ({ name, unitsPerPackage, price }) => `${name} x${unitsPerPackage} a ${moneyText(price)}`,
      )
      .join("; "),
    sunat: product.sunatProductCode ?? "",
  };
}

/*
 * Prepares the products for an Excel report with a chart of value by category. `withSupplierNames`
 * runs first and pairs each product with a supplier's name; the export definition then takes those
 * pairs and makes a row of each through `inventoryExportRow`. Rows and chart both take the value
 * from `stockValueCents`, so they rest on the same cents.
 */
import { stockValueCents } from "#catalog/catalogListRules";
import { marginShare, roundCost } from "#catalog/unitCostRules";
import { centsToSoles } from "#core/db/money/cents";
import { finiteOrZero } from "#core/db/money/numbers";
import { readableOrZero, roundSoles } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { categoryMoneyChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { SheetRow } from "#documents/workbook/workbookRules";
import { supplierDisplayName } from "#purchasing/suppliers/supplierMatchRules";
import { stockStatusLabels, stockStatusOf } from "./inventoryFilterRules";

/** A product, and who brings it. */
interface SuppliedProduct {
  readonly product: Product;
  /**
   * Empty when neither a main supplier nor a receipt gives a name.
   */
  readonly supplierName: string;
}

/** The main supplier of a product, else the one who brought it last. `receipts` come newest first. */
export function withSupplierNames(
  products: readonly Product[],
  suppliers: readonly Supplier[],
  receipts: readonly PurchaseReceipt[],
): SuppliedProduct[] {
  const names = new Map(suppliers.map((supplier) => [supplier.id, supplierDisplayName(supplier)]));
  // Holds the first usable name met for each product. As the receipts run from new to old, that is
  // the latest delivery; in another order the wrong supplier would stay.
  const lastNames = new Map<ProductId, string>();
  for (const { supplierName, items } of receipts) {
    const name = supplierName.trim();
    for (const { productId } of items) {
      // Blank names are skipped without claiming the product, so an older receipt that does have a
      // name can still fill it. Items without a product id are passed over.
      if (name && productId && !lastNames.has(productId)) lastNames.set(productId, name);
    }
  }
  // `||` and not `??`, so that an empty display name also falls through to the last receipt. A
  // `supplierId` that is no longer among the suppliers does the same.
  return products.map((product) => ({
    product,
    supplierName: names.get(product.supplierId ?? "") || lastNames.get(product.id) || "",
  }));
}

/**
 * The column keys must match the fields of `inventoryExportRow`. The sale price has no total,
 * since adding up the unit prices of different products says nothing, whereas the values can be
 * summed.
 */
export const inventoryExportDefinition: ExportDefinition<SuppliedProduct> = {
  report: "Inventario",
  filePrefix: "inventario",
  columns: [
    { key: "codigo", header: "Código o SKU", kind: "text" },
    { key: "producto", header: "Producto", kind: "text", width: 34 },
    { key: "categoria", header: "Categoría", kind: "text" },
    { key: "marca", header: "Marca", kind: "text" },
    { key: "proveedor", header: "Proveedor", kind: "text", width: 24 },
    { key: "stock", header: "Stock disponible", kind: "quantity" },
    { key: "unidad", header: "Unidad", kind: "text" },
    { key: "precio", header: "Precio de venta", kind: "money", total: "none" },
    { key: "costo", header: "Costo unitario", kind: "cost" },
    { key: "margen", header: "Margen", kind: "percent" },
    { key: "valor", header: "Valorización", kind: "money" },
    { key: "estado", header: "Estado", kind: "text" },
  ],
  dateOf: () => null,
  toRows: (records) => records.map(inventoryExportRow),
  snapshot: { sheetName: "INVENTARIO", emptyMessage: "Sin productos" },
  charts: [
    {
      id: "valor_categoria",
      label: "Valor por categoría",
      kinds: ["pie", "doughnut", "bar"],
      // Groups the products themselves and not the finished rows, adding whole cents, so no
      // fractions of soles pile up in the sums.
      build: (records, kind) =>
        categoryMoneyChart(
          records,
          kind,
          {
            title: "Valor por categoría",
            categoryHeader: "Categoría",
            seriesName: "Valorización",
          },
          ({ product }) => product.category.trim() || "General",
          ({ product }) => stockValueCents(product),
        ),
    },
  ],
};

/**
 * Rounds only what is shown: margin and value are worked out from the unrounded numbers. A cost of
 * 0.0045 at a price of 0.01 thus gives a margin of 0.55. Without a cost above zero the `margen`
 * field is left out altogether, because a product of unknown cost would otherwise seem to be all
 * profit.
 */
export function inventoryExportRow({ product, supplierName }: SuppliedProduct): SheetRow {
  const price = readableOrZero(product.price);
  const costPrice = readableOrZero(product.costPrice);
  // Made finite before the status is judged: NaN fails both comparisons in `stockStatusOf` and
  // would come out as "En stock".
  const stock = finiteOrZero(product.currentStock);
  return {
    codigo: product.barcode || product.id,
    producto: product.name,
    categoria: product.category || "General",
    marca: product.brand?.trim() ?? "",
    proveedor: supplierName,
    stock,
    unidad: product.unit || "UND",
    precio: roundSoles(price),
    costo: roundCost(costPrice),
    ...(costPrice > 0 && { margen: marginShare(price, costPrice) }),
    valor: centsToSoles(stockValueCents(product)),
    estado: stockStatusLabels[stockStatusOf(stock)],
  };
}

/*
 * Times the import of a product list from a workbook made here: reading the file to rows, storing
 * them, and importing the same rows a second time. A second, empty database takes the resulting
 * products in one plain bulk write, which shows how much of the import is storage and how much is
 * the service's own work. The read must come first, since both imports use the rows it leaves
 * behind.
 */
import { ProductImportService } from "#catalog/importCentre/productImportService";
import type { ProductRows } from "#catalog/importCentre/productRowRules";
import { readProducts } from "#catalog/importCentre/readProducts";
import { LocalDatabase } from "#core/db/localDatabase";
import { buildWorkbookBytes } from "#documents/workbook/workbookWriter";
import { SupplierService } from "#purchasing/suppliers/supplierService";
import { InventoryService } from "#stock/inventoryService";
import { testStoreId, testTenant } from "../testing/records";
import type { Bench } from "./page";
import { timeAndBlockOf } from "./timing";

/** A grocery brings its own list, twice. */
export const benches: readonly Bench[] = [
  { name: "5,000 products out of a workbook", run: () => importFile(5000) },
];

async function importFile(count: number): Promise<string> {
  const file = new File([await workbookOf(count)], "lista.xlsx");
  const db = new LocalDatabase("bench-import");
  const bare = new LocalDatabase("bench-import-bare");
  // Opened ahead, so that creating the tables counts in none of the figures.
  await Promise.all([db.open(), bare.open()]);
  const suppliers = new SupplierService(db, () => false);
  const service = new ProductImportService(db, new InventoryService(db), suppliers);
  const store = testTenant({ businessType: "BODEGA" });

  let rows: ProductRows | undefined;
  // Looks at the rows only when called. Before the read has set them it would import an empty
  // list.
  const importAll = () => service.importRows(rows?.products ?? [], store, testStoreId);
  const read = await timeAndBlockOf(async () => {
    rows = await readProducts(file);
  });
  const stored = await timeAndBlockOf(importAll);
  // Read back between two measurements, so it adds to neither. Their number also appears in the
  // result, which shows whether all rows arrived.
  const products = await db.products.toArray();
  const written = await timeAndBlockOf(() =>
    bare.transaction("rw", bare.products, () => bare.products.bulkAdd(products)),
  );
  // Every product is there already, so this run meets existing records instead of an empty store.
  const again = await timeAndBlockOf(importAll);
  // Both are deleted, so the next run starts from empty databases again.
  await Promise.all([db.delete(), bare.delete()]);
  return `to the preview ${read}; ${products.length} stored ${stored}; the same records bare ${written}; imported again ${again}`;
}

const columns = [
  ["barcode", "Código de barras"],
  ["name", "Nombre del producto"],
  ["category", "Categoría"],
  ["price", "Precio de venta"],
  ["cost", "Costo unitario"],
  ["stock", "Stock inicial"],
  ["unit", "Unidad"],
  ["brand", "Marca"],
  ["supplier", "Proveedor"],
] as const;

/**
 * All cells are text, so the reader has to turn prices and stocks into numbers itself. Row 42 has
 * the barcode 7759000000042, always 13 digits, a price of 43.50 and a stock of 42. Categories,
 * brands and suppliers repeat after 40, 100 and 30 rows, so that many products share them.
 */
const workbookOf = (count: number) =>
  buildWorkbookBytes({
    title: "Lista",
    sheets: [
      {
        name: "Productos",
        totals: false,
        columns: columns.map(([key, header]) => ({ key, header, kind: "text" })),
        rows: Array.from({ length: count }, (_, index) => ({
          barcode: `7759${String(index).padStart(9, "0")}`,
          name: `Artículo n° ${index} bolsa de 500 g`,
          category: `Categoría ${index % 40}`,
          price: `${1 + (index % 90)}.50`,
          cost: "0.90",
          stock: String(index % 50),
          unit: "UND",
          brand: `Marca ${index % 100}`,
          supplier: `Distribuidora ${index % 30} S.A.C.`,
        })),
      },
    ],
  });

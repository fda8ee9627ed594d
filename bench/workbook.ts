import type { Sale } from "#core/db/records/sale";
import { periodRange } from "#documents/excelExport/exportPeriodRules";
import { buildPeriodWorkbook } from "#documents/excelExport/exportWorkbook";
import { buildWorkbookBytes } from "#documents/workbook/workbookWriter";
import {
  electronicDocumentsExport,
  loadElectronicDocuments,
} from "#pos/sales/list/electronicDocumentsExport";
import { buildSalesWorkbook } from "#pos/sales/list/salesWorkbook";
import { testSale, testSaleItem, testStoreId } from "../testing/records";
import type { Bench } from "./page";
import { timeAndBlockOf } from "./timing";

const year = 2025;

/** The owner sends her accountant the year. */
export const benches: readonly Bench[] = [
  { name: "A year of 10,000 documents as a workbook with charts", run: () => exportYear(10_000) },
  { name: "A year of 50,000 documents as a workbook with charts", run: () => exportYear(50_000) },
  { name: "50,000 sales as a fiscal report", run: () => exportReport(50_000) },
];

function exportYear(count: number): Promise<string> {
  const period = { kind: "YEAR", year } as const;
  const sales = salesOfYear(count);
  return withSize(async () => {
    const documents = await loadElectronicDocuments(sales, testStoreId, periodRange(period));
    const workbook = await buildPeriodWorkbook(electronicDocumentsExport, documents, {
      period,
      business: "Panadería San Martín",
      storeLabel: "Tienda Centro",
      charts: new Map([
        ["por_estado", "pie"],
        ["por_tipo", "bar"],
      ]),
      now: new Date(),
    });
    return buildWorkbookBytes(workbook);
  });
}

function exportReport(count: number): Promise<string> {
  const title = { business: "Panadería San Martín", report: "Reporte de ventas" };
  const sales = salesOfYear(count);
  return withSize(async () => buildWorkbookBytes(await buildSalesWorkbook(sales, title)));
}

async function withSize(build: () => Promise<Uint8Array>): Promise<string> {
  let size = 0;
  const figure = await timeAndBlockOf(async () => {
    size = (await build()).length;
  });
  return `${figure}, ${(size / 1e6).toFixed(1)} MB`;
}

/** Spread over the year, the newest first, as the list holds them. */
function salesOfYear(count: number): Sale[] {
  const end = Date.UTC(year + 1, 0, 1);
  const distance = (end - Date.UTC(year, 0, 2)) / count;
  return Array.from({ length: count }, (_, index) => {
    const createdAt = new Date(end - (index + 1) * distance).toISOString();
    const id = `sale-${index}`;
    return testSale({
      id,
      correlative: count - index,
      documentType: index % 5 === 0 ? "FACTURA" : "BOLETA",
      series: index % 5 === 0 ? "F001" : "B001",
      createdAt,
      items: [1, 2].map((line) => testSaleItem({ id: `${id}-${line}`, saleId: id })),
      totalAmount: 18,
      customerBusinessName: `Cliente ${index % 5000}`,
      customerDocumentNumber: String(20_000_000 + (index % 5000)),
      sunatStatus: index % 50 === 0 ? "ENVIADO" : "ACEPTADO",
      sunatCdrResponseCode: "0",
      sunatCdrDescription: `El Comprobante numero B001-${count - index}, ha sido aceptado`,
      sunatSentAt: createdAt,
      sunatHash: `${crypto.randomUUID().slice(0, 27)}=`,
    });
  });
}

import { expect, test } from "vitest";
import { sumSoles } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { monthsOfPeriod, periodRange } from "#documents/excelExport/exportPeriodRules";
import { totalKindOf } from "#documents/workbook/workbookRules";
import { testSale, testSaleItem, testStoreId } from "../../../../testing/records";
import { electronicDocumentsExport, loadElectronicDocuments } from "./electronicDocumentsExport";
import { computeSalesKpis } from "./salesKpiRules";
import { buildSalesWorkbook } from "./salesWorkbook";

const period = { kind: "MONTH", year: 2026, month: 6 } as const;
const { from, to } = periodRange(period);
const now = "2026-07-20T15:00:00.000Z";

const issued = (correlative: number, fields: Partial<Sale> = {}) =>
  testSale({ id: `sale-${correlative}`, correlative, createdAt: now, ...fields });

const sales = [
  issued(3),
  issued(2, { sunatStatus: "ACEPTADO", totalAmount: 0.1 }),
  issued(1, { sunatStatus: "ACEPTADO", isSimulation: true, totalAmount: 0.2 }),
  issued(4, { documentType: "FACTURA", sunatStatus: "RECHAZADO", createdAt: from.toISOString() }),
  issued(5, { status: "CANCELLED", sunatStatus: "PENDIENTE_ENVIO" }),
];
const others = [
  issued(6, { documentType: "NOTA_VENTA" }),
  issued(7, { tenantId: "other" }),
  issued(8, { createdAt: to.toISOString() }),
];

test("a month's boletas and facturas, with what became of them", async () => {
  const documents = await loadElectronicDocuments(
    [...others, ...sales],
    testStoreId,
    { from, to },
    now,
  );
  const rows = electronicDocumentsExport.toRows(documents);
  expect(rows.map((row) => [row.comprobante, row.venta, row.sunat])).toEqual([
    ["B001-000004", "Cobrada", "Rechazado"],
    ["B001-000001", "Cobrada", "Demo"],
    ["B001-000002", "Cobrada", "Aceptado"],
    ["B001-000003", "Cobrada", "Sin enviar"],
    ["B001-000005", "Anulada", "Anulada"],
  ]);

  // The sheet adds up one of its columns: what was collected.
  const { columns, summary } = electronicDocumentsExport;
  const added = columns.filter((column) => totalKindOf(column) !== "none").map(({ key }) => key);
  expect(added).toEqual(["cobrado"]);
  const collected = computeSalesKpis(sales).totalAmount; // what the list shows for them
  expect(sumSoles(rows.map((row) => Number(row.cobrado)))).toBe(collected);

  const [month] = monthsOfPeriod(period, new Date(now));
  expect(month && summary?.row(month, documents)).toEqual({
    mes: "JULIO",
    emitidos: 5,
    aceptados: 2,
    pendientes: 1,
    rechazados: 1,
    total: collected,
  });
});

test("the fiscal report lists every sale, and adds up what was collected", async () => {
  const discounted = issued(2, {
    createdAt: from.toISOString(),
    status: "CANCELLED",
    paymentMethod: "MIXED",
    items: [
      testSaleItem({ discount: 1 }),
      testSaleItem({ id: "item-2", subtotal: 0, quantity: 0, discount: 0.5 }),
    ],
  });
  const sold = { ...discounted, id: "sold", status: "COMPLETED" as const };
  const { sheets } = await buildSalesWorkbook([issued(1), discounted, sold], {
    business: "Panadería",
    report: "Reporte de ventas",
  });
  expect(sheets[0]?.rows).toMatchObject([
    { comprobante: "B001-000002", estado: "Anulado", descuento: 0, total: 0, anulado: 9 },
    { comprobante: "B001-000002", estado: "Cobrado", medio: "Mixto", descuento: 1.5, total: 9 },
    { comprobante: "B001-000001", cliente: "Público general", subtotal: 7.63, igv: 1.37, total: 9 },
  ]);
});

/*
 * Checks the rows of the purchase export and its monthly summary: order, missing names, prices
 * without IGV, and invoices that came after the goods.
 */
import { expect, test } from "vitest";
import { type ExportMonth, monthsOfPeriod } from "#documents/excelExport/exportPeriodRules";
import { testReceipt, testReceiptItem } from "../../../testing/records";
import { receiptExportRows, receptionExportDefinition } from "./receptionExport";

test("the workbook has a row for each item, the oldest first, and a receipt without items has one", () => {
  // 100 at 2.46 isn't 29.5: the row shows the stored subtotal and doesn't multiply it anew.
  const material = testReceiptItem({
    itemType: "RAW_MATERIAL",
    rawMaterialName: "Harina",
    quantity: 100,
  });
  // Given with the newest first, while the rows are expected the other way round. The blank
  // supplier name and the spaces around the RUC are there to be cleaned up.
  const bought = [
    testReceipt({ createdAt: "2026-03-08", supplierName: " ", items: [], totalAmount: 5 }),
    testReceipt({
      createdAt: "2026-03-07",
      supplierRuc: " 20100047218 ",
      items: [material, testReceiptItem()],
    }),
  ];
  // toEqual ignores keys that are undefined, so the receipt without a RUC needs no ruc here.
  expect(receiptExportRows(bought)).toEqual([
    {
      fecha: "2026-03-07",
      proveedor: "Los Andes",
      ruc: "20100047218",
      comprobante: "F001-77",
      recibido: "Elena Rojas",
      tipo: "Insumo",
      item: "Harina",
      cantidad: 100,
      unidad: "UND",
      costo: 2.46,
      subtotal: 29.5,
      total: 29.5,
    },
    expect.objectContaining({ tipo: "Producto", cantidad: 12 }),
    {
      fecha: "2026-03-08",
      proveedor: "Sin proveedor",
      comprobante: "F001-77",
      recibido: "Elena Rojas",
      subtotal: 5,
      total: 5,
    },
  ]);
  // 24.05 with 18% on top is 28.38. Shared out by subtotal, 24 gets 28.32 and 0.05 gets 0.06,
  // which add up to 28.38 again.
  const factura = testReceipt({
    items: [testReceiptItem({ unitPrice: 2, subtotal: 24 }), testReceiptItem({ subtotal: 0.05 })],
    pricesWithoutIgv: true,
    totalAmount: 28.38,
  });
  expect(receiptExportRows([factura])).toMatchObject([
    { costo: 2.36, subtotal: 28.32 },
    { subtotal: 0.06 },
  ]);
  // The later invoice sets the total to 40; the item keeps its 29.5.
  const invoice = { number: "F001-9", date: "2026-03-10", total: 40, enteredAt: "2026-03-10" };
  const followed = testReceipt({ invoiceNumber: "GR-77", invoice });
  expect(receiptExportRows([followed])).toMatchObject([
    { comprobante: "F001-9 · GR-77", subtotal: 29.5, total: 40 },
  ]);
  // Months count from 0, so 2 is March.
  const [march] = monthsOfPeriod({ kind: "MONTH", year: 2026, month: 2 }, new Date());
  // 5 + 29.5 + 40 = 74.5. The receipt without a name counts as one supplier, Los Andes as the
  // other.
  expect(
    receptionExportDefinition.summary?.row(march as ExportMonth, [...bought, followed]),
  ).toEqual({
    ...{ mes: "MARZO", comprobantes: 3, proveedores: 2, total: 74.5 },
  });
});

/*
 * Builds a store and a sale with enough in them to fill a whole receipt. Both start from the
 * shared test records and let the caller override any field. The amounts agree with each other:
 * items of 13.50, 31.60 and 0 make 45.10, and so do payments of 20 and 30 less 4.90 in change. The
 * QR data is a fixed text that repeats the series, number, total, date and customer, so overriding
 * one of those leaves it as it was.
 */
import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { testSale, testSaleItem, testTenant } from "../records";

/**
 * The `taxId` stays that of `testTenant`, the same number the QR data of `receiptSale` begins
 * with.
 */
export const receiptTenant = (fields: Partial<Tenant> = {}): Tenant =>
  testTenant({
    address: "Av. Perú 123",
    city: "San Martín de Porres",
    phone: "987654321",
    ticketSlogan: "¡Pan caliente todo el día!",
    ...fields,
  });

/** A factura that SUNAT accepted: a packaged line, a discount and a combo, paid in two ways. */
export const receiptSale = (fields: Partial<Sale> = {}): Sale =>
  testSale({
    documentType: "FACTURA",
    series: "F001",
    correlative: 123,
    createdAt: "2025-03-05T19:07:09.000Z",
    totalAmount: 45.1,
    customerDocumentNumber: "20512345678",
    customerBusinessName: "BODEGA EL SOL DE ÑAÑA SAC",
    paymentMethod: "MIXED",
    payments: [
      { id: "payment-1", method: "YAPE", amount: 20 },
      { id: "payment-2", method: "CASH", amount: 30 },
    ],
    changePEN: 4.9,
    isSimulation: false,
    sunatStatus: "ACEPTADO",
    sunatHash: "zIWSIMzTq1YwQJwLWqh3Xw9uoGY=",
    sunatQrData: "20601234567|01|F001|123|6.88|45.10|2025-03-05|6|20512345678|zIWSIMzTq1Y=|",
    items: [
      testSaleItem({
        id: "item-1",
        productName: "Gaseosa 500 ml",
        packagingId: "packaging-1",
        packagingName: "Six pack",
        unitsPerPackage: 6,
        quantity: 1,
        unitPrice: 15,
        subtotal: 13.5,
        discount: 1.5,
      }),
      testSaleItem({
        id: "item-2",
        productName: "Lonche familiar",
        quantity: 1,
        unitPrice: 31.6,
        subtotal: 31.6,
      }),
      testSaleItem({
        id: "item-3",
        productName: "Pan francés",
        quantity: 10,
        unitPrice: 0,
        subtotal: 0,
        comboParentId: "item-2",
      }),
    ],
    ...fields,
  });

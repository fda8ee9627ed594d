/*
 * Fills a database with one month of sales, a cancellation and purchases, for whatever reads a
 * month's taxes out of it. `sold` and `itemOf` build the sales from the shared test records, and
 * each case states just what sets it apart. The cancellation points at the voided sale by id, so
 * the two belong together. Everything is added and not put, so a second call on the same database
 * fails on the duplicate ids.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Sale, SaleItem } from "#core/db/records/sale";
import { testReceipt, testSale, testSaleItem, testStoreId } from "../records";

export const declaringStore = { taxId: "20601234565" };

/**
 * March 2026, as an accountant gets it: an evening sale of the last day, a discount, a combo, dollars whose boleta SUNAT
 * hasn't answered, and a factura that was voided. One purchase has a factura, another none.
 */
export async function addTaxMonth(db: LocalDatabase): Promise<void> {
  // Unless a case brings its own items, the sale has a single one whose subtotal equals the total.
  const sold = (id: string, total: number, fields: Partial<Sale> = {}) =>
    testSale({
      id,
      totalAmount: total,
      items: [itemOf(id, total)],
      createdAt: "2026-03-10T15:00:00.000Z",
      isSimulation: false,
      sunatStatus: "ACEPTADO",
      ...fields,
    });
  // Held in a variable because the cancellation below needs its id. The customer's name carries an
  // equals sign in front, a pipe, quotes, a semicolon and letters beyond ASCII, all of which can
  // upset a spreadsheet or a delimited file.
  const voided = sold("voided", 118, {
    documentType: "FACTURA",
    series: "F001",
    customerDocumentNumber: "20100070970",
    customerBusinessName: '=1+1 | "Ñandú"; S.A.C.',
    status: "CANCELLED",
    cancelledAt: "2026-03-11T15:00:00.000Z",
  });
  // `late` is 23:30 on 31 March in Lima, five hours behind UTC, though its timestamp already says
  // April. The boletas go in with their numbers descending, so insertion order isn't number order.
  // In dollars, 8 × 3.75 = 30.
  await db.sales.bulkAdd([
    sold("late", 9, { correlative: 4, createdAt: "2026-04-01T04:30:00.000Z" }),
    sold("reduced", 40, {
      correlative: 3,
      items: [itemOf("reduced", 40, { quantity: 10, discount: 5 })],
    }),
    sold("combo", 12.5, {
      correlative: 2,
      items: [
        itemOf("combo", 12.5),
        itemOf("bread", 0, { saleId: "combo", comboParentId: "item-combo" }),
      ],
    }),
    sold("dollars", 30, {
      currency: "USD",
      exchangeRate: 3.75,
      amountPaidUSD: 8,
      sunatStatus: "ENVIADO",
    }),
    voided,
  ]);
  await db.saleCancellations.add({
    id: "void",
    saleId: voided.id,
    tenantId: testStoreId,
    shiftId: null,
    cashierId: "user-1",
    cashierName: "Rosa Quispe",
    reason: "Ya no quiso el pedido",
    refundAmount: 118,
    paymentMethod: "CASH",
    cancelledAt: "2026-03-11T15:00:00.000Z",
    creditNoteSeries: "F001",
    creditNoteCorrelative: 1,
    creditNoteStatus: "ACEPTADO",
  });
  const createdAt = "2026-03-05T15:00:00.000Z";
  await db.purchaseReceipts.bulkAdd([
    testReceipt({ id: "invoice", supplierRuc: "20100070970", totalAmount: 59, createdAt }),
    testReceipt({ id: "market", invoiceNumber: "S/N", totalAmount: 80, createdAt }),
  ]);
}

/**
 * A discounted item costs 4.50 each: 10 × 4.50 − 5 = 40. Without a discount the spread adds
 * nothing. `fields` wins over `saleId`, which is how `item-bread` lands in the sale `combo`.
 */
const itemOf = (saleId: string, subtotal: number, fields: Partial<SaleItem> = {}): SaleItem =>
  testSaleItem({
    id: `item-${saleId}`,
    saleId,
    quantity: 1,
    unitPrice: subtotal,
    subtotal,
    ...(fields.discount && { unitPrice: 4.5 }),
    ...fields,
  });

/*
 * Checks the invoice and credit note payloads built from a sale and its lines. One test compares a
 * whole boleta, and the others change a few fields and look at the part that these affect: a line,
 * the customer, the reference or the error that stops the document. The builders are called
 * directly on records made here, without a database or a service.
 */
import { expect, test } from "vitest";
import type { Sale, SaleCancellation, SaleItem } from "#core/db/records/sale";
import { testSale } from "../../testing/records";
import { buildCreditNotePayload, buildInvoicePayload } from "./payloadRules";

const line = (fields: Partial<SaleItem> = {}): SaleItem => ({
  id: "line-1",
  saleId: "sale-1",
  productId: "empanada",
  productName: "Empanada",
  quantity: 1,
  unitPrice: 10,
  subtotal: 10,
  ...fields,
});
/**
 * The total of 10 equals the subtotal of the default line, so the two agree unless a test changes
 * one of them.
 */
const boleta = (fields: Partial<Sale> = {}) =>
  testSale({ series: "B1A2", correlative: 7, totalAmount: 10, ...fields });

test("a boleta is dated in Lima and may name nobody", () => {
  // 03:30Z on 1 March is 22:30 on 29 February in Lima, so both the day and the month differ from
  // the UTC date. The name "Ana" comes without a document number, and the payload drops it for the
  // anonymous customer.
  const sale = boleta({ createdAt: "2024-03-01T03:30:00Z", customerBusinessName: "Ana" });
  expect(buildInvoicePayload(sale, [line()])).toEqual({
    company_id: sale.tenantId,
    idempotency_key: "sale-sale-1",
    document_type: "03",
    series: "B1A2",
    correlative: 7,
    issue_date: "2024-02-29",
    issue_time: "22:30:00",
    currency: "PEN",
    customer: { document_type: "-", document_number: "00000000", name: "CLIENTES VARIOS" },
    items: [
      {
        code: "empanada",
        description: "Empanada",
        unit: "NIU",
        quantity: "1",
        unit_price_with_tax: "10.00",
        amount_with_tax: "10.00",
        affectation_code: "10",
      },
    ],
    pos_total: "10.00",
    igv_rate: "18",
    payment: { method: "CONTADO" },
  });
});

// Each case changes the default line and names just the payload fields that must follow. In the
// first, the stored subtotal of 25 is already net of the discount of 5, so the amount before the
// discount is 30.00.
test.each<[string, Partial<SaleItem>, object]>([
  [
    "a discount stands apart",
    { quantity: 3, subtotal: 25, discount: 5 },
    { amount_with_tax: "30.00", discount: "5.00", quantity: "3" },
  ],
  ["a package is named", { packagingName: "Caja x12" }, { description: "Empanada (Caja x12)" }],
  ["labour is a service", { isService: true }, { unit: "ZZ" }],
  ["weights keep their decimals", { quantity: 0.125 }, { quantity: "0.125" }],
  ["codes are cut", { productId: "p".repeat(40) }, { code: "p".repeat(30) }],
  [
    "codes of the tax authority lose their blanks",
    { sunatProductCode: "5018 1900" },
    { sunat_product_code: "50181900" },
  ],
])("%s", (_case, fields, expected) => {
  expect(buildInvoicePayload(boleta(), [line(fields)]).items[0]).toMatchObject(expected);
});

test("what a combo holds and what a repair used without charge aren't lines", () => {
  const items = [
    line(),
    line({ id: "part", comboParentId: "line-1" }),
    line({ id: "screw", serviceOrderLineId: "order-line", unitPrice: 0, subtotal: 0 }),
  ];
  expect(buildInvoicePayload(boleta(), items).items).toHaveLength(1);
  // Without its first element the list holds only the two skipped lines, and a document with no
  // lines is refused.
  expect(() => buildInvoicePayload(boleta(), items.slice(1))).toThrow(
    "La venta no tiene lineas para el comprobante",
  );
});

test("a customer is named by his number, and a wrong one stops the document", () => {
  const customerOf = (fields: Partial<Sale>) =>
    buildInvoicePayload(boleta(fields), [line()]).customer;
  // The blanks around the number are cut before its eight digits are recognised as type 1. The
  // missing name is filled with the generic one, but the number stays.
  expect(customerOf({ customerDocumentNumber: " 45678912 " })).toEqual({
    document_type: "1",
    document_number: "45678912",
    name: "CLIENTES VARIOS",
  });
  expect(() => customerOf({ documentType: "FACTURA", customerDocumentNumber: "123" })).toThrow(
    "RUC",
  );
});

test("a credit note repeats the document that it takes back", () => {
  // The cast allows a record with just the fields that the builder reads. The reason is blank on
  // purpose, so that the default text is expected in the reference.
  const cancellation = {
    cancelledAt: "2024-03-02T17:00:00Z",
    reason: "  ",
    creditNoteSeries: "B9XQ",
    creditNoteCorrelative: 3,
  } as SaleCancellation;
  const sale = boleta();
  expect(buildCreditNotePayload(sale, [line()], cancellation)).toMatchObject({
    idempotency_key: "note-sale-1",
    document_type: "07",
    series: "B9XQ",
    correlative: 3,
    issue_date: "2024-03-02",
    pos_total: "10.00",
    reference: {
      document_type: "03",
      document_number: "B1A2-000007",
      reason_code: "01",
      reason_description: "ANULACION DE LA OPERACION",
    },
  });
  // Taking away the series alone is enough to stop the note, even though its correlative is still
  // there.
  const { creditNoteSeries: _, ...unnumbered } = cancellation;
  expect(() => buildCreditNotePayload(sale, [line()], unnumbered)).toThrow(
    "La anulacion no tiene numero de nota de credito",
  );
});

/*
 * Checks how a model's loose answer about an invoice becomes a strict reading, how the readings of
 * several pages merge into one, and which files may be sent at all. Amounts stay decimal text
 * throughout, and what can't be read becomes an empty string or low confidence instead of an
 * error. The merge cases start from parsed readings, so their pages have the form that the parser
 * gives.
 */
import { expect, test } from "vitest";
import type { InvoiceScan } from "#core/db/records/invoiceScan";
import { classifyInvoiceFile } from "./invoiceFileRules";
import { decimalText, isInvoice, mergeAllInvoiceScans, parseInvoiceScan } from "./invoiceScanRules";

// Where both separators occur, the last one marks the decimals: "1.234,50" is 1234.50. A lone
// comma before three digits could mean either and is refused, while a lone point is kept as
// decimal.
test.each([
  ["S/ 1,000.00", "1000.00"],
  ["S/. 12.50", "12.50"],
  ["3,90", "3.90"],
  ["1.234,50", "1234.50"],
  ["1 234 567.80", "1234567.80"],
  ["12.000", "12.000"],
  [" -5.00 ", "-5.00"],
  [7.5, "7.5"],
  ["1,000", ""], // a thousand, or one with three decimals
  ["12 und", ""],
  ["1,00,0.5", ""],
  ["1e5", ""],
  [null, ""],
])("the amount %j is read as %j", (printed, expected) => {
  expect(decimalText(printed)).toBe(expected);
});

test("whatever a model answers becomes a reading with every field in its form", () => {
  const scan = parseInvoiceScan({
    ...{ supplierRuc: "RUC 20100047218", supplierName: ["x"], documentType: "recibo" },
    ...{ issueDate: "05/03/2026", currency: "Dólares", total: 118, confidence: { totals: "high" } },
    lines: [
      null,
      { description: "", quantity: "doce" },
      { description: ` Arroz\n ${"x".repeat(400)}`, packQuantity: "12 und", quantity: "2" },
      ...Array.from({ length: 300 }, () => ({ description: "Pan" })),
    ],
  });
  // The date is read day first, so 05/03 is the fifth of March. A confidence that is missing comes
  // out as LOW.
  expect(scan).toMatchObject({
    ...{ supplierRuc: "20100047218", supplierName: "", documentType: "OTRO", series: "" },
    ...{ issueDate: "2026-03-05", currency: "USD", total: "118", igv: "" },
    confidence: { supplier: "LOW", document: "LOW", issueDate: "LOW", totals: "HIGH" },
  });
  // 303 entries go in. The 198 are 200 less the null and the line without a description, so those
  // two still use up places under the limit.
  expect(scan.lines).toHaveLength(198);
  // "Arroz " and 294 letters make 300 characters, with the line break and spaces folded into one.
  // "12 und" is no number, so packQuantity is left out.
  expect(scan.lines[0]).toEqual({
    ...{ description: `Arroz ${"x".repeat(294)}`, code: "", unit: "", quantity: "2" },
    ...{ unitPrice: "", amount: "", confidence: "LOW" },
  });
  // Parsing a finished reading again has to change nothing.
  expect(parseInvoiceScan(scan)).toEqual(scan);
  expect([isInvoice(scan), isInvoice(parseInvoiceScan("nada"))]).toEqual([true, false]);
});

/**
 * The spread is shallow: a page that passes its own confidence replaces all four levels, so it has
 * to name each.
 */
const page = (fields: Partial<InvoiceScan>): InvoiceScan => ({
  ...parseInvoiceScan({ confidence: { supplier: "HIGH", totals: "HIGH" } }),
  ...fields,
});
const [pan, leche] = parseInvoiceScan({
  lines: [{ description: "Pan" }, { description: "Leche" }],
}).lines;

test("of two pages the first gives the head and the second the totals", () => {
  const first = page({ supplierRuc: "1", total: "50", subtotal: "40", lines: pan ? [pan] : [] });
  const second = page({
    ...{ supplierRuc: "2", series: "F001", documentType: "FACTURA", total: "118" },
    confidence: { supplier: "LOW", document: "MEDIUM", issueDate: "LOW", totals: "MEDIUM" },
    lines: leche ? [leche] : [],
  });
  // The series comes from the second page because the first has none, and the subtotal stays from
  // the first because the second has none. The confidence in the totals follows the page that gave
  // the total.
  expect(mergeAllInvoiceScans([first, second])).toMatchObject({
    ...{ supplierRuc: "1", series: "F001", documentType: "FACTURA", total: "118", subtotal: "40" },
    confidence: { supplier: "HIGH", totals: "MEDIUM" },
    lines: [{ description: "Pan" }, { description: "Leche" }],
  });
  // A single page comes back as the same object, not as a copy.
  expect(mergeAllInvoiceScans([first])).toBe(first);
  expect(mergeAllInvoiceScans([])).toBeNull();
});

const megabyte = 1024 * 1024;

// Exactly 4 MB still passes for a PDF and one byte more doesn't. Photos may be far heavier, since
// they are shrunk before sending.
test.each([
  ["application/pdf", 4 * megabyte, "PDF"],
  ["application/pdf", 4 * megabyte + 1, "SIZE"],
  ["image/png", 29 * megabyte, "IMAGE"],
  ["image/jpeg", 35 * megabyte, "SIZE"],
  ["image/heic", 1, "TYPE"],
  ["", 1, "TYPE"],
])("a file of type %j with %i bytes: %s", (type, size, expected) => {
  expect(classifyInvoiceFile(type, size)).toBe(expected);
});

import { expect, test } from "vitest";
import type { InvoiceScan } from "#core/db/records/invoiceScan";
import { parseInvoiceScan } from "../reading/invoiceScanRules";
import { validateScannedInvoice } from "./scannedInvoiceRules";
import { isCreditNote, parseSunatQr } from "./sunatQrRules";

const sure = { supplier: "HIGH", document: "HIGH", issueDate: "HIGH", totals: "HIGH" };
const today = "2026-03-10";
const ownRuc = "20601234565";

/** Ten bottles for 100 soles and IGV. */
const invoice = {
  ...{ supplierRuc: "20100047218", supplierName: "Andina", documentType: "FACTURA" },
  ...{ series: "F001", number: "123", issueDate: today, currency: "PEN", confidence: sure },
  ...{ subtotal: "100.00", igv: "18.00", total: "118.00" },
};
const bottle = { description: "Agua", quantity: "10", unitPrice: "10.00", confidence: "HIGH" };

const check = (fields: object, line: object = {}, qr: string | null = null) => {
  const lines = [{ ...bottle, amount: "100.00", ...line }];
  const scan: InvoiceScan = parseInvoiceScan({ ...invoice, lines, ...fields });
  return validateScannedInvoice(scan, today, qr === null ? null : parseSunatQr(qr), ownRuc);
};
const codes = (...given: Parameters<typeof check>) =>
  check(...given).issues.map(({ code }) => code);

test.each<[string, object, string[]]>([
  ["everything in order", {}, []],
  [
    "no RUC and no name",
    { supplierRuc: "", supplierName: "" },
    ["RUC_MISSING", "SUPPLIER_NAME_MISSING"],
  ],
  ["the RUC of the store that bought", { supplierRuc: ownRuc }, ["RUC_MISSING"]],
  ["a RUC with a wrong digit", { supplierRuc: "20100047219" }, ["RUC_INVALID"]],
  ["a factura from the portal", { series: "E001" }, []],
  ["a factura with a boleta's series", { series: "B001" }, ["DOCUMENT_INVALID"]],
  ["a delivery note without a series", { documentType: "GUIA", series: "", number: "45" }, []],
  ["tomorrow's date", { issueDate: "2026-03-11" }, []],
  ["a date after tomorrow", { issueDate: "2026-03-12" }, ["DATE_IMPLAUSIBLE"]],
  ["last year's date", { issueDate: "2025-03-09" }, []],
  ["an older date", { issueDate: "2025-03-08" }, ["DATE_IMPLAUSIBLE"]],
  ["no date", { issueDate: "" }, ["DATE_MISSING"]],
  ["dollars", { currency: "USD" }, ["USD_CURRENCY"]],
  ["no total", { total: "" }, ["TOTAL_MISSING"]],
  ["a total that no number can hold", { total: "9".repeat(40) }, ["TOTAL_MISSING"]],
  ["lines that don't add up", { subtotal: "98.99", total: "116.99" }, ["LINES_MISMATCH"]],
  ["a centimo lost by rounding", { subtotal: "99.99" }, []],
  [
    "totals that don't add up",
    { subtotal: "100.02", lines: [] },
    ["LINES_MISMATCH", "TOTALS_MISMATCH"],
  ],
])("%s", (_case, fields, expected) => {
  expect(codes(fields)).toEqual(expected);
});

test.each<[string, object, number | null, boolean, string[]]>([
  ["is derived where none is printed", { amount: "" }, 10000, true, []],
  ["is wrong", { unitPrice: "9.90" }, 10000, true, ["LINE_AMOUNT_MISMATCH"]],
  ["lacks its quantity", { quantity: "0" }, 10000, true, ["LINE_INCOMPLETE"]],
  ["lacks everything", { unitPrice: "", amount: "" }, null, true, ["LINE_INCOMPLETE"]],
  ["was hard to read", { confidence: "LOW" }, 10000, true, []],
])("the amount of a line %s", (_case, line, amountCents, review, expected) => {
  const { lines, issues } = check({}, line);
  expect(lines).toMatchObject([{ amountCents, review }]);
  expect(issues.filter(({ field }) => field === "line").map(({ code }) => code)).toEqual(expected);
});

test.each([
  ["39.06", true],
  ["39.07", false],
])("ten at 3.90 for %s: %j", (amount, fits) => {
  const { issues } = check({}, { unitPrice: "3.90", amount });
  expect(issues.some(({ code }) => code === "LINE_AMOUNT_MISMATCH")).toBe(!fits);
});

const qr = "20100047218|01|F001|00000123|18.00|118.00|10/03/2026|6|20600000001|";

test("the code of the tax authority fills in what nobody could read, and agrees with it", () => {
  const unread = { supplierRuc: "", series: "", number: "", issueDate: "", igv: "", total: "" };
  expect(check({ supplierRuc: ownRuc }, {}, qr).supplier.ruc).toBe("20100047218");
  expect(check({ ...unread, documentType: "OTRO" }, {}, qr)).toMatchObject({
    supplier: { ruc: "20100047218" },
    document: { type: "FACTURA", series: "F001", number: "00000123" },
    ...{ issueDate: today, totalCents: 11800, qr: "MATCH", issues: [] },
  });
});

test("where the code says something else, the field is to be looked at", () => {
  const other = qr.replace("20100047218", "20600000001").replace("118.00", "118.01");
  const { qr: state, issues, review } = check({ number: "124" }, {}, other);
  expect(state).toBe("MISMATCH");
  expect(issues.map(({ field }) => field)).toEqual(["supplier", "document", "totals"]);
  expect(review).toEqual({ supplier: true, document: true, issueDate: false, totals: true });
  expect(check({}, {}, qr).qr).toBe("MATCH");
});

test.each([
  ["NOTA DE CRÉDITO ELECTRÓNICA", null, true],
  ["NOTA DE VENTA AL CRÉDITO", null, false],
  ["FACTURA", null, false],
  ["FACTURA", "07", true],
  ["NOTA_CREDITO", "01", false],
])("what reads as %s, with the code %s, is a credit note: %j", (documentType, type, expected) => {
  const scanned = type && parseSunatQr(qr.replace("|01|", `|${type}|`));
  expect(isCreditNote(parseInvoiceScan({ documentType }), scanned || null)).toBe(expected);
});

test.each([
  ["another kind of document", qr.replace("|01|", "|08|"), { documentType: "OTRO" }],
  ["no IGV", qr.replace("|18.00|", "||"), { igvCents: null }],
  ["too few fields", qr.split("|").slice(0, 5).join("|"), null],
  ["a short RUC", qr.slice(1), null],
  ["a long number", qr.replace("00000123", "000000123"), null],
  ["no total", qr.replace("|118.00|", "|x|"), null],
  ["an address", "https://zelto.example/r/1|2|3|4|5|6", null],
])("a code with %s", (_case, text, expected) => {
  const parsed = parseSunatQr(text);
  if (expected) expect(parsed).toMatchObject(expected);
  else expect(parsed).toBeNull();
});

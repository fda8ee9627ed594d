/*
 * Checks the period filter, the search and the figures on six receipts that lie close to the edges
 * of a day, a week and a month. The expected lists hold positions in that array.
 */
import { expect, test } from "vitest";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { testReceipt } from "../../../testing/records";
import { filterReceipts, type InvoiceFilters, invoiceFigures } from "./invoiceFilterRules";

const receipt = (createdAt: Date, fields: Partial<PurchaseReceipt> = {}) =>
  testReceipt({ createdAt: createdAt.toISOString(), ...fields });

// By this device's clock: Sunday, 8 March.
const now = new Date(2026, 2, 8, 15);
/**
 * Position 0 is the first moment of Sunday and 1 the last millisecond of Saturday. Position 3 is
 * Monday, where the week begins; 4 is the Sunday before, in the month but not in the week; 5 is
 * still February.
 */
const receipts = [
  receipt(new Date(2026, 2, 8, 0, 0)),
  receipt(new Date(2026, 2, 7, 23, 59, 59, 999), { supplierName: "Mercado", totalAmount: 10.2 }),
  receipt(new Date(2026, 2, 7), { invoiceNumber: "B001-5", totalAmount: 0.1 }),
  receipt(new Date(2026, 2, 2)),
  receipt(new Date(2026, 2, 1, 23)),
  receipt(new Date(2026, 1, 28, 23, 59)),
];

test.each<[Partial<InvoiceFilters>, found: number[]]>([
  [{ period: "TODAY" }, [0]],
  [{ period: "WEEK" }, [0, 1, 2, 3]],
  [{ period: "MONTH" }, [0, 1, 2, 3, 4]],
  [{ period: "ALL" }, [0, 1, 2, 3, 4, 5]],
  [{ period: "CUSTOM_DATE", day: "2026-03-07" }, [1, 2]],
  [{ period: "CUSTOM_DATE", day: "" }, []],
  [{ search: " MERCADO " }, [1]],
  [{ search: "b001" }, [2]],
  [{ period: "TODAY", search: "arroz" }, [0]],
])("%o", (filters, found) => {
  // Lets every receipt pass, so a case is narrowed just by the fields it names.
  const all: InvoiceFilters = { period: "ALL", day: "", search: "" };
  const passed = filterReceipts(receipts, { ...all, ...filters }, now);
  expect(passed.map((one) => receipts.indexOf(one))).toEqual(found);
});

test("the figures of a period, and of one without invoices", () => {
  // The third total is the test record's own 29.5: 10.2 + 0.1 + 29.5 = 39.8, and a third of that
  // rounds to 13.27.
  expect(invoiceFigures(receipts.slice(0, 3))).toEqual({
    ...{ total: 39.8, count: 3, units: 36, average: 13.27 },
  });
  // The total of the invoice that came later replaces the receipt's own.
  const invoice = { number: "F001-9", date: "2026-03-10", total: 40, enteredAt: "2026-03-10" };
  expect(invoiceFigures([testReceipt({ invoiceNumber: "GR-77", invoice })]).total).toBe(40);
  expect(invoiceFigures([])).toEqual({ total: 0, count: 0, units: 0, average: 0 });
});

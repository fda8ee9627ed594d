import { addDays, isValidIsoDay, limaDate } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import type { PurchaseReceipt, SupplierInvoice } from "#core/db/records/purchase";
import { isValidRuc } from "#einvoice/customerDocumentRules";

/** The factura that goods came with. Receipts from before it was kept say the same in other fields. */
export const invoiceOf = (receipt: PurchaseReceipt): SupplierInvoice => ({
  ...(receipt.supplierRuc && { ruc: receipt.supplierRuc }),
  ...(receipt.invoice ?? {
    number: receipt.invoiceNumber ?? "",
    date: limaDate(receipt.createdAt),
    total: receipt.totalAmount ?? 0,
    enteredAt: receipt.createdAt,
  }),
});

/** The factura's number and, where the goods came with another paper, that one's: "F001-104 · GR-77". */
export function documentNumbers(receipt: PurchaseReceipt): string {
  const numbers = [invoiceOf(receipt).number, receipt.invoiceNumber];
  return [...new Set(numbers)].filter(Boolean).join(" · ");
}

/** What the goods were received for, where their factura has another total: it covers others, too, or came dearer. */
export function otherGoodsTotal(receipt: PurchaseReceipt): Soles | undefined {
  const { totalAmount = 0 } = receipt;
  return totalAmount === invoiceOf(receipt).total ? undefined : totalAmount;
}

export const hasRuc = (receipt: PurchaseReceipt): boolean =>
  isValidRuc((invoiceOf(receipt).ruc ?? "").trim());

/** False for goods that came with a guía, a boleta or no paper at all: theirs can still come. */
export const hasInvoice = (receipt: PurchaseReceipt): boolean =>
  isInvoiceNumber(invoiceOf(receipt).number);

/**
 * Series of facturas are F001, E001 or digits; without a series it is a number alone. Boletas, guías, and what people
 * write where there is nothing ("S/N", "0") give no credit.
 */
export const isInvoiceNumber = (number: string): boolean =>
  /^\s*((F[A-Z0-9]{2,3}|E\d{3}|\d{1,4})\s*-\s*)?0*[1-9]\d*\s*(-.*)?$/i.test(number);

/**
 * "FC01-22", "NC 001-22". Only the paper tells for sure: some suppliers number their facturas so, and their credit notes
 * like facturas.
 */
export const isLikeCreditNote = (number: string): boolean => /^\s*([FB]N?|N\/?)C/i.test(number);

/** Documents come with the goods or some time later. Some are dated a day ahead. */
export const isPlausibleDocumentDate = (date: string, today: string): boolean =>
  isValidIsoDay(date) && date >= addDays(today, -366) && date <= addDays(today, 1);

export const documentDateError = (date: string | undefined, today: string): string | null =>
  date === undefined || isPlausibleDocumentDate(date, today)
    ? null
    : "Revisa la fecha del documento.";

import { displayDate, limaDate } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { defaultIgvRate } from "#core/db/money/igv";
import { divideSoles, multiplySoles, subtractSoles, sumSoles } from "#core/db/money/soles";
import type { SaleId } from "#core/db/records/ids";
import type { PurchaseReceipt, SupplierInvoice } from "#core/db/records/purchase";
import type { CustomerDocumentType, Sale, SunatStatus } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { customerDocumentTypeCode, isValidRuc } from "#einvoice/customerDocumentRules";
import { isSimulationSeries } from "#einvoice/documentSeriesRules";
import { saleTaxBreakdown, splitTaxInclusive } from "#pos/sales/saleTaxRules";
import { isWaitingStatus, sunatStatusLabel } from "#pos/sales/sunatStatus/sunatStatusRules";
import { invoiceOf } from "#purchasing/supplierInvoiceRules";
import { monthDigits, type TaxMonth } from "./taxMonthRules";

/** A boleta or factura in the sales register. */
export interface SireSalesLine extends RegisterLine {
  /** Factura or boleta. */
  readonly docType: "01" | "03";
  /** "0" for a customer without a document. */
  readonly customerDocType: CustomerDocumentType | "0";
  readonly customerDocNumber: string;
  readonly customerName: string;
  readonly exemptAmount: Soles;
  readonly exchangeRate: number;
  /** It counts. */
  readonly status: "1";
  /** What takes it back, when it was voided: "FC01-3 del 12/01/2027". */
  readonly creditNote?: string | undefined;
  /** How it stands, as long as the tax authority hasn't answered: "Enviado, sin respuesta". */
  readonly waiting?: string | undefined;
  readonly rawSaleId: SaleId;
}

/** A supplier's factura in the purchases register. */
export interface SirePurchaseLine extends RegisterLine {
  readonly docType: "01";
  readonly supplierDocType: "6";
  readonly supplierRuc: string;
  readonly supplierName: string;
  /** What the supplier charged no IGV on. */
  readonly untaxedAmount: Soles;
  /** The first receipt of its goods. */
  readonly rawReceiptId: string;
}

interface RegisterLine {
  /** 20260900 */
  readonly period: string;
  /** What the register knows the document by. */
  readonly carSunat: string;
  /** 05/09/2026 */
  readonly issueDate: string;
  readonly series: string;
  /** At least 8 digits. */
  readonly correlative: string;
  readonly taxableBase: Soles;
  readonly igvAmount: Soles;
  readonly totalAmount: Soles;
  /** What the document is in, however it was paid. */
  readonly currency: "PEN";
}

/** Whose register it is, and of which month. */
export interface Register {
  readonly ruc: string;
  readonly period: string;
}

export function openRegister({ taxId = "" }: Pick<Tenant, "taxId">, month: TaxMonth): Register {
  const ruc = taxId.trim();
  if (!isValidRuc(ruc)) {
    throw new Error("Configure un RUC valido del negocio antes de exportar el SIRE");
  }
  return { ruc, period: `${monthDigits(month)}00` };
}

const excludedDeclarationStatuses: readonly (SunatStatus | undefined)[] = [
  "RECHAZADO",
  "EXCEPCION",
  "SIMULADO",
];

const isTaxDocument = ({ documentType }: Sale): boolean =>
  documentType === "FACTURA" || documentType === "BOLETA";

/** Whether the sale's document has tax value. Voided ones do: their credit notes are declared apart. */
export const isDeclarableSale = (sale: Sale): boolean =>
  isTaxDocument(sale) &&
  sale.isSimulation === false &&
  !isTrialDocument(sale) &&
  !excludedDeclarationStatuses.includes(sale.sunatStatus);

/** It was issued while the store tried out its billing. */
export const isTrialDocument = (sale: Sale): boolean =>
  isTaxDocument(sale) &&
  (sale.isSimulation || sale.isTestDocument === true || isSimulationSeries(sale.series ?? "")); // it may still wait for the answer that says so

export function salesLineOf(
  sale: Sale,
  { ruc, period }: Register,
  creditNote?: { readonly name: string },
): SireSalesLine {
  const { id, series, correlative, documentType, customerDocumentNumber } = sale;
  if (!series || !correlative) {
    throw new Error(`La venta ${id} no tiene serie o correlativo: no se puede declarar`);
  }
  const docType = documentType === "FACTURA" ? "01" : "03";
  const number = eightDigits(String(correlative));
  const customerDocType = customerDocumentTypeCode(
    documentType,
    customerDocumentNumber,
    sale.customerDocumentType,
  );
  const customerName = sale.customerBusinessName?.trim() ?? "";
  const { base, igv, total } = saleTaxBreakdown(sale);
  return {
    period,
    carSunat: registerKey(ruc, docType, series, number),
    issueDate: displayDate(limaDate(sale.createdAt)),
    docType,
    series,
    correlative: number,
    customerDocType: customerDocType ?? "0",
    customerDocNumber: customerDocType ? (customerDocumentNumber ?? "").trim().toUpperCase() : "-",
    customerName: customerName === "" || customerName === "-" ? "CLIENTES VARIOS" : customerName,
    taxableBase: base,
    igvAmount: igv,
    totalAmount: total,
    exemptAmount: 0,
    currency: "PEN",
    exchangeRate: 1,
    status: "1",
    creditNote: creditNote?.name,
    waiting: isWaitingStatus(sale.sunatStatus)
      ? sunatStatusLabel(sale, sale.createdAt)?.label
      : undefined,
    rawSaleId: id,
  };
}

export function purchaseLineOf(
  receipt: PurchaseReceipt,
  { ruc, period }: Register,
): SirePurchaseLine {
  const invoice = invoiceOf(receipt);
  const { series, correlative } = invoiceNumberParts(invoice.number);
  const { base, igv, untaxed } = purchaseTax(invoice);
  return {
    period,
    carSunat: registerKey(ruc, "01", series, correlative),
    issueDate: displayDate(invoice.date),
    docType: "01",
    series,
    correlative,
    supplierDocType: "6",
    supplierRuc: invoice.ruc?.trim() || "20100000001",
    supplierName: receipt.supplierName?.trim().toUpperCase() || "PROVEEDOR GENERAL",
    taxableBase: base,
    igvAmount: igv,
    untaxedAmount: untaxed,
    totalAmount: invoice.total,
    currency: "PEN",
    rawReceiptId: receipt.id,
  };
}

/** Below this, only rounding lies between what is printed and what is reckoned. */
const roundedOff = 0.1;

/** Where the IGV is printed, the base is the amount that gives it. The rest wasn't taxed. */
function purchaseTax({ total, igv }: SupplierInvoice) {
  const whole = splitTaxInclusive(total);
  const isMisread = igv !== undefined && igv >= whole.igv + roundedOff;
  if (igv === undefined || isMisread) return { ...whole, untaxed: 0 };
  const base = divideSoles(multiplySoles(igv, 100), Number(defaultIgvRate));
  const untaxed = subtractSoles(total, sumSoles([base, igv]));
  return untaxed < roundedOff
    ? { base: subtractSoles(total, igv), igv, untaxed: 0 }
    : { base, igv, untaxed };
}

/** A factura is declared once in a month, in however many deliveries its goods came. The newest receipts come first. */
export function joinPurchaseLines(lines: readonly SirePurchaseLine[]): SirePurchaseLine[] {
  const joined = new Map<string, SirePurchaseLine>();
  for (const line of lines) {
    const key = `${line.supplierRuc} ${line.carSunat}`;
    const others = joined.get(key);
    const sum = (field: AmountField) => sumSoles([line[field], others?.[field] ?? 0]);
    joined.set(key, {
      ...line,
      taxableBase: sum("taxableBase"),
      igvAmount: sum("igvAmount"),
      untaxedAmount: sum("untaxedAmount"),
      totalAmount: sum("totalAmount"),
    });
  }
  return [...joined.values()];
}

type AmountField = "taxableBase" | "igvAmount" | "untaxedAmount" | "totalAmount";

/** "F002-45" is F002 and 00000045. A number alone is taken for one of the series F001. */
export function invoiceNumberParts(invoiceNumber: string): {
  series: string;
  correlative: string;
} {
  const [first = "", second] = invoiceNumber.split("-");
  if (second !== undefined) {
    return { series: first.trim().toUpperCase(), correlative: eightDigits(second.trim()) };
  }
  return { series: "F001", correlative: eightDigits(first.trim() || "1") };
}

/** A voided document stays in the register, and says so; so does one that the tax authority hasn't answered. */
export const registerState = ({ creditNote, waiting }: SireSalesLine, valid: string): string =>
  creditNote ? `Anulado con ${creditNote}` : (waiting ?? valid);

const eightDigits = (number: string): string => number.padStart(8, "0");

const registerKey = (ruc: string, docType: string, series: string, correlative: string): string =>
  `${ruc}${docType}${series.padEnd(4, "0")}${correlative}00000000`;

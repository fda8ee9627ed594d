/*
 * Brings an unknown value into the form of an InvoiceScan and joins the readings of several pages
 * into one. parseInvoiceScan takes the value apart with membersOf and textOf, so a wrong shape
 * ends as empty text, LOW or OTRO. decimalText and dayText bring amounts and days to one notation
 * or to "". mergeAllInvoiceScans folds the pages from left to right, so their order decides which
 * value wins.
 */
import { isValidIsoDay } from "#core/calendar";
import type {
  InvoiceScan,
  InvoiceScanLine,
  ScanConfidence,
  ScannedDocumentType,
} from "#core/db/records/invoiceScan";

// What may come of a reading. The server and the device both hold to it.

/** A photo or a PDF may weigh this much when it is sent. */
export const largestInvoiceFile = 4 * 1024 * 1024;

/**
 * Counted before parseLine drops the blank ones, so blank lines use up places too.
 */
const mostLines = 200;
const longestText = 300;

/**
 * Weakest first: minConfidence compares places in this list, so the order carries meaning.
 */
const confidences: readonly unknown[] = ["LOW", "MEDIUM", "HIGH"] satisfies ScanConfidence[];
const documentTypes: readonly unknown[] = [
  "FACTURA",
  "BOLETA",
  "GUIA",
  "NOTA_VENTA",
  "NOTA_CREDITO",
  "OTRO",
] satisfies ScannedDocumentType[];

/** The reading, with every field in its form. What is doubtful is empty, and nothing is added. */
export function parseInvoiceScan(value: unknown): InvoiceScan {
  // A value that is no object gives {} here, so null still yields a whole scan with empty fields
  // and no lines.
  const scan = membersOf(value);
  const confidence = membersOf(scan.confidence);
  return {
    supplierRuc: textOf(scan.supplierRuc).replace(/\D/g, ""),
    supplierName: textOf(scan.supplierName),
    documentType: documentTypeOf(textOf(scan.documentType).toUpperCase()),
    series: textOf(scan.series),
    number: textOf(scan.number),
    issueDate: dayText(textOf(scan.issueDate)),
    currency: currencyOf(textOf(scan.currency)),
    subtotal: decimalText(scan.subtotal),
    igv: decimalText(scan.igv),
    total: decimalText(scan.total),
    confidence: {
      supplier: confidenceOf(confidence.supplier),
      document: confidenceOf(confidence.document),
      issueDate: confidenceOf(confidence.issueDate),
      totals: confidenceOf(confidence.totals),
    },
    lines: Array.isArray(scan.lines) ? scan.lines.slice(0, mostLines).flatMap(parseLine) : [],
  };
}

/**
 * Returns a list so that flatMap can drop a line: nothing printed gives [], anything else gives
 * one entry.
 */
function parseLine(value: unknown): InvoiceScanLine[] {
  const line = membersOf(value);
  const normalizedDescription = textOf(line.normalizedDescription);
  const packQuantity = textOf(line.packQuantity);
  const printed = {
    description: textOf(line.description),
    code: textOf(line.code),
    unit: textOf(line.unit),
    quantity: decimalText(line.quantity),
    unitPrice: decimalText(line.unitPrice),
    amount: decimalText(line.amount),
  };
  // "0" is text and keeps the line. A normalizedDescription alone does not, as it is not among the
  // printed fields.
  if (!Object.values(printed).some(Boolean)) return [];
  // The two optional fields are left out instead of being stored empty. packQuantity must be
  // digits only: "12" stays, "12.5" and "x12" go.
  return [
    {
      ...printed,
      ...(normalizedDescription && { normalizedDescription }),
      ...(/^\d+$/.test(packQuantity) && { packQuantity }),
      confidence: confidenceOf(line.confidence),
    },
  ];
}

/** Somebody's invoice, whatever else is missing. */
export const isInvoice = ({ supplierRuc, supplierName, total, lines }: InvoiceScan): boolean =>
  [supplierRuc, supplierName, total].some(Boolean) || lines.length > 0;

const membersOf = (value: unknown): Readonly<Record<string, unknown>> =>
  typeof value === "object" && value !== null ? (value as Record<string, unknown>) : {};

/**
 * A number passes as text, so 12.5 becomes "12.5"; null, booleans and objects become "". The
 * second trim is for a cut that falls just behind a space.
 */
const textOf = (value: unknown): string =>
  typeof value === "string" || typeof value === "number"
    ? String(value).replace(/\s+/g, " ").trim().slice(0, longestText).trim()
    : "";

/** "NOTA DE CRÉDITO ELECTRÓNICA" is one, too, however it was asked for. */
function documentTypeOf(type: string): ScannedDocumentType {
  // Bound to the start only, so words that follow do not matter. The caller has already put the
  // text in capitals.
  if (/^NOTA[\s_]+(DE[\s_]+)?CR[EÉ]DITO/.test(type)) return "NOTA_CREDITO";
  return documentTypes.includes(type) ? (type as ScannedDocumentType) : "OTRO";
}

/**
 * A missing or unknown level counts as LOW, so a gap in the answer shows as doubt.
 */
const confidenceOf = (value: unknown): ScanConfidence => {
  const level = textOf(value).toUpperCase();
  return confidences.includes(level) ? (level as ScanConfidence) : "LOW";
};

/**
 * "US$", "$" and "dólares" become USD. Other text is only put in capitals, and empty text stays
 * empty.
 */
const currencyOf = (text: string): string =>
  /^(US|\$|D[OÓ]LAR)/i.test(text) ? "USD" : text.toUpperCase();

/** "S/ 1,000.00" as 1000.00 and "3,90" as 3.90. "1,000" may be a thousand or one: it is empty. */
export function decimalText(value: unknown): string {
  // The currency goes first, then spaces between thousands become commas: "S/ 1 000.00" turns into
  // "1 000.00" and then "1,000.00", which the rules below can read.
  const text = textOf(value)
    .replace(/^(S\/\.?|US\$|\$|PEN|USD)\s*/i, "")
    .replace(/(?<=\d) (?=\d{3}(\D|$))/g, ",");
  // A point before the only group of digits is taken as the decimal mark, so "1.000" comes back
  // unchanged.
  const plain = /^[+-]?\d+(\.\d{1,20})?$/;
  if (plain.test(text)) return text;
  // Commas surely part thousands when decimals follow a point ("1,234.50" gives 1234.50) or when
  // there are two groups or more ("1,234,567" gives 1234567).
  if (/^[+-]?\d{1,3}(,\d{3})+\.\d{1,20}$|^[+-]?\d{1,3}(,\d{3}){2,}$/.test(text)) {
    return text.replaceAll(",", "");
  }
  // The points must go before the comma becomes one: "1.234,50" turns into "1234,50" and then
  // 1234.50.
  if (/^[+-]?\d{1,3}(\.\d{3})+,\d{1,20}$/.test(text)) {
    return text.replaceAll(".", "").replace(",", ".");
  }
  // A lone comma is a decimal mark unless exactly three digits follow it, so "0,1234" gives
  // 0.1234.
  return /^[+-]?\d+,(\d{1,2}|\d{4,20})$/.test(text) ? text.replace(",", ".") : "";
}

/** 05/03/2026 is the fifth of March here. */
export function dayText(text: string): string {
  // Text in another form leaves year empty and goes to the check as it stands, which is how
  // "2026-03-05" gets through.
  const [, day = "", month = "", year = ""] = /^(\d{2})\/(\d{2})\/(\d{4})$/.exec(text) ?? [];
  const isoDay = year ? `${year}-${month}-${day}` : text;
  return isValidIsoDay(isoDay) ? isoDay : "";
}

/** Several pages of one invoice as one reading; null without any. */
export const mergeAllInvoiceScans = (scans: readonly InvoiceScan[]): InvoiceScan | null =>
  scans.length > 0 ? scans.reduce(mergeInvoiceScans) : null;

/** The head of an invoice stands on its first page, its totals on the last. */
function mergeInvoiceScans(first: InvoiceScan, second: InvoiceScan): InvoiceScan {
  // The confidence comes from the page that gave the value: the second only if it read the field
  // and the first did not. For the document, the number decides and not the series.
  const confidenceFrom = (
    field: "supplier" | "document" | "issueDate",
    read: "supplierRuc" | "number" | "issueDate",
  ) => (!first[read] && second[read] ? second : first).confidence[field];
  // Subtotal, IGV and total are chosen one by one, the later page first. With totals "", "" and
  // "118.00" on three pages the result is "118.00". When the later page has a total, the lower
  // confidence of the two holds.
  return {
    supplierRuc: first.supplierRuc || second.supplierRuc,
    supplierName: first.supplierName || second.supplierName,
    documentType: first.documentType === "OTRO" ? second.documentType : first.documentType,
    series: first.series || second.series,
    number: first.number || second.number,
    issueDate: first.issueDate || second.issueDate,
    currency: first.currency,
    subtotal: second.subtotal || first.subtotal,
    igv: second.igv || first.igv,
    total: second.total || first.total,
    confidence: {
      supplier: confidenceFrom("supplier", "supplierRuc"),
      document: confidenceFrom("document", "number"),
      issueDate: confidenceFrom("issueDate", "issueDate"),
      totals: second.total
        ? minConfidence(first.confidence.totals, second.confidence.totals)
        : first.confidence.totals,
    },
    lines: [...first.lines, ...second.lines],
  };
}

const minConfidence = (a: ScanConfidence, b: ScanConfidence): ScanConfidence =>
  confidences.indexOf(a) <= confidences.indexOf(b) ? a : b;

import type { InvoiceScan, ScannedDocumentType, SunatQrData } from "#core/db/records/invoiceScan";
import { dayText } from "../reading/invoiceScanRules";
import { textToCents } from "./amountTextRules";

const documentTypes: Readonly<Record<string, ScannedDocumentType>> = {
  "01": "FACTURA",
  "03": "BOLETA",
  "07": "NOTA_CREDITO",
  "09": "GUIA",
  "31": "GUIA",
};

/** What the QR code of an electronic document says, if the text is that of one. */
export function parseSunatQr(text: string): SunatQrData | null {
  const fields = text.split("|").map((field) => field.trim());
  if (fields.length < 6) return null;
  const [ruc = "", type = "", series = "", number = "", igv = "", total = "", date = ""] = fields;
  const totalCents = textToCents(total);
  const isDocument =
    /^\d{11}$/.test(ruc) &&
    /^\d{2}$/.test(type) &&
    /^[A-Z0-9]{4}$/i.test(series) &&
    /^\d{1,8}$/.test(number);
  if (!isDocument || totalCents === null) return null;
  return {
    ruc,
    documentType: documentTypes[type] ?? "OTRO",
    series: series.toUpperCase(),
    number,
    igvCents: textToCents(igv),
    totalCents,
    issueDate: dayText(date) || null,
  };
}

/** It takes goods or money back. What the code says holds: it can't be misread. */
export const isCreditNote = (scan: InvoiceScan, qr: SunatQrData | null): boolean =>
  (qr ?? scan).documentType === "NOTA_CREDITO";

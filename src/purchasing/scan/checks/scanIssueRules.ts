/** A doubt about what was read, in words that say what to look at. */
export interface ScanIssue {
  readonly code: string;
  readonly field: "supplier" | "document" | "issueDate" | "totals" | "line";
  /** For a doubt about a line. */
  readonly lineIndex?: number;
  readonly message: string;
}

const headerIssues = {
  RUC_MISSING: ["supplier", "No se leyó el RUC del proveedor."],
  RUC_INVALID: ["supplier", "El RUC del proveedor no es válido: revisa los 11 dígitos."],
  SUPPLIER_NAME_MISSING: ["supplier", "No se leyó el nombre del proveedor."],
  DOCUMENT_INVALID: ["document", "Revisa la serie y el número del comprobante."],
  DATE_MISSING: ["issueDate", "No se leyó la fecha de emisión."],
  DATE_IMPLAUSIBLE: ["issueDate", "La fecha de emisión parece equivocada: revísala."],
  USD_CURRENCY: [
    "totals",
    "El comprobante está en dólares: revisa los montos antes de recibir en soles.",
  ],
  TOTAL_MISSING: ["totals", "No se leyó el total del comprobante."],
  LINES_MISMATCH: [
    "totals",
    "Las líneas no suman el total ni el subtotal: falta o sobra alguna línea.",
  ],
  TOTALS_MISMATCH: ["totals", "Subtotal más IGV no da el total impreso."],
} as const;

const lineIssues = {
  LINE_INCOMPLETE: (line: number) => `La línea ${line} no tiene cantidad o importe legibles.`,
  LINE_AMOUNT_MISMATCH: (line: number) =>
    `La línea ${line}: cantidad por precio no da el importe impreso.`,
} as const;

export const headerIssue = (code: keyof typeof headerIssues): ScanIssue => {
  const [field, message] = headerIssues[code];
  return { code, field, message };
};

export const lineIssue = (code: keyof typeof lineIssues, lineIndex: number): ScanIssue => ({
  code,
  field: "line",
  lineIndex,
  message: lineIssues[code](lineIndex + 1),
});

export const qrMismatch = (field: ScanIssue["field"]): ScanIssue => ({
  code: "QR_MISMATCH",
  field,
  message: "El QR de SUNAT no coincide con lo leído: revisa este dato.",
});

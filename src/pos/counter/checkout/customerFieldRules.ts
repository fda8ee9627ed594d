import type { CustomerDocumentType, DocumentType } from "#core/db/records/sale";

interface DocumentChoice {
  readonly value: CustomerDocumentType;
  readonly label: string;
  readonly maxLength: number;
}

export const customerDocumentTypeOptions: readonly DocumentChoice[] = [
  { value: "1", label: "DNI", maxLength: 8 },
  { value: "4", label: "Carne de extranjeria", maxLength: 12 },
  { value: "7", label: "Pasaporte", maxLength: 12 },
  { value: "6", label: "RUC", maxLength: 11 },
];

/**
 * What the field keeps of the typed text: digits, and letters where the document has them. Never shortened: of a RUC
 * the first 8 digits would pass for somebody's DNI.
 */
export const cleanCustomerDocument = (text: string, type: CustomerDocumentType): string =>
  type === "4" || type === "7"
    ? text.toUpperCase().replace(/[^A-Z0-9]/g, "")
    : text.replace(/\D/g, "");

export const documentMaxLength = (type: CustomerDocumentType): number =>
  customerDocumentTypeOptions.find(({ value }) => value === type)?.maxLength ?? 8;

export const documentTypeLabels: Readonly<Record<DocumentType, string>> = {
  BOLETA: "Boleta",
  FACTURA: "Factura (RUC)",
  NOTA_VENTA: "Nota de venta",
};

/** What a key of the keypad makes of the number: a digit, or "BACK". */
export function pressDocumentKey(text: string, key: string, type: CustomerDocumentType): string {
  if (key === "BACK") return text.slice(0, -1);
  return text.length < documentMaxLength(type) ? cleanCustomerDocument(text + key, type) : text;
}

/** One press further round. */
export const nextDocumentType = (
  current: DocumentType,
  allowed: readonly DocumentType[],
): DocumentType => allowed[(allowed.indexOf(current) + 1) % allowed.length] ?? current;

import { type LegalDocumentType, legalDocuments } from "./legalDocuments";

export type ConsentType =
  "terminos" | "privacidad" | "marketing" | "cookies_analitica" | "cookies_marketing";

export interface ConsentItem {
  readonly type: ConsentType;
  readonly label: string;
  readonly isRequired: boolean;
}

/** What is ticked. Only true itself counts as a yes. */
export type ConsentSelection = Readonly<Partial<Record<ConsentType, boolean>>>;

/** The boxes that somebody sees who registers a business. */
export const consentItems: readonly ConsentItem[] = [
  { type: "terminos", label: "Acepto los Términos y Condiciones", isRequired: true },
  { type: "privacidad", label: "Leí la Política de Privacidad", isRequired: true },
  {
    type: "marketing",
    label: "Quiero recibir novedades y ofertas de Zelto por correo o WhatsApp",
    isRequired: false,
  },
];

/** The document that says what a yes means. */
export const consentDocumentOf: Readonly<Record<ConsentType, LegalDocumentType>> = {
  terminos: "terminos",
  privacidad: "privacidad",
  marketing: "privacidad",
  cookies_analitica: "cookies",
  cookies_marketing: "cookies",
};

/** The boxes beside which the document can be opened. */
export const viewableConsentDocuments: readonly ConsentType[] = ["terminos", "privacidad"];

export const missingRequiredConsents = (
  items: readonly ConsentItem[],
  selection: ConsentSelection,
): ConsentType[] =>
  items.filter((item) => item.isRequired && selection[item.type] !== true).map(({ type }) => type);

/** A box as the backend keeps it, ticked or not, with the text that was read. */
export interface ConsentRecordItem {
  readonly type: ConsentType;
  readonly granted: boolean;
  readonly version: string;
  readonly checkbox_text: string;
  readonly channel?: "correo_whatsapp";
}

export const buildConsentItems = (
  items: readonly ConsentItem[],
  selection: ConsentSelection,
): ConsentRecordItem[] =>
  items.map(({ type, label }) => ({
    type,
    granted: selection[type] === true,
    version: legalDocuments[consentDocumentOf[type]].version,
    checkbox_text: label,
    ...(type === "marketing" && { channel: "correo_whatsapp" as const }),
  }));

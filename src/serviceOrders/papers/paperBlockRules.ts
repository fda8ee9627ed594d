import type { Tenant } from "#core/db/records/tenant";
import {
  centered,
  type PrintBlock,
  plain,
  row,
  separator,
  strong,
} from "#documents/tickets/printBlockRules";

/** What the papers of the workshop say about the business. */
export interface PaperBusiness {
  readonly name: string;
  readonly taxId?: string | undefined;
  readonly address: string;
  readonly phone?: string | undefined;
}

export const businessNameOf = (store: Tenant | null): string =>
  store?.tradeName?.trim() || store?.businessName.trim() || "";

export const paperBusiness = (store: Tenant | null): PaperBusiness => ({
  name: businessNameOf(store),
  taxId: store?.taxId,
  address: [store?.address?.trim(), store?.city?.trim()].filter(Boolean).join(", "),
  phone: store?.phone,
});

// What has nothing to say takes no paper.

/** A label with its value at the right edge. */
export function labeledRow(label: string, value: string | undefined): PrintBlock[] {
  const text = value?.trim();
  return text ? [row(label, text)] : [];
}

/** A title with a text below it. */
export function titledText(title: string, value: string | undefined): PrintBlock[] {
  const text = value?.trim();
  return text ? [strong(title), plain(text)] : [];
}

export const titledList = (
  title: string,
  items: readonly string[],
  fallback?: string,
): PrintBlock[] =>
  items.length > 0
    ? [strong(title), ...items.map((item) => plain(`- ${item}`))]
    : titledText(title, fallback);

/** Name and number of a paper, below the business that gives it out. */
export function paperHead(business: PaperBusiness, title: string, number: string): PrintBlock[] {
  const taxId = business.taxId?.trim();
  const phone = business.phone?.trim();
  const details = [taxId && `RUC ${taxId}`, business.address.trim(), phone && `Tel. ${phone}`];
  return [
    centered(business.name.trim() || "MI NEGOCIO", { bold: true }),
    ...details.flatMap((text) => (text ? [centered(text)] : [])),
    separator,
    centered(title, { bold: true, size: 2 }),
    centered(number, { bold: true }),
    separator,
  ];
}

/** Room for a signature, and what no paper of the workshop is. */
export const signedEnd = (whatIsSigned: string): PrintBlock[] => [
  { kind: "feed", lines: 3 },
  centered("_".repeat(30)),
  centered(whatIsSigned),
  separator,
  centered("NO ES COMPROBANTE DE PAGO", { bold: true }),
];

export const capitalized = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

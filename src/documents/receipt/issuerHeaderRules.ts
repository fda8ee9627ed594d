import type { Tenant } from "#core/db/records/tenant";

/** What a receipt says about the business, also while its form is still being filled in. */
export type Issuer = Partial<
  Pick<
    Tenant,
    | "taxId"
    | "businessName"
    | "tradeName"
    | "address"
    | "city"
    | "phone"
    | "ticketSlogan"
    | "ticketFooter"
  >
>;

export interface IssuerHeader {
  readonly title: string;
  readonly subtitles: readonly string[];
  /** The line with the RUC comes first, where there is one. */
  readonly details: readonly string[];
}

export function issuerHeader(issuer: Issuer | null | undefined): IssuerHeader {
  const taxId = issuer?.taxId?.trim();
  // Without a RUC there is no legal person that could be named.
  const legalName = taxId ? issuer?.businessName?.trim() : undefined;
  const title = ownTradeName(issuer) || legalName || "Datos del negocio sin completar";
  const isNamedAlready = legalName?.toLowerCase() === title.toLowerCase();
  const phone = issuer?.phone?.trim();
  return {
    title,
    subtitles: legalName && !isNamedAlready ? [legalName] : [],
    details: [
      taxId && `${taxIdLabel}${taxId}`,
      issuer?.address?.trim(),
      issuer?.city?.trim(),
      phone && `Tel: ${phone}`,
    ].filter((detail): detail is string => Boolean(detail)),
  };
}

const taxIdLabel = "R.U.C. N° ";

export const isTaxIdLine = (detail: string): boolean => detail.startsWith(taxIdLabel);

/** A new business is called "Negocio de …" until somebody names it. */
function ownTradeName(issuer: Issuer | null | undefined): string {
  const name = issuer?.tradeName?.trim() ?? "";
  return /^negocio de\s/i.test(name) ? "" : name;
}

export const ticketFooter = (issuer: Issuer | null | undefined): string =>
  issuer?.ticketFooter?.trim() || "¡GRACIAS POR SU COMPRA!";

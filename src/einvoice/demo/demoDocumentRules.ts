import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { isDni, isRuc } from "../customerDocumentRules";

// What both texts of a demonstration share.

/** Who issues a document, as far as a demonstration names it. */
export type DemoIssuer = Pick<Tenant, "taxId" | "businessName" | "tradeName" | "address" | "city">;

/** Stands in for the RUC of a business that has none yet. */
export const demoTaxId = "20000000001";

/** 01 is a factura, 03 a boleta. */
export const documentTypeCode = ({ documentType }: Sale): string =>
  documentType === "FACTURA" ? "01" : "03";

/** What the customer's number is: 6 a RUC, 1 a DNI, 0 neither. */
export function demoCustomerScheme({ customerDocumentNumber }: Sale): string {
  if (isRuc(customerDocumentNumber)) return "6";
  return isDni(customerDocumentNumber) ? "1" : "0";
}

/** Demonstrations are dated in UTC. */
export const utcDateAndTime = ({ createdAt }: Sale): { date: string; time: string } => ({
  date: createdAt.slice(0, 10),
  time: createdAt.slice(11, 19),
});

export const signatureNamespace = "http://www.w3.org/2000/09/xmldsig#";

export const componentNamespaces = {
  "xmlns:cac": "urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2",
  "xmlns:cbc": "urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2",
  "xmlns:ds": signatureNamespace,
};

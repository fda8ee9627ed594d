import { DOMParser, type Element } from "@xmldom/xmldom";
import { SignedXml } from "xml-crypto";
import { parseAmountCents } from "#core/db/money/cents";
import type { InvoicePayload } from "#einvoice/payloadRules";

/**
 * The digest of a document that a till signed, or null where it isn't what the payload says: then the service signs one
 * itself. What is compared is read from the part that the signature covers.
 */
export function digestOfTillsDocument(
  xml: string,
  payload: InvoicePayload,
  certificate: string,
): string | null {
  try {
    // Whoever could name a thousand parts to check would keep this server busy for minutes.
    const signature = only(parse(xml), "Signature");
    only(only(signature, "Reference"), "Transform");
    if (textOf(signature, "X509Certificate").replace(/\s/g, "") !== certificate) return null;
    const check = new SignedXml({ publicCert: pemOf(certificate) });
    check.loadSignature(signature as unknown as Node);
    if (!check.checkSignature(xml)) return null;

    const [signed = ""] = check.getSignedReferences();
    return saysTheSame(parse(signed), payload) ? textOf(signature, "DigestValue") : null;
  } catch {
    return null;
  }
}

function saysTheSame(document: Element, payload: InvoicePayload): boolean {
  const { series, correlative, issue_date, document_type, customer, pos_total } = payload;
  const id = Array.from(document.childNodes).find(
    (node) => node.nodeName === "cbc:ID",
  )?.textContent;
  const party = only(only(document, "AccountingCustomerParty"), "PartyIdentification");
  return (
    document.nodeName === "Invoice" &&
    id === `${series}-${correlative}` &&
    textOf(document, "IssueDate") === issue_date &&
    textOf(document, "InvoiceTypeCode") === document_type &&
    textOf(party, "ID") === customer.document_number &&
    parseAmountCents(textOf(document, "PayableAmount")) === parseAmountCents(pos_total)
  );
}

export const pemOf = (certificate: string): string =>
  `-----BEGIN CERTIFICATE-----\n${certificate.replace(/.{64}/g, "$&\n")}\n-----END CERTIFICATE-----`;

function parse(xml: string): Element {
  const { documentElement } = new DOMParser().parseFromString(xml, "text/xml");
  if (!documentElement) throw new Error("No es XML");
  return documentElement;
}

/** A second one could say something else. */
function only(element: Element, name: string): Element {
  const [found, other] = Array.from(element.getElementsByTagNameNS("*", name));
  if (!found || other) throw new Error(`${name} no aparece una vez`);
  return found;
}

const textOf = (element: Element, name: string): string => only(element, name).textContent ?? "";

/*
 * Makes the electronic fields of a demonstration from a sale and its issuer, without storing
 * anything. The short fields come first, since the hash made for them goes into the QR text and
 * then into the invoice XML; the CDR is built from the sale and the issuer alone. The hash is a
 * SHA-256 digest where the browser offers Web Crypto and a simple checksum elsewhere, so a
 * demonstration works on either kind of page.
 */
import { saleIgvRate } from "#core/db/money/igv";
import { formatSoles } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import { computeSaleTotals } from "#pos/sales/saleTaxRules";
import { buildDemoCdr } from "./demoCdrRules";
import {
  type DemoIssuer,
  demoCustomerScheme,
  demoTaxId,
  documentTypeCode,
  utcDateAndTime,
} from "./demoDocumentRules";
import { buildDemoInvoiceXml } from "./demoInvoiceRules";

/** The electronic fields of a demonstration. */
export type DemoIssue = Required<
  Pick<
    Sale,
    | "sunatStatus"
    | "sunatHash"
    | "sunatQrData"
    | "sunatCdrResponseCode"
    | "sunatCdrDescription"
    | "xmlContent"
    | "cdrContent"
    | "sunatSentAt"
    | "isSimulation"
  >
>;

/** Issues a boleta or factura without any tax value: accepted at once, sent to nobody. */
export async function simulateSunatIssue(
  sale: Sale,
  issuer: DemoIssuer,
  customer: Pick<Customer, "name"> | null,
): Promise<DemoIssue> {
  // Has to be finished before the XML is built, which carries the same hash as the QR text.
  const accepted = await simulateAcceptance(sale, issuer);
  return {
    ...accepted,
    xmlContent: buildDemoInvoiceXml(sale, issuer, customer?.name, accepted.sunatHash),
    cdrContent: buildDemoCdr(sale, issuer),
  };
}

/** What lists and receipts show of a demonstration: all but its two texts. */
async function simulateAcceptance(
  sale: Sale,
  issuer: DemoIssuer,
): Promise<Omit<DemoIssue, "xmlContent" | "cdrContent">> {
  const { taxId = "" } = issuer;
  const { series, correlative, totalAmount, createdAt } = sale;
  // These five values alone feed the hash, so issuing a stored sale again gives the same code,
  // even though the time of sending is new.
  const hash = await demoHash([taxId, series, correlative, totalAmount, createdAt].join("|"));
  return {
    sunatStatus: "ACEPTADO",
    sunatHash: hash,
    sunatQrData: buildDemoQrText(sale, taxId, hash),
    sunatCdrResponseCode: "0",
    sunatCdrDescription: "MODO DEMO / EMULACION LOCAL - Sin validez tributaria real ante SUNAT",
    sunatSentAt: new Date().toISOString(),
    isSimulation: true,
  };
}

function buildDemoQrText(sale: Sale, taxId: string, hash: string): string {
  // Both amounts are computed from the items at the sale's own tax rate; the stored total isn't
  // used here.
  const { taxAmount, totalAmount } = computeSaleTotals(sale.items, saleIgvRate(sale));
  // The values have no labels, so their order is their meaning. A tax number of nothing but blanks
  // counts as missing and is replaced by the demonstration's.
  const fields = [
    taxId.trim() || demoTaxId,
    documentTypeCode(sale),
    sale.series,
    sale.correlative,
    formatSoles(taxAmount),
    formatSoles(totalAmount),
    utcDateAndTime(sale).date,
    demoCustomerScheme(sale),
    sale.customerDocumentNumber?.trim() || "00000000",
    hash,
  ];
  // The text ends with a bar too, after the hash.
  return `${fields.join("|")}|`;
}

async function demoHash(text: string): Promise<string> {
  // Browsers offer this object only in a secure context, hence the optional access.
  const subtle = globalThis.crypto?.subtle;
  if (!subtle) return checksumInPlaceOfHash(text); // the page came over plain http
  const digest = await subtle.digest("SHA-256", new TextEncoder().encode(text));
  // Each byte becomes one character with a code from 0 to 255, the range that btoa accepts.
  return btoa(String.fromCharCode(...new Uint8Array(digest)));
}

function checksumInPlaceOfHash(text: string): string {
  let checksum = 0;
  for (let place = 0; place < text.length; place += 1) {
    // Math.imul and the final "| 0" keep the value a signed 32-bit integer at each step; plain
    // multiplication would soon lose the low digits in a long text.
    checksum = (Math.imul(checksum, 31) + text.charCodeAt(place)) | 0;
  }
  // The sign is dropped first, because a negative number would bring a minus into the hexadecimal
  // digits.
  const digits = Math.abs(checksum).toString(16).padStart(20, "0");
  return btoa(`SUNAT-${digits}`).slice(0, 28);
}

import { packagedLineName } from "#catalog/saleLineRules";
import { type Cents, formatCents, subtractCents } from "#core/db/money/cents";
import type { LineTax } from "#core/db/money/documentTaxes";
import { saleIgvRate, splitIgv } from "#core/db/money/igv";
import { divideRounded, formatFixed } from "#core/db/money/numbers";
import { formatSoles } from "#core/db/money/soles";
import type { Sale, SaleItem } from "#core/db/records/sale";
import { numberToWords } from "#documents/amountInWordsRules";
import { computeSaleTotals } from "#pos/sales/saleTaxRules";
import { branch, freeText, indentedXml, leaf, type XmlElement, xmlElement } from "../xmlRules";
import {
  componentNamespaces,
  type DemoIssuer,
  demoCustomerScheme,
  documentTypeCode,
  signatureNamespace,
  utcDateAndTime,
} from "./demoDocumentRules";

/** The electronic document of a demonstration. It isn't signed, and nobody receives it. */
export function buildDemoInvoiceXml(
  sale: Sale,
  issuer: DemoIssuer,
  customerName: string | undefined,
  hash: string,
): string {
  const { date, time } = utcDateAndTime(sale);
  const { subtotalAmount, taxAmount, totalAmount, lines } = computeSaleTotals(
    sale.items,
    saleIgvRate(sale),
  );
  const base = formatSoles(subtotalAmount);
  const igv = formatSoles(taxAmount);
  const total = formatSoles(totalAmount);

  return indentedXml(
    xmlElement("Invoice", invoiceNamespaces, [
      placeholderSignature(hash),
      leaf("cbc:UBLVersionID", "2.1"),
      leaf("cbc:CustomizationID", "2.0"),
      leaf("cbc:ID", `${sale.series}-${sale.correlative}`),
      leaf("cbc:IssueDate", date),
      leaf("cbc:IssueTime", time),
      leaf("cbc:InvoiceTypeCode", documentTypeCode(sale), { listID: "0101" }),
      freeText("cbc:Note", numberToWords(totalAmount), { languageLocaleID: "1000" }),
      leaf("cbc:DocumentCurrencyCode", "PEN"),
      supplierParty(issuer),
      customerParty(sale, customerName),
      branch("cac:TaxTotal", [
        amount("cbc:TaxAmount", igv),
        branch("cac:TaxSubtotal", [
          amount("cbc:TaxableAmount", base),
          amount("cbc:TaxAmount", igv),
          branch("cac:TaxCategory", [igvScheme()]),
        ]),
      ]),
      branch("cac:LegalMonetaryTotal", [
        amount("cbc:LineExtensionAmount", base),
        amount("cbc:TaxInclusiveAmount", total),
        amount("cbc:PayableAmount", total),
      ]),
      ...sale.items.flatMap((item, index) => {
        const tax = lines[index];
        return tax ? [invoiceLine(item, tax, index + 1, saleIgvRate(sale))] : [];
      }),
    ]),
  );
}

const invoiceNamespaces = {
  xmlns: "urn:oasis:names:specification:ubl:schema:xsd:Invoice-2",
  ...componentNamespaces,
  "xmlns:ext": "urn:oasis:names:specification:ubl:schema:xsd:CommonExtensionComponents-2",
};

const placeholderSignature = (hash: string): XmlElement =>
  branch("ext:UBLExtensions", [
    branch("ext:UBLExtension", [
      branch("ext:ExtensionContent", [
        xmlElement("ds:Signature", { Id: "Signature-Cirvanta" }, [
          branch("ds:SignedInfo", [
            algorithm(
              "ds:CanonicalizationMethod",
              "http://www.w3.org/TR/2001/REC-xml-c14n-20010315",
            ),
            algorithm("ds:SignatureMethod", `${signatureNamespace}rsa-sha1`),
            xmlElement("ds:Reference", { URI: "" }, [
              algorithm("ds:DigestMethod", `${signatureNamespace}sha1`),
              leaf("ds:DigestValue", hash),
            ]),
          ]),
          leaf("ds:SignatureValue", "Icggnwsn_Yecpiqk_Lsbbxeizt_Rhygo"),
        ]),
      ]),
    ]),
  ]);

const supplierParty = ({ taxId, tradeName, businessName, address, city }: DemoIssuer): XmlElement =>
  branch("cac:AccountingSupplierParty", [
    branch("cac:Party", [
      branch("cac:PartyIdentification", [leaf("cbc:ID", taxId ?? "", { schemeID: "6" })]),
      branch("cac:PartyName", [freeText("cbc:Name", tradeName)]),
      branch("cac:PartyLegalEntity", [
        freeText("cbc:RegistrationName", businessName),
        branch("cac:RegistrationAddress", [
          freeText("cbc:AddressLine", address),
          leaf("cbc:CityName", city || "Lima"),
          branch("cac:Country", [leaf("cbc:IdentificationCode", "PE")]),
        ]),
      ]),
    ]),
  ]);

const customerParty = (sale: Sale, customerName: string | undefined): XmlElement =>
  branch("cac:AccountingCustomerParty", [
    branch("cac:Party", [
      branch("cac:PartyIdentification", [
        leaf("cbc:ID", sale.customerDocumentNumber || "00000000", {
          schemeID: demoCustomerScheme(sale),
        }),
      ]),
      branch("cac:PartyLegalEntity", [
        freeText(
          "cbc:RegistrationName",
          sale.customerBusinessName || customerName || "CLIENTES VARIOS",
        ),
      ]),
    ]),
  ]);

const invoiceLine = (item: SaleItem, tax: LineTax, position: number, rate: string): XmlElement =>
  branch("cac:InvoiceLine", [
    leaf("cbc:ID", String(position)),
    leaf("cbc:InvoicedQuantity", String(item.quantity), {
      unitCode: item.isService ? "ZZ" : "NIU",
    }),
    amount("cbc:LineExtensionAmount", formatCents(tax.taxableValue)),
    branch("cac:PricingReference", [
      branch("cac:AlternativeConditionPrice", [
        amount("cbc:PriceAmount", formatSoles(item.unitPrice)),
        leaf("cbc:PriceTypeCode", "01"),
      ]),
    ]),
    tax.discount > 0 ? lineAllowance(tax, rate) : undefined,
    branch("cac:TaxTotal", [
      amount("cbc:TaxAmount", formatCents(tax.igv)),
      branch("cac:TaxSubtotal", [
        amount("cbc:TaxableAmount", formatCents(tax.taxableValue)),
        amount("cbc:TaxAmount", formatCents(tax.igv)),
        branch("cac:TaxCategory", [
          leaf("cbc:Percent", formatFixed(Number(rate), 2)),
          leaf("cbc:TaxExemptionReasonCode", "10"),
          igvScheme(),
        ]),
      ]),
    ]),
    branch("cac:Item", [freeText("cbc:Description", packagedLineName(item))]),
    branch("cac:Price", [amount("cbc:PriceAmount", tax.unitValue)]),
  ]);

/** The line's discount, without its tax. */
function lineAllowance({ grossAmount, taxableValue }: LineTax, rate: string): XmlElement {
  const { base } = splitIgv(grossAmount, rate);
  const discount: Cents = subtractCents(base, taxableValue);
  return branch("cac:AllowanceCharge", [
    leaf("cbc:ChargeIndicator", "false"),
    leaf("cbc:AllowanceChargeReasonCode", "00"),
    leaf("cbc:MultiplierFactorNumeric", formatFixed(divideRounded(discount, base, 5), 5)),
    amount("cbc:Amount", formatCents(discount)),
    amount("cbc:BaseAmount", formatCents(base)),
  ]);
}

const igvScheme = (): XmlElement =>
  branch("cac:TaxScheme", [
    leaf("cbc:ID", "1000"),
    leaf("cbc:Name", "IGV"),
    leaf("cbc:TaxTypeCode", "VAT"),
  ]);

const amount = (name: string, value: string): XmlElement =>
  leaf(name, value, { currencyID: "PEN" });

const algorithm = (name: string, identifier: string): XmlElement =>
  xmlElement(name, { Algorithm: identifier }, []);

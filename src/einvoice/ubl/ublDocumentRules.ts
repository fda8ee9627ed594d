/*
 * Builds the XML tree of an invoice or a credit note from a payload and its issuer. The taxes are
 * computed first and must match the total charged; after that the header, the parties, the tax
 * totals and the lines are written from those same figures. Both kinds of document share one path,
 * and `isNote` picks the element names, the namespaces and the places where the schemas differ.
 * The tree comes back with an empty slot, which the signature fills later, and with the totals
 * that the QR text needs.
 */
import { type Cents, formatCents, parseAmountCents, subtractCents } from "#core/db/money/cents";
import {
  computeDocumentTaxes,
  type DocumentTotals,
  type LineTax,
} from "#core/db/money/documentTaxes";
import { splitIgv } from "#core/db/money/igv";
import { divideRounded, formatFixed } from "#core/db/money/numbers";
import type { SigningKeyIssuer } from "#core/db/records/electronicDocument";
import type {
  CreditNotePayload,
  InvoicePayload,
  PayloadCustomer,
  PayloadItem,
} from "../payloadRules";
import { branch, freeText, leaf, type XmlElement, type XmlNode, xmlElement } from "../xmlRules";
import { amountLegendWords } from "./ublNumberRules";

/**
 * Told apart by `document_type`: "07" is the credit note, and only that one has a `reference` to
 * read.
 */
export type UblPayload = InvoicePayload | CreditNotePayload;

/**
 * The slot is a node inside `root`, not a copy: what is pushed into its children appears when
 * `root` is serialized. Whoever rebuilds or clones the tree has to keep that link.
 */
export interface UblDocument {
  readonly root: XmlElement;
  /** Empty until the document is signed. */
  readonly signatureSlot: { readonly children: XmlNode[] };
  /**
   * Handed on so that the QR text shows the same IGV and total as the XML, without computing them
   * a second time.
   */
  readonly totals: DocumentTotals;
}

/** The electronic document of a payload, as UBL 2.1. Numbers that aren't amounts go through `writeNumber`. */
export function buildUblDocument(
  payload: UblPayload,
  issuer: SigningKeyIssuer,
  writeNumber: (text: string) => string,
): UblDocument {
  // The rate comes from the issuer, not from the payload, and the same text is later written as
  // each line's percentage.
  const { lines, totals } = computeDocumentTaxes(payload.items.map(taxLineOf), {
    igvRate: issuer.igv_rate,
  });
  // Both sides are whole cents, so the comparison is exact and a difference of a single cent stops
  // the document before any XML is built.
  if (totals.total !== parseAmountCents(payload.pos_total)) throw new UnbalancedDocumentError();

  // Being a const, this also narrows the type of `payload`, which is what allows
  // `payload.reference` to be read further down.
  const isNote = payload.document_type === "07";
  // Held in a variable because the same object goes both into the tree and to the caller.
  const signatureSlot = { name: "ext:ExtensionContent", attributes: {}, children: [] };
  // UBL's schemas prescribe the sequence of the children, so elements can't be moved freely here.
  // An undefined entry stands for an element that this kind of document doesn't have.
  const root = xmlElement(
    isNote ? "CreditNote" : "Invoice",
    isNote ? creditNoteNamespaces : ublRootNamespaces,
    [
      branch("ext:UBLExtensions", [branch("ext:UBLExtension", [signatureSlot])]),
      leaf("cbc:UBLVersionID", "2.1"),
      leaf("cbc:CustomizationID", "2.0"),
      leaf("cbc:ID", `${payload.series.trim()}-${payload.correlative}`),
      leaf("cbc:IssueDate", payload.issue_date),
      leaf("cbc:IssueTime", payload.issue_time),
      isNote ? undefined : leaf("cbc:InvoiceTypeCode", payload.document_type, { listID: "0101" }),
      freeText("cbc:Note", amountLegendWords(totals.total), { languageLocaleID: "1000" }),
      leaf("cbc:DocumentCurrencyCode", "PEN"),
      ...(isNote ? voidedDocument(payload.reference) : []),
      signatory(issuer),
      buildSupplierParty(issuer),
      buildCustomerParty(payload.customer),
      payload.document_type === "01" ? paymentTerms(payload.payment.method) : undefined,
      buildTaxTotal(totals),
      branch("cac:LegalMonetaryTotal", [
        amountElement("cbc:LineExtensionAmount", taxedSum(totals)),
        amountElement("cbc:TaxInclusiveAmount", taxedSum(totals) + taxOf(totals)),
        amountElement("cbc:PayableAmount", totals.total),
      ]),
      ...payload.items.flatMap((item, index) => {
        // Taxes are paired with items by position, so `lines` has to keep the order of
        // `payload.items`. An item without a tax entry would be left out of the XML.
        const tax = lines[index];
        return tax
          ? [buildLine({ item, tax, index, isNote, rate: issuer.igv_rate, writeNumber })]
          : [];
      }),
    ],
  );
  // The totals returned are the ones checked against `pos_total` above.
  return { root, signatureSlot, totals };
}

/** The payload's lines don't add up to what the customer paid. */
export class UnbalancedDocumentError extends Error {
  override readonly name = "UnbalancedDocumentError";
  constructor() {
    super("El total cobrado no cuadra con las lineas");
  }
}

/** In the order in which the signature needs them. */
export const ublRootNamespaces = {
  xmlns: "urn:oasis:names:specification:ubl:schema:xsd:Invoice-2",
  "xmlns:cac": "urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2",
  "xmlns:cbc": "urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2",
  "xmlns:ds": "http://www.w3.org/2000/09/xmldsig#",
  "xmlns:ext": "urn:oasis:names:specification:ubl:schema:xsd:CommonExtensionComponents-2",
};

/**
 * Overwriting `xmlns` after the spread changes its value but not its place: it stays the first
 * key, so the order that the signature relies on holds for credit notes too.
 */
const creditNoteNamespaces = {
  ...ublRootNamespaces,
  xmlns: "urn:oasis:names:specification:ubl:schema:xsd:CreditNote-2",
};

/**
 * Prices and the discount become cents, while the quantity stays text and keeps its decimals. An
 * item without a discount counts as one of zero. Every line is computed as taxed; on a till,
 * `assertDeviceSignable` has already turned away other affectations.
 */
const taxLineOf = (item: PayloadItem) => ({
  unitPriceWithTax: parseAmountCents(item.unit_price_with_tax),
  quantity: item.quantity.trim(),
  amountWithTax: parseAmountCents(item.amount_with_tax),
  discount: parseAmountCents(item.discount ?? "0"),
  affectation: "GRAVADO" as const,
});

/**
 * The document's value before tax. With 100.00 taxed and 20.00 exonerated it is 120.00, to which
 * the header adds `taxOf` for the amount including tax.
 */
const taxedSum = ({ operGravadas, operExoneradas, operInafectas }: DocumentTotals): Cents =>
  operGravadas + operExoneradas + operInafectas;

const taxOf = ({ igv, icbper }: DocumentTotals): Cents => igv + icbper;

const amountElement = (name: string, amount: Cents): XmlElement =>
  pricedElement(name, formatCents(amount));

/**
 * Takes text that is already written, for unit prices that may need more decimals than cents have;
 * sums in cents go through `amountElement`.
 */
const pricedElement = (name: string, text: string): XmlElement =>
  leaf(name, text, { currencyID: "PEN" });

/** What a credit note takes back, named as that document names itself: B1A2-7. */
function voidedDocument(reference: CreditNotePayload["reference"]): XmlElement[] {
  const [series = "", correlative = ""] = reference.document_number.split("-");
  // Going through a number drops leading zeros: "B1A2-00000007" becomes "B1A2-7", the form in
  // which `cbc:ID` was written on the document itself.
  const id = `${series}-${Number(correlative)}`;
  return [
    branch("cac:DiscrepancyResponse", [
      leaf("cbc:ReferenceID", id),
      leaf("cbc:ResponseCode", reference.reason_code),
      freeText("cbc:Description", reference.reason_description),
    ]),
    branch("cac:BillingReference", [
      branch("cac:InvoiceDocumentReference", [
        leaf("cbc:ID", id),
        leaf("cbc:DocumentTypeCode", reference.document_type),
      ]),
    ]),
  ];
}

/**
 * Names who signs; the cryptographic signature is a separate element that goes into the slot under
 * `ext:UBLExtensions`.
 */
const signatory = ({ ruc, legal_name }: SigningKeyIssuer): XmlElement =>
  branch("cac:Signature", [
    leaf("cbc:ID", `SIGN${ruc}`),
    branch("cac:SignatoryParty", [
      branch("cac:PartyIdentification", [leaf("cbc:ID", ruc)]),
      branch("cac:PartyName", [freeText("cbc:Name", legal_name)]),
    ]),
    branch("cac:DigitalSignatureAttachment", [
      branch("cac:ExternalReference", [leaf("cbc:URI", "#GREENTER-SIGN")]),
    ]),
  ]);

function buildSupplierParty(issuer: SigningKeyIssuer): XmlElement {
  // Only a null trade name falls back to the legal name. One that is empty or "0" stays as it is
  // and then leaves `cac:PartyName` out.
  const tradeName = issuer.trade_name ?? issuer.legal_name;
  return branch("cac:AccountingSupplierParty", [
    branch("cac:Party", [
      branch("cac:PartyIdentification", [leaf("cbc:ID", issuer.ruc, { schemeID: "6" })]),
      isPresentCode(tradeName)
        ? branch("cac:PartyName", [freeText("cbc:Name", tradeName)])
        : undefined,
      branch("cac:PartyLegalEntity", [
        freeText("cbc:RegistrationName", issuer.legal_name),
        branch("cac:RegistrationAddress", [
          leaf("cbc:ID", issuer.ubigeo),
          leaf("cbc:AddressTypeCode", issuer.establishment_code),
          leaf("cbc:CitySubdivisionName", "-"),
          leaf("cbc:CityName", issuer.province),
          leaf("cbc:CountrySubentity", issuer.department),
          leaf("cbc:District", issuer.district),
          branch("cac:AddressLine", [freeText("cbc:Line", issuer.address_line)]),
          branch("cac:Country", [leaf("cbc:IdentificationCode", "PE")]),
        ]),
      ]),
    ]),
  ]);
}

/**
 * Trims the customer's document type and number just as `buildQrText` does, so the XML and the QR
 * code carry the same values.
 */
const buildCustomerParty = ({ document_type, document_number, name }: PayloadCustomer) =>
  branch("cac:AccountingCustomerParty", [
    branch("cac:Party", [
      branch("cac:PartyIdentification", [
        leaf("cbc:ID", document_number.trim(), { schemeID: document_type.trim() }),
      ]),
      branch("cac:PartyLegalEntity", [freeText("cbc:RegistrationName", name.trim())]),
    ]),
  ]);

/**
 * Keyed by the payload's own type, so a new payment method doesn't compile until it has its word
 * here.
 */
const paymentMeans: Record<UblPayload["payment"]["method"], string> = { CONTADO: "Contado" };

/**
 * Written for document type "01" only; type "03" and credit notes go without it.
 */
const paymentTerms = (method: UblPayload["payment"]["method"]): XmlElement =>
  branch("cac:PaymentTerms", [
    leaf("cbc:ID", "FormaPago"),
    leaf("cbc:PaymentMeansID", paymentMeans[method]),
  ]);

/**
 * The three subtotals are written whether or not their amounts are zero. For a sale of 118.00 at
 * 18 percent the first has a base of 100.00 and a tax of 18.00, and the other two have a base of
 * zero.
 */
const buildTaxTotal = (totals: DocumentTotals): XmlElement =>
  branch("cac:TaxTotal", [
    amountElement("cbc:TaxAmount", taxOf(totals)),
    branch("cac:TaxSubtotal", [
      amountElement("cbc:TaxableAmount", totals.operGravadas),
      amountElement("cbc:TaxAmount", totals.igv),
      branch("cac:TaxCategory", [taxScheme("1000", "IGV", "VAT")]),
    ]),
    untaxedSubtotal(totals.operInafectas, taxScheme("9998", "INA", "FRE")),
    untaxedSubtotal(totals.operExoneradas, taxScheme("9997", "EXO", "VAT")),
  ]);

/**
 * The tax is the fixed text "0", since these operations carry none; only the base varies.
 */
const untaxedSubtotal = (amount: Cents, scheme: XmlElement): XmlElement =>
  branch("cac:TaxSubtotal", [
    amountElement("cbc:TaxableAmount", amount),
    pricedElement("cbc:TaxAmount", "0"),
    branch("cac:TaxCategory", [scheme]),
  ]);

const taxScheme = (id: string, name: string, typeCode: string): XmlElement =>
  branch("cac:TaxScheme", [
    leaf("cbc:ID", id),
    leaf("cbc:Name", name),
    leaf("cbc:TaxTypeCode", typeCode),
  ]);

/**
 * What `buildLine` needs for one line: the item as the payload has it, its computed taxes, and the
 * settings that hold for the whole document.
 */
interface DocumentLine {
  readonly item: PayloadItem;
  readonly tax: LineTax;
  readonly index: number;
  readonly isNote: boolean;
  readonly rate: string;
  /**
   * Decides what happens to a number with too many digits: the till's `formatUblNumber` throws, so
   * a single such line stops the whole document.
   */
  readonly writeNumber: (text: string) => string;
}

function buildLine({ item, tax, index, isNote, rate, writeNumber }: DocumentLine): XmlElement {
  // Quantity and line have other element names in a credit note, though their content is written
  // alike.
  const quantity = leaf(
    isNote ? "cbc:CreditedQuantity" : "cbc:InvoicedQuantity",
    writeNumber(item.quantity.trim()),
    { unitCode: item.unit.trim() },
  );
  // Built once but placed by kind: the UBL schema wants the allowance before `cac:TaxTotal` in an
  // invoice line and after it in a credit note line.
  const allowance = tax.discount > 0 ? lineAllowance(tax, rate) : undefined;
  const code = item.code.trim();
  // Trimmed before the test for presence, so blanks count as no code, just like a missing one.
  const productCode = (item.sunat_product_code ?? "").trim();
  return branch(isNote ? "cac:CreditNoteLine" : "cac:InvoiceLine", [
    leaf("cbc:ID", String(index + 1)),
    quantity,
    amountElement("cbc:LineExtensionAmount", tax.taxableValue),
    branch("cac:PricingReference", [
      branch("cac:AlternativeConditionPrice", [
        pricedElement("cbc:PriceAmount", writeNumber(referencePrice(item, tax))),
        leaf("cbc:PriceTypeCode", "01"),
      ]),
    ]),
    isNote ? undefined : allowance,
    branch("cac:TaxTotal", [
      amountElement("cbc:TaxAmount", tax.igv),
      branch("cac:TaxSubtotal", [
        amountElement("cbc:TaxableAmount", tax.taxableValue),
        amountElement("cbc:TaxAmount", tax.igv),
        branch("cac:TaxCategory", [
          leaf("cbc:Percent", writeNumber(rate)),
          leaf("cbc:TaxExemptionReasonCode", item.affectation_code),
          taxScheme("1000", "IGV", "VAT"),
        ]),
      ]),
    ]),
    isNote ? allowance : undefined,
    branch("cac:Item", [
      freeText("cbc:Description", item.description.trim()),
      isPresentCode(code)
        ? branch("cac:SellersItemIdentification", [leaf("cbc:ID", code)])
        : undefined,
      isPresentCode(productCode)
        ? branch("cac:CommodityClassification", [leaf("cbc:ItemClassificationCode", productCode)])
        : undefined,
    ]),
    branch("cac:Price", [pricedElement("cbc:PriceAmount", writeNumber(tax.unitValue))]),
  ]);
}

/** What one unit cost the customer: after a discount, that is what he paid for it. */
function referencePrice(item: PayloadItem, { total, discount }: LineTax): string {
  // Passing through cents gives the price a uniform form before `writeNumber` sees it.
  if (discount === 0) return formatCents(parseAmountCents(item.unit_price_with_tax));
  // The total is in cents, hence the division by 100. A total of 1000 cents for 3 units gives
  // 3.3333333333. `buildDeviceInvoice` refuses discounted items, so on a till the price comes from
  // the branch above.
  return formatFixed(divideRounded(total / 100, Number(item.quantity), 10), 10);
}

/** The line's discount, without its tax. */
function lineAllowance({ grossAmount, taxableValue }: LineTax, rate: string): XmlElement {
  // The base before the discount. At 18 percent a gross amount of 118.00 has a base of 100.00;
  // with a taxable value of 90.00 the discount is 10.00 and the factor 0.10000.
  const { base } = splitIgv(grossAmount, rate);
  // Taken as a difference rather than computed from the discount with tax, so that base less
  // discount equals the line's taxable value to the cent.
  const discount = subtractCents(base, taxableValue);
  return branch("cac:AllowanceCharge", [
    leaf("cbc:ChargeIndicator", "false"),
    leaf("cbc:AllowanceChargeReasonCode", "00"),
    leaf("cbc:MultiplierFactorNumeric", formatFixed(divideRounded(discount, base, 5), 5)),
    amountElement("cbc:Amount", discount),
    amountElement("cbc:BaseAmount", base),
  ]);
}

/** "0" stands for a code that nobody gave. */
const isPresentCode = (code: string): boolean => code !== "" && code !== "0";

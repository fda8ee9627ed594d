/*
 * Runs the demonstration issuer over made-up sales and stores and checks what comes back: the QR
 * text, the hash, the invoice XML and the CDR. A small wrapper completes the sale, so a test names
 * just the fields it is about. The expected strings can be fixed because the QR text and the hash
 * come from the sale and the store, not from the clock.
 */
import { expect, test } from "vitest";
import type { Sale } from "#core/db/records/sale";
import { testSale, testSaleItem, testTenant } from "../../../testing/records";
import { simulateSunatIssue } from "./demoIssue";

/**
 * The null stands for a sale without a customer record, so a customer's name can come only from
 * the sale itself.
 */
const issue = (sale: Partial<Sale>, store = testTenant()) =>
  simulateSunatIssue(testSale(sale), store, null);

test("a demonstration is accepted at once and says that it is none of the real ones", async () => {
  const sale = { createdAt: "2026-07-02T03:30:00.000Z" }; // 22:30 of the day before in Lima
  const issued = await issue(sale);

  expect(issued).toMatchObject({ sunatStatus: "ACEPTADO", isSimulation: true });
  // The tax is the part contained in the total: 9.00 - 9.00 / 1.18 = 1.37. The date is the UTC
  // one, 2 July, although it was still 1 July in Lima. A sale without a customer number gets
  // scheme 0 and eight zeros.
  expect(issued.sunatQrData).toBe(
    `20601234567|03|B001|1|1.37|9.00|2026-07-02|0|00000000|${issued.sunatHash}|`,
  );
  // A SHA-256 digest has 32 bytes, which make 44 characters in base64. The checksum used where
  // there is no Web Crypto has 28, so this also proves which way was taken.
  expect(issued.sunatHash).toHaveLength(44);
  expect((await issue(sale)).sunatHash).toBe(issued.sunatHash);
});

// Length alone doesn't decide the scheme: eleven digits give 6 and eight give 1, but nine digits,
// or eleven characters with letters among them, give 0. Blanks around the number don't count.
test.each([
  ["20601234567", "6"],
  [" 45879632 ", "1"],
  ["458796321", "0"],
  ["PAB12345678", "0"], // a passport, as long as a RUC
])("customer %j has scheme %s", async (customerDocumentNumber, scheme) => {
  const { sunatQrData, xmlContent } = await issue({ customerDocumentNumber });
  expect(sunatQrData).toContain(`|${scheme}|${customerDocumentNumber.trim()}|`);
  // The XML keeps the number as it was typed, blanks included, whereas the QR text has it trimmed.
  expect(xmlContent).toContain(`schemeID="${scheme}">${customerDocumentNumber}</cbc:ID>`);
});

test("a discounted line shows price, discount and tax", async () => {
  // Two at 59 make 118, less 11.80 is 106.20, all with tax. Divided by 1.18 this gives the net
  // figures of the snapshot: 100.00 before the discount, 10.00 off, 90.00 taxable and 16.20 tax.
  // The discount factor is 10 / 100, and the net unit price is 50.
  const item = testSaleItem({ quantity: 2, unitPrice: 59, subtotal: 106.2, discount: 11.8 });
  const { xmlContent } = await issue({ items: [item], totalAmount: 106.2 });

  // The slice runs to the end of the text, which is why the snapshot closes with the end tag of
  // the whole invoice.
  const line = xmlContent.slice(xmlContent.indexOf("    <cac:InvoiceLine>"));
  expect(line).toMatchInlineSnapshot(`
    "    <cac:InvoiceLine>
            <cbc:ID>1</cbc:ID>
            <cbc:InvoicedQuantity unitCode="NIU">2</cbc:InvoicedQuantity>
            <cbc:LineExtensionAmount currencyID="PEN">90.00</cbc:LineExtensionAmount>
            <cac:PricingReference>
                <cac:AlternativeConditionPrice>
                    <cbc:PriceAmount currencyID="PEN">59.00</cbc:PriceAmount>
                    <cbc:PriceTypeCode>01</cbc:PriceTypeCode>
                </cac:AlternativeConditionPrice>
            </cac:PricingReference>
            <cac:AllowanceCharge>
                <cbc:ChargeIndicator>false</cbc:ChargeIndicator>
                <cbc:AllowanceChargeReasonCode>00</cbc:AllowanceChargeReasonCode>
                <cbc:MultiplierFactorNumeric>0.10000</cbc:MultiplierFactorNumeric>
                <cbc:Amount currencyID="PEN">10.00</cbc:Amount>
                <cbc:BaseAmount currencyID="PEN">100.00</cbc:BaseAmount>
            </cac:AllowanceCharge>
            <cac:TaxTotal>
                <cbc:TaxAmount currencyID="PEN">16.20</cbc:TaxAmount>
                <cac:TaxSubtotal>
                    <cbc:TaxableAmount currencyID="PEN">90.00</cbc:TaxableAmount>
                    <cbc:TaxAmount currencyID="PEN">16.20</cbc:TaxAmount>
                    <cac:TaxCategory>
                        <cbc:Percent>18.00</cbc:Percent>
                        <cbc:TaxExemptionReasonCode>10</cbc:TaxExemptionReasonCode>
                        <cac:TaxScheme>
                            <cbc:ID>1000</cbc:ID>
                            <cbc:Name>IGV</cbc:Name>
                            <cbc:TaxTypeCode>VAT</cbc:TaxTypeCode>
                        </cac:TaxScheme>
                    </cac:TaxCategory>
                </cac:TaxSubtotal>
            </cac:TaxTotal>
            <cac:Item>
                <cbc:Description><![CDATA[Empanada de carne]]></cbc:Description>
            </cac:Item>
            <cac:Price>
                <cbc:PriceAmount currencyID="PEN">50.0000000000</cbc:PriceAmount>
            </cac:Price>
        </cac:InvoiceLine>
    </Invoice>"
  `);
});

test("nothing that someone typed can change the document", async () => {
  // Holds a quote, the end mark of a CDATA section, a tag, a bare ampersand and a NUL, which XML
  // 1.0 can't hold even as a character reference.
  const hostile = `"]]><cbc:Note>&\u0000`;
  const { xmlContent, cdrContent } = await issue(
    {
      customerBusinessName: hostile,
      customerDocumentNumber: hostile,
      items: [testSaleItem({ productName: hostile })],
    },
    testTenant({ businessName: hostile, taxId: hostile, city: hostile }),
  );

  // The NUL has no counterpart here: it is dropped, while the other special characters become
  // entities.
  const escaped = "&quot;]]&gt;&lt;cbc:Note&gt;&amp;";
  expect(xmlContent).toContain(`<cbc:CityName>${escaped}</cbc:CityName>`);
  // Inside CDATA entities would be read literally, so the end mark is split over two sections
  // instead: the first ends after the two brackets and the second begins with the angle bracket.
  expect(xmlContent).toContain(`<![CDATA["]]]]><![CDATA[><cbc:Note>&]]></cbc:Description>`);
  expect(cdrContent).toContain(`<cbc:ID schemeID="6">${escaped}</cbc:ID>`);
});

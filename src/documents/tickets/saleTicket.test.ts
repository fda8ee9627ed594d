import { expect, test } from "vitest";
import type { Sale } from "#core/db/records/sale";
import { readTicket, textOnPaper } from "../../../testing/receipts/escPosReader";
import { receiptSale, receiptTenant } from "../../../testing/receipts/receiptSale";
import { encodeEscPos } from "../printers/escPosRules";
import { profileFor } from "../printers/printerProfileRules";
import type { Issuer } from "../receipt/issuerHeaderRules";
import { buildSaleTicketBlocks } from "./saleTicket";

function print(sale: Sale, issuer: Issuer | null = receiptTenant(), creditBalance?: number) {
  const blocks = buildSaleTicketBlocks(sale, issuer, creditBalance);
  const options = { profile: profileFor("epson"), paper: 58, codepage: "cp850" } as const;
  return readTicket(encodeEscPos(blocks, options), 32);
}

const textOf = (...inputs: Parameters<typeof print>): string => textOnPaper(print(...inputs));

test("a factura on 58 mm of paper", () => {
  const createdAt = new Date(2025, 2, 5, 14, 7).toISOString(); // by the device's own clock
  const ticket = print(receiptSale({ createdAt, orderNumber: 12 }));
  expect(ticket.codes).toEqual([receiptSale().sunatQrData]);
  expect(`\n${textOnPaper(ticket)}`).toBe(`
      Panadería San Martín
    PANADERIA SAN MARTIN SAC
     R.U.C. N° 20601234567
          Av. Perú 123
      San Martín de Porres
         Tel: 987654321
   ¡Pan caliente todo el día!
--------------------------------
      FACTURA ELECTRÓNICA
  F001-000123
    ORDEN 12
--------------------------------
Fecha:         05/03/2025, 14:07
Moneda:              SOLES (PEN)
Forma de pago:         MIXTO (2)
  Yape/Plin             S/ 20.00
  Efectivo              S/ 30.00
Vuelto:                  S/ 4.90
Cajero:              Rosa Quispe
R.U.C.:              20512345678
Adquiriente: BODEGA EL SOL DE
ÑAÑA SAC
--------------------------------
SIX PACK DE GASEOSA 500 ML X6
  1 x 15.00                13.50
  Descuento                -1.50
LONCHE FAMILIAR
  1 x 31.60                31.60
10 x Pan francés
--------------------------------
OP. GRAVADA:            S/ 38.22
I.G.V. (18%):            S/ 6.88
DESCUENTOS:              S/ 1.50
IMPORTE TOTAL:          S/ 45.10
SON: CUARENTA Y CINCO Y 10/100
SOLES
--------------------------------

             Hash:
  zIWSIMzTq1YwQJwLWqh3Xw9uoGY=
   CON CDR ACEPTADO POR SUNAT
   Representación impresa del
Comprobante de Pago Electrónico.
  Consulte en www.sunat.gob.pe
--------------------------------
    ¡GRACIAS POR SU COMPRA!`);
});

test.each<[string, Partial<Sale>, string, boolean]>([
  ["signed, not answered", { sunatStatus: "ENVIADO" }, "Representación impresa del", true],
  [
    "a hash without its code",
    { sunatStatus: "PENDIENTE_ENVIO", sunatQrData: "" },
    "PENDIENTE DE EMISIÓN ELECTRÓNICA",
    false,
  ],
  ["rejected", { sunatStatus: "RECHAZADO" }, "COMPROBANTE RECHAZADO POR SUNAT", false],
  ["refused for good", { sunatStatus: "EXCEPCION" }, "COMPROBANTE RECHAZADO POR SUNAT", false],
  ["only for the test service", { isTestDocument: true }, "SIMULACION - SIN VALOR", true],
  ["simulated", { sunatStatus: "SIMULADO" }, "SIMULACION - SIN VALOR", false],
  ["a demonstration", { isSimulation: true }, "MODO DEMO (SIN VALIDEZ FISCAL)", false],
  ["nota de venta", { documentType: "NOTA_VENTA" }, "DOCUMENTO NO VÁLIDO COMO", false],
])("says what the document is worth: %s", (_case, fields, notice, hasCode) => {
  const ticket = print(receiptSale(fields));
  expect(textOnPaper(ticket)).toContain(notice);
  expect(textOnPaper(ticket)).not.toContain("CON CDR ACEPTADO");
  expect(ticket.codes).toHaveLength(hasCode ? 1 : 0);
});

test("a sale that doesn't say whether it is a demonstration counts as one without an answer", () => {
  const { isSimulation: _, ...sale } = receiptSale();
  expect(textOf(sale)).toContain("MODO DEMO");
  expect(textOf({ ...sale, sunatCdrResponseCode: "0" })).toContain("CON CDR ACEPTADO");
  const sunatCdrDescription = "MODO DEMO / EMULACION LOCAL";
  expect(textOf({ ...sale, sunatCdrResponseCode: "0", sunatCdrDescription })).toContain(
    "MODO DEMO",
  );
});

test.each<[string, Issuer | null, string[]]>([
  ["no data at all", null, ["Datos del negocio sin completar"]],
  [
    "a legal name without its RUC",
    { businessName: "SOL SAC" },
    ["Datos del negocio sin completar"],
  ],
  [
    "a trade name that nobody has chosen yet",
    { tradeName: "Negocio de barrio", businessName: "SOL SAC", taxId: " 20512345678 " },
    ["SOL SAC", "R.U.C. N° 20512345678"],
  ],
  [
    "one name in two spellings",
    { tradeName: "Sol SAC", businessName: "SOL SAC", taxId: "20512345678", city: " " },
    ["Sol SAC", "R.U.C. N° 20512345678"],
  ],
])("names the business: %s", (_case, issuer, header) => {
  const lines = textOf(receiptSale(), issuer).split("\n");
  const end = lines.findIndex((line) => line.startsWith("---"));
  expect(lines.slice(0, end).map((line) => line.trim())).toEqual(header);
});

test("credit, warranty and a payment in dollars are told in so many words", () => {
  const credit = receiptSale({ paymentMethod: "CREDIT" });
  expect(textOf(credit)).not.toContain("Saldo pendiente");
  expect(textOf(credit, null, 0)).toContain("Saldo pendiente:         S/ 0.00");

  const repair = { serviceOrderNumber: "OS-7", serviceDeviceImei: "35", serviceWarrantyDays: 1 };
  expect(textOf(receiptSale(repair))).toContain("Orden OS-7 - IMEI 35");
  expect(textOf(receiptSale(repair))).toContain("Garantía: 1 día desde la\nentrega.");

  const inDollars = textOf(receiptSale({ currency: "USD", exchangeRate: 3.75, changeUSD: 8.93 }));
  expect(inDollars).toContain("Efectivo               $ 30.00");
  expect(inDollars).toContain("Vuelto:        S/ 33.50 ($ 8.93)");
});

test.each<[string, Partial<Sale>, RegExp]>([
  ["nobody", {}, /Adquiriente: +CLIENTES VARIOS\n-/],
  ["a name alone", { customerBusinessName: "María" }, /\nAdquiriente: María\n-/],
  ["a document alone", { customerDocumentNumber: "12345678" }, /\nD\.N\.I\.: +12345678\n-/],
])("a boleta for %s", (_case, customer, expected) => {
  const { customerDocumentNumber: _, customerBusinessName: __, ...sale } = receiptSale();
  expect(textOf({ ...sale, documentType: "BOLETA", ...customer })).toMatch(expected);
});

/*
 * Reads receipts back the way their users would: a sample sale, with some fields changed, becomes
 * a model, the model becomes PDF bytes, and the pdfTools helpers turn those bytes into text, page
 * facts or a picture. The tests compare that result with what should be on the paper. The last one
 * stops at the model, since a file name needs no rendering.
 */
import { BinaryBitmap, HybridBinarizer, QRCodeReader, RGBLuminanceSource } from "@zxing/library";
import { beforeAll, expect, test } from "vitest";
import type { Sale } from "#core/db/records/sale";
import {
  checkPdf,
  ensurePdfTools,
  pdfInfo,
  pdfPicture,
  pdfText,
} from "../../../testing/receipts/pdfTools";
import { receiptSale, receiptTenant } from "../../../testing/receipts/receiptSale";
import { buildReceiptModel } from "../receipt/receiptModel";
import { receiptPdfFileName, renderReceiptPdf } from "./receiptPdf";

beforeAll(ensurePdfTools);

const modelOf = (sale: Sale) => buildReceiptModel(sale, receiptTenant());
const render = (fields: Partial<Sale> = {}) => renderReceiptPdf(modelOf(receiptSale(fields)));

/** The text, with a bar where there is room between two columns. */
const linesOf = (pdf: Uint8Array) =>
  pdfText(pdf)
    .split("\n")
    .map((line) => line.trim().replace(/ {2,}/g, " | "))
    .filter(Boolean);

/**
 * The fixed width is part of the pattern, so a page of another width gives no match. The height is
 * then NaN, and a comparison with NaN fails the test.
 */
const pageHeight = (pdf: Uint8Array) => Number(/226\.77 x ([\d.]+) pts/.exec(pdfInfo(pdf))?.[1]);

test("a factura as a customer reads it", () => {
  const pdf = render({ orderNumber: 12 });
  expect(checkPdf(pdf)).toBe("");
  expect(pdfInfo(pdf)).toMatch(/Title: +FACTURA ELECTRÓNICA F001-000123/);
  // The amounts hang together: 15.00 less 1.50 is 13.50, and with 31.60 that makes 45.10, which is
  // also 38.22 plus 6.88 of tax. The long product name wraps, so its second line follows the
  // prices.
  expect(linesOf(pdf)).toEqual([
    "PANADERÍA SAN MARTÍN",
    "PANADERIA SAN MARTIN SAC",
    "R.U.C. N° 20601234567",
    "Av. Perú 123",
    "San Martín de Porres",
    "Tel: 987654321",
    "FACTURA ELECTRÓNICA",
    "F001-000123",
    "ORDEN 12",
    "Fecha de emisión | 05/03/2025, 14:07",
    "Moneda | SOLES (PEN)",
    "Forma de pago | Mixto (2)",
    "Vuelto | S/ 4.90",
    "R.U.C. | 20512345678",
    "Cliente | BODEGA EL SOL DE ÑAÑA SAC",
    "CANT DESCRIPCIÓN | P.U. | TOTAL",
    "1 | SIX PACK DE GASEOSA | 15.00 | 13.50",
    "500 ML X6",
    "DESCUENTO | -1.50",
    "1 | LONCHE FAMILIAR | 31.60 | 31.60",
    "10 X PAN FRANCÉS",
    "OP. GRAVADA | S/ 38.22",
    "I.G.V. (18%) | S/ 6.88",
    "DESCUENTOS | S/ 1.50",
    "IMPORTE TOTAL | S/ 45.10",
    "SON: CUARENTA Y CINCO Y 10/100 SOLES",
    "Código Hash: zIWSIMzTq1YwQJwLWqh3Xw9uoGY=",
    "COMPROBANTE CON CDR ACEPTADO POR SUNAT",
    "Representación impresa del Comprobante de Pago Electrónico.",
    "Consulte su comprobante en www.sunat.gob.pe",
    "¡GRACIAS POR SU COMPRA!",
    "Emitido con Zelto",
  ]);
});

test("a phone reads the code", () => {
  const { pixels, width, height } = pdfPicture(render(), 150);
  const picture = new HybridBinarizer(new RGBLuminanceSource(pixels, width, height));
  // Decoding throws when no code is found, so a symbol drawn with gaps or in the wrong place fails
  // here, before any text is compared.
  const code = new QRCodeReader().decode(new BinaryBitmap(picture));
  expect(code.getText()).toBe(receiptSale().sunatQrData);
});

test("a nota de venta carries no code, and a cancelled sale says so", () => {
  const note = linesOf(render({ documentType: "NOTA_VENTA", status: "CANCELLED" }));
  // Six lines of issuer heading come first, as in the factura above, so the title starts at index
  // 6.
  expect(note.slice(6, 9)).toEqual(["NOTA DE VENTA", "F001-000123", "ANULADA"]);
  // The notice follows the amount in words directly, which shows that the hash line is gone too.
  expect(note.slice(-4)).toEqual([
    "SON: CUARENTA Y CINCO Y 10/100 SOLES",
    "DOCUMENTO NO VÁLIDO COMO COMPROBANTE DE PAGO",
    "¡GRACIAS POR SU COMPRA!",
    "Emitido con Zelto",
  ]);
  // Guards against a heading that would call every sale cancelled.
  expect(linesOf(render())).not.toContain("ANULADA");
});

test("a document that only the test service has seen claims nothing beside its code", () => {
  // Counting from the end puts the hash right before the simulation notice, so none of the usual
  // notices about acceptance can stand between them.
  expect(linesOf(render({ isTestDocument: true })).slice(-4)).toEqual([
    "Código Hash: zIWSIMzTq1YwQJwLWqh3Xw9uoGY=",
    "SIMULACION - SIN VALOR TRIBUTARIO",
    "¡GRACIAS POR SU COMPRA!",
    "Emitido con Zelto",
  ]);
});

test("the page grows with the receipt", () => {
  const { items } = receiptSale();
  // The second item is the combo with one component. The filter is there for the type: if the item
  // were missing, the list would be empty and the count of 60 below would fail.
  const many = Array.from({ length: 60 }, () => items[1]).filter((item) => item !== undefined);
  const pdf = render({ items: many, customerBusinessName: "Comercial ".repeat(20) });
  // Each combo takes 10.5 points and its component 9, so sixty of them need 1170, far more than
  // the 500 asked for.
  expect(pageHeight(pdf)).toBeGreaterThan(pageHeight(render()) + 500);
  expect(linesOf(pdf).filter((line) => line.includes("LONCHE"))).toHaveLength(60);
  expect(linesOf(pdf).at(-1)).toBe("Emitido con Zelto");
});

// In "B 1/Ñ" the space, the slash and the Ñ become one underscore each, which gives "B_1__".
test.each<[Partial<Sale>, string]>([
  [{}, "factura-F001-000123.pdf"],
  [{ documentType: "BOLETA", series: "B 1/Ñ" }, "boleta-B_1__-000123.pdf"],
  [{ documentType: "NOTA_VENTA", series: "N001" }, "nota-de-venta-N001-000123.pdf"],
])("names the file: %j", (fields, name) => {
  expect(receiptPdfFileName(modelOf(receiptSale(fields)))).toBe(name);
});

/*
 * Follows an order from its records through the printed texts, the supplier's summary and the
 * finished PDF. The tests share one supplier, one business and one branch, and documentOf builds
 * each document from them with as many lines as asked. Amounts are checked as printed text, so the
 * cost and tax rules are exercised along the way. The last test reads the PDF back with outside
 * tools, which have to be ready before it runs.
 */
import { readFileSync } from "node:fs";
import { beforeAll, expect, test } from "vitest";
import type { PurchaseOrder, PurchaseOrderLine } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { checkPdf, ensurePdfTools, pdfInfo, pdfText } from "../../../../testing/receipts/pdfTools";
import { testTenant } from "../../../../testing/records";
import { buildOrderDocument, documentFileName } from "./orderDocument";
import { renderOrderPdf } from "./orderPdf";
import { buildSupplierMessage, mailLink, whatsappLink } from "./supplierMessage";

beforeAll(ensurePdfTools);

/**
 * The spaces around the mail address and the blank postal address are deliberate inputs: the first
 * has to be trimmed, the second must leave no empty line.
 */
const supplier = {
  id: "norte",
  legalName: "Distribuidora del Norte SAC",
  ruc: "20100047218",
  contactName: "Carmen Salas",
  whatsapp: "987654321",
  email: " pedidos@delnorte.pe ",
  address: " ",
} as Supplier;
const business = testTenant({ address: "Av. Perú 123", city: "Lima", phone: "014567890" });
const store = testTenant({ id: "branch", storeName: "Tienda Sur", address: "Jr. Sol 45" });

/**
 * 24 units in packs of 12 make 2 packs. The cost is per pack, so a line comes to 2 × S/ 30.00 = S/
 * 60.00 before tax.
 */
const lineOf = (index: number): PurchaseOrderLine => ({
  id: `line-${index}`,
  productId: `${index}`,
  quantity: 24,
  unitCostCents: 3000,
  packSize: 12,
  packLabel: "Caja x 12",
  suggestedUnits: 24,
});

const longName =
  "Galletas surtidas de avena, quinua y kiwicha con trozos de chocolate de Piura, presentación familiar en caja de cartón reciclado, sin azúcar añadida y con sello de comercio justo del valle";

/**
 * The given fields are spread last and so replace the defaults, lines included. The product map
 * still comes from count, so replaced lines need product ids from that range. The second product
 * carries the long name.
 */
function documentOf(count: number, fields: Partial<PurchaseOrder> = {}) {
  const lines = Array.from({ length: count }, (_, index) => lineOf(index));
  const order = { orderNumber: "OC-000012", status: "ORDERED", lines, ...fields } as PurchaseOrder;
  const products = new Map(
    lines.map(({ productId }, index) => [
      productId,
      { name: index === 1 ? longName : `Producto ${index + 1}`, code: `77500020000${index}` },
    ]),
  );
  const source = { order, business, store, supplier, products };
  // Without an offset this time is read in the machine's own zone. On a machine at UTC it is 04:00
  // in Lima, still 9 March.
  return buildOrderDocument(source, new Date("2026-03-09T09:00:00"));
}

test("before it is confirmed the document asks for prices, afterwards it names them", () => {
  const asked = documentOf(2, { status: "RFQ_SENT", notes: " Por la mañana " });
  expect(asked).toMatchObject({
    title: "Solicitud de presupuesto",
    issueDate: "09/03/2026",
    expectedDate: "Por coordinar",
    business: {
      name: "PANADERIA SAN MARTIN SAC",
      lines: ["RUC 20601234567", "Av. Perú 123, Lima", "Tel. 014567890"],
    },
    supplier: {
      lines: ["RUC 20100047218", "Contacto: Carmen Salas", "Cel. 987654321", "pedidos@delnorte.pe"],
    },
    shipTo: { name: "Tienda Sur", lines: ["Jr. Sol 45"] },
    notes: "Por la mañana",
  });
  // 24 / 12 prints as "2", without decimals, and the price cells are empty texts rather than
  // zeros.
  expect(asked.lines[0]).toMatchObject({ quantity: "2", unitPrice: "", subtotal: "" });
  expect(asked.totals).toBeUndefined();
  expect(documentFileName(asked)).toBe("solicitud_presupuesto_OC-000012.pdf");

  // 10 units in packs of 3 are 3.333 packs. The cost follows the rounded count: 3.333 × 30.00 =
  // 99.99, not 100.00, and 18 % of that rounds to 18.00.
  const threes = { ...lineOf(0), quantity: 10, packSize: 3 };
  const ordered = documentOf(1, { status: "PARTIAL", lines: [threes], expectedDate: "2026-03-12" });
  expect(ordered).toMatchObject({
    title: "Orden de compra",
    expectedDate: "12/03/2026",
    totals: { base: "S/ 99.99", igv: "S/ 18.00", total: "S/ 117.99" },
  });
  expect(ordered.lines[0]).toMatchObject({ quantity: "3.333", unitPrice: "S/ 30.00" });
});

test("the summary names 25 products and how many more there are", () => {
  const ordered = documentOf(30, { expectedDate: "2026-03-12" });
  const lines = buildSupplierMessage(ordered, "Carmen Salas").split("\n");
  // Greeting, blank, 25 products, the rest, blank, date, place and total: 1 + 1 + 25 + 1 + 1 + 3 =
  // 32. The line about the rest therefore has index 27. The total still covers all 30 lines: 30 ×
  // 60.00 × 1.18 = 2124.00.
  expect(lines).toHaveLength(32);
  expect(lines[0]).toBe(
    "Hola Carmen, le enviamos la orden de compra OC-000012 de PANADERIA SAN MARTIN SAC.",
  );
  expect(lines[2]).toBe("- 2 Caja x 12 Producto 1");
  expect(lines.slice(27)).toEqual([
    ...["y 5 productos mas (ver el PDF).", "", "Fecha prevista: 12/03/2026."],
    ...["Entregar en: Tienda Sur, Jr. Sol 45.", "Total con IGV: S/ 2124.00."],
  ]);
  // Without a contact name the greeting has no gap before its comma. The s flag lets the dot run
  // across line breaks.
  const asked = buildSupplierMessage(documentOf(1, { status: "DRAFT" }));
  expect(asked).toMatch(/^Hola, le enviamos la solicitud .*Por favor envíenos su cotización\.$/s);
});

test("chat and mail open with the summary, where the supplier has them", () => {
  const document = documentOf(1);
  const text = "Hola & adiós";
  // With or without the country code, the link must hold 51 exactly once before the nine digits.
  for (const whatsapp of ["987654321", "+51 987 654 321"]) {
    expect(whatsappLink({ whatsapp }, text)).toMatch(/51987654321\?text=Hola%20%26%20adi%C3%B3s$/);
  }
  expect(whatsappLink({ whatsapp: "4567890" }, text)).toBeUndefined();
  expect(mailLink(supplier, document, text)).toBe(
    "mailto:pedidos%40delnorte.pe?subject=Orden%20de%20compra%20OC-000012%20-%20PANADERIA%20SAN%20MARTIN%20SAC&body=Hola%20%26%20adi%C3%B3s",
  );
  expect(mailLink({ email: " " }, document, text)).toBeUndefined();
});

test("80 products go over several pages, each with headings and its number", () => {
  // The path is relative, so the tests have to start from the project's root.
  const jpeg = readFileSync("testing/receipts/red.jpg");
  const pdf = renderOrderPdf(documentOf(80), { jpeg, width: 16, height: 16 });
  expect(checkPdf(pdf)).toBe("");
  expect(pdfInfo(pdf)).toMatch(/Title: +Orden de compra OC-000012/);
  // A form feed ends a page in the extracted text; the filter drops the empty piece after the last
  // one.
  const pages = pdfText(pdf).split("\f").filter(Boolean);
  expect(pages.length).toBeGreaterThan(1);
  for (const [index, page] of pages.entries()) {
    expect(page).toContain(`Página ${index + 1} de ${pages.length}`);
    expect(page).toMatch(/Código +Descripción +Cantidad +Unidades +Precio +Subtotal/);
  }
  const text = pages.join("");
  // Each row's number must stand at the start of a line, followed by the beginning of its code, so
  // a row lost at a page break is noticed.
  for (let product = 1; product <= 80; product++) {
    expect(text).toMatch(new RegExp(`^ *${product} +775`, "m"));
  }
  expect(text).toMatch(/Total +S\/ 5664.00/);
  expect(text).toMatch(/\.\.\./); // the long name ends after three lines
});

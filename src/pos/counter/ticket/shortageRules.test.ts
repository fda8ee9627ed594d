/*
 * Checks that a shortage is told at the change that causes it and not again later. Each case adds
 * one product to a ticket and compares the lines before and after, with stock read from `products`
 * and not from the lines.
 */
import { expect, test } from "vitest";
import type { ProductsById } from "#stock/comboStockRules";
import { testProduct } from "../../../../testing/records";
import { newShortageText } from "./shortageRules";
import { addProduct, emptyTicket, type Ticket } from "./ticketRules";

const sixPack = { id: "six", name: "Six pack", unitsPerPackage: 6, price: 19 };
const soda = testProduct({ id: "soda", name: "Gaseosa", currentStock: 7, packagings: [sixPack] });
const bread = testProduct({ id: "bread", name: "Pan", currentStock: 0 });
const soup = testProduct({ id: "soup", name: "Sopa", currentStock: 0, isMenuItem: true });
const lunch = testProduct({
  id: "lunch",
  name: "Almuerzo",
  currentStock: 0,
  combo: {
    type: "VIRTUAL",
    sku: "COMBO-1",
    isActive: true,
    validFrom: "2026-01-01",
    validTo: null,
    createdBy: "user-1",
    components: [
      { productId: "soup", quantity: 1 },
      { productId: "soda", quantity: 2 },
    ],
  },
});
const products: ProductsById = new Map(
  [soda, bread, soup, lunch].map((product) => [product.id, product]),
);
const add = (ticket: Ticket, ...added: Parameters<typeof addProduct>[1][]) =>
  added.reduce((sum, product) => addProduct(sum, product).ticket, ticket);
/**
 * Takes 6 of the 7 sodas, so one loose unit still fits and a second doesn't.
 */
const packed = addProduct(emptyTicket, soda, sixPack).ticket;
const sodaText = (wanted: number) =>
  `Stock insuficiente para "Gaseosa". Disponible: 7, Solicitado: ${wanted}`;

// Both texts with 8 start from the 6 packed units: 6 + 1 + 1 loose, or 6 + 2 from the combo, whose
// soup is skipped as a dish. In the last case bread stays at 1 before and after, so it isn't
// reported again.
test.each([
  [
    "nothing is there",
    emptyTicket,
    bread,
    'Stock insuficiente para "Pan". Disponible: 0, Solicitado: 1',
  ],
  ["the last one", packed, soda, undefined],
  ["one more than a package leaves", add(packed, soda), soda, sodaText(8)],
  ["a combo takes what is in it", packed, lunch, sodaText(8)],
  ["a dish has no stock", emptyTicket, soup, undefined],
  ["what was short before was told then", add(emptyTicket, bread), soda, undefined],
])("a ticket takes more than there is: %s", (_case, before, product, expected) => {
  expect(newShortageText(before.lines, add(before, product).lines, products)).toBe(expected);
});

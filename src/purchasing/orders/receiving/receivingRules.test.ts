import { expect, test } from "vitest";
import type { PurchaseOrderLine } from "#core/db/records/purchase";
import { buildReceptionLine } from "../orderReceptionRules";
import { priceJumpAlerts } from "../priceJumpRules";
import { priceAlertText } from "./priceAlertText";
import { expectedDrafts, parseInvoiceCost, pendingLines, readReceivedRows } from "./receivingRules";

const line = (productId: string, fields: Partial<PurchaseOrderLine> = {}): PurchaseOrderLine => ({
  id: `line-${productId}`,
  productId,
  quantity: 24,
  unitCostCents: 3000,
  packSize: 12,
  packLabel: "Caja x 12",
  suggestedUnits: 24,
  ...fields,
});

const names = new Map([["rice", { name: "Arroz" }]]);
const lastPrices = new Map([["rice", { lastUnitCost: 2.4, lastAt: "2026-03-01" }]]);

test("what is still to come is expected whole, at the price of the order", () => {
  const lines = [line("oil", { receivedQuantity: 24 }), line("rice", { receivedQuantity: 6 })];
  const pending = pendingLines({ lines });
  const drafts = expectedDrafts(pending);
  expect([...drafts]).toEqual([["rice", { packs: "1.5", price: "30.00" }]]);
  expect(readReceivedRows(pending, drafts, names, lastPrices)).toMatchObject({
    rows: [{ productName: "Arroz", packs: 1.5, invoiceCostCents: 3000, lastUnitCost: 2.4 }],
    isInvalid: false,
  });
});

test.each([
  ["2", "30.00", true],
  ["1,5", "S/ 30.5", true],
  ["0", "30.00", true],
  ["2.001", "30.00", false],
  ["-1", "30.00", false],
  ["", "30.00", false],
  ["2", "", false],
  ["2", "30,00", false],
  ["2", "30.005", false],
  ["2", "-1", false],
])("%j boxes at %j can come: %j", (packs, price, isRight) => {
  const drafts = new Map([["rice", { packs, price }]]);
  expect(readReceivedRows([line("rice")], drafts, names, lastPrices).isInvalid).toBe(!isRight);
});

test("all that was missing is all of it, also where it is no whole number of packs", () => {
  const ten = line("rice", { quantity: 10, packSize: 3 });
  const { rows, isInvalid } = readReceivedRows([ten], expectedDrafts([ten]), names, lastPrices);
  expect(isInvalid).toBe(false);
  expect(rows.map((row) => buildReceptionLine(row, "UND").quantity)).toEqual([10]);
});

test("an amount is read as people write it on invoices", () => {
  expect(["S/ 12.50", " 7 ", "siete"].map(parseInvoiceCost)).toEqual([1250, 700, undefined]);
});

test("a dearer invoice is told with what it costs more", () => {
  const row = { line: line("rice"), productName: "Arroz", packs: 2, invoiceCostCents: 3093 };
  expect(priceJumpAlerts([row]).map(priceAlertText)).toEqual([
    "Arroz: S/ 30.93 contra S/ 30.00 del pedido (+3.1 %). Pagas S/ 1.86 más.",
  ]);
  const againstLast = { ...row, invoiceCostCents: 3000, lastUnitCost: 2.832 };
  expect(priceJumpAlerts([againstLast]).map(priceAlertText)).toEqual([
    "Arroz: S/ 30.00 contra S/ 30.00 del pedido (0 %) y S/ 28.80 de la última compra (+4.2 %)",
  ]);
});

/*
 * Follows the lines of a delivery from what is expected, through what is typed, to reception lines
 * and price alerts. The builders stand for a box of 12 at 30.00, of which two are ordered. Most
 * cases change the typed text or one field of the line and check the rows, errors or sentences
 * that come out.
 */
import { expect, test } from "vitest";
import type { PurchaseOrderLine } from "#core/db/records/purchase";
import { buildReceptionLine } from "../orderReceptionRules";
import { priceJumpAlerts } from "../priceJumpRules";
import { priceAlertText } from "./priceAlertText";
import { expectedDrafts, pendingLines, readReceivedRows, refillPrices } from "./receivingRules";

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

const rice = { name: "Arroz", unit: "UND", isSoldByPiece: true };
const products = new Map([["rice", rice]]);
/**
 * This is the cost of one unit, while orders and invoices give the price of a pack.
 */
const lastPrices = new Map([["rice", { lastUnitCost: 2.4, lastAt: "2026-03-01" }]]);

// Oil has all of its 24 and drops out. Rice lacks 24 - 6 = 18 units, which is 1.5 boxes of 12.
test("what is still to come is expected whole, at the price of the order", () => {
  const lines = [line("oil", { receivedQuantity: 24 }), line("rice", { receivedQuantity: 6 })];
  const pending = pendingLines({ lines });
  const drafts = expectedDrafts(pending);
  expect([...drafts]).toEqual([["rice", { packs: "1.5", price: "30.00" }]]);
  expect(readReceivedRows(pending, drafts, products, lastPrices)).toMatchObject({
    rows: [{ productName: "Arroz", packs: 1.5, invoiceCost: 30, lastUnitCost: 2.4 }],
    errors: new Map(),
  });
});

// A comma counts as a decimal sign in "1,5" and "24,58", but is refused where it could mean
// thousands. 0.3 boxes are 3.6 units and 2.001 are 24.012, so neither is whole; that check comes
// before the one on what is missing.
test.each([
  ["2", "30.00", {}],
  ["1,5", "S/ 30.5", {}],
  ["0", "30.0055", {}],
  ["0.833", "30.00", {}], // 10 of 12
  ["2.001", "30.00", { packs: "Este producto va en unidades enteras." }],
  ["0.3", "30.00", { packs: "Este producto va en unidades enteras." }],
  ["3", "30.00", { packs: "Solo falta que llegue 2." }],
  ["1,000", "30.00", { packs: "Escribe los miles sin coma: 1000." }],
  ["7750001000013", "30.00", { packs: "La cantidad es muy alta: puede ser hasta 999999." }],
  ["-1", "-1", { packs: expect.anything(), price: expect.anything() }],
  ["", "", { packs: expect.anything(), price: "Escribe el precio, por ejemplo 12.50." }],
  ["2", "24,58", {}],
  ["2", "S/ 1,250", { price: "Escribe los miles sin coma: 1250." }],
  ["2", "30.00555", { price: "El precio admite hasta 4 decimales." }],
  ["2", "7750001000013", { price: expect.stringContaining("muy alto") }],
])("%j boxes at %j: to put right is %j", (packs, price, expected) => {
  const drafts = new Map([["rice", { packs, price }]]);
  const { rows, errors } = readReceivedRows([line("rice")], drafts, products, lastPrices);
  expect(errors.get("rice") ?? {}).toEqual(expected);
  // Zero boxes is a valid answer that gives no row: the product didn't come.
  expect(rows).toHaveLength(errors.size > 0 || packs === "0" ? 0 : 1);
});

// Goods sold by weight may exceed the 30 ordered. 30.4 x 4.5855 = 139.3992, which becomes 139.40.
// Even at a limit of 0 there is no alert, as 4.5855 is below the agreed 4.59.
test("nails may come heavier than ordered, at a price below a centimo", () => {
  const nails = line("nails", { quantity: 30, packSize: 1, packLabel: "KG", unitCostCents: 459 });
  const ordered = new Map([["nails", { name: "Clavos", unit: "KG", isSoldByPiece: false }]]);
  const drafts = new Map([["nails", { packs: "30.4", price: "4.5855" }]]);
  const { rows } = readReceivedRows([nails], drafts, ordered, lastPrices);
  expect(rows.map((row) => buildReceptionLine(row, "KG"))).toMatchObject([
    { quantity: 30.4, unitPrice: 4.5855, subtotal: 139.4 },
  ]);
  expect(priceJumpAlerts(rows, 0)).toEqual([]);
});

// 10 units in packs of 3 are 3.333... packs. The draft carries that as text, and turning it back
// must give 10 again, not 9.99.
test("all that was missing is all of it, also where it is no whole number of packs", () => {
  const ten = line("rice", { quantity: 10, packSize: 3 });
  const { rows } = readReceivedRows([ten], expectedDrafts([ten]), products, lastPrices);
  expect(rows.map((row) => buildReceptionLine(row, "UND").quantity)).toEqual([10]);
});

// 30.93 is 0.93 above 30.00, which is 3.1 %; for two boxes that makes 1.86.
test("a dearer invoice is told with what it costs more", () => {
  const row = { line: line("rice"), productName: "Arroz", packs: 2, invoiceCost: 30.93 };
  expect(priceJumpAlerts([row]).map(priceAlertText)).toEqual([
    "Arroz: S/ 30.93 contra S/ 30.00 del pedido (+3.1 %). Pagas S/ 1.86 más.",
  ]);
  // The last cost includes IGV: 2.832 / 1.18 = 2.40 a unit, or 28.80 a box. The order price is
  // met, so no extra cost is told.
  const againstLast = { ...row, invoiceCost: 30, lastUnitCost: 2.832 };
  expect(priceJumpAlerts([againstLast]).map(priceAlertText)).toEqual([
    "Arroz: S/ 30.00 contra S/ 30.00 del pedido (0 %) y S/ 28.80 de la última compra (+4.2 %)",
  ]);
});

// 28.47 x 1.18 = 33.5946, filled in as 33.59. Switching back must restore the first drafts
// exactly.
test("a factura with IGV in its prices is as dear as it was ordered without", () => {
  const box = line("rice", { unitCostCents: 2847 });
  const filled = refillPrices(expectedDrafts([box]), [box], false);
  expect(filled.get("rice")).toEqual({ packs: "2", price: "33.59" });
  expect(refillPrices(filled, [box], true)).toEqual(expectedDrafts([box]));

  // 33.60 isn't a price that was filled in, so it stays as typed. Read with IGV it is 28.47 again
  // and costs nothing extra; read without, it is 5.13 too much for each of two boxes, 1026 cents.
  const typed = new Map([["rice", { packs: "2", price: "33.60" }]]);
  expect(refillPrices(typed, [box], false)).toEqual(typed);
  const { rows } = readReceivedRows([box], typed, products, lastPrices);
  expect(priceJumpAlerts(rows, 0, false)).toMatchObject([{ percentVsOrder: 0, extraCents: 0 }]);
  expect(priceJumpAlerts(rows)).toMatchObject([{ percentVsOrder: 18, extraCents: 1026 }]);
});

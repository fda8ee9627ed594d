/*
 * Checks the order rules as pure functions: plain objects go in and the result is compared, with
 * no database behind them. Most cases start from one rice line and change only the fields that
 * matter to them, so a failing case points at one condition. Money is in whole centimos on order
 * lines and in soles with decimals on invoice costs. The reception cases build on each other: the
 * order that one call returns is what the next call receives against.
 */
import { expect, test } from "vitest";
import type { PurchaseOrder, PurchaseOrderLine, PurchaseStatus } from "#core/db/records/purchase";
import { testReceiptItem } from "../../../testing/records";
import { onTimeDeliveryRate } from "./deliveryRules";
import {
  costChangePercent,
  minimumOrderShortfall,
  packCostCents,
  purchaseOrderTotals,
} from "./orderCostRules";
import { nextPurchaseOrderNumber, readOrderedPacks } from "./orderInputRules";
import {
  applyReceivedQuantities,
  buildReceptionLine,
  canReceiveOrder,
  findOrderOfGoods,
} from "./orderReceptionRules";
import { canSetPurchaseStatus } from "./orderStatusRules";
import { type OrderReceivingRow, priceJumpAlerts } from "./priceJumpRules";

/**
 * By default 12 units in packs of one at 1000 centimos a pack, with nothing received yet.
 */
const line = (fields: Partial<PurchaseOrderLine> = {}): PurchaseOrderLine => ({
  id: "line-rice",
  productId: "rice",
  quantity: 12,
  unitCostCents: 1000,
  packSize: 1,
  packLabel: "UND",
  suggestedUnits: 12,
  ...fields,
});

const box = { packSize: 12, packLabel: "Caja x 12", unit: "UND" };

// Only a text that is wholly OC- and digits counts. OC-12 counts as 12 without its padding, while
// OC-7A and PEDIDO-99 count as 0, so the next is 13. Padding fills up to six digits and cuts
// nothing, so a seventh digit fits.
test.each([
  [[], "OC-000001"],
  [["OC-000007", "OC-12", "OC-7A", "PEDIDO-99"], "OC-000013"],
  [["OC-000999"], "OC-001000"],
  [["OC-999999"], "OC-1000000"],
])("after %j comes %s", (numbers, next) => {
  expect(nextPurchaseOrderNumber(numbers.map((orderNumber) => ({ orderNumber })))).toBe(next);
});

test("an order costs its packs and their IGV", () => {
  // The first line is 36 / 12 = 3 packs at 1250, or 3750. The second is 10 units in packs of 3, no
  // whole number of packs, and still comes to 3000. IGV is 18 % of the 6750.
  const lines = [
    line({ quantity: 36, packSize: 12, unitCostCents: 1250 }),
    line({ quantity: 10, packSize: 3, unitCostCents: 900 }),
  ];
  expect(purchaseOrderTotals(lines)).toEqual({ base: 6750, igv: 1215, total: 7965 });
  expect(purchaseOrderTotals([])).toEqual({ base: 0, igv: 0, total: 0 });
  // 0.3953 x 12 is 4.7436 soles with IGV; divided by 1.18 that leaves 4.02.
  expect(packCostCents(0.3953, 12)).toBe(402);
  // Without a minimum there is no shortfall.
  expect([minimumOrderShortfall(6750, 10_000), minimumOrderShortfall(6750)]).toEqual([3250, 0]);
});

// The change is measured against the previous cost: 50 of 1250 is 4 %. A cost of zero on either
// side gives undefined, not -100 % or infinity.
test.each([
  [1300, 1250, 4],
  [1000, 1250, -20],
  [1031, 1000, 3.1],
  [1000, 0, undefined],
  [0, 1000, undefined],
])("from %i to %i centimos before it is %s %", (cost, previous, percent) => {
  expect(costChangePercent(cost, previous)).toBe(percent);
});

// A draft has to become a request before it can be ordered. A partly received order can still be
// cancelled, a wholly received one can't.
test.each<[PurchaseStatus, PurchaseStatus, boolean]>([
  ["DRAFT", "RFQ", true],
  ["DRAFT", "ORDERED", false],
  ["ORDERED", "RECEIVED", false], // only goods do that
  ["PARTIAL", "CANCELLED", true],
  ["RECEIVED", "CANCELLED", false],
])("somebody moves an order from %s to %s: %s", (from, to, may) => {
  expect(canSetPurchaseStatus(from, to)).toBe(may);
});

test("a delivery on its day is on time; one that nobody expected says nothing", () => {
  const came = (receivedAt: string, expectedDate?: string) =>
    ({ status: "RECEIVED", receivedAt, ...(expectedDate && { expectedDate }) }) as const;
  // The text names no zone, which JavaScript reads as local time, so it is the 10th wherever the
  // test runs.
  const noon = "2026-07-10T12:00:00";
  // Three of the five count: the delivery without an expected day and the order that is only
  // partly in are left out. Two of those three came by their day, so 67 %.
  expect(
    onTimeDeliveryRate([
      came(noon, "2026-07-10"),
      came(noon, "2026-07-09"),
      came(noon, "2026-07-12"),
      came(noon),
      { status: "PARTIAL", expectedDate: "2026-07-01" },
    ]),
  ).toEqual({ onTime: 2, total: 3, percent: 67 });
  // With nothing to count there is no percent, rather than a division by zero.
  expect(onTimeDeliveryRate([])).toEqual({ onTime: 0, total: 0 });
});

// The cashier passes because the order is of the store he works in, whatever his role. The other
// two work in the south, so it depends on whether they manage the north.
test.each([
  ["who works there", { role: "CASHIER", tenantId: "north" }, "north", true],
  ["the manager of another store", { role: "SUPERVISOR", tenantId: "south" }, "south", false],
  [
    "who manages both",
    { role: "AREA_MANAGER", tenantId: "south", storeIds: ["north"] },
    "south",
    true,
  ],
] as const)("%s can receive an order or not", (_case, user, currentStoreId, can) => {
  const order = { storeId: "north", status: "ORDERED", lines: [line()] } as const;
  expect(canReceiveOrder(order, user, currentStoreId)).toBe(can);
  // The line still lacks its 12 units here, so it is the status alone that refuses.
  expect(canReceiveOrder({ ...order, status: "RECEIVED" }, user, "north")).toBe(false);
});

// Each case changes one field of an order that matches, so each condition of the search is tried
// by itself.
test.each<[string, Partial<PurchaseOrder>, boolean]>([
  ["an order on its way", {}, true],
  ["one of which a part came", { status: "PARTIAL" }, true],
  ["one that is still a draft", { status: "DRAFT" }, false],
  ["another store's", { storeId: "south" }, false],
  ["another supplier's", { supplierId: "mill" }, false],
  ["one whose rice is all there", { lines: [line({ receivedQuantity: 12 })] }, false],
])("rice that comes by hand belongs to %s, or not", (_case, fields, isFound) => {
  const order = { storeId: "north", supplierId: "farm", status: "ORDERED", lines: [line()] };
  const orders = [{ ...order, ...fields } as PurchaseOrder];
  const rice = testReceiptItem({ productId: "rice" });
  // toBe compares identity: the order found is the very object of the list, not a copy.
  expect(findOrderOfGoods(orders, "north", "farm", [rice])).toBe(isFound ? orders[0] : undefined);
  expect(
    findOrderOfGoods(orders, "north", "farm", [{ ...rice, productId: "oil" }]),
  ).toBeUndefined();
});

test("an order is partly received until nothing is missing", () => {
  const order = { status: "ORDERED", lines: [line(), line({ productId: "oil" })] } as const;
  const receive = (received: Pick<PurchaseOrder, "lines">, units: [string, number][]) =>
    applyReceivedQuantities(received as PurchaseOrder, new Map(units), "now");

  // 5.9 of the rice and all of the oil are still missing, so the order is only partly in and gets
  // no receivedAt. The oil line comes back as it was, without a receivedQuantity.
  const part = receive(order, [["rice", 6.1]]);
  expect(part).toMatchObject({ status: "PARTIAL", updatedAt: "now" });
  expect(part.receivedAt).toBeUndefined();
  expect(part.lines.map(({ receivedQuantity }) => receivedQuantity)).toEqual([6.1, undefined]);

  // Units are added to what came before: 6.1 + 5.9 is the 12 ordered. With the oil in too, nothing
  // remains and the order closes.
  const whole = receive(part, [
    ["rice", 5.9],
    ["oil", 12],
  ]);
  expect(whole).toMatchObject({ status: "RECEIVED", receivedAt: "now" });
  expect(whole.lines[0]?.receivedQuantity).toBe(12);
});

test("only what came clearly dearer than ordered or last bought is told", () => {
  const row = (invoiceCost: number, fields: Partial<OrderReceivingRow> = {}) => ({
    line: line(),
    productName: "Arroz",
    packs: 2,
    invoiceCost,
    ...fields,
  });
  // A rise has to be above 3 %, and 10.30 against 10.00 is just that. The row at 90 is skipped
  // because none of its packs came.
  expect(priceJumpAlerts([row(10.3), row(90, { packs: 0 })])).toEqual([]);
  // 31 centimos more on each of 2 packs make the extra 62.
  expect(priceJumpAlerts([row(10.31)])).toEqual([
    {
      productId: "rice",
      productName: "Arroz",
      orderedCents: 1000,
      invoiceCents: 1031,
      percentVsOrder: 3.1,
      extraCents: 62,
    },
  ]);
  // The last cost is of one unit with IGV: 0.944 x 12 / 1.18 is 9.60 a box. 10.00 is 4.2 % above
  // that, enough for an alert although it is just what was ordered and costs nothing extra.
  const boxOf12 = { line: line({ packSize: 12 }), lastUnitCost: 0.944 };
  expect(priceJumpAlerts([row(10, boxOf12)])).toMatchObject([
    { lastCents: 960, percentVsLast: 4.2, percentVsOrder: 0, extraCents: 0 },
  ]);
});

// The comma is refused as a thousands mark for boxes but read as a decimal one for kilos. The
// limit is on base units, not packs: 90000 boxes are 1080000 units, too many, while 90000 kilos
// are 90000000 grams and pass, since grams have a higher limit. With an error the packs are 0.
test.each([
  ["2", box, { packs: 2 }],
  ["", box, { packs: 0 }],
  ["1,000", box, { packs: 0, error: "Escribe los miles sin coma: 1000." }],
  ["1,250", { packSize: 1, packLabel: "KG", unit: "KG" }, { packs: 1.25 }],
  ["7750001000013", box, { packs: 0, error: expect.stringContaining("hasta 999999.") }],
  ["90000", box, { packs: 0, error: expect.stringContaining("hasta 999999.") }],
  ["90000", { packSize: 1000, packLabel: "KG", unit: "GR" }, { packs: 90_000 }],
])("%j packs of %j are ordered as %j", (text, pack, expected) => {
  expect(readOrderedPacks(text, pack)).toEqual(expected);
});

test("a row of an order becomes a line of the receipt", () => {
  const row = {
    line: line({ packSize: 12, packLabel: "Caja x 12" }),
    productName: "Arroz",
    packs: 3,
    invoiceCost: 30.5055,
  };
  // 3 boxes of 12 are 36 units. 30.5055 / 12 rounds to 2.5421 a unit, and 30.5055 x 3 to 91.52.
  // The line ordered only one box: building the row caps nothing, that is left to
  // checkReceptionAgainstOrder.
  expect(buildReceptionLine(row, "UND")).toMatchObject({
    quantity: 36,
    unitPrice: 2.5421,
    subtotal: 91.52,
    enteredQuantity: 3,
    enteredUnit: "Caja x 12",
  });
});

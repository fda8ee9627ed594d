/*
 * Pins down how order and line records become the cards of the shift: their state, amounts, dishes
 * and names, and which of them a window or filter lets through. Most tests build cards through the
 * same name tables and change just the fields that matter to the case. The amounts rest on the
 * defaults of testOrderLine, one unit at 450 cents.
 */
import { expect, test } from "vitest";
import type { OpenOrder, OrderLine } from "#core/db/records/salon";
import { testOrder, testOrderLine } from "../../../testing/salonRecords";
import {
  buildShiftOrderCards,
  everyShiftOrder,
  filterShiftOrders,
  isOrderInShiftWindow,
  orderLabel,
  type ShiftOrderState,
  shiftOrderState,
  shiftOrderWaiters,
  shiftWindowStart,
  summarizeShiftOrders,
} from "./shiftOrderRules";

/**
 * "sale-1" is in neither set on purpose, so it counts as a sale of this shift. "yesterday" is a
 * valid sale from elsewhere, and "void" is in both sets.
 */
const names = {
  tableLabels: new Map([["table-4", "Terraza 4"]]),
  productNames: new Map([["product-1", "Lomo Saltado"]]),
  waiterNames: new Map([["waiter-1", "Lucía"]]),
  otherSaleIds: new Set(["yesterday", "void"]),
  voidedSaleIds: new Set(["void"]),
};
const cards = (orders: OpenOrder[], lines: OrderLine[]) =>
  buildShiftOrderCards(orders, lines, names);
const line = (id: string, fields: Partial<OrderLine> = {}) => testOrderLine({ id, ...fields });

// The least advanced dish decides: one still in the kitchen outweighs one that is ready, and ready
// outweighs served. Lines that are voided or need no kitchen have no say. A closed account is PAID
// as long as one of its sales stands.
test.each<[string, Partial<OpenOrder>, Partial<OrderLine>[], ShiftOrderState]>([
  [
    "one dish ready, one in the pan",
    {},
    [{ kitchenStatus: "READY" }, { kitchenStatus: "SENT" }],
    "IN_KITCHEN",
  ],
  ["one ready, one served", {}, [{ kitchenStatus: "READY" }, { kitchenStatus: "SERVED" }], "READY"],
  ["a beer from the shelf", {}, [{ kitchenStatus: "SENT", noKitchen: true }], "OPEN"],
  ["a voided dish", {}, [{ kitchenStatus: "SENT", voidedAt: "2026-07-01" }], "OPEN"],
  ["the bill was printed", { status: "BILL_REQUESTED" }, [{}], "OPEN"],
  ["it was paid", { status: "CLOSED" }, [{ kitchenStatus: "READY" }], "PAID"],
  ["its sale was voided", { status: "CLOSED" }, [{ saleId: "void" }], "SALE_VOID"],
  [
    "one of two sales was voided",
    { status: "CLOSED" },
    [{ saleId: "void" }, { saleId: "sale-1" }],
    "PAID",
  ],
])("an account's state: %s", (_case, order, lines, state) => {
  expect(
    shiftOrderState(
      testOrder(order),
      lines.map((fields) => testOrderLine(fields)),
      names.voidedSaleIds,
    ),
  ).toBe(state);
});

// Six units at 450 make 2700. The two of "sale-1" are billed (900), and the three lines without a
// sale are owed (1350). The 450 of "yesterday" are in the total but in neither part, so the parts
// needn't add up to it.
test("a card says what was charged and what is owed, and names three dishes in the order in which they came", () => {
  const [card] = cards(
    [testOrder()],
    [
      line("e", { createdAt: "5" }),
      line("d", { createdAt: "4", saleId: "yesterday" }),
      line("c", { createdAt: "3", productId: "gone", productName: "Causa" }),
      line("b", { createdAt: "2", quantity: 2, saleId: "sale-1" }),
      line("a", { createdAt: "1", packagingId: "p", packagingName: "Fuente", unitsPerPackage: 1 }),
    ],
  );
  expect(card).toMatchObject({
    number: null,
    place: "Terraza 4",
    waiterName: "Lucía",
    totalCents: 2700,
    billedCents: 900,
    unbilledCents: 1350,
    moreDishes: 2,
  });
  // The lines went in from last to first, so this order proves the sorting by createdAt. "Causa"
  // comes from the line's own productName, as its product is no longer in the table.
  expect(card?.dishes).toEqual(["1 Lomo Saltado Fuente", "2 Lomo Saltado", "1 Causa"]);
});

test("a voided account was worth what was ordered in the end, and is no order of the shift", () => {
  const voidedAt = "2026-07-01T20:00:00.000Z";
  const order = testOrder({ status: "VOID" });
  const all = cards(
    [order],
    [
      line("one", { unitPriceCents: 2800, voidedAt }),
      line("three", { unitPriceCents: 2800, quantity: 3, replacesLineId: "one", voidedAt }),
    ],
  );
  // "three" replaced "one", so just the last version counts: 3 × 2800 = 8400. Adding both lines
  // would give 11,200.
  expect(all).toMatchObject([{ totalCents: 8400, billedCents: 0, unbilledCents: 0 }]);
  expect(all[0]?.dishes).toEqual([expect.stringMatching(/^3 /)]);
  expect(filterShiftOrders(all, { ...everyShiftOrder, group: "VOID" })).toHaveLength(1);
  expect(summarizeShiftOrders(all)).toEqual({
    orders: 0,
    paid: 0,
    toChargeCents: 0,
    salesCents: 0,
  });
});

test("an account that went over to another one says to which, and by whom", () => {
  // mergedBy takes the default waiter of testOrder, whom the name table knows as Lucía.
  const merged = { status: "VOID", mergedInto: "target", mergedBy: testOrder().waiterId } as const;
  const texts = cards([testOrder({ id: "target" }), testOrder(merged)], []).map(
    ({ mergedText }) => mergedText,
  );
  expect(texts).toContain("Unida a Terraza 4 por Lucía");
  // mergedInto alone isn't enough: while the account is still open, it has no merge text.
  expect(cards([testOrder({ ...merged, status: "OPEN" })], [])[0]?.mergedText).toBeUndefined();
});

test("an account whose dishes went to another table was worth nothing", () => {
  const all = cards(
    [testOrder({ status: "VOID" }), testOrder({ id: "target" })],
    [
      line("one", { voidedAt: "2026-07-01T20:00:00.000Z" }),
      line("two", { quantity: 2, replacesLineId: "one", orderId: "target" }),
    ],
  );
  // The replacing line belongs to the other order, so its 2 × 450 count there, and nothing is left
  // for the first one.
  expect(all.map(({ orderId, totalCents }) => [orderId, totalCents])).toEqual([
    ["order-1", 0],
    ["target", 900],
  ]);
  // A voided account whose dishes moved on isn't listed as voided either, unlike the one above
  // that was worth 8400.
  expect(filterShiftOrders(all, { ...everyShiftOrder, group: "VOID" })).toEqual([]);
});

// A table that is no longer known still gets the plain word "Mesa", and an order number is filled
// up to four digits.
test.each<[Partial<OpenOrder>, string]>([
  [{}, "Terraza 4"],
  [{ tableId: "gone" }, "Mesa"],
  [{ type: "TAKEAWAY", orderNumber: 12 }, "Para llevar #0012"],
  [{ type: "COUNTER" }, "Mostrador"],
])("what %o is called", (order, label) => {
  // An order that isn't at a table is tested without the tableId that testOrder may give it, so
  // its label can't come from there.
  const { tableId: _none, ...counter } = testOrder(order);
  const isTable = counter.type === "DINE_IN";
  expect(orderLabel(isTable ? testOrder(order) : counter, names.tableLabels)).toBe(label);
});

test("the shift has what is still open, and what was opened or closed in it", () => {
  // Without an opening time the window starts at midnight of the local day. 03:00 UTC on 2 July is
  // still 22:00 on 1 July in Lima, five hours behind, so the day began at 05:00 UTC on 1 July.
  const start = shiftWindowStart(undefined, "2026-07-02T03:00:00.000Z");
  expect(start).toBe("2026-07-01T05:00:00.000Z"); // midnight in Lima
  // Opened before the window, so in the cases below it's the closing that decides: still open is
  // in, closed ten minutes after the start is in, ten minutes before it is out.
  const old = testOrder({ openedAt: "2026-06-30T23:00:00.000Z" });
  const closed = (closedAt: string) => ({ ...old, status: "CLOSED", closedAt }) as const;
  expect(isOrderInShiftWindow(old, start)).toBe(true);
  expect(isOrderInShiftWindow(closed("2026-07-01T05:10:00.000Z"), start)).toBe(true);
  expect(isOrderInShiftWindow(closed("2026-07-01T04:50:00.000Z"), start)).toBe(false);
});

test("the list can be narrowed to a group, a kind and a waiter", () => {
  const all = cards(
    [
      testOrder({ id: "served" }),
      testOrder({ id: "ready", type: "TAKEAWAY", waiterId: "waiter-2" }),
      testOrder({ id: "paid", status: "CLOSED" }),
    ],
    [
      line("a", { orderId: "served", kitchenStatus: "SERVED" }),
      line("b", { orderId: "ready", kitchenStatus: "READY" }),
      line("c", { orderId: "paid", saleId: "sale-1" }),
    ],
  );
  const found = (filter: object) =>
    filterShiftOrders(all, { ...everyShiftOrder, ...filter }).map(({ orderId }) => orderId);
  // A ready order leaves ACTIVE for its own group, but both are still to be charged. The groups
  // overlap, so their sizes can't be added up.
  expect(found({ group: "ACTIVE" })).toEqual(["served"]);
  expect(found({ group: "READY" })).toEqual(["ready"]);
  // Sorted here, so the test doesn't depend on the order of the list.
  expect(found({ group: "TO_CHARGE" }).sort()).toEqual(["ready", "served"]);
  expect(found({ kind: "TAKEAWAY" })).toEqual(["ready"]);
  expect(found({ waiterId: "waiter-2" })).toEqual(["ready"]);
  // "waiter-2" has no name in the table, but keeps its id beside "Sin mozo" and can still be
  // filtered by.
  expect(shiftOrderWaiters(all)).toEqual([
    { id: "waiter-1", name: "Lucía" },
    { id: "waiter-2", name: "Sin mozo" },
  ]);
});

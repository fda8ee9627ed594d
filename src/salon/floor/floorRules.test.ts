/*
 * Checks the pure floor rules with plain records and no database: placing, chairs, table numbers,
 * table views, joins and short texts. The records come from shared factories whose defaults the
 * tests override one field at a time. Table views are built first and joins applied to them
 * afterwards, as the join test shows.
 */
import { expect, test } from "vitest";
import { testOrder, testOrderLine, testTable } from "../../../testing/salonRecords";
import { defaultSeatsBySide, seatsBySideError, validateTable } from "./floorPieceRules";
import { findFreeSpot, fitToPlan, rotatePiece } from "./floorPlanRules";
import { applyTableJoins, groupToSplit } from "./tableJoinRules";
import {
  buildTableViews,
  elapsedClock,
  isSlowTable,
  orderBalances,
  ordersWithoutTable,
  shortWaiterName,
} from "./tableViewRules";

test("a piece finds the nearest place that it can have", () => {
  // Width 20 is cut to the longest side of 16, which leaves x at most 40 - 16 = 24; y 1.3 snaps to
  // 1.5.
  expect(fitToPlan({ x: 30, y: 1.3, w: 20, h: 3 }, 1)).toEqual({ x: 24, y: 1.5, w: 16, h: 3 });
  expect(rotatePiece(315)).toBe(0);
  expect(rotatePiece(0, -1)).toBe(315);
  const size = { w: 2, h: 2 };
  // The obstacle covers x 0 to 39 in the top row. A piece of width 2 can start at 38 at the
  // latest, so that row has no room and the next one is taken.
  expect(findFreeSpot(size, [{ x: 0, y: 0, w: 39, h: 1 }])).toEqual({ x: 0, y: 1 });
});

test("chairs are dealt around a table", () => {
  expect(defaultSeatsBySide("SQUARE", 5)).toEqual({ top: 2, bottom: 1, left: 1, right: 1 });
  expect(defaultSeatsBySide("RECT", 5)).toEqual({ top: 3, bottom: 2, left: 0, right: 0 });
  const sides = { top: 2, bottom: 2, left: 1, right: 1 };
  expect(seatsBySideError("RECT", 6, sides)).toBeNull();
  expect(seatsBySideError("RECT", 5, sides)).toContain("no coincide");
  expect(seatsBySideError("ROUND", 6, sides)).toContain("Solo las mesas");
});

test("a removed table's number is free", () => {
  const areas = [{ ...testTable(), name: "Salón", sortOrder: 0, id: "area-1" }];
  // It needs an id of its own, because a table with the same id as the stored one would not count
  // as a duplicate.
  const table = testTable({ id: "new" });
  expect(validateTable(table, [testTable()], areas)).toContain("El número 4 ya lo tiene");
  expect(validateTable(table, [testTable({ active: false })], areas)).toBeNull();
});

const table4 = testTable();
/**
 * Shares group "g" with joined4 but has no order of its own, so what it shows in the join test
 * must come from table 4.
 */
const table3 = testTable({ id: "table-3", number: 3, joinGroupId: "g" });
const joined4 = { ...table4, joinGroupId: "g" };
const order = testOrder();

test("a table shows its accounts and what they owe", () => {
  const billed = testOrder({ id: "b", status: "BILL_REQUESTED", openedAt: "2026-07-01T17:00:00Z" });
  const lines = [testOrderLine(), testOrderLine({ id: "paid", saleId: "s" })];
  const unsent = new Set(["b"]);
  const [view] = buildTableViews([table4], [order, billed], orderBalances(lines), unsent);
  expect(view).toMatchObject({ status: "OCCUPIED", balanceCents: 450, guests: 4, isUnsent: true });
  // The billed order comes first although it was passed second.
  expect(view?.orders.map(({ id }) => id)).toEqual(["b", "order-1"]);
  // One billed account alone makes the table BILL_REQUESTED, whereas the open order beside it
  // above kept the table OCCUPIED.
  expect(buildTableViews([table4], [billed])[0]).toMatchObject({ status: "BILL_REQUESTED" });
  // Without balances passed in, the property is absent rather than zero, so an unknown debt does
  // not look like a settled one.
  expect(buildTableViews([table4], [billed])[0]).not.toHaveProperty("balanceCents");
  // An order whose table is inactive is listed as having no table, so it does not vanish from
  // view.
  expect(ordersWithoutTable([order], [{ ...table4, active: false }])).toEqual([order]);
});

test("joined tables show the account of their host, and part when it has left", () => {
  const views = applyTableJoins(buildTableViews([table3, joined4], [order]));
  expect(views).toMatchObject([
    { table: table3, orders: [order], join: { numbers: [3, 4], hostTableId: "table-4" } },
    { table: joined4, status: "OCCUPIED" },
  ]);
  // The account is at table 4 while the question is asked for table 3: one live account anywhere
  // in the pair holds the group together.
  expect(groupToSplit([table3, joined4], new Set(["table-4"]), "table-3")).toBeUndefined();
  expect(groupToSplit([table3, joined4], new Set(), "table-4")).toBe("g");
  // Table 3 still carries its group id, but with no partner present it does not count as joined.
  const [alone] = applyTableJoins(buildTableViews([table3], []));
  expect(alone).not.toHaveProperty("join");
});

test("times and names are short", () => {
  expect(elapsedClock("2026-07-01T10:00:00Z", "2026-07-01T11:35:00Z")).toBe("01:35");
  // An opening time later than now, as clocks that disagree can produce, shows zero instead of a
  // negative time.
  expect(elapsedClock("2026-07-01T12:00:00Z", "2026-07-01T11:35:00Z")).toBe("00:00");
  const opened = { openedAt: "2026-07-01T10:00:00Z" };
  // The limit is inclusive: exactly 90 minutes is slow, one second less is not.
  expect(isSlowTable(opened, "2026-07-01T11:30:00Z")).toBe(true);
  expect(isSlowTable(opened, "2026-07-01T11:29:59Z")).toBe(false);
  // The last word gives the initial, in upper case, and surplus spaces are ignored.
  expect(shortWaiterName(" Rosa  María quispe ")).toBe("Rosa Q.");
});

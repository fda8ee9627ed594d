/*
 * Tests the order of the lists, the badges, the periods and the monthly summary against one fixed
 * moment. Most of the times sit close to midnight in Lima, which is 05:00 UTC, so a rule that cut
 * its days by UTC would fail. Orders and lines come from the shared test records, and each test
 * sets only the fields it is about.
 */
import { expect, test } from "vitest";
import { isWithin } from "#core/calendar";
import { testServiceLine, testServiceOrder } from "../../../testing/serviceRecords";
import { normalizeServiceSettings } from "../orders/serviceSettingsRules";
import { filterServiceOrders, serviceBadgeCount, serviceOrderBadges } from "./serviceListRules";
import { servicePeriodSpan, summarizeServiceOrders } from "./serviceSummaryRules";

/**
 * 11:00 in the morning in Lima, so the date is the same there and in UTC.
 */
const now = "2026-07-10T16:00:00.000Z";
const settings = normalizeServiceSettings(undefined);

test("the urgent come first, then what was promised earliest", () => {
  const orders = [
    testServiceOrder({ id: "late", promisedAt: "2026-07-09" }),
    testServiceOrder({ id: "open", receivedAt: "2026-07-02T15:00:00.000Z" }),
    testServiceOrder({ id: "urgent", urgent: true }),
    testServiceOrder({ id: "home", status: "ENTREGADO" }),
  ];
  expect(filterServiceOrders(orders, "ALL", "").map(({ id }) => id)).toEqual([
    "urgent",
    "late",
    "open",
  ]);
  // Only "home" is closed, so one result means that the search matched it.
  expect(filterServiceOrders(orders, "CLOSED", "MARIA")).toHaveLength(1);
  expect(filterServiceOrders(orders, "ALL", "galaxy")).toEqual([]);
  expect(serviceBadgeCount(orders, now)).toBe(1);
});

test("a moment comes before the end of its day in Lima, also in the evening", () => {
  // The last one is 20:00 on July 9 in Lima, four hours before the bare date "2026-07-09" runs
  // out, and therefore comes first.
  const orders = ["2026-07-10", "2026-07-09", "2026-07-10T01:00:00.000Z"].map((promisedAt) =>
    testServiceOrder({ id: promisedAt, promisedAt }),
  );
  expect(filterServiceOrders(orders, "ALL", "").map(({ id }) => id)).toEqual([
    "2026-07-10T01:00:00.000Z",
    "2026-07-09",
    "2026-07-10",
  ]);
});

test("an order says what is pressing about it", () => {
  const labelsOf = (fields: object) =>
    serviceOrderBadges(testServiceOrder(fields), now, settings).map(({ label }) => label);
  expect(labelsOf({ urgent: true, promisedAt: "2026-07-09" })).toEqual(["Urgente", "Atrasada"]);
  // Thirty days before now.
  const readyAt = "2026-06-10T16:00:00.000Z";
  expect(labelsOf({ status: "LISTO", readyAt })).toEqual(["Sin recoger"]);
});

// The week is today and the six days before, so on July 10 it begins on July 4 at 05:00 UTC. 04:59
// UTC on July 1 is still June 30 in Lima and belongs to the previous month.
test.each([
  ["WEEK", "2026-07-04T05:00:00.000Z", true],
  ["WEEK", "2026-07-04T04:59:00.000Z", false],
  ["PREV_MONTH", "2026-07-01T04:59:00.000Z", true],
  ["MONTH", "2026-07-01T04:59:00.000Z", false],
  ["TODAY", "2026-07-10T04:59:00.000Z", false],
] as const)("%s holds %s: %s", (period, time, isIn) => {
  expect(isWithin(time, servicePeriodSpan(period, now))).toBe(isIn);
});

test("a month's income counts by the day of the sale, and labour for the technician", () => {
  // From reception to delivery it is 36 hours, hence the average of 1.5 days.
  const delivered = testServiceOrder({
    status: "ENTREGADO",
    receivedAt: "2026-07-01T15:00:00.000Z",
    deliveredAt: "2026-07-03T03:00:00.000Z",
    closedAt: "2026-07-03T03:00:00.000Z",
  });
  const part = { kind: "OUTSIDE_PART", unitPriceCents: 9000, unitCostCents: 6000 } as const;
  // The sale "cancelled" has no date in the map, so line "b" earns nothing. That leaves 5500 - 500
  // = 5000 of labour and 9000 of parts, 14000 together, with 9000 - 6000 = 3000 of profit on the
  // part.
  const summary = summarizeServiceOrders({
    orders: [delivered, { ...delivered, id: "free", deliveredUnpaid: true }],
    lines: [
      testServiceLine({ saleId: "s1", unitPriceCents: 5500, discountCents: 500 }),
      testServiceLine({ id: "a", saleId: "s1", ...part }),
      testServiceLine({ id: "b", saleId: "cancelled" }),
    ],
    saleDates: new Map([["s1", "2026-07-03T03:00:00.000Z"]]),
    period: "MONTH",
    now,
    settings,
  });
  expect(summary).toMatchObject({
    delivered: 2,
    deliveredUnpaid: 1,
    averageDays: 1.5,
    income: { labor: 5000, parts: 9000, outsideProfit: 3000, discounts: 500, total: 14000 },
    technicians: [{ name: "Luis", delivered: 2, labor: 5000 }],
  });
});

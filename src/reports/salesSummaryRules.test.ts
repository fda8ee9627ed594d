/*
 * Checks the sums behind the sales analytics with small lists: shares by tax document, three-hour
 * slots with their peaks, and the month labels of a year.
 */
import { expect, test } from "vitest";
import { testSale } from "../../testing/records";
import { monthsOfYear, salesByTimeSlot, salesSummary } from "./salesSummaryRules";

test("sales notes count in the total and in neither share", () => {
  const summary = salesSummary([
    testSale({ totalAmount: 0.1 }),
    testSale({ totalAmount: 0.2, documentType: "FACTURA" }),
    testSale({ totalAmount: 0.1, documentType: "NOTA_VENTA" }),
  ]);
  // 0.1 of 0.4 gives 25 and 0.2 gives 50; the quarter left over is the sales note's. 0.4 over
  // three sales is rounded to 0.13.
  expect(summary).toMatchObject({
    totalSalesAmount: 0.4,
    totalTransactions: 3,
    averageTicket: 0.13,
    boletasPercentage: 25,
    facturasPercentage: 50,
  });
  expect(salesSummary([])).toMatchObject({ averageTicket: 0, boletasPercentage: 0 });
});

test("every sale falls into the slot of its hour, and equal slots are both the peak", () => {
  // Built in the time zone of the process but slotted by Lima's hour, so the two must agree.
  const soldAt = (hour: number, minute: number, totalAmount: number) =>
    testSale({ createdAt: new Date(2026, 6, 1, hour, minute).toISOString(), totalAmount });
  const sales = [soldAt(5, 59, 100), soldAt(6, 0, 20), soldAt(8, 59, 10), soldAt(21, 30, 30)];
  // 100 of 160 is 62.5 %, rounded to 63.
  const early = salesByTimeSlot(sales, 160);
  expect(early[0]).toMatchObject({
    label: "00:00–06:00",
    total: 100,
    percentage: 63,
    isPeak: true,
  });
  const slots = salesByTimeSlot(sales.slice(1), 60);
  expect(slots.map(({ total, count, percentage }) => [total, count, percentage])).toEqual([
    [30, 2, 50],
    ...Array.from({ length: 4 }, () => [0, 0, 0]),
    [30, 1, 50],
  ]);
  expect(slots.filter(({ isPeak }) => isPeak).map(({ label }) => label)).toEqual([
    "06:00–09:00",
    "21:00–24:00",
  ]);
  // Empty slots all equal the highest total, 0, which must not make them peaks.
  expect(salesByTimeSlot([], 0).some(({ isPeak }) => isPeak)).toBe(false);
});

test("a year has its months as Peru writes them", () => {
  const months = monthsOfYear(2026);
  expect(months).toHaveLength(12);
  expect(months[8]).toMatchObject({ monthKey: "2026-09", weekday: "SET", label: "Set 2026" });
});

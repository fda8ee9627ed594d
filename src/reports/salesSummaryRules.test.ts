import { expect, test } from "vitest";
import { testSale } from "../../testing/records";
import { dayRange, displayDate, monthsOfYear, toDayKey } from "./calendarRules";
import { salesByTimeSlot, salesSummary } from "./salesSummaryRules";

test("sales notes count in the total and in neither share", () => {
  const summary = salesSummary([
    testSale({ totalAmount: 0.1 }),
    testSale({ totalAmount: 0.2, documentType: "FACTURA" }),
    testSale({ totalAmount: 0.1, documentType: "NOTA_VENTA" }),
  ]);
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
  const soldAt = (hour: number, minute: number, totalAmount: number) =>
    testSale({ createdAt: new Date(2026, 6, 1, hour, minute).toISOString(), totalAmount });
  const sales = [soldAt(5, 59, 100), soldAt(6, 0, 20), soldAt(8, 59, 10), soldAt(21, 30, 30)];
  const slots = salesByTimeSlot(sales, 160);
  expect(slots.map(({ total, count, percentage }) => [total, count, percentage])).toEqual([
    [30, 2, 19],
    ...Array.from({ length: 4 }, () => [0, 0, 0]),
    [30, 1, 19],
  ]);
  expect(slots.filter(({ isPeak }) => isPeak).map(({ label }) => label)).toEqual([
    "06:00–09:00",
    "21:00–24:00",
  ]);
  expect(salesByTimeSlot([], 0).some(({ isPeak }) => isPeak)).toBe(false);
});

test("days are read and written as calendar days", () => {
  expect(dayRange("2024-02-27", "2024-03-01")).toEqual([
    "2024-02-27",
    "2024-02-28",
    "2024-02-29",
    "2024-03-01",
  ]);
  expect(dayRange("2024-03-02", "2024-03-01")).toEqual([]);
  expect(dayRange("pronto", "2024-03-01")).toEqual([]);
  expect([displayDate("2024-05-07"), displayDate(""), displayDate("mayo")]).toEqual([
    "07/05/2024",
    "--/--/----",
    "mayo",
  ]);
  expect([toDayKey("2024-05-07"), toDayKey(new Date(2024, 4, 7, 23)), toDayKey("?")]).toEqual([
    "2024-05-07",
    "2024-05-07",
    "",
  ]);
  expect(monthsOfYear(2026)[8]).toMatchObject({ monthKey: "2026-09", label: "Set 2026" });
});

import { expect, test } from "vitest";
import { testSale } from "../../testing/records";
import { monthAfter, monthBefore } from "./goalMonthRules";
import { cashierRankings, dailySalesEvolution, dayFigures } from "./monthSalesRules";

test("every day of the month is there, a leap day too, and a sale counts on its day in Lima", () => {
  const sales = [
    testSale({ createdAt: "2024-03-01T03:00:00.000Z", totalAmount: 0.1 }),
    testSale({ createdAt: "2024-02-29T12:00:00.000Z", totalAmount: 0.2 }),
    testSale({ createdAt: "2024-02-05", totalAmount: 9 }),
  ];
  const days = dailySalesEvolution(sales, { year: 2024, month: 2 });
  expect(days).toHaveLength(29);
  expect(days.filter(({ count }) => count > 0)).toEqual([
    { day: 5, date: "2024-02-05", amount: 9, count: 1 },
    { day: 29, date: "2024-02-29", amount: 0.3, count: 2 },
  ]);
  expect(dailySalesEvolution([], { year: 2023, month: 2 })).toHaveLength(28);
});

test("cashiers go by the last name they had, and what nobody sold counts only in the whole", () => {
  const sold = (cashierId: string, cashierName: string, totalAmount = 1) =>
    testSale({ cashierId, cashierName, totalAmount });
  expect(cashierRankings([sold("a", ""), sold("", ""), sold("b", "Luis"), sold("b", "")])).toEqual([
    { cashierId: "b", cashierName: "Luis", salesAmount: 2, contributionPercentage: 50 },
    { cashierId: "a", cashierName: "Personal", salesAmount: 1, contributionPercentage: 25 },
  ]);
});

test("a day beside its month", () => {
  const day = { day: 3, date: "2026-03-03", amount: 45, count: 3 };
  expect(dayFigures(day, 450)).toEqual({ averageTicket: 15, share: 10 });
  expect(dayFigures({ ...day, amount: 0, count: 0 }, 0)).toEqual({ averageTicket: 0, share: 0 });
});

test("a year ends with December", () => {
  expect(monthBefore({ year: 2025, month: 1 })).toEqual({ year: 2024, month: 12 });
  expect(monthAfter({ year: 2024, month: 12 })).toEqual({ year: 2025, month: 1 });
  expect(monthAfter({ year: 2026, month: 1 })).toEqual({ year: 2026, month: 2 });
});

import { expect, test } from "vitest";
import type { CashMovement } from "#core/db/records/cashShift";
import type { Sale, SalePayment } from "#core/db/records/sale";
import { testSale, testShift, testStoreId } from "../../testing/records";
import { computeShiftTotals, dollarSalesInSoles } from "./shiftTotalsRules";

const paid = (method: SalePayment["method"], amount: number) => ({ id: method, method, amount });

const sold = (totalAmount: number, payments: SalePayment[], fields: Partial<Sale> = {}) =>
  testSale({ totalAmount, payments, ...fields });

const moved = (type: CashMovement["type"], amount: number, fields: Partial<CashMovement> = {}) =>
  ({ shiftId: "shift-1", tenantId: testStoreId, type, amount, ...fields }) as CashMovement;

test("a day by hand", () => {
  const shift = testShift({ initialCash: 100, initialCashUSD: 20 });
  const inDollars = { currency: "USD", exchangeRate: 3.75 } as const;
  const sales = [
    sold(18.5, [paid("CASH", 20)], { changePEN: 1.5 }), // 18.50 in cash
    sold(18.5, [paid("CASH", 10), paid("YAPE", 10)], { changePEN: 1.5 }), // 8.50 and 10 by Yape
    sold(37.5, [paid("CASH", 15)], { ...inDollars, changeUSD: 5 }), // 10 dollars
    sold(37.5, [paid("CASH", 5), paid("CARD", 5)], inDollars), // 5 dollars and 18.75 by card
    sold(0.1, [paid("CASH", 0.1)]),
    sold(0.2, [paid("CASH", 0.2)]),
    sold(30, [paid("CREDIT", 30)]),
    sold(12, [paid("TRANSFER", 12)]),
    sold(500, [paid("CASH", 500)], { status: "CANCELLED" }),
    sold(500, [paid("CASH", 500)], { shiftId: "shift-2" }),
    sold(500, [paid("CASH", 500)], { tenantId: "branch" }),
  ];
  const movements = [
    moved("IN", 50),
    moved("OUT", 30.3),
    moved("OUT", 9, { shiftId: "GENERAL" }),
    moved("OUT", 9, { tenantId: "branch" }),
  ];

  const totals = computeShiftTotals(shift, sales, movements);
  expect(dollarSalesInSoles(totals)).toBe(56.25); // 15 dollars
  expect(totals).toEqual({
    cashSales: 27.3, // 18.50 + 8.50 + 0.10 + 0.20
    yapeSales: 10,
    cardSales: 18.75,
    transferSales: 12,
    creditSales: 30,
    totalSales: 154.3,
    salesCount: 8,
    cashDeposits: 50,
    cashWithdrawals: 30.3,
    expectedCash: 147, // 100 + 27.30 + 50 - 30.30
    cashSalesUSD: 15,
    expectedCashUSD: 35,
  });
});

test("money paid back for yesterday's sale is missing today, not yesterday", () => {
  const cancelled = { status: "CANCELLED", shiftId: "yesterday", refundShiftId: "today" } as const;
  const sales = [
    sold(40, [paid("CASH", 50)], { ...cancelled, changePEN: 10 }),
    sold(15, [paid("CASH", 15)], { shiftId: "today" }),
  ];
  const totalsOf = (id: string) => computeShiftTotals(testShift({ id }), sales, []);

  expect(totalsOf("today")).toMatchObject({
    cashSales: -25,
    totalSales: -25,
    salesCount: 1,
    expectedCash: 75,
  });
  expect(totalsOf("yesterday")).toMatchObject({ cashSales: 40, salesCount: 1, expectedCash: 140 });
});

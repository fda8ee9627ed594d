import { expect, test } from "vitest";
import type { CashShift } from "#core/db/records/cashShift";
import type { Sale, SalePayment } from "#core/db/records/sale";
import { salePaymentLines } from "#pos/sales/paymentSplitRules";
import { testSale, testShift } from "../../testing/records";
import {
  addSaleToShiftTotals,
  rebookShiftPaymentMethod,
  removeSaleFromShift,
} from "./shiftBookingRules";

const paid = (method: SalePayment["method"], amount: number): SalePayment => ({
  id: method,
  method,
  amount,
});

/** 37.50 soles at 3.75 are 10 dollars. */
const inDollars = { currency: "USD", exchangeRate: 3.75, totalAmount: 37.5 } as const;

// The drawer starts with 100 soles and 20 dollars. What isn't named stays as it was.
test.each<[string, Partial<Sale>, Partial<CashShift>]>([
  [
    "cash with change",
    { totalAmount: 18.5, payments: [paid("CASH", 20)], changePEN: 1.5 },
    { cashSales: 18.5, expectedCash: 118.5, totalSales: 18.5 },
  ],
  [
    "cash and Yape, the change out of the cash",
    { totalAmount: 18.5, payments: [paid("CASH", 10), paid("YAPE", 10)], changePEN: 1.5 },
    { cashSales: 8.5, yapeSales: 10, expectedCash: 108.5, totalSales: 18.5 },
  ],
  [
    "more change than cash came in",
    { totalAmount: 9, payments: [paid("CASH", 1), paid("CARD", 8)], changePEN: 2 },
    { cashSales: 1, cardSales: 8, expectedCash: 101, totalSales: 9 },
  ],
  [
    "on credit",
    { totalAmount: 9, paymentMethod: "CREDIT", payments: [] },
    { creditSales: 9, totalSales: 9 },
  ],
  [
    "dollars with change in dollars",
    { ...inDollars, payments: [paid("CASH", 15)], changeUSD: 5, changePEN: 18.75 },
    { cashSalesUSD: 10, expectedCashUSD: 30, totalSales: 37.5 },
  ],
  [
    "half dollars in cash, half by card",
    { ...inDollars, payments: [paid("CASH", 5), paid("CARD", 5)] },
    { cashSalesUSD: 5, cardSales: 18.75, expectedCashUSD: 25, totalSales: 37.5 },
  ],
  [
    "a rate that leaves a centimo over",
    {
      ...inDollars,
      totalAmount: 10,
      payments: [paid("YAPE", 1.33), paid("CARD", 1.34)],
    },
    { yapeSales: 4.99, cardSales: 5.01, totalSales: 10 },
  ],
])("books %s, and takes it out again", (_case, fields, expected) => {
  const sale = testSale(fields);
  const shift = testShift({ initialCashUSD: 20, expectedCashUSD: 20 });
  const before = { ...shift, transferSales: 0, creditSales: 0 };

  const after = { ...shift, ...addSaleToShiftTotals(shift, sale) };

  expect(after).toEqual({ ...before, ...expected, salesCount: 1 });
  expect({ ...after, ...removeSaleFromShift(after, sale) }).toEqual(before);
});

test("a refund of an earlier shift's sale leaves the drawer that pays it", () => {
  const today = testShift({ id: "today", cashSales: 5, totalSales: 5, salesCount: 1 });
  const yesterdays = testSale({ shiftId: "yesterday", totalAmount: 30, payments: [] });

  const after = { ...today, ...removeSaleFromShift(today, yesterdays) };
  expect(after).toMatchObject({ cashSales: -25, expectedCash: 70, totalSales: -25, salesCount: 1 });
  expect(addSaleToShiftTotals(after, testSale({ totalAmount: 10, payments: [] }))).toMatchObject({
    cashSales: -15,
    expectedCash: 80,
  });
});

test("another till's sale that is cancelled before its booking arrives here adds up with it", () => {
  const sale = testSale({ payments: [] });
  const taken = { ...testShift(), ...removeSaleFromShift(testShift(), sale) };
  expect(taken).toMatchObject({ cashSales: -9, salesCount: -1 });
  expect(addSaleToShiftTotals(taken, sale)).toMatchObject({ cashSales: 0, salesCount: 0 });
});

test.each<[string, Partial<Sale>, Partial<CashShift>]>([
  ["soles", { payments: [paid("CASH", 20)], changePEN: 11 }, { expectedCash: 100, yapeSales: 9 }],
  [
    "dollars",
    { ...inDollars, payments: [paid("CASH", 10)] },
    { expectedCash: 100, expectedCashUSD: 0, cashSalesUSD: 0, yapeSales: 37.5 },
  ],
])("corrects cash in %s to Yape", (_case, fields, expected) => {
  const sale = testSale(fields);
  const shift = { ...testShift(), ...addSaleToShiftTotals(testShift(), sale) };

  const corrected = { ...shift, ...rebookShiftPaymentMethod(shift, sale, "YAPE") };

  expect(corrected).toMatchObject({ ...expected, cashSales: 0, salesCount: 1 });
  expect(corrected.totalSales).toBe(shift.totalSales);
});

test("the payment lines of a sale in dollars add up to its total in soles", () => {
  const payments = [paid("CARD", 1.33), paid("CASH", 1.34)];
  expect(salePaymentLines(testSale({ ...inDollars, totalAmount: 10, payments }))).toEqual([
    { method: "CASH", amount: 5.03 },
    { method: "CARD", amount: 4.97 },
  ]);
});

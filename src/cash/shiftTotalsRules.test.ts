import { expect, test } from "vitest";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import type { Sale, SalePayment } from "#core/db/records/sale";
import { salePaymentLines, withSinglePaymentMethod } from "#pos/sales/paymentSplitRules";
import { testSale, testShift, testStoreId } from "../../testing/records";
import { expectedDigital, shiftFiguresOf } from "./shiftFigureRules";
import {
  bookIntoShift,
  computeShiftTotals,
  digitalOfOthers,
  dollarSalesInSoles,
  grossSales,
  paidBeside,
} from "./shiftTotalsRules";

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
    moved("OUT", 0, { amountUSD: 2 }),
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
    cashDepositsUSD: 0,
    cashWithdrawalsUSD: 2,
    expectedCash: 147, // 100 + 27.30 + 50 - 30.30
    cashSalesUSD: 15,
    expectedCashUSD: 33,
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

test("what the wallet sent back lowers neither what was sold nor what came in there", () => {
  const today = testShift({ id: "today" });
  const refund = { status: "CANCELLED", shiftId: "yesterday", refundShiftId: "today" } as const;
  const sales = [
    sold(5.5, [paid("YAPE", 5.5)], refund),
    sold(8, [paid("CARD", 8)], refund),
    sold(20, [paid("YAPE", 20)], { shiftId: "today" }),
  ];
  const debt = (id: string, amount: number, fields: Partial<CustomerPayment> = {}) =>
    ({
      ...{ id, amount, tenantId: testStoreId, shiftId: "today", paymentMethod: "YAPE" },
      ...fields,
    }) as CustomerPayment;
  const payments = [
    debt("a", 30),
    debt("b", 7),
    debt("void-b", -7, { voidsPaymentId: "b" }),
    debt("void-yesterdays", -50, { voidsPaymentId: "yesterdays" }),
    debt("elsewhere", 4, { tenantId: "branch" }),
    debt("cash", 3, { paymentMethod: "CASH" }),
  ];
  const totals = {
    ...computeShiftTotals(today, sales, []),
    ...paidBeside(today, sales, payments, []),
  };
  expect(totals).toMatchObject({ yapeSales: 14.5, cardSales: -8, totalSales: 6.5 });
  expect(expectedDigital(totals)).toEqual({ yape: 50, card: -8 });
  expect(grossSales(totals)).toMatchObject({ yapeSales: 20, cardSales: 0, totalSales: 20 });
});

test("of an account that registers share, a close is told what the others took in", () => {
  const voided = { status: "CANCELLED", shiftId: "other" } as const;
  const sales = [
    sold(20, [paid("YAPE", 20)], { shiftId: "mine" }),
    sold(7.9, [paid("YAPE", 7.9)], { shiftId: "other" }),
    sold(6, [paid("CARD", 6)], { shiftId: "other" }),
    sold(3, [paid("YAPE", 3)], voided),
    sold(4, [paid("YAPE", 4)], { ...voided, refundShiftId: "third" }), // came in, and was sent back
    sold(5, [paid("CARD", 5)], { ...voided, refundShiftId: "third" }),
    sold(8, [paid("CARD", 8)], { ...voided, refundShiftId: "mine" }), // this close counts the refund
  ];
  const debt = (shiftId: string | null) =>
    ({ id: `${shiftId}`, amount: 30, shiftId, paymentMethod: "YAPE" }) as CustomerPayment;
  const payments = [debt("mine"), debt("other"), debt(null)];
  expect(digitalOfOthers({ id: "mine" }, sales, payments)).toEqual({ yape: 41.9, card: 14 });
});

test("nobody owes what another till voided", () => {
  const credit = { paymentMethod: "CREDIT", payments: [], totalAmount: 9 } as const;
  const sales = [
    testSale(credit),
    testSale({ ...credit, id: "void", status: "CANCELLED", refundShiftId: "elsewhere" }),
  ];
  const totals = {
    ...computeShiftTotals(testShift(), sales, []),
    ...paidBeside(testShift(), sales, [], []),
  };
  expect(shiftFiguresOf(testShift(), totals)).toMatchObject({
    ...{ creditOwed: 9, sales: { creditSales: 18 } },
  });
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

  const after = bookIntoShift(shift, { sales: [sale] });
  expect(after).toEqual({ ...before, ...expected, salesCount: 1 });

  const cancelled: Sale = { ...sale, status: "CANCELLED" };
  expect(bookIntoShift(after, { sales: [cancelled] }, { sales: [sale] })).toEqual(before);
  const elsewhere: Sale = { ...cancelled, refundShiftId: "GENERAL" };
  expect(bookIntoShift(after, { sales: [elsewhere] }, { sales: [sale] })).toEqual(after);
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
  const shift = bookIntoShift(testShift(), { sales: [sale] });
  const repaid = withSinglePaymentMethod(sale, "YAPE", "");
  const corrected = bookIntoShift(shift, { sales: [repaid] }, { sales: [sale] });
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

import { expect, test } from "vitest";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import { testCustomer, testSale } from "../../../testing/records";
import {
  buildCustomerLedger,
  buildCustomerLedgers,
  type CreditLedger,
  creditItemLabel,
  saleCreditAmount,
} from "./ledgerRules";

const customerId = "customer-1";

const creditSale = (day: number, amount: number, fields: Partial<Sale> = {}): Sale =>
  testSale({
    id: `sale-${day}`,
    customerId,
    series: "NV01",
    correlative: day,
    createdAt: `2026-07-0${day}T13:00:00.000Z`,
    totalAmount: amount,
    paymentMethod: "CREDIT",
    payments: [{ id: "p", method: "CREDIT", amount }],
    ...fields,
  });

const paid = (amount: number): Pick<CustomerPayment, "customerId" | "amount" | "createdAt"> => ({
  customerId,
  amount,
  createdAt: "2026-07-20T13:00:00.000Z",
});

test.each<[string, Partial<Sale>, number]>([
  ["on credit", {}, 30],
  ["on credit, without payments", { payments: [] }, 30],
  [
    "in part on credit",
    {
      paymentMethod: "MIXED",
      payments: [
        { id: "a", method: "CASH", amount: 10 },
        { id: "b", method: "CREDIT", amount: 20 },
      ],
    },
    20,
  ],
  ["cancelled", { status: "CANCELLED" }, 0],
  ["to nobody", { customerId: null }, 0],
  ["in cash", { paymentMethod: "CASH", payments: [] }, 0],
])("what a sale %s leaves to pay", (_case, fields, expected) => {
  expect(saleCreditAmount(creditSale(1, 30, fields))).toBe(expected);
});

test.each<[string, Partial<Customer>, Sale[], number[], Partial<CreditLedger>]>([
  [
    "payments cover the oldest credit first",
    {},
    [creditSale(2, 50), creditSale(1, 30)],
    [25, 15],
    {
      openCredits: [
        {
          saleId: "sale-2",
          label: "NV01-000002",
          date: "2026-07-02T13:00:00.000Z",
          total: 50,
          paid: 10,
          balance: 40,
        },
      ],
      balance: 40,
      creditTotal: 80,
      paidTotal: 40,
      favorBalance: 0,
      oldestOpenDate: "2026-07-02T13:00:00.000Z",
    },
  ],
  [
    "what was paid beyond all credits is in the customer's favour",
    { creditOpeningBalance: 0 },
    [creditSale(1, 0.1), creditSale(2, 0.2)],
    [0.35],
    { openCredits: [], balance: 0, favorBalance: 0.05, oldestOpenDate: null },
  ],
  [
    "who got back more than he paid owes it since then, and older debts stay as old",
    { creditOpeningBalance: 0 },
    [creditSale(1, 30)],
    [20, -20, -20],
    {
      openCredits: [
        { saleId: "sale-1", balance: 30 },
        { saleId: null, label: "Devuelto de más", total: 20, paid: 0, balance: 20 },
      ],
      oldestOpenDate: creditSale(1, 30).createdAt,
      balance: 50,
      favorBalance: 0,
    } as unknown as CreditLedger,
  ],
  [
    "debt from before comes first, though it was written down later",
    { creditOpeningBalance: 12.5, creditOpeningAt: "2026-07-09T13:00:00.000Z" },
    [creditSale(1, 30)],
    [10],
    { balance: 32.5, creditTotal: 42.5, oldestOpenDate: "2026-07-09T13:00:00.000Z" },
  ],
  [
    "what the records don't explain of an old balance is debt from before",
    { currentBalance: 100 },
    [creditSale(1, 60)],
    [10],
    { balance: 100, creditTotal: 110 },
  ],
  [
    "records that explain more than an old balance leave none",
    { currentBalance: 20 },
    [creditSale(1, 60)],
    [],
    { balance: 60, creditTotal: 60 },
  ],
])("%s", (_case, customer, sales, payments, expected) => {
  const ledger = buildCustomerLedger(testCustomer(customer), sales, payments.map(paid));
  expect(ledger).toMatchObject(expected);
});

test("each customer has his own ledger, in the order of the list", () => {
  const ana = testCustomer({ id: "ana", creditOpeningBalance: 0 });
  const luis = testCustomer({ id: "luis", creditOpeningBalance: 0 });
  const ledgers = buildCustomerLedgers(
    [luis, ana],
    [
      creditSale(1, 30, { customerId: "ana" }),
      creditSale(2, 9, { customerId: "ana", paymentMethod: "CASH", payments: [] }),
      creditSale(3, 50, { customerId: "luis" }),
    ],
    [{ ...paid(20), customerId: "luis" }],
  );
  expect(ledgers.map(({ customer, ledger }) => [customer.id, ledger.balance])).toEqual([
    ["luis", 30],
    ["ana", 30],
  ]);
});

test("a credit without a number is a plain one", () => {
  expect(creditItemLabel({ series: "NV01", correlative: 12 })).toBe("NV01-000012");
  expect(creditItemLabel({ series: "NV01", correlative: 0 })).toBe("Fiado");
});

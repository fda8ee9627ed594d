import { expect, test } from "vitest";
import { testCustomer, testSale, testStoreId } from "../../../testing/records";
import { givenBackPayments } from "./moneyBackRules";

const customer = testCustomer({ creditOpeningBalance: 0 });

/** One thing after the other: what was taken on credit, and payments by their ids. Below zero the store gave money back. */
type History = readonly (readonly [id: string, amount: number, voidsPaymentId?: string])[];

test.each<[string, History, string[]]>([
  [
    "all of a deposit",
    [
      ["deposit", 80],
      ["back", -80],
    ],
    ["deposit"],
  ],
  [
    "a part of it",
    [
      ["deposit", 80],
      ["back", -30],
    ],
    ["deposit"],
  ],
  [
    "it, and a new one was left",
    [
      ["deposit", 80],
      ["back", -80],
      ["new", 80],
    ],
    ["deposit"],
  ],
  [
    "one of two that are alike",
    [
      ["a", 50],
      ["b", 50],
      ["back", -50],
    ],
    ["b", "a"],
  ],
  [
    "it, not what had paid a debt",
    [
      ["credit", 100],
      ["paid", 100],
      ["deposit", 80],
      ["back", -80],
    ],
    ["deposit"],
  ],
  [
    "what was left of a payment that stands beside a voided one",
    [
      ["credit", 30],
      ["paid", 30],
      ["wrong", 90],
      ["void", -90, "wrong"],
      ["more", 5],
      ["back", -5],
    ],
    ["more"],
  ],
  [
    "it, while another till sold on credit against it",
    [
      ["deposit", 80],
      ["credit", 80],
      ["back", -80],
    ],
    ["deposit"],
  ],
  [
    "nothing",
    [
      ["credit", 30],
      ["paid", 30],
      ["wrong", 5],
      ["void", -5, "wrong"],
    ],
    [],
  ],
])("the store gave back %s", (_case, history, givenBack) => {
  const steps = history.map(([id, amount, voidsPaymentId], index) => ({
    ...{ id, amount, customerId: customer.id, createdAt: `2026-08-01T10:0${index}:00.000Z` },
    ...(voidsPaymentId && { voidsPaymentId }),
  }));
  const sales = steps
    .filter(({ id }) => id === "credit")
    .map(({ amount, ...sale }) =>
      testSale({ ...sale, totalAmount: amount, paymentMethod: "CREDIT", payments: [] }),
    );
  const payments = steps
    .filter(({ id }) => id !== "credit")
    .map((step) => ({
      ...{ tenantId: testStoreId, customerName: "María", paymentMethod: "CASH" as const },
      ...{ shiftId: null, cashierId: "user-1", cashierName: "Rosa" },
      ...step,
    }));
  expect([...givenBackPayments(customer, sales, payments)]).toEqual(givenBack);
});

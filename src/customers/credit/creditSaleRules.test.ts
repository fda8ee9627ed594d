/*
 * Pins down the two rules a sale on credit must pass: the shape of the sale, which answers with a
 * refusal text or null, and the customer's limit. Both tests are tables, so a new case is a new
 * row. The texts are compared in full, and a changed wording fails here.
 */
import { expect, test } from "vitest";
import type { Sale } from "#core/db/records/sale";
import { testSale } from "../../../testing/records";
import { checkCreditLimit, validateCreditSale } from "./creditSaleRules";

const onCredit = testSale({
  customerId: "customer-1",
  documentType: "NOTA_VENTA",
  paymentMethod: "CREDIT",
  payments: [{ id: "p", method: "CREDIT", amount: 9 }],
});

// Each row changes one field of a sale that passes, so the text belongs to that change. Amounts
// are compared in centimos: 0.004 counts as zero, and 9.01 against a payment of 9 is refused.
test.each<[Partial<Sale>, string | null]>([
  [{}, null],
  [{ paymentMethod: "CASH" }, "Un fiado se registra con el metodo de pago credito"],
  [{ documentType: "BOLETA" }, "Un fiado solo se emite con nota de venta"],
  [{ customerId: null }, "Un fiado necesita un cliente"],
  [{ totalAmount: 0.004 }, "El monto del fiado debe ser mayor a cero"],
  [{ payments: [] }, "Un fiado no lleva pagos de contado"],
  [{ payments: [{ id: "p", method: "CASH", amount: 9 }] }, "Un fiado no lleva pagos de contado"],
  [{ totalAmount: 9.01 }, "El monto fiado no coincide con el total"],
])("a sale on credit with %j", (fields, expected) => {
  expect(validateCreditSale({ ...onCredit, ...fields })).toBe(expected);
});

// The numbers are limit, balance, amount and money paid ahead. In part: 50 - 30 leaves 20 to owe,
// exactly the limit.
test.each<[string, Parameters<typeof checkCreditLimit>, object]>([
  ["up to it", [200, 150, 50], { withinLimit: true, newBalance: 200, overBy: 0 }],
  ["past it", [200, 150, 60], { withinLimit: false, newBalance: 210, overBy: 10 }],
  ["paid ahead", [0, 0, 20, 30], { withinLimit: true, newBalance: 0, overBy: 0 }],
  ["paid ahead in part", [20, 0, 50, 30], { withinLimit: true, newBalance: 20, overBy: 0 }],
  ["without any", [0, 0, 0.1], { withinLimit: false, newBalance: 0.1, overBy: 0.1 }],
  ["of centimos", [0.3, 0.1, 0.2], { withinLimit: true, newBalance: 0.3, overBy: 0 }],
])("the limit: a sale %s", (_case, sale, expected) => {
  expect(checkCreditLimit(...sale)).toEqual(expected);
});

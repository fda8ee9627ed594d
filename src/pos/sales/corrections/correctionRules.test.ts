import { expect, test } from "vitest";
import type { PaymentMethod, Sale } from "#core/db/records/sale";
import { testSale } from "../../../../testing/records";
import { dollarRefundText, paidPartsText, paymentChangeText } from "./correctionRules";

const inDollars = { currency: "USD", exchangeRate: 3.75, totalAmount: 26 } as const;
const paid = (method: PaymentMethod, amount: number) => ({
  paymentMethod: method,
  payments: [{ id: "p", method, amount }],
});

test.each<[Partial<Sale>, PaymentMethod, string]>([
  [{}, "YAPE", "Se restarán S/ 9.00 de Efectivo y se sumarán a Yape"],
  [
    { ...inDollars, ...paid("CASH", 10), changeUSD: 3.07 },
    "YAPE",
    "Se restarán $ 10.00 de Dólares, volverán S/ 11.50 a Efectivo y se sumarán S/ 26.00 a Yape",
  ],
  [
    { ...inDollars, ...paid("CASH", 10), changeUSD: 3.07 },
    "CASH",
    "Se restarán $ 10.00 de Dólares, volverán S/ 11.50 a Efectivo y se sumarán S/ 26.00 a Efectivo",
  ],
  [
    { ...inDollars, ...paid("CARD", 6.93) },
    "CASH",
    "Se restarán S/ 26.00 de Tarjeta y se sumarán $ 6.93 a Dólares",
  ],
])("a corrected payment of %o to %s says what it moves", (sale, newMethod, text) => {
  expect(paymentChangeText(testSale(sale), newMethod)).toBe(text);
});

test.each<[Partial<Sale>, string | null]>([
  [{}, null],
  [{ ...inDollars, ...paid("CARD", 6.93) }, null],
  [{ ...inDollars, ...paid("CASH", 6.93) }, "El cliente pagó en dólares: devuélvele $ 6.93."],
  [
    { ...inDollars, ...paid("CASH", 10), changeUSD: 3.07 },
    "El cliente pagó en dólares: devuélvele $ 10.00 y recibe S/ 11.50 de su vuelto.",
  ],
])("a void of %o says what goes back", (sale, text) => {
  expect(dollarRefundText(testSale(sale))).toBe(text);
});

test("a void of a sale paid in parts names each of them, without the change", () => {
  const payments = [...paid("CASH", 10).payments, ...paid("YAPE", 4).payments];
  const sale = testSale({ totalAmount: 6, paymentMethod: "MIXED", payments, changePEN: 8 });
  expect(paidPartsText(sale)).toBe("Efectivo S/ 2.00 + Yape S/ 4.00");
  expect(paidPartsText(testSale({}))).toBe("Efectivo");
});

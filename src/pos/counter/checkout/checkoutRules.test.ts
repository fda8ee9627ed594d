import { expect, test } from "vitest";
import {
  buildCurrencyDetails,
  missingChangeText,
  resolvePaymentMethod,
  totalInCurrency,
  validateCheckoutPayment,
} from "./checkoutRules";
import { cleanCustomerDocument, nextDocumentType } from "./customerFieldRules";
import type { CheckoutMethod, PaymentLine } from "./paymentEntryRules";

const lines = (amounts: Partial<Record<CheckoutMethod, number>>): PaymentLine[] =>
  Object.entries(amounts).map(([method, amount]) => ({
    id: method,
    method: method as CheckoutMethod,
    amount,
  }));

const claim = {
  lines: lines({ CASH: 800 }),
  currency: "PEN",
  effectiveTotal: 37.4,
  total: 37.4,
  documentType: "BOLETA",
  customerDoc: "",
  customerDocType: "1",
  customerName: "",
} as const;

test.each([
  ["change out of the cash", {}, null],
  ["nothing to pay", { lines: lines({ CASH: 0 }), effectiveTotal: 0, total: 0 }, null],
  [
    "too little",
    { lines: lines({ CASH: 30, YAPE: 5.05 }) },
    "Falta dinero: El total es S/ 37.40 y has ingresado S/ 35.05. Falta cubrir S/ 2.35.",
  ],
  [
    "a card gives no change",
    { lines: lines({ CARD: 50 }) },
    "El vuelto solo puede salir del efectivo",
  ],
  ["less change than cash", { lines: lines({ CASH: 20, CARD: 20 }) }, null],
  [
    "a factura without RUC",
    { documentType: "FACTURA" },
    "Para Factura Electrónica, el RUC debe tener exactamente 11 dígitos.",
  ],
  ["a boleta of S/ 700.00", { total: 700 }, null],
  [
    "a boleta above that, in dollars too",
    { total: 700.01, currency: "USD" },
    "Boleta mayor a S/ 700.00: identifique al cliente con DNI, C.E., pasaporte o RUC.",
  ],
  ["a nota de venta of any amount", { total: 900, documentType: "NOTA_VENTA" }, null],
] as const)("%s", (_case, fields, message) => {
  expect(validateCheckoutPayment({ ...claim, ...fields })?.message ?? null).toBe(message);
});

test.each([
  ["a slip in the dollars", { CASH: 200 }, 416.1, "no alcanza para dar S/ 748.20 de vuelto"],
  ["as much as lies there", { CASH: 200 }, 748.2, null],
  ["no change", { CASH: 0.48 }, 0, null],
  ["a card, which gives none", { CARD: 200 }, 0, null],
])("whoever charges hears what the drawer can't give: %s", (_case, paid, inDrawer, text) => {
  const owed = { exchangeRate: 3.75, effectiveTotal: 0.48 };
  const said = missingChangeText(lines(paid), owed, inDrawer);
  expect(said).toEqual(text && expect.stringContaining(text));
});

test("an empty line neither counts nor is stored", () => {
  expect(resolvePaymentMethod(lines({ CASH: 50, YAPE: 0 }), "PEN")).toEqual({
    method: "CASH",
    payments: lines({ CASH: 50 }),
  });
  expect(resolvePaymentMethod(lines({ CASH: 20, CARD: 20 }), "PEN").method).toBe("MIXED");
  expect(resolvePaymentMethod(lines({ YAPE: 0 }), "PEN")).toEqual({ method: "CASH", payments: [] });
});

test("dollars that came by transfer aren't looked for in the wallet's app", () => {
  const paid = lines({ YAPE: 20 });
  expect(resolvePaymentMethod(paid, "PEN").method).toBe("YAPE");
  expect(resolvePaymentMethod(paid, "USD")).toMatchObject({
    method: "TRANSFER",
    payments: [{ method: "TRANSFER", amount: 20 }],
  });
});

test("dollars and soles are told in both", () => {
  expect(totalInCurrency(100, "USD", 3.75)).toBe(26.67);
  expect(buildCurrencyDetails("USD", 3.75, 30, 3.33)).toEqual({
    currency: "USD",
    exchangeRate: 3.75,
    amountPaidUSD: 30,
    amountPaidPEN: 112.5,
    changeUSD: 3.33,
    changePEN: 12.49,
  });
  expect(buildCurrencyDetails("PEN", 3.75, 50, 12.6)).toMatchObject({
    amountPaidUSD: 13.33,
    amountPaidPEN: 50,
    changeUSD: 3.36,
  });
});

test("the customer's fields keep what belongs there", () => {
  expect(cleanCustomerDocument("12a45", "1")).toBe("1245");
  expect(cleanCustomerDocument("ab-12", "7")).toBe("AB12");
  expect(cleanCustomerDocument("AB12", "1")).toBe("12");
  expect(cleanCustomerDocument("20512345671", "1")).toBe("20512345671"); // no DNI made of a RUC

  const all = ["BOLETA", "FACTURA", "NOTA_VENTA"] as const;
  expect(all.map((type) => nextDocumentType(type, all))).toEqual([
    "FACTURA",
    "NOTA_VENTA",
    "BOLETA",
  ]);
  expect(nextDocumentType("BOLETA", ["NOTA_VENTA"])).toBe("NOTA_VENTA");
});

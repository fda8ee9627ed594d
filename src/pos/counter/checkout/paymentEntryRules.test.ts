import { expect, test } from "vitest";
import {
  addQuickAmount,
  applyNumpadKey,
  type CheckoutMethod,
  newPaymentEntry,
  type PaymentEntry,
  removePaymentLine,
  selectPaymentLine,
  selectPaymentMethod,
} from "./paymentEntryRules";

const total = 50;
const names: Record<string, CheckoutMethod> = { Efectivo: "CASH", Yape: "YAPE", Tarjeta: "CARD" };

/** Presses what people see, separated by blanks: "2 0 Yape +10 EXACT". */
const press = (keys: string, start: PaymentEntry = newPaymentEntry("cash")): PaymentEntry =>
  keys.split(" ").reduce((entry, key) => {
    const method = names[key];
    if (method) return selectPaymentMethod(entry, method, total, key);
    return key.startsWith("+")
      ? addQuickAmount(entry, Number(key))
      : applyNumpadKey(entry, key, total);
  }, start);

const paid = ({ lines }: PaymentEntry) =>
  Object.fromEntries(lines.map(({ method, amount }) => [method, amount]));

test.each([
  ["1 . 2 5 9", 1.25],
  ["1 . 2 5 BACK BACK BACK", 1],
  ["1 BACK BACK", 0],
  [". . 5", 0.5],
  ["0 0 7", 7],
  ["+50 +10", 60],
  ["1 0 . 5 +10", 20.5],
  ["EXACT", 50],
  ["EXACT 7", 7],
  ["EXACT +50 +10", 60],
  ["EXACT BACK", 50], // 50.0
])("the keys %s type %d", (keys, amount) => {
  expect(paid(press(keys))).toEqual({ CASH: amount });
});

test.each([
  ["a line nobody typed into is taken over", "Yape", { YAPE: 50 }],
  ["cash alone waits for what is handed over", "Yape Efectivo", { CASH: 0 }],
  ["a typed line stays, the next takes the rest", "2 0 Yape", { CASH: 20, YAPE: 30 }],
  ["and hands it on untouched", "2 0 Yape Tarjeta", { CASH: 20, CARD: 30 }],
  ["once typed it stays too", "2 0 Yape 5 Tarjeta", { CASH: 20, YAPE: 5, CARD: 25 }],
  ["exact fills what the others leave", "2 0 Yape 1 EXACT", { CASH: 20, YAPE: 30 }],
  ["all is paid: the customer changed his mind", "6 0 Tarjeta", { CARD: 50 }],
  ["and again", "6 0 Tarjeta Efectivo", { CASH: 0 }],
  ["the typed part that he pays otherwise", "2 0 Yape 3 0 Tarjeta", { CASH: 20, CARD: 30 }],
  ["a method comes only once", "2 0 Yape Efectivo 5", { CASH: 5, YAPE: 30 }],
  ["a note in place of what was filled in", "Yape 2 0 Efectivo +50", { YAPE: 20, CASH: 50 }],
  ["a note on top of what was typed", "2 0 Yape Efectivo +10", { CASH: 30, YAPE: 30 }],
])("methods: %s", (_case, keys, expected) => {
  expect(paid(press(keys))).toEqual(expected);
});

test("what was received stays when the account grows meanwhile", () => {
  const grown = selectPaymentMethod(press("Yape"), "CASH", total + 10, "more");
  expect(paid(grown)).toEqual({ YAPE: 50, CASH: 10 });
});

test("lines are chosen and removed; the last one only loses its amount", () => {
  const mixed = press("2 0 Yape");
  const chosen = selectPaymentLine(mixed, "cash");
  expect(chosen).toMatchObject({ activeId: "cash", buffer: "20" });
  expect(paid(press("7", chosen))).toEqual({ CASH: 7, YAPE: 30 });

  const left = removePaymentLine(mixed, "Yape");
  expect(left).toMatchObject({ activeId: "cash", buffer: "20" });
  expect(removePaymentLine(chosen, "Yape").activeId).toBe("cash");
  const emptied = removePaymentLine(left, "cash");
  expect(emptied).toMatchObject({ activeId: "cash", buffer: "0" });
  expect(paid(emptied)).toEqual({ CASH: 0 });
});

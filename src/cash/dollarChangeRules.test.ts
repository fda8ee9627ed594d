import { expect, test } from "vitest";
import type { CashMovement } from "#core/db/records/cashShift";
import { testSale } from "../../testing/records";
import { exchangeMovements, saleOfChange, splitExchanges } from "./dollarChangeRules";

const sale = testSale({ currency: "USD", exchangeRate: 3.75, totalAmount: 26, changeUSD: 3.07 });
const drawer = { shiftId: "shift-1", cashierId: "user-1", cashierName: "Rosa Quispe" } as const;
const given = (PEN: number, USD: number, isBack = false) =>
  exchangeMovements(sale, { PEN, USD }, drawer, { step: 1, isBack, at: sale.createdAt });

test.each<[string, CashMovement[], exchanged: number]>([
  ["soles for as many dollars", given(11.5, 3.07), 2],
  ["dollars for as many soles", given(11.5, 3.07, true), 2],
  ["soles for fewer dollars", given(100, 3.07), 0],
  ["soles for no dollars", given(11.5, 3.07).slice(0, 1), 0],
])("%s: so many movements only exchanged", (_case, movements, exchanged) => {
  expect(movements.map(saleOfChange)).toEqual(movements.map(() => sale.id));
  const split = splitExchanges(movements, [sale]);
  expect([split.exchanged.length, split.moved.length]).toEqual([
    exchanged,
    movements.length - exchanged,
  ]);
  expect(splitExchanges(movements, []).exchanged).toEqual([]);
});

/*
 * Checks picking a second table for a move or a join, and how joined tables share a card. One
 * small floor serves all the tests: its tables and orders run through `buildTableViews` and then
 * `applyTableJoins`, so the rules see views with their joins already applied.
 */
import { expect, test } from "vitest";
import { testOrder, testTable } from "../../../testing/salonRecords";
import { applyTableJoins, tableCards } from "./tableJoinRules";
import { pickRefusal, startPick } from "./tablePickRules";
import { buildTableViews } from "./tableViewRules";

/**
 * Tables 5 and 6 form one group. For the others the spread of `false` adds no key.
 */
const tables = [1, 2, 3, 4, 5, 6].map((number) =>
  testTable({
    id: `table-${number}`,
    label: `Mesa ${number}`,
    number,
    ...(number >= 5 && { joinGroupId: "joined" }),
  }),
);
/**
 * Tables 1 and 2 have one account each, 3 has two, 4 is free. Only 6 has one in the joined pair,
 * so it is the host and 5 shows its account.
 */
const orders = [
  testOrder({ id: "a", tableId: "table-1" }),
  testOrder({ id: "b", tableId: "table-2" }),
  testOrder({ id: "c", tableId: "table-3" }),
  testOrder({ id: "d", tableId: "table-3" }),
  testOrder({ id: "e", tableId: "table-6" }),
];
const views = applyTableJoins(buildTableViews(tables, orders));
const view = (number: number) => {
  const found = views.find(({ table }) => table.number === number);
  if (!found) throw new Error("no table");
  return found;
};

test.each([
  ["MOVE", 1, 1, "Elige otra mesa."],
  ["MOVE", 1, 2, null], // becomes one account, after a question
  ["MOVE", 1, 4, null],
  ["MOVE", 1, 3, "Mesa 3 tiene varias cuentas. Elige una mesa con una sola cuenta."],
  ["MOVE", 1, 5, "Mesa 5 está junta con otras mesas. Elige otra mesa."],
  ["JOIN", 1, 4, null],
  ["JOIN", 1, 2, "Mesa 2 tiene su propia cuenta. Para juntar las cuentas usa Cambiar de mesa."],
  ["JOIN", 1, 5, "Mesa 5 ya está junta con otras mesas. Sepáralas primero."],
  ["JOIN", 6, 5, "Mesa 5 ya está junta con esta mesa."],
] as const)("%s from table %i to %i: %s", (kind, from, to, refusal) => {
  const pick = startPick(kind, view(from));
  expect(pick && pickRefusal(pick, view(from), view(to))).toBe(refusal);
});

test("each of several accounts can be moved to a table of its own", () => {
  // Account numbers count from 1, so 2 picks the second entry of `orders`.
  expect(startPick("MOVE", view(3), 2)).toMatchObject({
    orderId: "d",
    fromLabel: "Mesa 3 (cuenta 2)",
  });
});

test("a free table can't be moved, and one that was removed meanwhile can't be joined", () => {
  expect(startPick("MOVE", view(4))).toBeNull();
  const pick = startPick("JOIN", view(1));
  expect(pick && pickRefusal(pick, undefined, view(4))).toBe("Elige otra mesa.");
});

test("joined tables share a card, but no account disappears behind another", () => {
  const cardsOf = (accounts = orders) =>
    tableCards(applyTableJoins(buildTableViews(tables, accounts))).map((card) =>
      card.tables.map(({ number }) => number),
    );
  // Table 5 shows the account of 6, so both land on one card.
  expect(cardsOf()).toEqual([[1], [2], [3], [4], [5, 6]]);
  // With an account of its own, 5 no longer matches 6 by first order, and each keeps its card.
  expect(cardsOf([...orders, testOrder({ id: "f", tableId: "table-5" })])).toEqual(
    [1, 2, 3, 4, 5, 6].map((number) => [number]),
  );
});

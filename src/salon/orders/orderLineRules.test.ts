/*
 * Checks the line rules as pure functions: each test builds records in memory, calls one rule and
 * compares the record or the error it gives. Prices, refused input, voids and kitchen steps take
 * one line at a time. The table of owed dishes is different, because there the result depends on
 * how several lines of one account replace each other.
 */
import { expect, test } from "vitest";
import type { OrderLine } from "#core/db/records/salon";
import { newTestLine, testOrder, testOrderLine } from "../../../testing/salonRecords";
import {
  addOrderLine,
  advanceKitchenStatus,
  lineAmountCents,
  type OrderLineInput,
  unpaidLines,
  voidedDishes,
  voidOrderLine,
} from "./orderLineRules";

test("a line costs its price with all options, times its quantity", () => {
  const options = [300, -200].map((priceDeltaCents) => ({ name: "x", priceDeltaCents }));
  const priced = { unitPriceCents: 1250, modifiers: options, quantity: 1 };
  expect(lineAmountCents(priced)).toBe(1350);
  // 101 cents times 1.5 is 151.5, so this also fixes the rounding of a half cent upwards.
  expect(lineAmountCents({ unitPriceCents: 101, modifiers: [], quantity: 1.5 })).toBe(152);
});

// Each row spoils one part of an otherwise valid input. The last row passes the field checks and
// is refused only when the price with its options is worked out.
test.each<[Partial<OrderLineInput>, string]>([
  [{ productId: " " }, "Falta el id o el producto de la linea"],
  [{ deviceId: "" }, "Falta quien o que equipo crea la linea"],
  [{ quantity: 0 }, "Cantidad invalida: 0"],
  [{ quantity: Number.NaN }, "Cantidad invalida: NaN"],
  [{ unitPriceCents: 4.5 }, "Precio invalido: 4.5"],
  [{ course: 4 }, "Tiempo invalido: 4"],
  [{ seat: 0 }, "Asiento invalido: 0"],
  [{ packaging: { id: "a", name: "Jarra", unitsPerPackage: 0 } }, "Presentacion invalida"],
  [
    { modifiers: [{ name: "Sin carne", priceDeltaCents: -500 }] },
    "Los modificadores dejan el precio en negativo",
  ],
])("refuses %o", (fields, message) => {
  expect(() => addOrderLine(testOrder(), newTestLine(fields))).toThrow(message);
});

test("what a kitchen knows of is voided with a reason, and never what was paid", () => {
  const details = { by: "waiter-1", at: "2026-07-01T19:00:00.000Z" };
  // A line still pending needs no reason, and then the key is left out altogether.
  expect(voidOrderLine(testOrderLine(), details)).not.toHaveProperty("voidReason");
  const sent = testOrderLine({ kitchenStatus: "SENT" });
  // A reason of blanks counts as none, since it is trimmed first.
  expect(() => voidOrderLine(sent, { ...details, reason: " " })).toThrow("pide un motivo");
  const paid = testOrderLine({ saleId: "sale-1" });
  expect(() => voidOrderLine(paid, details)).toThrow("La linea ya esta cobrada");
});

/**
 * No `voidAuthorizedBy` here: with a replacement beside it, such a void only made room for the
 * other line.
 */
const voided = { voidedAt: "2026-07-01T19:00:00.000Z" };
const sent = { kitchenStatus: "SENT" } as const;
/** A line that came in place of another one, which it took for so many. */
const after = (
  replacesLineId: string,
  replacedQuantity: number,
  more: Partial<OrderLine> = {},
) => ({
  ...{ replacesLineId, replacedQuantity },
  ...more,
});

// Each row gives lines by id as quantity and extra fields, then the quantities still owed. In the
// second, `a` was sent with 1 and `b` asks for 2 in its place, so `b` counts for 1 and the guests
// owe 2 in all, not 3.
test.each<[string, Record<string, [number, Partial<OrderLine>]>, Record<string, number>]>([
  ["changed: its void is still to come", { a: [1, {}], b: [2, after("a", 1)] }, { b: 2 }],
  [
    "changed here, sent there: only what was added counts beside it",
    { a: [1, sent], b: [2, after("a", 1)] },
    { a: 1, b: 1 },
  ],
  ["only another note on what was sent", { a: [1, sent], b: [1, after("a", 1)] }, { a: 1 }],
  [
    "changed twice here, sent there",
    { a: [2, sent], b: [3, after("a", 2, voided)], c: [5, after("b", 3)] },
    { a: 2, c: 3 },
  ],
  [
    "changed by both: the first one has it",
    { a: [2, voided], b: [3, after("a", 2)], c: [4, after("a", 2, { createdAt: "2026-07-02" })] },
    { b: 3, c: 2 },
  ],
  [
    "changed here, paid there: what was added is owed",
    { a: [2, { saleId: "sale" }], b: [3, after("a", 2)] },
    { b: 1 },
  ],
  [
    "changed and paid here, sent there: all of it is paid",
    { a: [1, sent], b: [2, after("a", 1, voided)], c: [4, after("b", 2, { saleId: "sale" })] },
    {},
  ],
  [
    "more was ordered of what was paid, and the sale was voided",
    { a: [2, { releasedSaleIds: ["sale"] }], b: [1, after("a", 0)] },
    { a: 2, b: 1 },
  ],
  [
    "a supervisor voided what was sent",
    { a: [2, { ...sent, ...voided, voidAuthorizedBy: "boss" }], b: [3, after("a", 2)] },
    { b: 1 },
  ],
])("what guests owe of a dish %s", (_case, lines, owed) => {
  const all = Object.entries(lines).map(([id, [quantity, fields]]) =>
    testOrderLine({ id, quantity, ...fields }),
  );
  // Lines that owe nothing are absent from the result, so an id missing in the expected record
  // means zero.
  const counted = unpaidLines(all).map(({ id, quantity }) => [id, quantity]);
  expect(Object.fromEntries(counted)).toEqual(owed);
});

test("a dish that somebody voided is told also where another device had changed it", () => {
  const lines = [
    testOrderLine({ id: "taken off", ...voided, voidAuthorizedBy: "boss" }),
    testOrderLine({ id: "changed", ...voided }),
    testOrderLine({ id: "b", replacesLineId: "taken off" }),
    testOrderLine({ id: "c", replacesLineId: "changed" }),
  ];
  // Both voided lines were replaced. Only the authorizer sets the first apart.
  expect(voidedDishes(lines).map(({ id }) => id)).toEqual(["taken off"]);
});

test("dishes only move forward, and remember when they were sent", () => {
  // SENT and PREPARING are skipped, yet `sentAt` is filled in.
  const ready = advanceKitchenStatus(testOrderLine(), "READY", "2026-07-01T19:00:00.000Z");
  expect(ready).toMatchObject({ kitchenStatus: "READY", sentAt: "2026-07-01T19:00:00.000Z" });
  expect(() => advanceKitchenStatus(ready, "SENT", "2026-07-01T20:00:00.000Z")).toThrow(
    "La linea no puede pasar de READY a SENT",
  );
});

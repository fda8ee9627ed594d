import { expect, test } from "vitest";
import { newTestLine, testOrder, testOrderLine } from "../../../testing/salonRecords";
import {
  addOrderLine,
  advanceKitchenStatus,
  lineAmountCents,
  type OrderLineInput,
  unpaidLines,
  voidOrderLine,
} from "./orderLineRules";

test("a line costs its price with all options, times its quantity", () => {
  const options = [300, -200].map((priceDeltaCents) => ({ name: "x", priceDeltaCents }));
  const priced = { unitPriceCents: 1250, modifiers: options, quantity: 1 };
  expect(lineAmountCents(priced)).toBe(1350);
  expect(lineAmountCents({ unitPriceCents: 101, modifiers: [], quantity: 1.5 })).toBe(152);
});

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
  expect(voidOrderLine(testOrderLine(), details)).not.toHaveProperty("voidReason");
  const sent = testOrderLine({ kitchenStatus: "SENT" });
  expect(() => voidOrderLine(sent, { ...details, reason: " " })).toThrow("pide un motivo");
  const paid = testOrderLine({ saleId: "sale-1" });
  expect(() => voidOrderLine(paid, details)).toThrow("La linea ya esta cobrada");
});

test("a line isn't owed beside the one that replaced it, unless a kitchen has it", () => {
  const [old, sent] = [testOrderLine(), testOrderLine({ kitchenStatus: "SENT" })];
  const next = testOrderLine({ id: "line-2", quantity: 2, replacesLineId: old.id });
  expect(unpaidLines([old, next])).toEqual([next]);
  expect(unpaidLines([sent, next])).toEqual([sent, next]);
});

test("dishes only move forward, and remember when they were sent", () => {
  const ready = advanceKitchenStatus(testOrderLine(), "READY", "2026-07-01T19:00:00.000Z");
  expect(ready).toMatchObject({ kitchenStatus: "READY", sentAt: "2026-07-01T19:00:00.000Z" });
  expect(() => advanceKitchenStatus(ready, "SENT", "2026-07-01T20:00:00.000Z")).toThrow(
    "La linea no puede pasar de READY a SENT",
  );
});

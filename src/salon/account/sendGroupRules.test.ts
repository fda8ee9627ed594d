import { expect, test } from "vitest";
import type { OrderLine } from "#core/db/records/salon";
import { testOrderLine } from "../../../testing/salonRecords";
import { orderSendGroups, sendGroupLabel, sendNumber } from "./sendGroupRules";

const first = "2026-07-01T14:05:00.000Z"; // in Lima 9:05 am
const second = "2026-07-01T17:30:00.000Z";
const sent = (id: string, sentAt: string): OrderLine =>
  testOrderLine({ id, sentAt, kitchenStatus: "SENT" });
const drink = (id: string, createdAt: string): OrderLine =>
  testOrderLine({ id, createdAt, noKitchen: true });

test("the account reads from what waits back to the first send; drinks stand with what followed", () => {
  const waiting = testOrderLine({ id: "waiting", createdAt: "2026-07-01T18:00:00.000Z" });
  const lines = [
    { ...sent("paid", first), saleId: "sale-1" },
    sent("fish", second),
    drink("beer", "2026-07-01T14:00:00.000Z"),
    drink("water", "2026-07-01T17:00:00.000Z"),
    drink("late", "2026-07-01T18:00:00.000Z"),
    waiting,
  ];
  const groups = orderSendGroups(lines.slice(1), lines);
  expect(groups.map((group) => [sendGroupLabel(group), group.lines.map(({ id }) => id)])).toEqual([
    ["Sin enviar", ["late", "waiting"]],
    ["Pedido 2 · 12:30 pm", ["fish", "water"]],
    ["Pedido 1 · 9:05 am", ["beer"]],
  ]);
  expect(sendNumber(lines, second)).toBe(2);
});

test("without a send there is one group", () => {
  const lines = [drink("beer", first)];
  expect(orderSendGroups(lines, lines).map(sendGroupLabel)).toEqual(["Recién agregado"]);
});

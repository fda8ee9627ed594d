import { beforeEach, expect, test } from "vitest";
import { salonScope, testOrder, testOrderLine, testStation } from "../../../testing/salonRecords";
import { openTestDatabase } from "../../../testing/testDatabase";
import { kitchenPrintDecision } from "./kitchenTicketRules";
import { KitchenTicketService } from "./kitchenTicketService";
import { comboPartsForStation } from "./stationRules";

const now = "2026-07-01T19:00:00.000Z";
const grill = testStation();
const bar = testStation({ id: "bar", name: "Bar", categories: ["Bebidas"] });
const message = {
  stations: [bar, grill],
  label: "Mesa 4",
  actorId: "waiter-1",
  deviceId: "till-1",
  now,
};
const supervised = { ...message, reason: "Se equivocó", authorizedBy: "boss" };

let db: ReturnType<typeof openTestDatabase>;
let kitchen: KitchenTicketService;
beforeEach(async () => {
  db = openTestDatabase();
  kitchen = new KitchenTicketService(db);
  await db.openOrders.add(testOrder());
  await db.orderLines.bulkAdd([
    testOrderLine({ id: "steak", stationId: "grill" }),
    testOrderLine({ id: "beer", stationId: "bar" }),
    testOrderLine({ id: "chicken", stationId: "grill" }),
    testOrderLine({ id: "water", noKitchen: true }),
  ]);
});

const statuses = async () =>
  Object.fromEntries((await db.orderLines.toArray()).map((line) => [line.id, line.kitchenStatus]));

test("each kitchen gets one numbered ticket, and nothing is sent twice", async () => {
  const { tickets } = await kitchen.sendToKitchen(salonScope, "order-1", message);
  expect(tickets).toMatchObject([
    { stationId: "bar", lineIds: ["beer"], seq: 1 },
    { stationId: "grill", lineIds: ["chicken", "steak"], seq: 2 },
  ]);
  expect(await statuses()).toEqual({
    steak: "SENT",
    beer: "SENT",
    chicken: "SENT",
    water: "PENDING",
  });
  await expect(kitchen.sendToKitchen(salonScope, "order-1", message)).rejects.toThrow(
    "No hay nada nuevo para enviar a cocina",
  );
});

test("each part of a combo is told to a kitchen, also when its own closed or no kitchen claims it", async () => {
  const part = (name: string, stationId?: string) => ({
    productId: name,
    name,
    quantity: 1,
    ...(stationId && { stationId }),
  });
  const comboParts = [part("burger", "grill"), part("soda", "bar"), part("cake")];
  const desserts = testStation({ id: "desserts", name: "Postres", categories: ["Tortas"] });
  const helped = { ...grill, active: false, backupStationId: "bar" };
  await db.orderLines.clear();
  await db.orderLines.add(testOrderLine({ id: "combo", comboParts, stationId: "desserts" }));
  const stations = [bar, helped, desserts];
  const sent = await kitchen.sendToKitchen(salonScope, "order-1", { ...message, stations });
  expect(sent.tickets.map(({ stationId }) => stationId)).toEqual(["bar", "desserts"]);
  const [line = testOrderLine()] = sent.lines;
  const namesFor = (id: string) => comboPartsForStation(line, id).map(({ name }) => name);
  expect([namesFor("bar"), namesFor("desserts")]).toEqual([["burger", "soda"], ["cake"]]);
});

test("tickets are numbered anew every day, and voids take no number", async () => {
  await kitchen.sendToKitchen(salonScope, "order-1", message);
  await kitchen.voidSentLine(salonScope, "beer", supervised);
  await db.orderLines.add(testOrderLine({ id: "later", stationId: "bar" }));
  const later = await kitchen.sendToKitchen(salonScope, "order-1", message);
  expect(later.tickets).toMatchObject([{ seq: 3 }]);
  await db.orderLines.add(testOrderLine({ id: "tomorrow", stationId: "bar" }));
  const tomorrow = { ...message, now: "2026-07-02T05:10:00.000Z" };
  const next = await kitchen.sendToKitchen(salonScope, "order-1", tomorrow);
  expect(next.tickets).toMatchObject([{ seq: 1 }]);
});

test("a kitchen hears that a dish is voided, unless it was served", async () => {
  await kitchen.sendToKitchen(salonScope, "order-1", message);
  await kitchen.advanceLines(salonScope, ["beer"], "SERVED", now);
  const { order } = await kitchen.voidOrderWithSent(salonScope, "order-1", supervised);
  expect(order.status).toBe("VOID");
  const voids = await db.kitchenTickets.filter(({ kind }) => kind === "VOID").toArray();
  expect(voids.map(({ lineIds }) => lineIds[0]).sort()).toEqual(["chicken", "steak"]);
  expect(await db.orderLines.get("steak")).toMatchObject({ voidAuthorizedBy: "boss" });
});

test("a display's view keeps the order of the ticket and the first acknowledgement", async () => {
  const { tickets } = await kitchen.sendToKitchen(salonScope, "order-1", message);
  const ids = tickets.map(({ id }) => id);
  await kitchen.acknowledge(salonScope, [...ids, "gone"], now);
  await kitchen.acknowledge(salonScope, ids, "2026-07-01T20:00:00.000Z");
  const board = await kitchen.getBoard(salonScope, now);
  expect(board.map(({ lines }) => lines.map(({ id }) => id))).toEqual([
    ["beer"],
    ["chicken", "steak"],
  ]);
  expect(board[0]).toMatchObject({ ticket: { ackedAt: now }, orderType: "DINE_IN" });
  expect(await kitchen.getUnconfirmed(salonScope, "till-1", now)).toEqual([]);
});

test("dishes are still for the table of the account that took them over, once it is paid", async () => {
  await kitchen.sendToKitchen(salonScope, "order-1", message);
  await db.openOrders.add(testOrder({ id: "merged", tableId: "table-11", status: "CLOSED" }));
  await db.orderLines.update("steak", { orderId: "merged", saleId: "sale-1" });
  const [, grillTicket] = await kitchen.getBoard(salonScope, now);
  expect(grillTicket?.tableIds.get("merged")).toBe("table-11");
});

const sentAt = Date.parse(now);
test.each([
  ["online after 19 s", 19_000, true, {}, { action: "wait", ms: 1_000 }],
  ["offline", 1_000, false, {}, { action: "print" }],
  ["after 20 s", 20_000, true, {}, { action: "print" }],
  ["on a display", 30_000, true, { ackedAt: now }, { action: "done" }],
  ["too old", 7_200_001, true, {}, { action: "done" }],
  ["after two failures", 5_000, true, { printFailures: 2 }, { action: "gave-up" }],
])("%s a ticket is %o", (_name, age, isOnline, fields, decision) => {
  const ticket = { sentAt: now, printFailures: 0, ...fields };
  expect(kitchenPrintDecision(ticket, sentAt + age, isOnline)).toEqual(decision);
});

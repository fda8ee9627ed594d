/*
 * Checks how dishes reach the kitchens, are voided, shown, served and put on paper, by running the
 * service against a test database and reading back what it stored. Before each test one account is
 * put in with four dishes, three for two kitchens and one that no kitchen gets. The database tests
 * send that account, with lines, tables or times changed before or after, so their expectations
 * build on the ticket numbers and dish states that sending leaves behind. The two tables of cases
 * at the end call pure rules that need nothing from the database.
 */
import { beforeEach, expect, test } from "vitest";
import type { KitchenTicket } from "#core/db/records/salon";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { testStoreId, testUser } from "../../../testing/records";
import {
  salonScope,
  testOrder,
  testOrderLine,
  testStation,
  testTable,
} from "../../../testing/salonRecords";
import { openTestDatabase } from "../../../testing/testDatabase";
import { ComandaPapers } from "../printing/comandaPapers";
import { forgottenLines, kitchenPrintDecision } from "./kitchenTicketRules";
import { KitchenTicketService, type ToldDishes } from "./kitchenTicketService";
import { comboPartsForStation } from "./stationRules";

/**
 * This is 14:00 in Lima, five hours behind UTC, so the tests can move some hours without reaching
 * another day of ticket numbers.
 */
const now = "2026-07-01T19:00:00.000Z";
const grill = testStation();
const bar = testStation({ id: "bar", name: "Bar", categories: ["Bebidas"] });
/**
 * It has no writePaper, so sending with it leaves no paper on the device; the paper test adds one.
 */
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
  // The numbers run across the kitchens of one sending, not per kitchen. Chicken stands before
  // steak although steak was added first.
  expect(tickets).toMatchObject([
    { stationId: "bar", lineIds: ["beer"], seq: 1 },
    { stationId: "grill", lineIds: ["chicken", "steak"], seq: 2 },
  ]);
  // Water is marked noKitchen: it stays PENDING and doesn't count as something new, or the second
  // sending below would not be refused.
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
  // Burger names the grill, which is closed here and has the bar as its backup. Cake names no
  // kitchen and ends up with desserts, the kitchen of the line itself.
  const comboParts = [part("burger", "grill"), part("soda", "bar"), part("cake")];
  const desserts = testStation({ id: "desserts", name: "Postres", categories: ["Tortas"] });
  const helped = { ...grill, active: false, backupStationId: "bar" };
  await db.orderLines.clear();
  await db.orderLines.add(testOrderLine({ id: "combo", comboParts, stationId: "desserts" }));
  const stations = [bar, helped, desserts];
  const sent = await kitchen.sendToKitchen(salonScope, "order-1", { ...message, stations });
  expect(sent.tickets.map(({ stationId }) => stationId)).toEqual(["bar", "desserts"]);
  // The default only spares the test an undefined line; the expectation on the tickets above
  // already shows that something was sent.
  const [line = testOrderLine()] = sent.lines;
  const namesFor = (id: string) => comboPartsForStation(line, id).map(({ name }) => name);
  expect([namesFor("bar"), namesFor("desserts")]).toEqual([["burger", "soda"], ["cake"]]);
});

test("tickets are numbered anew every day, and voids take no number", async () => {
  await kitchen.sendToKitchen(salonScope, "order-1", message);
  // There is no user record for "boss" in this test: voiding works without one.
  await kitchen.voidSentLine(salonScope, "beer", supervised);
  await db.orderLines.add(testOrderLine({ id: "later", stationId: "bar" }));
  const later = await kitchen.sendToKitchen(salonScope, "order-1", message);
  // Bar and grill took 1 and 2. The void of the beer took none, so the next ticket is 3 and not 4.
  expect(later.tickets).toMatchObject([{ seq: 3 }]);
  await db.orderLines.add(testOrderLine({ id: "tomorrow", stationId: "bar" }));
  // 05:10 UTC is 00:10 in Lima, so this is ten minutes into the next day there. The day changes at
  // 05:00 UTC, not at midnight UTC.
  const tomorrow = { ...message, now: "2026-07-02T05:10:00.000Z" };
  const next = await kitchen.sendToKitchen(salonScope, "order-1", tomorrow);
  expect(next.tickets).toMatchObject([{ seq: 1 }]);
});

test("a kitchen hears that a dish is voided, unless it was served", async () => {
  await db.users.add(testUser({ id: "boss", name: "Elena Rojas" }));
  await kitchen.sendToKitchen(salonScope, "order-1", message);
  // Served beer can't be stopped any more, so it must be missing from the voids below, while the
  // account as a whole is still voided.
  await kitchen.advanceLines(salonScope, ["beer"], "SERVED", now);
  const { order } = await kitchen.voidOrderWithSent(salonScope, "order-1", supervised);
  expect(order.status).toBe("VOID");
  const voids = await db.kitchenTickets.filter(({ kind }) => kind === "VOID").toArray();
  // Each void ticket names its dish first in lineIds. Sorting keeps the test from depending on the
  // order in which they are read.
  expect(voids.map(({ lineIds }) => lineIds[0]).sort()).toEqual(["chicken", "steak"]);
  expect(await db.orderLines.get("steak")).toMatchObject({
    voidAuthorizedBy: "boss",
    voidAuthorizedByName: "Elena Rojas",
  });
});

test("a display's view keeps the order of the ticket and the first acknowledgement", async () => {
  const { tickets } = await kitchen.sendToKitchen(salonScope, "order-1", message);
  // Its lineIds is a string instead of a list. The ticket must be left out of the board and of the
  // unconfirmed ones without stopping the others.
  const unreadable = { ...tickets[0], id: "unreadable", lineIds: "x" };
  await db.kitchenTickets.add(unreadable as unknown as KitchenTicket); // it keeps nobody from cooking
  const ids = tickets.map(({ id }) => id);
  // An id without a ticket is passed over and doesn't keep the rest from being acknowledged.
  await kitchen.acknowledge(salonScope, [...ids, "gone"], now);
  // An hour later the same tickets are confirmed again; ackedAt must stay at the first time.
  await kitchen.acknowledge(salonScope, ids, "2026-07-01T20:00:00.000Z");
  const board = await kitchen.getBoard(salonScope, now);
  expect(board.map(({ lines }) => lines.map(({ id }) => id))).toEqual([
    ["beer"],
    ["chicken", "steak"],
  ]);
  expect(board[0]).toMatchObject({ ticket: { ackedAt: now }, orderType: "DINE_IN" });
  expect(await kitchen.getUnconfirmed(salonScope, now)).toEqual([]);
});

test("a combo of two kitchens is served with the last of them", async () => {
  const comboParts = ["bar", "grill"].map((id) => ({
    ...{ productId: id, name: id, quantity: 1, stationId: id },
  }));
  await db.orderLines.add(testOrderLine({ id: "combo", comboParts }));
  const { tickets } = await kitchen.sendToKitchen(salonScope, "order-1", message);
  await kitchen.acknowledge(
    salonScope,
    tickets.map(({ id }) => id),
    now,
  );
  // The states are noted after each kitchen, because the one in between is the point: the combo is
  // still SENT once the bar has served its part.
  const served: unknown[] = [];
  for (const { id, lineIds } of tickets) {
    await kitchen.serve(salonScope, id, lineIds, now);
    served.push(await statuses());
  }
  // Beer was on the bar's ticket alone and is served at once. The combo waits until the grill's
  // ticket, the second one, is served too.
  expect(served).toMatchObject([
    { beer: "SERVED", combo: "SENT", steak: "SENT" },
    { beer: "SERVED", combo: "SERVED", steak: "SERVED" },
  ]);
});

test("dishes are for the table and the waiter of the account that took them over, also once it is paid", async () => {
  await kitchen.sendToKitchen(salonScope, "order-1", message);
  await db.diningTables.add(testTable({ id: "table-11", label: "Mesa 11", number: 11 }));
  const merged = { id: "merged", tableId: "table-11", waiterId: "waiter-2" };
  await db.openOrders.add(testOrder({ ...merged, status: "CLOSED" }));
  // The dishes get another orderId while their ticket keeps "order-1", so the board has to find
  // the account through the dishes.
  const paid = { orderId: "merged", saleId: "sale-1" };
  await db.orderLines.bulkUpdate([
    { key: "steak", changes: paid },
    { key: "chicken", changes: paid },
  ]);
  const [barTicket, grillTicket] = await kitchen.getBoard(salonScope, now);
  expect(grillTicket).toMatchObject({ movedTo: "Mesa 11", waiterId: "waiter-2" });
  expect(barTicket).toMatchObject({ waiterId: "waiter-1" });
  // The key must be absent, not just undefined: the beer stayed with its account.
  expect(barTicket).not.toHaveProperty("movedTo");
});

test("a ticket names the table where the guests sit, whatever the screen still calls it", async () => {
  // Two joined tables make one place. Without any table record the label of the screen stands, as
  // the paper test shows with "Mesa 4".
  await db.diningTables.bulkAdd([
    testTable({ id: "table-4", label: "Mesa 2", number: 2, joinGroupId: "joined" }),
    testTable({ id: "table-5", label: "Mesa 3", number: 3, joinGroupId: "joined" }),
  ]);
  const { tickets } = await kitchen.sendToKitchen(salonScope, "order-1", message);
  expect(tickets.map(({ label }) => label)).toEqual(["Mesas 2 + 3", "Mesas 2 + 3"]);
});

test("the kitchen that got a dish nobody claims hears that it is voided", async () => {
  await db.orderLines.add(testOrderLine({ id: "soup" }));
  await kitchen.sendToKitchen(salonScope, "order-1", message);
  const soups = testStation({ id: "soups", name: "Sopas", categories: ["Sopas", "Caldos"] });
  // Soups now comes first in the list, but the dish went out when only bar and grill were there.
  // The void has to go to the bar, which was told to cook it.
  const stations = [soups, bar, grill];
  await kitchen.voidSentLine(salonScope, "soup", { ...supervised, stations });
  const tickets = await db.kitchenTickets
    .filter(({ lineIds }) => lineIds.includes("soup"))
    .toArray();
  // One is the ticket that sent the soup, the other its void.
  expect(tickets.map(({ stationId }) => stationId)).toEqual(["bar", "bar"]);
  expect(tickets.filter(({ kind }) => kind === "VOID")).toHaveLength(1);
});

test("the one paper for all kitchens lies on the device until somebody has printed or closed it", async () => {
  const papers = new ComandaPapers(db);
  // Gives just the blocks of the papers that are left, at a time the test can choose.
  const left = async (time = now) =>
    (await papers.getLeft(testStoreId, time)).map(({ blocks }) => blocks);
  const atTill = {
    stations: [],
    writePaper: ({ label, lines, isVoid }: ToldDishes): PrintBlock[] => [
      { kind: "columns", left: `${isVoid ? "ANULAR " : ""}${label}`, right: `${lines.length}` },
    ],
  };
  const { paper } = await kitchen.sendToKitchen(salonScope, "order-1", { ...message, ...atTill });
  await kitchen.voidSentLine(salonScope, "beer", {
    ...{ ...supervised, ...atTill },
    now: "2026-07-01T19:05:00.000Z",
  });
  const columns = (left: string, right: string) => [{ kind: "columns", left, right }];
  // Three dishes are on the first paper, since water is not for a kitchen, and one is on the void.
  expect(await left()).toEqual([columns("Mesa 4", "3"), columns("ANULAR Mesa 4", "1")]);
  // At 21:01 the paper of 19:00 is over two hours old and gone; that of 19:05 is 1 h 56 min old
  // and still there.
  expect(await left("2026-07-01T21:01:00.000Z")).toEqual([columns("ANULAR Mesa 4", "1")]);
  await papers.finish(paper?.id ?? "");
  expect(await left()).toEqual([columns("ANULAR Mesa 4", "1")]);

  await expect(
    kitchen.sendToKitchen(salonScope, "order-1", { ...message, ...atTill }),
  ).rejects.toThrow("No hay nada nuevo para enviar a cocina");
  // A sending that was refused must leave no paper behind.
  expect(await left()).toHaveLength(1);
});

test.each<[string, Parameters<typeof forgottenLines>[0]["type"], boolean, string[]]>([
  ["of a table that the kitchen cooks for", "DINE_IN", true, ["dessert"]],
  ["of a table that it knows nothing of", "DINE_IN", false, []],
  ["at the counter, where people pay first", "COUNTER", true, []],
])("what was forgotten %s", (_case, type, wasSent, forgotten) => {
  // One dish that was sent is what tells the rule that the kitchen cooks for this account. Without
  // it, the pending dessert is not counted as forgotten.
  const steak = testOrderLine({ id: "steak", kitchenStatus: "SENT" });
  const others = [
    testOrderLine({ id: "dessert" }),
    testOrderLine({ id: "water", noKitchen: true }),
  ];
  const lines = forgottenLines({ type }, wasSent ? [steak, ...others] : others);
  expect(lines.map(({ id }) => id)).toEqual(forgotten);
});

const sentAt = Date.parse(now);
// Online, a ticket gets 20 s to be acknowledged: after 19 s there is 1 s left to wait, at exactly
// 20 s it is printed. Offline it is printed at once. 7,200,001 ms is one millisecond past two
// hours, when it is no longer worth printing, and two failures end the attempts even within the
// first 20 s.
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

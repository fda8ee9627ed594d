/*
 * Checks the rules behind the kitchen display and the waiter's alerts on plain records, without
 * rendering anything. Small builders make lines and tickets that share one fixed `sentAt`, and the
 * clock is passed in as minutes after it, so each time limit can be tested at its exact edge. The
 * tests go from cards, news and totals to combos shared by two kitchens, ready alerts, moved
 * guests and the clock text.
 */
import { expect, test } from "vitest";
import type { KitchenTicket, OrderLine } from "#core/db/records/salon";
import { salonScope, testOrderLine, testTable } from "../../../testing/salonRecords";
import { movedText, movedTo, placesOf } from "../kitchen/guestPlaceRules";
import type { BoardTicket } from "../kitchen/kitchenTicketRules";
import {
  buildKitchenCards,
  finishedSharedDishes,
  formatElapsed,
  handedOverText,
  isSharedDish,
  newsAmong,
  summarizeKitchenDishes,
} from "./kitchenCardRules";
import { readyAlerts } from "./readyAlertRules";

const sentAt = "2026-07-01T19:00:00.000Z";
const minutesLater = (minutes: number) => Date.parse(sentAt) + minutes * 60_000;

/**
 * `updatedAt` equals `sentAt`, so the time since the last change and the time since sending are
 * the same unless a test overrides them.
 */
const dish = (id: string, fields: Partial<OrderLine> = {}) =>
  testOrderLine({ id, kitchenStatus: "SENT", sentAt, updatedAt: sentAt, ...fields });

/**
 * By default the ticket has `ackedAt`, which makes it count as shown on a display; tests about
 * paper must remove it. The third argument overrides ticket fields only, so `waiterId` and
 * `paidAt` are set by spreading the entry.
 */
function entry(id: string, lines: OrderLine[], ticket: Partial<KitchenTicket> = {}): BoardTicket {
  return {
    ticket: {
      ...salonScope,
      id,
      orderId: "order-1",
      stationId: "grill",
      lineIds: lines.map((line) => line.id),
      label: "Mesa 4",
      sentBy: "waiter-1",
      deviceId: "till-1",
      sentAt,
      ackedAt: sentAt,
      printFailures: 0,
      updatedAt: sentAt,
      ...ticket,
    },
    waiterId: "waiter-1",
    orderType: "DINE_IN",
    lines,
  };
}

/**
 * Condenses a card to "id status level". A void card carries the status NEW internally, so VOID is
 * written in its place.
 */
const shown = (entries: BoardTicket[], minutes: number, stationId: string | null = null) =>
  buildKitchenCards(entries, stationId, minutesLater(minutes)).map(
    ({ ticket, status, level, isVoid }) => `${ticket.id} ${isVoid ? "VOID" : status} ${level}`,
  );

// Waiting turns to warn at exactly 10 minutes and to late at exactly 20, counted from sending. A
// ready ticket is ok however old it is, and disappears only when more than 30 minutes have passed
// since its last change.
test.each<[string, Partial<OrderLine>[], number, string[]]>([
  ["new for nine minutes", [{}, {}], 9, ["a NEW ok"]],
  ["a tenth minute passed", [{}], 10, ["a NEW warn"]],
  ["one of two is ready after twenty", [{ kitchenStatus: "READY" }, {}], 20, ["a PREPARING late"]],
  ["all is ready, and nobody hurries", [{ kitchenStatus: "READY" }], 25, ["a READY ok"]],
  ["ready for more than half an hour", [{ kitchenStatus: "READY" }], 31, []],
  ["served or voided", [{ kitchenStatus: "SERVED" }, { voidedAt: sentAt }], 1, []],
])("a ticket on the display: %s", (_case, lines, minutes, cards) => {
  const dishes = lines.map((fields, index) => dish(`dish-${index}`, fields));
  expect(shown([entry("a", dishes)], minutes)).toEqual(cards);
});

test("voids stand first, ready dishes last, and each kitchen sees its own", () => {
  const entries = [
    entry("ready", [dish("1", { kitchenStatus: "READY" })]),
    entry("bar", [dish("2")], { stationId: "bar" }),
    entry("void", [dish("3", { voidedAt: sentAt })], { kind: "VOID" }),
    entry("seen", [dish("4", { voidedAt: sentAt })], { kind: "VOID", dismissedAt: sentAt }),
  ];
  // The void is late after one minute because void cards get that level whatever their age. "seen"
  // is missing because it was dismissed.
  expect(shown(entries, 1)).toEqual(["void VOID late", "bar NEW ok", "ready READY ok"]);
  expect(shown(entries, 61, "bar")).toEqual(["bar NEW late"]);
  // After 61 minutes the void is past its 60 and the ready dish past its 30, while an unprepared
  // dish stays and turns late.
  expect(shown(entries, 61)).toEqual(["bar NEW late"]);
});

test("a kitchen hears of new tickets, but not of those that it got on paper", () => {
  const entries = [
    entry("known", [dish("1")]),
    entry("new", [dish("2")]),
    entry("on paper", [dish("3")], { printedAt: sentAt }),
  ];
  const cards = buildKitchenCards(entries, null, minutesLater(1));
  const news = newsAmong(cards, new Set(["known"]));
  expect(news.map(({ ticket }) => ticket.id)).toEqual(["new"]);
});

test("what is left to prepare is added up by dish, size and options", () => {
  const doneness = [{ name: "Término medio", priceDeltaCents: 0 }];
  const part = (productId: string, quantity: number, stationId: string) => ({
    ...{ productId, name: productId, quantity, stationId },
  });
  // The combo stands on both tickets, and each counts only the parts of its own station. Otherwise
  // its parts would be added twice.
  const combo = dish("combo", {
    ...{ productId: "combo", quantity: 2 },
    comboParts: [part("product-1", 1, "grill"), part("Limonada", 2, "bar")],
  });
  const cards = buildKitchenCards(
    [
      entry("a", [dish("1", { quantity: 2 }), dish("2", { modifiers: doneness }), combo]),
      entry("b", [dish("3"), dish("4", { kitchenStatus: "READY" }), combo], { stationId: "bar" }),
    ],
    null,
    minutesLater(1),
  );
  const names = new Map([["product-1", "Churrasco"]]);
  const totals = summarizeKitchenDishes(cards, names);
  expect(totals.map(({ quantity, name, modifiers }) => [quantity, name, ...modifiers])).toEqual([
    [5, "Churrasco"],
    [4, "Limonada"],
    [1, "Churrasco", "Término medio"],
  ]);
  // Modifiers and the note both end up in the brackets here, whereas the note plays no part in the
  // totals above.
  const ready = [dish("2", { modifiers: doneness, note: "Sin sal" }), combo];
  expect(handedOverText(ready, "grill", names)).toBe(
    "1 x Churrasco (Término medio, Sin sal), 2 x Churrasco",
  );
});

test("a display names the measure of what is weighed", () => {
  const fish = dish("fish", { productName: "Corvina", quantity: 0.385, measure: "kg" });
  expect(handedOverText([fish], "grill", new Map())).toBe("0.385 kg x Corvina");
  const combo = dish("combo", {
    quantity: 2,
    comboParts: [
      {
        ...{ productId: "fish", name: "Corvina", quantity: 0.25 },
        measure: "kg",
        stationId: "grill",
      },
    ],
  });
  // A part's measure is multiplied by the number of combos: 0.25 × 2 = 0.5, written as "0.50".
  expect(handedOverText([combo], "grill", new Map())).toBe("0.50 kg x Corvina");
});

test("a combo of two kitchens is ready once both have done their part", () => {
  const combo = dish("combo", { kitchenStatus: "PREPARING" });
  const grill = entry("grill", [combo]);
  // The line itself is still PREPARING for both kitchens. `readyLineIds` on the bar's ticket makes
  // only the bar see it as READY.
  const bar = entry("bar", [combo], { stationId: "bar", readyLineIds: ["combo"] });
  expect(shown([grill, bar], 1)).toEqual(["grill PREPARING ok", "bar READY ok"]);
  expect(finishedSharedDishes([grill, bar])).toEqual([]);

  const done = entry("grill", [combo], { readyLineIds: ["combo"] });
  expect(finishedSharedDishes([done, bar])).toEqual(["combo"]);
  // With neither `ackedAt` nor `readyLineIds` the grill works from paper and can't report, so the
  // bar's word alone finishes the combo.
  const { ackedAt: _onPaper, ...ticket } = grill.ticket;
  expect(finishedSharedDishes([{ ...grill, ticket }, bar])).toEqual(["combo"]);
  expect(isSharedDish([{ ...grill, ticket }, bar], "bar", "combo")).toBe(false);

  // A display that was opened a moment ago has acknowledged nothing, but somebody finishes dishes there.
  const justOpened = { ...grill, ticket: { ...ticket, readyLineIds: ["combo"] } };
  // The question is whether another ticket's display shows the dish: for the grill that is the
  // bar, though the grill itself is on paper.
  expect(isSharedDish([{ ...grill, ticket }, bar], "grill", "combo")).toBe(true);
  expect(isSharedDish([justOpened, bar], "bar", "combo")).toBe(true);
});

test("a waiter hears of his tickets on which everything waits to be served", () => {
  // `orderId` differs from the "order-1" of the ticket, to show that an alert takes the order from
  // its lines.
  const ready = (id: string) => dish(id, { kitchenStatus: "READY", orderId: "merged" });
  const entries = [
    entry("a", [ready("1"), dish("2", { kitchenStatus: "SERVED" })]),
    entry("b", [ready("3"), dish("4")]),
    { ...entry("c", [ready("5")]), waiterId: "waiter-2" },
    entry("d", [ready("6")], { kind: "VOID" }),
    { ...entry("eaten, then paid", [ready("7")]), paidAt: sentAt },
    {
      ...entry("paid first", [{ ...ready("8"), saleId: "sale-1" }]),
      ...{ waiterId: "waiter-2", paidAt: "2026-07-01T18:59:00.000Z" },
    },
  ];
  const waiting = (minutes: number) =>
    readyAlerts(entries, null, minutesLater(minutes)).map(({ ticketId }) => ticketId);
  // "b" still has a dish to prepare and "d" is a void. "eaten, then paid" was paid at the very
  // moment of its last change, which already counts as eaten. "paid first" was paid a minute
  // before that, so its guest still waits.
  expect(waiting(30)).toEqual(["a", "c", "paid first"]);
  // A line with a `saleId` is given up after more than 30 minutes, so it is there at 30 and gone
  // at 31. The unpaid ones have no such limit.
  expect(waiting(31)).toEqual(["a", "c"]);
  expect(readyAlerts(entries, "waiter-1", minutesLater(1))).toMatchObject([
    { lines: [{ id: "1" }], orderId: "merged" },
  ]);
});

test("each kitchen calls for its own part of a combo, until that was served or eaten", () => {
  const combo = dish("combo", { kitchenStatus: "PREPARING" });
  const done = { readyLineIds: ["combo"] };
  // Puts the same line on two tickets and returns the ids of those that raise an alert. The
  // overrides decide which kitchen is done or dismissed.
  const calls = (grill: Partial<KitchenTicket>, bar: Partial<KitchenTicket>, line = combo) => {
    const entries = [entry("grill", [line], grill), entry("bar", [line], bar)];
    return readyAlerts(entries, null, minutesLater(1)).map(({ ticketId }) => ticketId);
  };
  expect(calls({}, done)).toEqual(["bar"]);
  expect(calls({}, { ...done, dismissedAt: sentAt })).toEqual([]);
  const ready = dish("combo", { kitchenStatus: "READY" });
  // The line is READY for both, but the bar's ticket was dismissed, so only the grill's part still
  // waits to be served.
  expect(calls(done, { ...done, dismissedAt: sentAt }, ready)).toEqual(["grill"]);

  const { ackedAt: _paper, ...onPaper } = entry("bar", [ready]).ticket;
  const byDisplay = entry("grill", [ready]);
  // The paper ticket holds the same READY line, but that came from the grill's display. Without
  // the check for shared dishes the bar would call for it as well.
  const alerts = readyAlerts([byDisplay, { ...byDisplay, ticket: onPaper }], null, minutesLater(1));
  expect(alerts.map(({ ticketId }) => ticketId)).toEqual(["grill"]);

  // The line is still PREPARING; it is the ticket's `readyLineIds` that makes it ready, as of the
  // ticket's own `updatedAt`. Payment at that time counts it as eaten, which removes both the
  // alert and the card.
  const paid = { ...entry("eaten", [combo], done), paidAt: sentAt };
  expect(readyAlerts([paid], null, minutesLater(1))).toEqual([]);
  expect(shown([paid], 1)).toEqual([]);
});

test.each([
  ["Mesa 4", "Mesa 11"],
  ["Mesas 1 + 4", "Mesa 11"],
  ["Mesa 11", undefined],
  ["Mesas 10 + 11", undefined], // they parted when the guests had paid
])("dishes ordered at %s and paid at Mesa 11 go to: %s", (label, table) => {
  const tables = [
    testTable({ id: "table-4", label: "Mesa 4", number: 4 }),
    testTable({ id: "table-11", label: "Mesa 11", number: 11 }),
  ];
  // A joined label that already includes the table of the order isn't a move: "Mesas 10 + 11"
  // gives nothing for table 11, while "Mesas 1 + 4" does.
  expect(movedTo(label, { tableId: "table-11" }, placesOf(tables))).toBe(table);
});

test("dishes of a counter order that got another number go to that one", () => {
  expect(movedTo("Orden 1", { orderNumber: 3 }, [])).toBe("Orden 3");
  expect(movedTo("Orden 3", { orderNumber: 3 }, [])).toBeUndefined();
  expect(movedText({ orderType: "COUNTER", movedTo: "Orden 3" })).toBe("Orden 3");
  expect(movedText({ orderType: "DINE_IN", movedTo: "Mesa 4" })).toBe("en Mesa 4");
});

test("the clock counts minutes beyond the hour", () => {
  // 3,907,900 ms is cut to 3,907 whole seconds, which is 65 minutes and 7 seconds. Minutes don't
  // roll over into hours, and the seconds are padded to two digits.
  expect(formatElapsed(65 * 60_000 + 7_900)).toBe("65:07");
});

/*
 * Pushes changes to the same account from one or several tills and checks which lines, sales and
 * states the backend keeps. Small builders make the rows, the tills push them in a chosen order,
 * and recordsOf reads back what a till can see. The order of the pushes is the point of most
 * tests, because the later push often rests on a state that the earlier one has already changed.
 * The expected quantities follow one idea: a replacing line counts only what it adds to dishes
 * that stay on the account.
 */
import { expect, test } from "vitest";
import type { OpenOrder, OrderLine } from "#core/db/records/salon";
import { describeBackend } from "../../testing/backend/describeBackend";
import { testOrder, testOrderLine } from "../../testing/salonRecords";
import { openTill, openTills, type PushedRow, type TestTill } from "./pushingTill";

/**
 * Serves as the moment of sending, voiding and closing, and as the date of a sale too old to be
 * asked for again.
 */
const at = "2026-07-01T20:00:00.000Z";
const voided = { voidedAt: at, voidedBy: "waiter-1" };
const sent = { kitchenStatus: "SENT", sentAt: at } as const;
/**
 * No row here sends this reason; the backend writes it on a line that adds nothing to what the
 * account already holds.
 */
const again = "Ya estaba en la cuenta";

const order = (fields: Partial<OpenOrder> = {}) => row("openOrders", testOrder(fields));
const line = (id: string, quantity: number, fields: Partial<OrderLine> = {}) =>
  row("orderLines", testOrderLine({ id, quantity, ...fields }));
/** A line that came in place of another one, which it took for so many. */
const after = (id: string, quantity: number, old: string, taken: number, fields = {}) =>
  line(id, quantity, { replacesLineId: old, replacedQuantity: taken, ...fields });

/**
 * Taken once, when the tests are loaded, so that sales made with it count as recent.
 */
const today = new Date().toISOString();
const cancelled = { status: "CANCELLED", cancelledAt: today };
/**
 * The fields come last and can replace the defaults, which voidSale uses to send the same sale as
 * cancelled.
 */
const sale = (id: string, fields: object = {}) => ({
  ...{ entity: "sales", id },
  data: { id, orderId: "order-1", createdAt: today, status: "COMPLETED", ...fields },
});
/**
 * A void is two rows in one push: the cancellation itself, and the sale with its new status.
 */
const voidSale = (till: TestTill, saleId: string) =>
  till.pushAll([
    {
      ...{ entity: "saleCancellations", id: `void-${saleId}` },
      data: { id: `void-${saleId}`, saleId, cancelledAt: today },
    },
    sale(saleId, cancelled),
  ]);

/** As devices push it: the store is the till's own. */
function row(entity: string, { tenantId: _, storeId: __, ...data }: OpenOrder | OrderLine) {
  // The ids of tenant and store are dropped here, so a test that wants to send a storeId has to
  // put it back on the finished row.
  return { entity, id: data.id, data } satisfies PushedRow;
}

describeBackend("An account on several devices", (backend) => {
  /** Everything that a device knows of it. */
  async function recordsOf(till: TestTill) {
    const rows = await till.run<{ id: string; data: Partial<OrderLine & OpenOrder> }>(
      "(select id, data from sync_records where entity <> $1)",
      "tenants",
    );
    // toMatchObject wants a key to exist even where undefined is expected, and stored JSON has no
    // undefined. Without these, expecting "saleId: undefined" would fail on a line that was never
    // paid.
    const absent = { saleId: undefined, closedAt: undefined, voidedAt: undefined };
    return Object.fromEntries(rows.map(({ id, data }) => [id, { ...absent, ...data }]));
  }

  /**
   * One till knows the account with two beers ("a") and changes something; the other one was first with something else.
   */
  async function meet(first: readonly PushedRow[], second: readonly PushedRow[]) {
    const [one, other] = await openTills(backend());
    const [account, beers] = await one.pushAll([order(), line("a", 2)]);
    // Both pushes carry the stamps of the first state, so the second one arrives based on rows
    // that the first may have changed meanwhile. Lines that are new, such as "b", have no stamp.
    const base = new Map([
      ["order-1", account?.updated_at],
      ["a", beers?.updated_at],
    ]);
    const based = (rows: readonly PushedRow[]) =>
      rows.map((each) => ({ ...each, base_updated_at: base.get(each.id) }));
    await one.pushAll(based(first));
    await other.pushAll(based(second));
    return recordsOf(one);
  }

  // Each case has the first push, the second one and what must remain. In the first, 2 beers were
  // sent as "a" and stay; "b" wants 3 in their place and so counts 3 - 2 = 1. Through a further
  // change "c" wants 5 and counts 5 - 2 = 3. With only another note 2 - 2 leaves nothing, and "b"
  // is voided. If both replaced "a" and nobody charged, "b" keeps 3 and "c" adds 4 - 2 = 2.
  test.each<[string, PushedRow[], PushedRow[], object]>([
    [
      "more beers of which the first were sent: only the new one counts",
      [line("a", 2, sent)],
      [line("a", 2, voided), after("b", 3, "a", 2)],
      { a: { kitchenStatus: "SENT" }, b: { quantity: 1 } },
    ],
    [
      "the same through a further change",
      [line("a", 2, sent)],
      [line("a", 2, voided), after("b", 3, "a", 2, voided), after("c", 5, "b", 3)],
      { a: { kitchenStatus: "SENT" }, c: { quantity: 3 } },
    ],
    [
      "another note on what was sent adds nothing",
      [line("a", 2, sent)],
      [line("a", 2, voided), after("b", 2, "a", 2, { note: "heladas" })],
      { a: { kitchenStatus: "SENT" }, b: { quantity: 2, voidReason: again } },
    ],
    [
      "both replaced the same line",
      [line("a", 2, voided), after("b", 3, "a", 2)],
      [line("a", 2, voided), after("c", 4, "a", 2, { createdAt: at })],
      { b: { quantity: 3 }, c: { quantity: 2 } },
    ],
    [
      "both replaced the same line, and the later one was charged",
      [line("a", 2, voided), after("b", 3, "a", 2)],
      [line("a", 2, voided), after("c", 4, "a", 2, { createdAt: at, saleId: "sale-c" })],
      { b: { quantity: 1 }, c: { quantity: 4 } },
    ],
    [
      "what was changed, charged and sent by somebody else is paid",
      [line("a", 2, sent)],
      [line("a", 2, voided), after("b", 3, "a", 2, { saleId: "sale-b" })],
      {
        "order-1": { status: "CLOSED" },
        a: { quantity: 2, saleId: "sale-b" },
        b: { quantity: 1, saleId: "sale-b" },
      },
    ],
    [
      "charged with one beer less than the kitchen got",
      [line("a", 2, sent)],
      [line("a", 2, voided), after("b", 1, "a", 2, { saleId: "sale-b" })],
      { a: { quantity: 1, saleId: "sale-b" }, b: { saleId: undefined, voidReason: again } },
    ],
    [
      "both charged it, one of them with a beer more: no sale is forgotten",
      [line("a", 2, { saleId: "sale-a" })],
      [line("a", 2, voided), after("b", 3, "a", 2, { saleId: "sale-b" })],
      {
        a: { quantity: 2, saleId: "sale-a", extraSaleIds: ["sale-b"] },
        b: { quantity: 1, saleId: "sale-b" },
      },
    ],
    [
      "both charged it, one of them with a beer less",
      [line("a", 2, { saleId: "sale-a" })],
      [line("a", 2, voided), after("b", 1, "a", 2, { saleId: "sale-b" })],
      {
        a: { quantity: 1, saleId: "sale-a", extraSaleIds: ["sale-b"] },
        b: { quantity: 1, saleId: "sale-a", releasedSaleIds: ["sale-b"] },
      },
    ],
    [
      "both replaced the same line, and both charged theirs",
      [line("a", 2, voided), after("b", 3, "a", 2, { saleId: "sale-b" })],
      [line("a", 2, voided), after("c", 4, "a", 2, { createdAt: at, saleId: "sale-c" })],
      {
        a: { quantity: 2, saleId: "sale-c", extraSaleIds: ["sale-b"], voidedAt: undefined },
        b: { quantity: 1, saleId: "sale-b" },
        c: { quantity: 2, saleId: "sale-c" },
      },
    ],
    [
      "a beer more on an account that was charged and closed: it alone is owed",
      [line("a", 2, { saleId: "sale-a" }), order({ status: "CLOSED", closedAt: at })],
      [line("a", 2, voided), after("b", 3, "a", 2)],
      {
        "order-1": { status: "OPEN", closedAt: undefined, reopenedAt: expect.any(String) },
        a: { saleId: "sale-a" },
        b: { quantity: 1 },
      },
    ],
  ])("%s", async (_case, first, second, expected) => {
    // With sales the sum works alike: "b" charged for 3 pays the 2 sent beers as "a" and 1 as "b".
    // Charged for 1 it leaves "a" at 1, and "b" is voided. If sale-a paid 2 and sale-b only 1 of
    // them, "a" is the beer that both paid and "b" the one that sale-a paid alone. Fields that a
    // case doesn't name aren't checked.
    expect(await meet(first, second)).toMatchObject(expected);
  });

  test("the old line's void may come with the next part of a push", async () => {
    const [till] = await openTills(backend());
    await till.pushAll([order(), line("a", 2)]);
    // The old line is still open at this moment, beside the one that replaces it. Once its void
    // arrives, the new line has to stand with its full 2.
    await till.push(after("b", 2, "a", 2, { note: "heladas" }));
    await till.push(line("a", 2, voided));
    expect(await recordsOf(till)).toMatchObject({
      a: { voidedAt: expect.any(String) },
      b: { quantity: 2, voidedAt: undefined },
    });
  });

  test("whoever changed a line before he heard that it counts less changes only that", async () => {
    const [one, other] = await openTills(backend());
    await one.pushAll([order(), line("a", 2, sent)]);
    // The till wanted 3, but 2 were sent and stay as "a", so the answer to its second row says 1.
    const [, answer] = await other.pushAll([line("a", 2, voided), after("b", 3, "a", 2)]);
    expect(answer?.data).toMatchObject({ quantity: 1 });
    // The till goes on with the 3 it knew: "c" wants 4 in place of 3. On the account that is 2 as
    // "a" and 4 - 2 = 2 as "c".
    await other.pushAll([after("b", 3, "a", 2, voided), after("c", 4, "b", 3)]);
    expect((await recordsOf(one)).c).toMatchObject({ quantity: 2 });
  });

  test("whoever charged a line before he heard that it counts less pays what stands beside it", async () => {
    const [one, other] = await openTills(backend());
    await one.pushAll([order(), line("a", 2, sent)]);
    await other.pushAll([line("a", 2, voided), after("b", 3, "a", 2)]);
    // Pushed with 3 although 1 is stored. The sale covers both lines, 2 as "a" and 1 as "b", so
    // nothing is owed and the account closes.
    await other.push(after("b", 3, "a", 2, { saleId: "sale-b" }));
    expect(await recordsOf(one)).toMatchObject({
      "order-1": { status: "CLOSED" },
      a: { quantity: 2, saleId: "sale-b" },
      b: { quantity: 1, saleId: "sale-b" },
    });
  });

  test("a till that charged more than there was pays for what is added later", async () => {
    const [till] = await openTills(backend());
    const sale = { saleId: "sale" };
    // The till charged 1 + 3 = 4 where the account held only 3, because "b" already included "a".
    // "c" then wants 4, one more than there was, and that one is paid already.
    await till.pushAll([
      order(),
      line("a", 1, { ...sent, ...sale }),
      after("b", 3, "a", 1, sale), // it showed both
      after("c", 4, "b", 3),
    ]);
    expect(await recordsOf(till)).toMatchObject({
      "order-1": { status: "CLOSED" },
      c: { voidReason: again },
    });
  });

  // Before the void both sales pay the 2 beers of "a", and only sale-b pays the third one, "b".
  // Without sale-a, sale-b pays everything; without sale-b, "a" stays paid by sale-a and "b" is
  // owed again.
  test.each([
    ["sale-a", { a: { saleId: "sale-b" }, b: { quantity: 1, saleId: "sale-b" } }],
    ["sale-b", { a: { saleId: "sale-a" }, b: { quantity: 1, saleId: undefined } }],
  ])(
    "two tills charged a dish, one of them with a beer more, and %s is voided: the other one pays what it paid",
    async (voidedId, expected) => {
      const [one, other] = await openTills(backend());
      await one.pushAll([order(), line("a", 2)]);
      await one.pushAll([sale("sale-a"), line("a", 2, { saleId: "sale-a" })]);
      // The sale goes ahead of the lines that name it.
      await other.pushAll([
        ...[sale("sale-b"), line("a", 2, voided)],
        after("b", 3, "a", 2, { saleId: "sale-b" }),
      ]);
      await voidSale(one, voidedId);
      expect(await recordsOf(one)).toMatchObject(expected);
    },
  );

  test("of two sales that paid a dish, the one that also paid what was added to it can stay alone", async () => {
    const [one, other] = await openTills(backend());
    await one.pushAll([order(), line("a", 1)]);
    const changed = [line("a", 1, voided), after("b", 2, "a", 1)];
    await one.pushAll(changed);
    await other.pushAll([line("a", 1, sent)]); // has heard of no change: the new line counts what it adds
    const paid = { saleId: "sale-b" };
    // The second till shows two lines of 1. Its "b" takes 0 of "a", since what "a" covers has
    // already been subtracted from it.
    await other.pushAll([
      ...[sale("sale-b"), line("a", 1, { ...sent, ...paid })],
      after("b", 1, "a", 0, paid),
    ]);
    // The first till still shows one line of 2 in place of "a" and charges that. It is the same
    // two dishes, so each sale has paid for all of them.
    await one.pushAll([
      ...[sale("sale-a"), line("a", 1, voided)],
      after("b", 2, "a", 1, { saleId: "sale-a" }),
    ]);
    // Nothing is owed afterwards: sale-a takes over both lines and the account stays closed.
    await voidSale(one, "sale-b");
    expect(await recordsOf(one)).toMatchObject({
      "order-1": { status: "CLOSED" },
      a: { saleId: "sale-a" },
      b: { saleId: "sale-a" },
    });
  });

  test("a dish is owed again once its sale is void, whatever somebody had added to it and charged meanwhile", async () => {
    const [one, other] = await openTills(backend());
    await one.pushAll([order(), sale("sale-a"), line("a", 1, { saleId: "sale-a" })]);
    // Two changes in one push: "b" raises the dish to 2, "c" only adds a note. The paid "a" stays
    // with 1, which leaves 2 - 1 = 1 for "c".
    await other.pushAll([
      line("a", 1, voided),
      ...[after("b", 2, "a", 1, voided), after("c", 2, "b", 2, { note: "heladas" })],
    ]);
    // Charges just that remaining 1, so voiding sale-a must bring back "a" alone and leave "c"
    // with its own sale.
    const added = after("c", 1, "b", 1, { saleId: "sale-c" });
    await other.pushAll([sale("sale-c"), added]);
    await voidSale(one, "sale-a");
    expect(await recordsOf(one)).toMatchObject({
      a: { quantity: 1, saleId: undefined, voidedAt: undefined },
      c: { quantity: 1, saleId: "sale-c" },
    });
  });

  test("a sale of today or this evening that was voided pays nothing, whichever arrives first: its void or its dishes", async () => {
    const [one, other] = await openTills(backend());
    // Depending on the hour this is still yesterday, and it must count as recent all the same.
    const elevenHoursAgo = new Date(Date.now() - 11 * 3_600_000).toISOString();
    await one.pushAll([
      sale("sale-a"),
      sale("evening", { createdAt: elevenHoursAgo }),
      sale("old", { createdAt: at }),
    ]);
    // Here the voids come first and the dishes that name the sales only afterwards; sale-c further
    // down takes the opposite order.
    for (const id of ["sale-a", "evening", "old"]) await voidSale(other, id);
    // The account arrives as closed but has to open again, because "a" and "c" lose their sales.
    // "b" keeps the old one and counts as paid.
    await one.pushAll([
      order({ status: "CLOSED", closedAt: today }),
      line("a", 2, { saleId: "sale-a" }),
      line("b", 1, { saleId: "old" }), // nobody asks for it any more
      line("c", 1, { saleId: "evening" }),
    ]);
    expect(await recordsOf(one)).toMatchObject({
      "order-1": { status: "OPEN", reopenedAt: expect.any(String) },
      a: { saleId: undefined, releasedSaleIds: ["sale-a"] },
      b: { saleId: "old" },
      c: { saleId: undefined, releasedSaleIds: ["evening"] },
    });

    const paid = { saleId: "sale-c" };
    // Paying "a" and "c" is enough to close the account, since "b" was never owed.
    await one.pushAll([sale("sale-c"), line("a", 2, paid), line("c", 1, paid)]);
    expect(await recordsOf(one)).toMatchObject({ "order-1": { status: "CLOSED" } });
    await voidSale(other, "sale-c");
    // A released sale is added to those before it, so the line remembers both.
    expect(await recordsOf(one)).toMatchObject({
      "order-1": { status: "OPEN" },
      a: { saleId: undefined, releasedSaleIds: ["sale-a", "sale-c"] },
    });
  });

  test("of two devices that sent a dish the kitchen hears the first, and every void", async () => {
    const [one, other] = await openTills(backend());
    // The fields come last, so a ticket is told from a void only by what the test passes.
    const ticket = (id: string, fields: object) => ({
      entity: "kitchenTickets",
      id,
      data: { id, orderId: "order-1", lineIds: ["a"], ...fields },
    });
    const late = { ...sent, sentAt: "2026-07-01T20:00:01.000Z" };
    const [, beers] = await one.pushAll([order(), line("a", 2)]);
    // Both tills send the dish with the same stamp, so each of them had last seen it unsent.
    const base_updated_at = beers?.updated_at;
    await one.pushAll([{ ...line("a", 2, sent), base_updated_at }, ticket("first", sent)]);
    await other.pushAll([
      { ...line("a", 2, late), base_updated_at },
      ticket("second", late),
      ticket("void", { kind: "VOID", sentAt: "2026-07-01T20:01:00.000Z" }),
    ]);
    // The later ticket is kept but loses its line, so the kitchen doesn't cook "a" twice. The void
    // comes from the same later till and keeps its line.
    expect(await recordsOf(one)).toMatchObject({
      first: { lineIds: ["a"] },
      second: { lineIds: [] },
      void: { lineIds: ["a"] },
    });
  });

  test("a merged account without dishes stays void, the paid rest of one is closed", async () => {
    const [till] = await openTills(backend());
    // The states sent for both accounts are wrong on purpose. "order-1" comes as void but holds an
    // open dish and has to be open; "order-2" comes as open, but its lines are paid or voided, and
    // it gets a closedAt that nobody sent.
    await till.pushAll([
      order({ status: "VOID", closedAt: at }),
      order({ id: "order-2" }),
      line("a", 2),
      line("b", 1, { orderId: "order-2", saleId: "sale-b" }),
      line("c", 1, { orderId: "order-2", ...voided }),
    ]);
    expect(await recordsOf(till)).toMatchObject({
      "order-1": { status: "OPEN" },
      "order-2": { status: "CLOSED", closedAt: expect.any(String) },
    });
    // An unpaid dish that comes over opens the closed account again.
    await till.push(line("a", 2, { orderId: "order-2" }));
    expect(await recordsOf(till)).toMatchObject({ "order-2": { status: "OPEN" } });
  });

  test("a dish that went over to another account waits for that one, and the first ends empty", async () => {
    const [till] = await openTills(backend());
    await till.pushAll([order(), line("a", 2)]);
    // The backend doesn't know "order-2" yet. The line is answered with a reason instead of data
    // and stays where it was, so "order-1" still has a dish and can't become void, although this
    // push says so.
    const [moved] = await till.pushAll([
      line("a", 2, { orderId: "order-2" }),
      order({ status: "VOID", closedAt: at, mergedInto: "order-2" }),
    ]);
    expect(moved).toMatchObject({ data: null, reason: "PHOTO" });
    expect(await recordsOf(till)).toMatchObject({ "order-1": { status: "OPEN" } });
    // With its account there, the line goes through on the second try. "order-1" isn't sent again
    // and still ends as void.
    await till.pushAll([order({ id: "order-2" }), line("a", 2, { orderId: "order-2" })]);
    expect(await recordsOf(till)).toMatchObject({
      ...{ "order-1": { status: "VOID" }, "order-2": { status: "OPEN" } },
      a: { orderId: "order-2" },
    });
  });

  test("nobody hides an account from the devices of its store", async () => {
    const [till] = await openTills(backend());
    const { data: seen } = await till.push(order());
    for (const storeId of ["en otra parte", null]) {
      // Set on the finished row, because the builder takes the storeId out. Both a foreign store
      // and none at all must come back as the till's own.
      const hidden = { ...order(), data: { ...order().data, storeId } };
      expect(await till.push(hidden)).toMatchObject({ data: { storeId: seen?.tenantId } });
    }
  });

  test("what can't be read is refused, and spoils nothing where it is stored already", async () => {
    const [store = ""] = await backend().addBusiness();
    const till = await openTill(backend(), store);
    const ticket = { id: "ticket", orderId: "order-1", sentAt: at };
    // A quantity that is text, line ids that are no list, and an amount below zero. Each gets an
    // error of its own and no data.
    const unreadable = [
      { ...line("x", 1), data: { ...line("x", 1).data, replacedQuantity: "a" } },
      { entity: "kitchenTickets", id: "ticket", data: { ...ticket, lineIds: "x" } },
      { entity: "cashMovements", id: "m", data: { id: "m", type: "IN", amount: -100 } },
    ];
    for (const { data, error } of await till.pushAll(unreadable)) {
      expect([data, error]).toEqual([null, expect.any(String)]);
    }

    const [dish, comanda] = unreadable;
    const replaced = { ...dish?.data, id: "x", replacesLineId: "a", orderId: "order-1" };
    // Written past the push, which would refuse it. It replaces "a" like "b" and "c" below, so
    // reckoning what they add meets its unreadable quantity.
    await backend().addRecord(store, "orderLines", replaced);
    await backend().addRecord(store, "kitchenTickets", { id: "ticket", ...comanda?.data });
    await till.pushAll([
      ...[line("a", 2, voided), after("b", 3, "a", 2), after("c", 4, "a", 2, { createdAt: at })],
      order({ status: "CLOSED", closedAt: at }),
    ]);
    // The account was sent as closed, but "b" and "c" are unpaid, so it must be reckoned as open
    // despite the bad records.
    expect(await recordsOf(till)).toMatchObject({ "order-1": { status: "OPEN" } });
    const noted = {
      entity: "kitchenTickets",
      id: "ticket",
      data: { ...comanda?.data, ackedAt: at },
    };
    // The line ids are as unreadable as in the ticket refused above, but this one is stored
    // already, so noting on it that it was seen still works.
    expect(await till.push(noted)).toMatchObject({ data: { ackedAt: at }, error: null });
  });

  test("the second counter order with a number gets the next free one of its day, unless it is on paper", async () => {
    const [one, other] = await openTills(backend());
    const numbered = (id: string, orderNumber: number, openedAt: string, fields = {}) =>
      order({ id, type: "COUNTER", orderNumber, openedAt, ...fields });
    const night = "2026-07-02T04:59:00.000Z"; // 23:59 in Lima
    // Takes 12 and 13, so the next counter order that also asks for 12 has to get 14.
    await one.pushAll([numbered("a", 12, night), numbered("b", 13, night)]);
    // "c" is moved to 14. "d" keeps 12 although "a" has it too, because its line has gone to the
    // kitchen; that line comes before its order, so the backend must find it by the order's id.
    await other.pushAll([
      numbered("c", 12, night),
      line("sent", 1, { orderId: "d", ...sent }),
      numbered("d", 12, night),
    ]);
    const nextDay = "2026-07-02T05:00:00.000Z";
    // One minute later it is another day in Lima. "paid" is closed, so its 1 is free for "e",
    // while open orders of the night before still hold their numbers.
    await one.pushAll([
      numbered("paid", 1, night, { status: "CLOSED", closedAt: nextDay }),
      numbered("e", 1, nextDay),
      numbered("f", 11, nextDay),
      numbered("g", 12, nextDay), // "a" still waits, and so do 13 and 14
    ]);
    expect(await recordsOf(one)).toMatchObject({
      a: { orderNumber: 12 },
      c: { orderNumber: 14 },
      d: { orderNumber: 12 },
      e: { orderNumber: 1 },
      g: { orderNumber: 15 },
    });
  });

  test("what can't be read spoils no push", async () => {
    const [till] = await openTills(backend());
    // Holds an opening time that is no date, two lines that replace each other, and "z" that hangs
    // on that circle. Whoever follows the replaced lines back has to come to an end here.
    const answers = await till.pushAll([
      order({ id: "broken", orderNumber: 1, openedAt: "ayer" }),
      order({ status: "CLOSED" }),
      line("a", 2),
      order({ id: "circle" }),
      ...["x", "y"].map((id) =>
        after(id, 2, id === "x" ? "y" : "x", 1, {
          ...voided,
          voidAuthorizedBy: "boss",
          orderId: "circle",
        }),
      ),
      after("z", 2, "x", 1, { orderId: "circle", saleId: "sale" }),
    ]);
    expect(answers.every(({ rejected }) => !rejected)).toBe(true);
    // The order comes before its unpaid line in the push, yet its answer already says open, so the
    // state is reckoned with the line that follows.
    expect(answers[1]?.data).toMatchObject({ status: "OPEN" });
  });
});

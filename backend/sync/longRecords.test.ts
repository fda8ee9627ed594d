/*
 * Pushes rows with very long lists through one till and checks that the time grows roughly with
 * their length, and that a list past its limit is refused without harm to the other rows of the
 * same push. Before each test a new shop gets a till and the open order "mesa", to which the
 * tickets and dishes below belong. Small helpers number the ids and build the rows; the tests then
 * read the answers, which come back in the order of the rows.
 */
import { beforeEach, expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { measured } from "../../testing/measured";
import { openTill, type PushedRow, type TestTill } from "./pushingTill";

const at = "2026-07-01T15:00:00.000Z";
const texts = (count: number, start = "a") =>
  Array.from({ length: count }, (_, index) => `${start}${index}`);

const row = (entity: string, id: string, fields: object = {}): PushedRow => ({
  entity,
  id,
  data: { id, ...fields },
});

// All shops wait for a push on the embedded database.
describeBackend("Long records", (backend) => {
  let till: TestTill;

  beforeEach(async () => {
    const [store = ""] = await backend().addBusiness();
    till = await openTill(backend(), store);
    await till.push(row("openOrders", "mesa", { status: "OPEN", openedAt: at }));
  });

  // One total and as many moves of -1 that add up to it, a millisecond apart: sold(3) says -3 and
  // has moves at .000, .001 and .002. The op_id is the same for any count.
  const sold = (count: number, id = "pan") => ({
    ...row("products", id, { currentStock: 0 }),
    stock_deltas: {
      ...{ currentStock: -count, op_id: "semana" },
      moves: texts(count).map((_, index) => [
        new Date(Date.parse(at) + index).toISOString(),
        -1,
        null,
      ]),
    },
  });

  const taken = { type: "OUT", shiftId: "turno", cashierName: "Rosa", authorizedBy: "Elena" };

  // How many are few, and what a till pushes of as many.
  test.for<[string, number, (count: number, attempt: string) => PushedRow[]]>([
    [
      "a list",
      15_000,
      (count, attempt) => [row("customers", `${count}`, { tags: texts(count, attempt) })],
    ],
    ["the moves of a product", 5000, (count) => [sold(count, `${count}`)]],
    [
      "the sales of a dish",
      8000,
      (count) => {
        // The second list starts with "b", so that no sale is in both.
        const released = { extraSaleIds: texts(count), releasedSaleIds: texts(count, "b") };
        return [row("orderLines", `${count}`, released)];
      },
    ],
    [
      "cash that was taken out in somebody's name",
      250,
      (count) => texts(count, `${count}-`).map((id) => row("cashMovements", id, taken)),
    ],
  ])(
    "four times as much doesn't take sixteen times as long: %s",
    measured,
    async ([_what, few, rowsOf]) => {
      // The ids are made from the count, so a new count starts with records that aren't stored
      // yet. The second attempt then meets the stored ones and times their merge too; for tags it
      // replaces the whole list, a0 by b0 and so on.
      const timeOf = async (count: number) => {
        const startedAt = performance.now();
        for (const attempt of ["a", "b"]) {
          // A refused row could be answered quickly and would make the time worthless.
          expect((await till.pushAll(rowsOf(count, attempt))).filter(({ error }) => error)).toEqual(
            [],
          );
        }
        return performance.now() - startedAt;
      };
      // One less than `few`, because the same count would store the very records that the next
      // line has to find new.
      await timeOf(few - 1); // the database has read its functions
      const timeOfFew = await timeOf(few);
      // Linear work takes about 4 times as long and quadratic work about 16 times; 10 lies between
      // them and leaves room for a slow moment.
      expect(await timeOf(4 * few)).toBeLessThan(10 * timeOfFew);
    },
  );

  test("what was sold in a long week counts once", async () => {
    await till.push(row("products", "pan", { currentStock: 5000 }));
    await till.push(sold(3000));
    // The same op_id with a larger total replaces the first one: 5000 - 3001 = 1999, where
    // counting both would give -1001.
    expect(await till.push(sold(3001))).toMatchObject({ data: { currentStock: 1999 } });
  });

  test("a ticket or a sale without end is refused alone", async () => {
    const ticket = (count: number) => ({ orderId: "mesa", sentAt: at, lineIds: texts(count) });
    const items = texts(1000).map((id) => ({ id }));
    // Every limit is tried from both sides, 501 and 500 dishes, 1001 and 1000 lines. The 3000
    // items of the inventory pass, so the limit of a sale isn't one for all lists of items.
    const answers = await till.pushAll([
      row("kitchenTickets", "larga", ticket(501)),
      row("kitchenTickets", "buena", ticket(500)),
      row("sales", "larga", { items: [...items, {}] }),
      row("sales", "buena", { items }),
      row("physicalInventorySessions", "todo", { items: [...items, ...items, ...items] }),
    ]);
    expect(answers.map(({ error }) => error)).toEqual([
      expect.stringContaining("hasta 500 platos"),
      null,
      expect.stringContaining("hasta 1000 líneas"),
      null,
      null,
    ]);
  });

  test("nobody makes an account endless, and what is on it goes on", async () => {
    const dish = (id: string, fields: object = {}) =>
      row("orderLines", id, { orderId: "mesa", quantity: 1, createdAt: at, ...fields });
    const errorOf = async (pushed: PushedRow) => (await till.push(pushed)).error;
    const change = { replacesLineId: "ceviche", replacedQuantity: 1 };
    await till.pushAll([
      dish("ceviche", { voidedAt: at }),
      ...texts(20).map((id) => dish(id, change)),
    ]);
    expect(await errorOf(dish("otra", change))).toContain("demasiados equipos");

    // With the 20 replacements these make 1000 dishes that aren't void; the ceviche is void and
    // "otra" was refused.
    await till.pushAll(texts(980, "b").map((id) => dish(id)));
    expect(await errorOf(dish("una más"))).toContain("está llena");
    expect(await errorOf(dish("una más", { orderId: "otra mesa" }))).toBeNull();
    expect(await errorOf(dish("una más"))).toContain("está llena"); // nor is one moved there
    // b1 is on the full account already, so a change of it adds nothing.
    expect(await errorOf(dish("b1", { kitchenStatus: "SENT" }))).toBeNull();
  });
});

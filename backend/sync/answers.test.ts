/*
 * Pushes records to the backend and checks its answers: the contents that now hold, whether the
 * row was refused, and for what reason. Before each test two tills get a stored bread, and the
 * time of that version, `base_updated_at`, tells the backend what a later change started from. In
 * the table the other till acts first and this one second, both from that same version. The tests
 * after it cover batches, a till's own deletion and tills that push in parallel, partly by reading
 * the stored rows.
 */
import { beforeEach, expect, test } from "vitest";
import { trackedEntities } from "#core/db/syncedEntities";
import { describeBackend } from "../../testing/backend/describeBackend";
import { type Answer, openTill, openTills, type PushedRow, type TestTill } from "./pushingTill";

/**
 * The table's expected values are worked out from these by hand, so a change here must be carried
 * through there: a stock of 10 moved by -2 is expected as 8, and one moved by -0.1 and -0.2 as
 * 9.7.
 */
const bread = { id: "pan", name: "Pan", price: 0.5, currentStock: 10 };
const pushBread = (fields: object): PushedRow => ({
  entity: "products",
  id: "pan",
  data: { ...bread, ...fields },
});
/**
 * The move says by how much the stock changed, apart from the total in `data`. Its `op_id` tells
 * one move from another, so the case in which both tills sell names the other till's move "otra";
 * under one id the two could pass for the same sale sent twice.
 */
const move = (currentStock: number, op_id = "venta") => ({
  stock_deltas: { currentStock, op_id },
});
const deletion: PushedRow = { entity: "products", id: "pan", deleted: true };
/**
 * Goes out with `isOfflineSynced` false and is expected back with true: the stored contents may
 * differ from those sent even where nobody else changed anything.
 */
const sale = { id: "venta", status: "COMPLETED", totalAmount: 5, isOfflineSynced: false };
/**
 * The answer to a row that could not be stored at all. A deletion that loses against an edit is
 * also `rejected`, but brings the surviving contents along, so it can't use this.
 */
const refusal = { data: null, updated_at: null, deleted_at: null, rejected: true };

describeBackend("Answers to pushed records", (backend) => {
  let till: TestTill;
  let otherTill: TestTill;
  /** The version of the bread that both tills start from. */
  let base_updated_at: string;

  beforeEach(async () => {
    [till, otherTill] = await openTills(backend());
    // The first push has no version to start from and sends no base; the time in its answer
    // becomes the base for the tests.
    ({ updated_at: base_updated_at } = await till.push(pushBread({})));
  });

  // What the other till did meanwhile, what this one pushes, and what it hears.
  test.for<[string, PushedRow[], PushedRow, object]>([
    [
      "a new record",
      [],
      { entity: "sales", id: "venta", data: sale },
      {
        data: { ...sale, isOfflineSynced: true },
        rejected: false,
        reason: null,
      },
    ],
    ["an edit", [], pushBread({ price: 1 }), { data: { ...bread, price: 1 }, reason: null }],
    [
      "edits of two fields",
      [pushBread({ name: "Pan francés" })],
      pushBread({ price: 1 }),
      {
        data: { ...bread, name: "Pan francés", price: 1 },
        rejected: false,
        reason: "MERGED",
      },
    ],
    [
      "a field that was removed",
      [],
      { ...pushBread({}), data: { id: "pan", currentStock: 10 } },
      {
        data: { id: "pan", currentStock: 10 },
      },
    ],
    [
      "stock that only this till moved",
      [],
      { ...pushBread({ currentStock: 8 }), ...move(-2) },
      {
        data: { ...bread, currentStock: 8 },
        reason: null,
      },
    ],
    [
      "stock that both moved",
      [{ ...pushBread({ currentStock: 9.9 }), ...move(-0.1, "otra") }],
      { ...pushBread({ currentStock: 9.8 }), ...move(-0.2) },
      { data: { ...bread, currentStock: 9.7 }, reason: "MERGED" },
    ],
    [
      "stock without a move",
      [],
      pushBread({ currentStock: 99 }),
      { data: bread, reason: "MERGED" },
    ],
    ["a deletion", [], deletion, { data: null, deleted_at: expect.any(String), rejected: false }],
    [
      "a deletion of what was sold meanwhile",
      [{ ...pushBread({ currentStock: 9, updatedAt: "x" }), ...move(-1) }],
      deletion,
      { data: null, deleted_at: expect.any(String), rejected: false },
    ],
    [
      "a deletion of what was edited meanwhile",
      [pushBread({ price: 2 })],
      deletion,
      {
        data: { ...bread, price: 2 },
        deleted_at: null,
        rejected: true,
        reason: null,
      },
    ],
    [
      "a sale of what was deleted",
      [deletion],
      { ...pushBread({ currentStock: 9 }), ...move(-1) },
      {
        data: null,
        deleted_at: expect.any(String),
        rejected: true,
        reason: "REVIVE",
      },
    ],
    [
      "an edit of what was deleted",
      [deletion],
      pushBread({ price: 2 }),
      {
        data: { ...bread, price: 2 },
        deleted_at: null,
        rejected: false,
      },
    ],
    [
      "an unknown kind of record",
      [],
      { entity: "syncQueue", id: "x", data: { id: "x" } },
      {
        ...refusal,
        reason: "ROW_ERROR",
        error: "La nube no guarda este tipo de registro.",
      },
    ],
    [
      "contents of another record",
      [],
      { ...pushBread({}), id: "torta" },
      { ...refusal, reason: "ROW_ERROR" },
    ],
    [
      "contents of another store",
      [],
      pushBread({ tenantId: "otra" }),
      { ...refusal, reason: "ROW_ERROR" },
    ],
    [
      "another business's store",
      [],
      { ...pushBread({}), tenant_id: "otra" },
      {
        ...refusal,
        reason: "ROW_ERROR",
        error: "Este equipo no está autorizado para esa tienda.",
      },
    ],
    [
      "a move that is no number",
      [],
      { ...pushBread({}), ...move("dos" as never) },
      {
        ...refusal,
        reason: "ROW_ERROR",
        error: "La nube no pudo guardar este registro.",
      },
    ],
  ])("%s", async ([, meanwhile, row, answer]) => {
    // The other till's rows get the same base as the row that follows, so the backend meets two
    // changes of one version and not a chain. Where both moved stock, 10 - 0.1 - 0.2 has to come
    // out as exactly 9.7; in JavaScript numbers 9.9 - 0.2 is 9.700000000000001 and would not
    // match.
    await otherTill.pushAll(meanwhile.map((other) => ({ ...other, base_updated_at })));
    expect(await till.push({ ...row, base_updated_at })).toMatchObject(answer);
  });

  test("every kind of record that devices send is stored", async () => {
    const [store = ""] = await backend().addBusiness();
    const boss = await openTill(backend(), store, { manager: { role: "ADMIN" } });
    const rows = trackedEntities.map((entity) => {
      // The record of a store goes under the store's own id, while the other kinds can share "uno"
      // because records are told apart by entity as well as id.
      const id = entity === "tenants" ? store : "uno";
      return { entity, id, data: { id, ...(entity === "saleItems" && { saleId: "uno" }) } };
    });
    const answers = await boss.pushAll(rows);
    // Answers are matched to rows by position. A missing answer counts as refused too, since
    // undefined is not false, and the failure then shows the rows concerned.
    const refused = rows.filter((_, index) => answers[index]?.rejected !== false);
    expect(refused).toEqual([]);
  });

  test("one row that can't be stored fails no other", async () => {
    const customer = (id: string) => ({ entity: "customers", id, data: { id } });
    // An array is no record contents, so "b" fails between two good rows. That shows that neither
    // the row before it is undone nor the one after it skipped.
    const rows = [customer("a"), { ...customer("b"), data: [] }, customer("c")];
    const answers = await till.pushAll(rows);
    expect(answers.map(({ reason }) => reason)).toEqual([null, "ROW_ERROR", null]);
    expect(
      await till.run("(select id from sync_records where entity = $1 order by id)", "customers"),
    ).toEqual([{ id: "a" }, { id: "c" }]);
  });

  test("a device that sends what it deleted itself has made it anew", async () => {
    await till.push({ ...deletion, base_updated_at });
    // No base is sent, and the stock of 4 holds although no move explains it. For a bread that
    // still exists the table expects the opposite: 99 without a move leaves the 10 in place.
    expect(await till.push(pushBread({ currentStock: 4 }))).toMatchObject({
      data: { ...bread, currentStock: 4 },
      deleted_at: null,
      rejected: false,
    });
  });

  test("every row of a store gets a time of its own, written alike everywhere", async () => {
    const rows = Array.from({ length: 20 }, (_, index) => ({
      entity: "customers",
      id: `${index}`,
      data: { id: `${index}` },
    }));
    // Both tills write ten different customers at the same moment, which is when two rows could
    // most easily get the same time.
    const pushes = await Promise.all([
      till.pushAll(rows.slice(10)),
      otherTill.pushAll(rows.slice(0, 10)),
    ]);
    const answered = pushes.flat().map(({ updated_at }) => updated_at);
    const stored = await till.run<Answer>(
      "(select * from sync_records where entity = $1 order by updated_at)",
      "customers",
    );
    const times = stored.map(({ updated_at }) => updated_at);
    expect(new Set(times).size).toBe(20);
    // `sort` compares text, whereas the query ordered by time. The lists agree only if the times
    // are written in a form whose text order is their time order, and if answers and stored rows
    // write them the same way.
    expect(times).toEqual(answered.sort());
  });

  test("tills that push at the same moment lose nothing", async () => {
    const [store = "", branch = ""] = await backend().addBusiness({ branches: 1 });
    const bread = (tenant_id: string): PushedRow => ({
      tenant_id,
      entity: "products",
      id: "pan",
      data: { id: "pan", currentStock: 40 },
    });
    const sellTwenty = async (seller: TestTill, stores: string[]) => {
      for (let sold = 1; sold <= 20; sold++) {
        // The number within the id makes each sale a move of its own. One push uses the same id
        // for both stores, whose stocks are counted apart.
        const stock_deltas = { currentStock: -1, op_id: `${seller.deviceId} ${sold}` };
        await seller.pushAll(stores.map((store) => ({ ...bread(store), stock_deltas })));
      }
    };
    const main = await openTill(backend(), store);
    const other = await openTill(backend(), branch);
    await main.pushAll([store, branch].map(bread));
    // The sellers name the stores in opposite order. If each push locked its rows in the order
    // given, one could hold the first store's bread and wait for the second while the other did
    // the reverse.
    await Promise.all([sellTwenty(main, [store, branch]), sellTwenty(other, [branch, store])]);

    for (const tenant_id of [store, branch]) {
      const [version] = await main.run<Answer>(
        "(select data from sync_records where entity = 'products' and tenant_id = $1)",
        tenant_id,
      );
      // Each store's bread starts at 40 and loses 20 to each seller: 40 - 20 - 20 = 0. The pushed
      // contents say 40 every time, so only the moves can bring it down, and a single lost one
      // would leave 1.
      expect(version?.data).toMatchObject({ currentStock: 0 });
    }
  });
});

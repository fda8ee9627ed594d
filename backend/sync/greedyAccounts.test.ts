/*
 * Checks that no account, device or store can make the backend work or send so much that others
 * have to wait. Some tests time a push against a usual one of the same size, others look at a
 * query plan or at how many rows come in one page. Each starts with a new store and one till; bulk
 * data is mostly written straight into the database, past the push, to set up amounts quickly. The
 * last test also runs whole syncs, to show that limits on size still let each device get
 * everything.
 */
import { beforeEach, expect, test } from "vitest";
import { countPendingChanges } from "#core/sync/pushPlan";
import { describeBackend } from "../../testing/backend/describeBackend";
import { deviceHeaders, type TestDevice } from "../../testing/backend/testBackend";
import { measured } from "../../testing/measured";
import { openTill as openSyncedTill } from "../../testing/sync/testTill";
import { runAsCaller } from "../server/tables/caller";
import { parseSelect } from "../server/tables/selectQuery";
import { openTill, type PushedRow, type TestTill } from "./pushingTill";

// What one account makes long, all others wait for: on the embedded database one statement runs after the other.

const at = "2026-07-01T15:00:00.000Z";

describeBackend("One account keeps nobody waiting", (backend) => {
  let store: string;
  let till: TestTill;

  beforeEach(async () => {
    [store = ""] = await backend().addBusiness();
    till = await openTill(backend(), store);
  });

  const row = (entity: string, id: string, fields: object = {}): PushedRow => ({
    entity,
    id,
    data: { id, ...fields },
  });

  // Sets how long the backend may spend on settling accounts while `run` works. The setting
  // belongs to the whole database, so it goes back to one minute even when `run` fails; otherwise
  // later tests would run with the short time.
  async function withSettlingTime<Result>(time: string, run: () => Promise<Result>) {
    const set = (value: string) =>
      backend().database.query("update private.settings set settling_time = $1::interval", [value]);
    await set(time);
    return run().finally(() => set("1 minute"));
  }

  async function timeOf(run: () => Promise<unknown>): Promise<number> {
    const startedAt = performance.now();
    await run();
    return performance.now() - startedAt;
  }

  /** Dishes of which each one took the place of another, the first that of the last. */
  const circle = (account: string, count: number): PushedRow[] => [
    row("openOrders", account, { status: "OPEN", openedAt: at }),
    ...Array.from({ length: count }, (_, index) =>
      row("orderLines", `${account}-${index}`, {
        ...{ orderId: account, quantity: 2, replacedQuantity: 1, kitchenStatus: "PENDING" },
        replacesLineId: `${account}-${(index + count - 1) % count}`,
      }),
    ),
  ];

  // Accounts whose settling was cut short, with the number of attempts so far. A test that expects
  // an empty list relies on the store being new.
  const unsettled = () =>
    backend().database.query<{ id: string; attempts: number }>(
      "select id, attempts from private.unsettled_accounts where tenant_id = $1 order by id",
      [store],
    );

  // With 60 dishes, dish 0 replaces dish (0 + 60 - 1) % 60 = 59 and dish 1 replaces dish 0, so
  // following the replacements never comes to an end. The plain account is as large, but its
  // dishes name ones that don't exist, which gives a fair measure of the usual time.
  test("dishes that replace each other in a circle are left as they are", measured, async () => {
    const plain = (account: string) =>
      circle(account, 60).map((one) => ({
        ...one,
        data: { ...one.data, replacesLineId: `antes de ${one.id}` },
      }));
    await withSettlingTime("200 ms", async () => {
      await till.pushAll(plain("frío")); // the database has read its functions
      const usual = await timeOf(() => till.pushAll(plain("usual")));
      // Index 0 of the circle is the order itself, so the contents of dish "círculo-0" are at
      // index 1.
      const note = row("orderLines", "círculo-0", { ...circle("círculo", 60)[1]?.data, note: "x" });
      // The limit grows with the speed of the machine, and the fixed 500 ms leave room for the 200
      // ms of settling time. The push of a single note gets the same limit, since it touches the
      // circle again.
      expect(await timeOf(() => till.pushAll(circle("círculo", 60)))).toBeLessThan(500 + 5 * usual);
      expect(await timeOf(() => till.push(note))).toBeLessThan(500 + 5 * usual);
    });
  });

  test("what was left over comes with the next push, but not for ever", async () => {
    const closed = row("openOrders", "mesa", { status: "CLOSED", openedAt: at });
    const dish = row("orderLines", "ceviche", { orderId: "mesa", kitchenStatus: "PENDING" });
    const status = async () =>
      (
        await till.run<{ data: { status: string } }>(
          "(select data from sync_records where id = $1)",
          "mesa",
        )
      )[0]?.data.status;
    // With no time to settle, the account keeps the status CLOSED as pushed, although one of its
    // dishes is still pending.
    await withSettlingTime("0", () => till.pushAll([closed, dish]));
    expect(await status()).toBe("CLOSED");
    // A customer has nothing to do with the account; any push of the store takes up what was left.
    // The settling time is back at one minute here, so the account is finished, reopened and off
    // the list.
    await till.push(row("customers", "ana"));
    expect(await status()).toBe("OPEN");
    expect(await unsettled()).toEqual([]);

    await withSettlingTime("20 ms", async () => {
      await till.pushAll(circle("círculo", 60));
      // The circle can't be finished in 20 ms, and the pushes that follow must not keep trying
      // without end. After three of them the account is still listed, with 3 attempts.
      for (const id of ["a", "b", "c"]) await till.push(row("customers", id));
      expect(await unsettled()).toEqual([{ id: "círculo", attempts: 3 }]);
    });
  });

  test.each([
    ["voids", "saleCancellations", "CANCEL_SALE", { authorizedByName: "Elena" }],
    ["openings", "cashShifts", "OPENING_MISMATCH", { openingAuthorizedBy: "Elena" }],
  ])(
    "%s in somebody's name don't take longer for what was asked before",
    measured,
    async (...[, entity, action, fields]) => {
      // The attempt is part of each id, so the three batches are new records and not repeats. No
      // approval fits them: their sale ids look like "muchas-0" while the requests name plain
      // numbers, and the opening cash of -1 lies outside 1 to 10000.
      const records = (attempt: string) =>
        Array.from({ length: 100 }, (_, index) =>
          row(entity, `${attempt}-${index}`, {
            ...{ saleId: `${attempt}-${index}`, initialCash: -1, ...fields },
          }),
        );
      await till.pushAll(records("frío"));
      const usual = await timeOf(() => till.pushAll(records("usual")));
      // All 10,000 requests share the action and the name that the records give, and differ only
      // in sale and cash. Going through them for each of the 100 records would take a million
      // comparisons, which the limit of four times the usual would show.
      await backend().database.query(
        `insert into sync_records (tenant_id, entity, id, data, updated_at)
      select $1, 'approvalRequests', n::text, jsonb_build_object('id', n::text, 'action', $2::text,
        'status', 'APPROVED', 'decidedByName', 'Elena',
        'payload', jsonb_build_object('saleId', n::text, 'initialCash', n)), now()
      from generate_series(1, 10000) n`,
        [store, action],
      );
      expect(await timeOf(() => till.pushAll(records("muchas")))).toBeLessThan(4 * usual);
    },
  );

  test("a read of whoever works for no shop looks at no record", async () => {
    // With a record in the table, an empty result can't be put down to an empty table.
    await backend().addRecord(store, "customers", { id: "ana", tenantId: store, name: "Ana" });
    const columns = new Map([["updated_at", "timestamp with time zone"]]);
    const { rows, values } = parseSelect("sync_records", columns, new URLSearchParams("limit=9"));
    const stranger = { headers: {}, claims: null, asker: { name: "a stranger", place: "" } };
    // `explain analyze` really runs the query and reports on each step, here with the rights of a
    // caller without claims.
    const plan = await runAsCaller(backend().database, stranger, (connection) =>
      connection.query(`explain analyze ${rows}`, values),
    );
    const scans = plan
      .map((line) => `${line["QUERY PLAN"]}`)
      .filter((line) => line.includes("Scan"));
    const ofRecords = scans.filter((line) => line.includes("sync_records"));
    // Without this check the loop below would pass on an empty list, for instance if the plan
    // named the table differently.
    expect(ofRecords).not.toEqual([]);
    // PostgreSQL writes this on a step of the plan that was never started, so no row was read and
    // then filtered out.
    for (const scan of ofRecords) expect(scan).toContain("never executed");
  });

  test("what tills left unfinished comes in pages, the oldest first", async () => {
    // Thirty documents of a million characters each, one second apart, so the number is also the
    // order of age.
    await backend().database.query(
      `insert into private.document_backups (tenant_id, id, sale_id, series, correlative, status, signed_xml, created_at)
      select $1, 'sale-' || n, n, 'B001', n, 'PENDING', repeat('a', 1000000), $2::timestamptz + n * interval '1 second'
      from generate_series(1, 30) n`,
      [store, at],
    );
    const pull = () =>
      till.run<{ correlative: number }>("(select * from pull_sunat_backlog() where $1 <> '')", "x");
    const numbers = (rows: readonly { correlative: number }[]) =>
      rows.map(({ correlative }) => correlative);
    const first = numbers(await pull());
    // The page ends by size and not by count: these four hold about four million characters.
    expect(first).toEqual([1, 2, 3, 4]);
    // Once 28 are done, the next pull starts at the oldest one still pending and brings the two
    // that are left.
    await backend().database.query(
      "update private.document_backups set status = 'DONE' where tenant_id = $1 and correlative <= 28",
      [store],
    );
    expect(numbers(await pull())).toEqual([29, 30]);
  });

  test("what one store can't finish for days keeps no other's waiting", async () => {
    const [main = "", branch = ""] = await backend().addBusiness({ branches: 1 });
    // The main store gets documents 1 to 9 and the branch only number 10, the youngest of all.
    await backend().database.query(
      `insert into private.document_backups (tenant_id, id, sale_id, series, correlative, status, signed_xml, created_at)
      select case when n < 10 then $1 else $2 end, 'sale-' || n, n, 'B001', n, 'PENDING', repeat('a', 1000000),
        $3::timestamptz + n * interval '1 day'
      from generate_series(1, 10) n`,
      [main, branch, at],
    );
    const { run } = await openTill(backend(), main);
    const rows = await run<{ correlative: number }>(
      "(select * from pull_sunat_backlog() where $1 <> '')",
      "x",
    );
    // By age alone the page would be 1, 2, 3, 4, and the branch would wait until the main store
    // was through. Instead the oldest of each store comes first, 1 and 10, and then the next ones
    // by age.
    expect(rows.map(({ correlative }) => correlative)).toEqual([1, 10, 2, 3]);
  });

  const text = (length: number) => "a".repeat(length);

  test("nobody sends a longer record than his device needs", async () => {
    const phone = await openTill(backend(), store, { deviceClass: "WAITER" });
    const errorOf = async (device: TestTill, entity: string, id: string, length: number) =>
      (await device.push(row(entity, id, { status: "OPEN", note: text(length) }))).error;
    const tooLong = expect.stringContaining("demasiado largo");
    // The limit depends on device and kind of record. The phone may send an order with 60,000
    // characters but not 70,000; the till may send those 70,000 but not 1,100,000, which still
    // pass for a product. The orders "b" show that only the device makes the difference.
    expect(await errorOf(phone, "openOrders", "a", 60_000)).toBeNull();
    expect(await errorOf(phone, "openOrders", "b", 70_000)).toEqual(tooLong);
    expect(await errorOf(till, "openOrders", "b", 70_000)).toBeNull();
    expect(await errorOf(till, "openOrders", "c", 1_100_000)).toEqual(tooLong);
    expect(await errorOf(till, "products", "d", 1_100_000)).toBeNull(); // older ones hold their photo
    expect(await errorOf(till, "products", "e", 9_000_000)).toEqual(tooLong);
  });

  test("of a store's record only the logo is long; what was longer may stay", async () => {
    const errorOf = async (fields: object) => {
      const data = { id: store, ...fields };
      return (await till.push({ entity: "tenants", id: store, data })).error;
    };
    const tooLong = expect.stringContaining("demasiado largo");
    expect(await errorOf({ logoUrl: text(1_000_000) })).toBeNull();
    expect(await errorOf({ address: text(70_000) })).toEqual(tooLong);
    // Stored directly, because a push of this length would be refused. The 70,000 characters that
    // failed above now pass, as they are fewer than the 80,000 already there.
    await backend().addRecord(store, "tenants", { id: store, address: text(80_000) });
    expect(await errorOf({ address: text(70_000), city: "Tacna" })).toBeNull();
  });

  test("records that are long already come in pages, and every device takes them all", async () => {
    const length = 3_000_000;
    for (let index = 0; index < 10; index++) {
      const data = { id: `p${index}`, tenantId: store, name: "Pan", description: text(length) };
      await backend().addRecord(store, "products", data);
    }
    const device = await backend().addDevice(store);
    const read = async (query: string, from: TestDevice = device) => {
      const address = `${backend().url}/rest/v1/sync_records?tenant_id=eq.${store}&entity=eq.products&${query}`;
      const answer = await fetch(address, { headers: deviceHeaders(from) });
      return { status: answer.status, rows: await answer.json() };
    };
    // Two products of three million characters make a page, whatever limit is asked for. The ids
    // alone are short, so all ten come at once.
    expect((await read("select=id,data&order=id&limit=1000")).rows).toHaveLength(2);
    expect((await read("select=id&order=id&limit=1000")).rows).toHaveLength(10);
    // Who asks for no page takes what doesn't come for gone.
    expect((await read("select=data&id=in.(p1,p2)")).rows).toHaveLength(2);
    // Three named products would be nine million characters. The request fails as a whole instead
    // of bringing two, which the caller could not tell from a deletion of the third.
    expect((await read("select=data&id=in.(p1,p2,p3)")).status).toBe(400);

    for (const deviceClass of ["POS", "WAITER"]) {
      const synced = await openSyncedTill(backend(), store, { deviceClass });
      expect(await synced.sync()).toMatchObject({ success: true });
      expect(await synced.db.products.count()).toBe(10);

      // What vanished from the device comes back.
      const { db } = synced;
      // Empties the products without deleting anything in the store, so the next sync has to
      // notice the loss and fetch all ten again.
      await db.transaction("rw", db.products, db.syncState, () => db.products.clear());
      await countPendingChanges([synced.storeId], db);
      expect(await synced.sync()).toMatchObject({ success: true });
      expect(await synced.db.products.count()).toBe(10);
    }

    const phone = await backend().addDevice(store, { deviceClass: "WAITER" });
    const asked = { p_tenant_id: store, p_entity: "products", p_ids: ["p1", "p2", "p3"] };
    const client = backend().connect(phone);
    const earlier = await client.rpc("waiter_sync_page", { ...asked, p_limit: 1000 });
    // The function for waiters follows the same rule as the direct read: asked for three long
    // products by id, it answers with an error, not with a part of them.
    expect(earlier.error?.message).toContain("demasiados datos");
  });
});

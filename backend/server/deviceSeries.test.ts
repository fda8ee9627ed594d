/*
 * Asks a test backend for the series codes of tills through the RPC `ensure_device_series` and
 * checks when a code stays and when it changes. A test opens its own shop and asks once, then
 * plants sales, tax documents or taken codes straight in the database or pushes records as a till,
 * and asks again. Comparing the two answers shows the rule. Tests that need a RUC draw a fresh one
 * from a shared counter, because codes are kept apart per RUC and a reused number would let tests
 * disturb each other.
 */
import { expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { newDevice, type TestDevice } from "../../testing/backend/testBackend";
import { answer, openShop, signInByCode } from "../../testing/backend/testShop";
import { openTill } from "../sync/pushingTill";

/**
 * One row per store. The two numbers are the highest used under `B` plus the code and under `F`
 * plus the code, so one code carries both kinds of document.
 */
interface SeriesRow {
  readonly tenant_id: string;
  readonly code: string;
  readonly last_boleta: number;
  readonly last_factura: number;
}

describeBackend("Device series", (backend) => {
  const askSeries = (device: TestDevice): Promise<SeriesRow[]> =>
    answer(backend().connect(device).rpc("ensure_device_series"));

  const setRuc = (store: string, ruc: string) =>
    backend().database.query("update tenants set tax_id = $2 where id = $1", [store, ruc]);

  test("every till has a series of its own in each store, for good", async () => {
    const { store, branch, till, admin } = await openShop(backend(), { branches: 1 });
    const second = await backend().addDevice(branch);
    // Each till asks twice at the same moment. Answers 0 and 2 belong to the first till, 1 and 3
    // to the second, so parallel first requests that ended in different codes would show in the
    // comparison of the two halves.
    const asked = await Promise.all([till, second, till, second].map(askSeries));

    expect(asked[0]?.map((row) => row.tenant_id)).toEqual([store, branch]);
    expect(asked.slice(2)).toEqual(asked.slice(0, 2));
    // The order is first till in store, first till in branch, second till in store, second till in
    // branch. That is why `codes[3]` below is the second till's code in the branch.
    const codes = asked.slice(0, 2).flatMap((rows) => rows.map(({ code }) => code));
    expect(new Set(codes).size).toBe(4);
    // Three characters that must not end in two digits: `A1B` passes, `A12` and `001` don't. A
    // series such as `B001` can therefore never be one of these.
    for (const code of codes) expect(code).toMatch(/^[0-9A-Z](?!\d\d)[0-9A-Z]{2}$/);

    const overview = await answer(admin.rpc("caja_overview", { p_tenant_id: branch }));
    // `used` counts tills, not series: two tills, although they hold four codes across the two
    // stores.
    expect(overview).toMatchObject({ used: 2, waiters: 0 });
    expect(overview.series).toHaveLength(4);
    expect(overview.series).toContainEqual({
      terminalId: second.deviceId,
      tenantId: branch,
      code: codes[3],
    });
  });

  test("the last numbers are those of the sales that have arrived", async () => {
    const { store, till } = await openShop(backend());
    const [{ code } = { code: "" }] = await askSeries(till);
    // The highest number has to be found by value, since as text "9" would come after "120". Text
    // that is no number is passed over, and neither the `S` series nor `B001` counts towards this
    // till, so 120 and 8 remain.
    const numbers: [string, unknown][] = [
      [`B${code}`, 9],
      [`B${code}`, 120],
      [`B${code}`, "no number"],
      [`F${code}`, 8],
      [`S${code}`, 500],
      ["B001", 700],
    ];
    for (const [series, correlative] of numbers) {
      const id = `${series}-${correlative}`;
      // The id joins series and number, so the three `B` sales stay separate records. Their status
      // shows that a cancelled sale still uses up its number.
      await backend().addRecord(store, "sales", { id, series, correlative, status: "CANCELLED" });
    }
    const row = { tenant_id: store, code, last_boleta: 120, last_factura: 8 };
    expect(await askSeries(till)).toEqual([row]);
  });

  // Counts up for each call, so the first RUC is 20000000001 and no two tests here share one.
  let rucs = 20_000_000_000;
  const newRuc = () => String(++rucs);

  /** What became of a document that a shop handed in. */
  const judge = (store: string, ruc: string, destination: string, status: string) =>
    backend().database.query(
      `insert into private.tax_documents (tenant_id, key, document_type, series, correlative, ruc, destination,
        signed_xml, digest_value, qr_text, status)
      values ($1, $2, '03', 'B001', 1, $2, $3, '', '', '', $4)`,
      [store, ruc, destination, status],
    );

  /** The first codes that a till could choose in its store, or all of them. */
  const takeChoices = (
    ruc: string,
    taker: string,
    { deviceId }: TestDevice,
    store: string,
    most = 200,
  ) =>
    backend().database.query(
      `insert into private.device_series (issuer, code, terminal_id, tenant_id)
      select distinct on (code) $1, code, 'till ' || choice, $2 from private.series_choices($3, $4)
      where choice <= $5 and code !~ '^.[0-9]{2}$'`,
      [ruc, taker, deviceId, store, most],
    );

  test("no series repeats within a RUC, also when a store gets its RUC later", async () => {
    const ruc = newRuc();
    const { store, till } = await openShop(backend());
    const [before] = await askSeries(till);
    await setRuc(store, ruc);
    // Naming a RUC must not change a code that the till already has.
    expect(await askSeries(till)).toEqual([before]);

    // The next shop under this RUC would choose codes that are taken.
    const other = await openShop(backend());
    // Registers the first three choices of the other till under this RUC, on behalf of the first
    // store. The limit of 3 leaves later choices free, so the till has something to move to.
    await takeChoices(ruc, store, other.till, other.store, 3);
    // The other store has no RUC yet, so the taken codes don't concern it. Only after `setRuc` do
    // they clash, and the second request has to bring another code.
    const [first] = await askSeries(other.till);
    await setRuc(other.store, ruc);
    const [second] = await askSeries(other.till);
    expect(second?.code).not.toBe(first?.code);
  });

  // The list holds the destination and status of the stranger's document. Only one accepted in
  // production, with or without warnings, makes his codes count; a trial or a rejection doesn't.
  test.each([
    ["names its RUC", false, []],
    ["tried that out", false, ["BETA", "ACCEPTED"]],
    ["was refused under it", false, ["PRODUCCION", "REJECTED_BY_SUNAT"]],
    ["issues under it", true, ["PRODUCCION", "ACCEPTED_WITH_WARNINGS"]],
  ])("somebody else who %s keeps a till from its series: %s", async (_who, isTaken, judged) => {
    const ruc = newRuc();
    const { store, till } = await openShop(backend());
    const [stranger = ""] = await backend().addBusiness();
    for (const named of [store, stranger]) await setRuc(named, ruc);
    // Without a limit this takes up to 200 choices for the stranger. If his codes count, the till
    // has none left, which turns the outcome into an error instead of just another code.
    await takeChoices(ruc, stranger, till, store);
    const [destination, status] = judged;
    // The first case has an empty list, so both values are undefined and no document is planted.
    if (destination && status) await judge(stranger, ruc, destination, status);

    const { data, error } = await backend().connect(till).rpc("ensure_device_series");
    // A failed call has no data, hence `[undefined, message]`. A successful one has a single row
    // and no message, hence `[1, undefined]`.
    expect([data?.length, error?.message]).toEqual(
      isTaken
        ? [undefined, "No queda ninguna serie libre para el RUC de la tienda."]
        : [1, undefined],
    );
  });

  test("two shops that got one series part once the authority knows the RUC of one", async () => {
    const ruc = newRuc();
    const [one, other] = [await openShop(backend()), await openShop(backend())];
    for (const { store } of [one, other]) await setRuc(store, ruc);
    const before = await askSeries(one.till);
    const [{ code } = { code: "" }] = before;
    // Puts the first till's code under the second till as well, to create the clash that the test
    // is about.
    await backend().database.query(
      "insert into private.device_series (issuer, code, terminal_id, tenant_id) values ($1, $2, $3, $4)",
      [ruc, code, other.till.deviceId, other.store],
    );
    // As long as no document has been accepted for either shop, the shared code stays.
    expect(await askSeries(other.till)).toMatchObject([{ code }]);

    // The shop with the accepted document keeps the code and the other one moves. The second
    // verdict below comes for the shop that moved, and must not make it change again.
    await judge(one.store, ruc, "PRODUCCION", "ACCEPTED");
    expect(await askSeries(one.till)).toEqual(before);
    const moved = await askSeries(other.till);
    expect(moved).not.toMatchObject([{ code }]);
    await judge(other.store, ruc, "PRODUCCION", "ACCEPTED");
    expect(await askSeries(other.till)).toEqual(moved);
  });

  /** What a till pushes under a number of a series: a sale, or the cancellation of one that has a credit note. */
  const numbered = {
    sales: (series: string, correlative: unknown) => ({ series, correlative, status: "COMPLETED" }),
    // A cancellation carries the number in its credit note fields, so the same pushes can test
    // both kinds of record.
    saleCancellations: (series: string, number: unknown) => ({
      ...{ saleId: "v", creditNoteSeries: series, creditNoteCorrelative: number },
    }),
  };

  test.for(["sales", "saleCancellations"] as const)(
    "no till ends another one's series: %s",
    async (entity) => {
      const { store, till } = await openShop(backend());
      const [{ code } = { code: "" }] = await askSeries(till);
      const cashier = await openTill(backend(), store);
      // Returns one error per number, in the order given, with null for an accepted record. The id
      // contains the number, so pushing 20,000 again later sends the same record again.
      const push = async (...numbers: readonly unknown[]) => {
        const rows = numbers.map((number) => {
          const id = `${entity} ${number}`;
          return { entity, id, data: { id, ...numbered[entity](`B${code}`, number) } };
        });
        return (await cashier.pushAll(rows)).map(({ error }) => error);
      };
      const refused = expect.stringContaining("no sigue a los de su serie");

      // Nothing has been sold yet, so the last number would end the series at once. A number sent
      // as text and a fraction are refused too.
      expect(await push(99_999_999, "8", 7.5)).toEqual([refused, refused, refused]);
      // A week without internet, in any order. The numbers count from the last one before the push.
      expect(await push(9_000, 1, 10_000, 20_000, 2)).toEqual([null, null, null, refused, null]);
      // In the push before, 20,000 was measured from 0 and refused, although 10,000 stood ahead of
      // it. Now the count starts at 10,000, so it is near enough. Sending 10,000 a second time
      // does no harm.
      expect(await push(20_000, 10_000)).toEqual([null, null]);
      expect(await askSeries(till)).toMatchObject([{ code }]);
    },
  );

  test.for(["sales", "saleCancellations"] as const)(
    "a till whose series has ended goes on in another one: %s",
    async (entity) => {
      const { store, till, admin } = await openShop(backend());
      const [{ code } = { code: "" }] = await askSeries(till);
      const data = { id: "v", ...numbered[entity](`F${code}`, 99_999_999) };
      // Planted directly, because a push would refuse a jump from 0 to the last number.
      await backend().addRecord(store, entity, data);

      // Both requests find the series ended at the same time and must still agree on one new code.
      const [asked, again] = await Promise.all([askSeries(till), askSeries(till)]);
      expect(asked).toMatchObject([{ last_boleta: 0, last_factura: 0 }]);
      expect(asked[0]?.code).not.toBe(code);
      expect(again).toEqual(asked);
      const { series } = await answer(admin.rpc("caja_overview", { p_tenant_id: store }));
      expect(series).toMatchObject([{ terminalId: till.deviceId, code: asked[0]?.code }]);

      // What it sold before it heard of that arrives all the same.
      const cashier = await openTill(backend(), store);
      // One past the last number of the ended series. It follows directly on 99,999,999, so it is
      // accepted although the till has a new code by now.
      const late = { id: "w", ...numbered[entity](`F${code}`, 100_000_000) };
      expect(await cashier.push({ entity, id: "w", data: late })).toMatchObject({ error: null });
    },
  );

  test.each([
    ["a paused till", { status: "SUSPENDED" }],
    ["a waiter's phone", { deviceClass: "WAITER" }],
  ])("%s gets an error, never an empty list", async (_case, fields) => {
    const { store } = await openShop(backend());
    const device = await backend().addDevice(store, fields);
    const { data, error } = await backend().connect(device).rpc("ensure_device_series");
    expect([data, error?.message]).toEqual([null, "Este equipo no está aprobado como caja."]);
  });

  test("a manager's own phone gets one for credit notes, and is no till for it", async () => {
    const { store, till, email } = await openShop(backend());
    const phone = newDevice();
    const manager = await signInByCode(backend(), phone, email);
    // The session has to be started before the phone asks for its series.
    await answer(manager.rpc("start_remote_admin_session"));
    const [series] = await answer(manager.rpc("ensure_device_series"));
    // The null values set the phone apart from a till, which gets 0 when it has sold nothing.
    expect(series).toMatchObject({ tenant_id: store, last_boleta: null, last_factura: null });
    expect(await answer(manager.rpc("ensure_device_series"))).toEqual([series]);
    expect(await askSeries(till)).not.toMatchObject([{ code: series.code }]);

    // Whoever is signed in there only claims to be the till.
    const claiming = { ...phone, deviceId: till.deviceId };
    // The device id is the till's, everything else the phone's. The id alone must not bring out
    // the till's series.
    const thief = await signInByCode(backend(), claiming, email);
    await answer(thief.rpc("start_remote_admin_session"));
    expect(await answer(thief.rpc("ensure_device_series"))).not.toMatchObject(
      await askSeries(till),
    );
    // Selects no columns, so a row would come back as an empty object and the empty list proves
    // that the phone holds no slot.
    const slots = "select from private.series_slots where terminal_id = $1";
    expect(await backend().database.query(slots, [phone.deviceId])).toEqual([]);
  });

  test("a closed shop gets an error, too", async () => {
    const { store, till } = await openShop(backend());
    await backend().database.query("update tenants set closed_at = now() where id = $1", [store]);
    const { error } = await backend().connect(till).rpc("ensure_device_series");
    expect(error?.message).toBe("La tienda de este equipo está cerrada.");
  });
});

/*
 * Calls the database functions that register, close, delete and number stores, and those by which
 * a device reports its state. The shared till has an administrator of the main store signed in;
 * closing and deleting need the account from `openPlatform`. Afterwards the tests read the
 * `tenants` table, the stored records or both, since a tax number is kept in the two places and
 * has to agree. Refusals are recognised by a word from their message.
 */
import { beforeEach, expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { openTill, type TestTill } from "./pushingTill";

describeBackend("Stores and reports", (backend) => {
  let store: string;
  let branch: string;
  let till: TestTill;

  beforeEach(async () => {
    [store = "", branch = ""] = await backend().addBusiness({ branches: 1 });
    till = await openTill(backend(), store, { manager: { role: "ADMIN" } });
  });

  // The id is bound as $1, while the parent is written into the SQL text. Without a parent the
  // call asks for a new business instead of a branch.
  const register = (caller: TestTill, id: string, parent: string | null) =>
    caller.run(
      `register_store($1, ${parent ? `'${parent}'` : "null"}, 'SOL SAC', 'Sol', '', false)`,
      id,
    );
  const visibleStores = async (caller: TestTill) =>
    (
      await caller.run<{ id: string }>("(select id from tenants where id > $1 order by id)", "")
    ).map(({ id }) => id);
  /** The platform's owner, at work in this business. */
  async function openPlatform(): Promise<TestTill> {
    // The till has to be opened first: the inserts below find the account by its address and the
    // device by the store. The join takes in each terminal of that store, so the shared till's
    // device is trusted for this account as well.
    const owner = await openTill(backend(), store, { manager: { role: "ADMIN" }, isProved: true });
    await backend().database.query("insert into private.platform_owners values ($1)", [
      owner.email,
    ]);
    // He typed in a code there: a till alone vouches for its own business's managers.
    await backend().database.query(
      `insert into private.trusted_devices select m.account_id, d.secret_digest, now() + interval '1 day'
      from tenant_members m join terminals d on d.tenant_id = m.tenant_id where m.email = $1`,
      [owner.email],
    );
    return owner;
  }

  test.for(["POS", "WAITER"])(
    "a %s device of a branch sees the whole business",
    async (deviceClass) => {
      const device = await openTill(backend(), branch, { deviceClass });
      expect(await visibleStores(device)).toEqual([store, branch]);
      // Both kinds of device may read the table of stores, but the waiter's gets none of the
      // stores' records: 0 instead of 2.
      const records = await device.run("(select from sync_records where entity = $1)", "tenants");
      expect(records).toHaveLength(deviceClass === "POS" ? 2 : 0);
    },
  );

  test("an administrator registers a branch, once or twice", async () => {
    const id = `${store}-9`;
    await register(till, id, store);
    // The second call with the same id and parent causes neither an error nor a second store, so a
    // device may repeat it when the answer was lost.
    await register(till, id, store);
    expect(await visibleStores(till)).toEqual([store, branch, id]);

    const supervisor = await openTill(backend(), store, { manager: { role: "SUPERVISOR" } });
    await expect(register(supervisor, `${store}-8`, store)).rejects.toThrow("administrador");
    // A branch can't be a parent, so a business stays one level deep. A store without a parent is
    // left to the platform, and an id that another business has can't be drawn into this one.
    await expect(register(till, `${store}-8`, branch)).rejects.toThrow("principal");
    await expect(register(till, "negocio-nuevo", null)).rejects.toThrow("plataforma");
    const [foreign = ""] = await backend().addBusiness();
    await expect(register(till, foreign, store)).rejects.toThrow("otro negocio");
  });

  test("a closed store is gone with its branches and never comes back", async () => {
    await expect(till.run("close_store($1)", store)).rejects.toThrow("plataforma");
    const platform = await openPlatform();
    // The branch is closed alone first, and the main store outlives it. Its id isn't free again
    // afterwards: registering it fails, and so does a push to it.
    await platform.run("close_store($1)", branch);
    expect(await visibleStores(till)).toEqual([store]);
    await expect(register(till, branch, store)).rejects.toThrow("cerrada");
    const row = { tenant_id: branch, entity: "products", id: "p", data: { id: "p" } };
    expect(await till.push(row)).toMatchObject({ reason: "ROW_ERROR" });

    // This store isn't marked as a trial, so deleting it is refused, while closing it works.
    await expect(platform.run("delete_sandbox_store($1)", store)).rejects.toThrow("de prueba");
    await platform.run("close_store($1)", store);
    expect(await visibleStores(till)).toEqual([]);
  });

  test("deleting a trial store forgets its records", async () => {
    const platform = await openPlatform();
    // `any` takes an array, so both ids go into one parameter as a Postgres array literal.
    await backend().database.query("update tenants set is_sandbox = true where id = any ($1)", [
      `{${store},${branch}}`,
    ]);
    await register(till, `${store}-9`, store); // on trial, too, though the device doesn't say so
    await platform.run("delete_sandbox_store($1)", store);
    // The query selects no columns, as the number of rows is all that the check needs.
    const left = await backend().database.query("select from sync_records where tenant_id = $1", [
      store,
    ]);
    expect(left).toEqual([]);
  });

  test("every device learns the tax number that the server keeps", async () => {
    const setNumber = (ruc: string) => till.run(`platform_set_tenant_tax_id('${store}', $1)`, ruc);
    expect(await setNumber("20100070970")).toEqual(["20100070970"]);
    // The number must be in the store's record as well, not just in the function's answer, because
    // the record is what devices sync.
    const [record] = await till.run<{ data: object }>(
      "(select data from sync_records where id = $1)",
      store,
    );
    expect(record?.data).toMatchObject({ taxId: "20100070970" });
    // Ten digits, one too few.
    await expect(setNumber("2010007097")).rejects.toThrow("11 dígitos");
  });

  test("a branch has its business's tax number, whichever came first, unless it has its own", async () => {
    const { database } = backend();
    const setNumber = (id: string, ruc: string) =>
      till.run(`platform_set_tenant_tax_id('${id}', $1)`, ruc);
    const late = `${store}-late`;
    await register(till, late, store); // its record comes after the number
    const own = `${store}-own`;
    await register(till, own, store);
    await setNumber(own, "20556781231");
    const numbers = async () => {
      // `tax_id` is the column of the store's row, `told` what its record says. The left join
      // keeps a store without a record in the result, with null for `told`.
      const rows = await database.query<{ id: string; tax_id: string; told: string }>(
        `select t.id, t.tax_id, r.data ->> 'taxId' as told from tenants t
        left join sync_records r on r.tenant_id = t.id and r.entity = 'tenants'
        where t.id = any ($1)`,
        [`{${store},${branch},${late},${own}}`],
      );
      return Object.fromEntries(rows.map(({ id, tax_id, told }) => [id, [tax_id, told]]));
    };

    // The number passes to the stores that have none. `late` ends up with it in row and record,
    // although its record is pushed afterwards with an empty `taxId`. `own` keeps 20556781231,
    // with null beside it because no record was pushed for it.
    await setNumber(store, "20100070970");
    const data = { id: late, businessName: "SOL SAC", taxId: "" };
    await till.push({ tenant_id: late, entity: "tenants", id: late, data });
    const given = ["20100070970", "20100070970"];
    const ownNumber = ["20556781231", null];
    expect(await numbers()).toEqual({
      ...{ [store]: given, [branch]: given, [late]: given, [own]: ownNumber },
    });

    // One that issues under the old number goes on doing so.
    await database.query(
      `insert into private.billing_companies (tenant_id, ruc, legal_name, trade_name, address_line, ubigeo, department,
        province, district, establishment_code, environment)
      values ($1, '20100070970', '', '', '', '', '', '', '', '', 'PRODUCCION')`,
      [late],
    );
    // The correction goes the same way, except for `late`: its billing company has 20100070970, so
    // row and record stay with that, while the branch moves on to 20604312788.
    await setNumber(store, "20604312788");
    const corrected = ["20604312788", "20604312788"];
    expect(await numbers()).toEqual({
      ...{ [store]: corrected, [branch]: corrected, [late]: given, [own]: ownNumber },
    });
  });

  test("a device's last report is kept, and since when it has been behind", async () => {
    // The last argument is the number of pending changes, the only one that varies here.
    const report = (changes: string) =>
      till.run("report_sync_health(0, null, 0, 0, null, null, 12, null, $1::integer)", changes);
    const behindSince = async () => {
      const [health] = await backend().database.query<{ since: string | null }>(
        `select pending_changes_since::text as since from private.device_health h
        join terminals t on t.id = h.terminal_id where t.tenant_id = $1`,
        [store],
      );
      return health?.since;
    };
    expect(await report("3")).toEqual([true]);
    // From 3 to 2 the device is still behind, so the time set by the first report must not move.
    // The report of 0 clears it.
    const since = await behindSince();
    await report("2");
    expect(await behindSince()).toBe(since);
    expect(since).not.toBeNull();
    await report("0");
    expect(await behindSince()).toBeNull();
    expect(await till.run("report_app_version($1, 'WEB')", "0.2.12")).toEqual([true]);
  });
});

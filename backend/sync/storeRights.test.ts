/*
 * Checks which parts of a pushed record a till may decide and which the server holds on to, for
 * store settings, receipts, approval requests and a waiter's rows. A push can be accepted with
 * forbidden fields put back, accepted with some fields listed in `waits`, or rejected with the
 * standing record or null as its data. Many tests hand the `updated_at` of one answer on as the
 * `base_updated_at` of the next push, so that it is judged as a change of that version; some let
 * the version go out of date first.
 */
import { beforeEach, expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { openTill, type PushedRow, type TestTill, testDish } from "./pushingTill";

const admin = { manager: { role: "ADMIN" } };
const supervisor = { manager: { role: "SUPERVISOR" } };
const protectedFields = {
  activeModules: ["POS", "REPORTS"],
  isSandbox: true,
  igvSchedule: [{ rate: 0 }],
  sunatBillingMode: "LIVE",
  sunatCertificateExpiresAt: "2099-01-01T00:00:00.000Z",
  parentTenantId: "otro-negocio",
  taxId: "20100070970",
};

describeBackend("Records that decide what a business may do", (backend) => {
  let store: string;

  beforeEach(async () => {
    [store = ""] = await backend().addBusiness();
  });

  test("a till changes a store's name but not what the platform decides", async () => {
    const till = await openTill(backend(), store, admin);
    const [before] = await till.run<{ data: object }>(
      "(select data from sync_records where entity = $1)",
      "tenants",
    );
    // This is both the part of the push that should pass and the record expected back: two changed
    // fields over the stored data.
    const renamed = { ...before?.data, tradeName: "Panadería Sol", paperWidth: "58mm" };
    const data = { ...renamed, ...protectedFields };
    const answer = await till.push({ entity: "tenants", id: store, data });
    expect(answer).toMatchObject({ data: renamed, rejected: false });
    // `toMatchObject` passes over surplus fields, so the two that must not turn up at all need
    // checks of their own.
    expect(answer.data).not.toHaveProperty("sunatBillingMode");
    expect(answer.data).not.toHaveProperty("sunatCertificateExpiresAt");
    // The row in `tenants` follows the accepted fields, while the protected ones don't reach its
    // columns: `is_sandbox` is false although the push said true.
    expect(await storeRow()).toMatchObject({
      trade_name: "Panadería Sol",
      paper_width: "58mm",
      tax_id: null,
      is_sandbox: false,
    });

    // A push can't delete the store's record: the answer is a rejection that carries the record as
    // it stands.
    const closing: PushedRow = { entity: "tenants", id: store, deleted: true };
    expect(await till.push(closing)).toMatchObject({ rejected: true, data: renamed });
  });

  test("only an administrator decides what cashiers may do alone", async () => {
    const push = (till: TestTill, fields: object, base_updated_at?: string) =>
      till.push({
        ...{ entity: "tenants", id: store, base_updated_at },
        data: { id: store, ...fields },
      });
    const boss = await openTill(backend(), store, admin);
    const strict = {
      cashierPermissions: { CANCEL_SALE: "APPROVAL" },
      voidCodeSecret: "a".repeat(40),
      exchangeRateBuy: 3.7,
    };
    const { updated_at: base } = await push(boss, strict);

    const till = await openTill(backend(), store);
    const free = {
      cashierPermissions: { CANCEL_SALE: "FREE" },
      voidCodeSecret: "b".repeat(40),
      exchangeRateBuy: 37,
    };
    // Of the four fields sent, the city is taken and the other three keep the boss's values.
    // `waits` names those three, in no order that the test relies on, hence the sorting.
    const answer = await push(till, { ...free, city: "Lima" }, base);
    expect(answer).toMatchObject({ data: { ...strict, city: "Lima" }, rejected: false });
    expect(answer.waits?.sort()).toEqual(Object.keys(strict).sort());

    // A till that hasn't heard of a new rule changes none.
    await push(boss, { ...strict, negativeStockPolicy: "BLOCK" }, answer.updated_at);
    // This push lacks `negativeStockPolicy`, but so does the version it is based on, and therefore
    // the gap is no change: BLOCK stays. The other three rules equal that version, too, so nothing
    // waits.
    const unaware = await push(till, { ...strict, address: "Jr. Lima 1" }, answer.updated_at);
    expect(unaware).toMatchObject({ waits: null, data: { negativeStockPolicy: "BLOCK" } });
  });

  test("a receipt's link stays with the sale that had it first", async () => {
    const receiptToken = "t".repeat(22);
    const sale = (fields = {}): PushedRow => ({
      ...{ entity: "sales", id: "venta" },
      data: { id: "venta", createdAt: "2026-07-02", receiptToken, ...fields },
    });
    const till = await openTill(backend(), store);
    const { updated_at: base_updated_at } = await till.push(sale());
    const [otherStore = ""] = await backend().addBusiness();
    const stranger = await openTill(backend(), otherStore);
    // The stranger's sale has the same token and an earlier `createdAt`, yet it loses the token:
    // what counts is which sale was stored first, not the date it claims.
    const copy = await stranger.push(sale({ createdAt: "2020-01-01" }));
    expect(copy.data).not.toHaveProperty("receiptToken");
    // The first sale brings its token again with each change and must not be taken for a second
    // user of it.
    const changed = await till.push({ ...sale({ sunatStatus: "ENVIADO" }), base_updated_at });
    expect(changed.data).toMatchObject({ receiptToken });
  });

  test("a new branch brings its own settings, and what the platform decides from the main store", async () => {
    const igvPeriod = { validFrom: "2026-01-01", validUntil: null, rate: "18" };
    const decided = { activeModules: ["POS"], isSandbox: false, igvSchedule: [igvPeriod] };
    await backend().addRecord(store, "tenants", { id: store, ...decided });
    const till = await openTill(backend(), store, admin);
    const branch = `${store}-nueva`;
    // The branch gets a row but no record, so the push below brings its first one.
    await backend().database.query("insert into tenants (id, parent_tenant_id) values ($1, $2)", [
      branch,
      store,
    ]);
    const data = { id: branch, tradeName: "Sucursal", ...protectedFields };
    // The main store's record has neither of these two fields, so the branch's must lack them as
    // well instead of keeping the values sent.
    const { sunatBillingMode: _mode, sunatCertificateExpiresAt: _end, ...kept } = data;
    const answer = await till.push({ tenant_id: branch, entity: "tenants", id: branch, data });
    // The order of the spreads matters: `decided` replaces the modules, `isSandbox` and
    // `igvSchedule` that were sent, and the parent is the real main store, not the one the push
    // named.
    const stored = { ...kept, ...decided, parentTenantId: store };
    expect(answer.data).toEqual(till.wholeOf({ entity: "tenants", id: branch, data: stored }));
  });

  async function storeRow() {
    const [row] = await backend().database.query("select * from tenants where id = $1", [store]);
    return row;
  }

  const pending = { id: "s", action: "CASH_WITHDRAWAL", status: "PENDING", payload: { amount: 5 } };
  const approved = { ...pending, status: "APPROVED", decidedByName: "Ana" };
  const pushRequest = (data: object): PushedRow => ({ entity: "approvalRequests", id: "s", data });

  test.for([
    ["an administrator", admin, true],
    ["another manager", supervisor, false],
    ["a till without an account", {}, false],
  ] as const)("%s decides on a request", async ([, settings, mayDecide]) => {
    const till = await openTill(backend(), store, settings);
    const { updated_at: base_updated_at } = await till.push(pushRequest(pending));
    // The approval is based on the pending version just stored, so the outcome depends on who
    // decides and not on an outdated base.
    const answer = await till.push({ ...pushRequest(approved), base_updated_at });
    // The same when the request was made and decided before it was ever sent.
    const early = await till.push({ ...pushRequest({ ...approved, id: "s2" }), id: "s2" });

    if (mayDecide) {
      expect(answer).toMatchObject({ data: approved, rejected: false });
      expect(early).toMatchObject({ data: { ...approved, id: "s2" }, rejected: false });
      return;
    }
    // Without a version the answer stays on the device as it is: the money can be out of the drawer already.
    const waits = { data: null, rejected: true, reason: "ROW_ERROR" };
    expect(answer).toMatchObject({ ...waits, error: expect.stringContaining("administrador") });
    expect(early).toMatchObject(waits);
    // The refused approval has left the stored request alone, and the till can still push it as
    // pending.
    expect(await till.push({ ...pushRequest(pending), base_updated_at })).toMatchObject({
      data: pending,
    });
  });

  test("an answer that waited too long finds the one that stands", async () => {
    const till = await openTill(backend(), store);
    const { updated_at: base_updated_at } = await till.push(pushRequest(pending));
    const rejected = { ...pending, status: "REJECTED", decidedByName: "Beto" };
    const boss = await openTill(backend(), store, admin);
    await boss.push({ ...pushRequest(rejected), base_updated_at });
    // Both decisions start from the same version, and the boss's came first. So the till gets the
    // standing refusal back, not its own approval.
    expect(await till.push({ ...pushRequest(approved), base_updated_at })).toMatchObject({
      data: rejected,
      rejected: true,
    });
  });

  test.for([
    ["nobody answered", pending, "FAILED"],
    ["was allowed meanwhile", approved, "FAILED"],
    ["was carried out", { ...approved, status: "APPLIED" }, "APPLIED"],
    ["was refused", { ...approved, status: "REJECTED" }, "REJECTED"],
  ] as const)("a till takes back a request that %s", async ([, stored, status]) => {
    const till = await openTill(backend(), store);
    const { updated_at: base_updated_at } = await till.push(pushRequest(pending));
    const boss = await openTill(backend(), store, admin);
    // The pending request is stored already by the till's own push; in the other cases the boss
    // first brings it to the state under test.
    if (stored !== pending) await boss.push({ ...pushRequest(stored), base_updated_at });
    const takenBack = { ...pending, status: "FAILED", applyError: "Ya no hace falta" };
    // A request still pending or approved becomes FAILED, but once it is APPLIED or REJECTED that
    // status stands. Spreading `stored` into the expectation also shows that `decidedByName`
    // survives, although the till sends none.
    const answer = await till.push({ ...pushRequest(takenBack), base_updated_at });
    expect(answer).toMatchObject({ data: { ...stored, status } });
  });

  test("any till uses an approval, without touching the decision", async () => {
    const till = await openTill(backend(), store);
    const [version] = await (await openTill(backend(), store, admin)).pushAll([
      pushRequest(approved),
    ]);
    const applied = { ...approved, status: "APPLIED", appliedAt: "hoy" };
    // Without an administrator the status may go from APPROVED to APPLIED, but the name sent along
    // is dropped: `applied` still has Ana.
    const answer = await till.push({
      ...pushRequest({ ...applied, decidedByName: "Nadie" }),
      base_updated_at: version?.updated_at,
    });
    expect(answer).toMatchObject({ data: applied, rejected: false });
  });

  test("requests for access are the server's own", async () => {
    const till = await openTill(backend(), store, admin);
    const access = { ...pending, action: "DEVICE_ACCESS" };
    // Even an administrator's till can't bring such a request into being. The answer marks it as
    // deleted, although none was ever stored.
    expect(await till.push(pushRequest(access))).toMatchObject({
      rejected: true,
      reason: "REVIVE",
      deleted_at: expect.any(String),
    });
    await backend().addRecord(store, "approvalRequests", access);
    // Now that the server has one, the till's approval is rejected without a reason, and the
    // request comes back as still pending.
    expect(await till.push(pushRequest({ ...access, status: "APPROVED" }))).toMatchObject({
      data: access,
      rejected: true,
      reason: null,
    });
  });

  test("a waiter's phone pushes what waiters write, in its own store", async () => {
    const waiter: TestTill = await openTill(backend(), store, { deviceClass: "WAITER" });
    const dish = { entity: "orderLines", id: "l", data: { id: "l", ...testDish } };
    const answers = await waiter.pushAll([
      dish,
      { entity: "products", id: "p", data: { id: "p" } },
      { tenant_id: "otra", entity: "orderLines", id: "l", data: { id: "l" } },
    ]);
    // The rows are judged one by one: the dish is stored although both its neighbours are refused,
    // one for its kind and one for its store.
    expect(answers.map(({ reason, data }) => [reason, data])).toEqual([
      [null, waiter.wholeOf(dish)],
      ["WAITER_SCOPE", null],
      ["WAITER_SCOPE", null],
    ]);
  });
});

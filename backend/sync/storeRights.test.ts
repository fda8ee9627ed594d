import { beforeEach, expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { openTill, type PushedRow, type TestTill } from "./testTill";

const admin = { manager: { role: "ADMIN" } };
const supervisor = { manager: { role: "SUPERVISOR" } };
const protectedFields = {
  activeModules: ["POS", "REPORTS"],
  isSandbox: true,
  igvSchedule: [{ rate: 0 }],
  sunatBillingMode: "LIVE",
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
    const renamed = { ...before?.data, tradeName: "Panadería Sol", paperWidth: "58mm" };
    const data = { ...renamed, ...protectedFields };
    const answer = await till.push({ entity: "tenants", id: store, data });
    expect(answer).toMatchObject({ data: renamed, rejected: false });
    expect(answer.data).not.toHaveProperty("sunatBillingMode");
    expect(await storeRow()).toMatchObject({
      trade_name: "Panadería Sol",
      paper_width: "58mm",
      tax_id: null,
      is_sandbox: false,
    });

    const closing: PushedRow = { entity: "tenants", id: store, deleted: true };
    expect(await till.push(closing)).toMatchObject({ rejected: true, data: renamed });
  });

  test("a new store brings its own settings, but neither its billing nor its business", async () => {
    const till = await openTill(backend(), store, admin);
    const branch = `${store}-nueva`;
    await backend().database.query("insert into tenants (id, parent_tenant_id) values ($1, $2)", [
      branch,
      store,
    ]);
    const data = { id: branch, tradeName: "Sucursal", ...protectedFields };
    const { sunatBillingMode: _platform, ...kept } = data;
    const answer = await till.push({ tenant_id: branch, entity: "tenants", id: branch, data });
    expect(answer.data).toEqual({ ...kept, parentTenantId: store });
  });

  async function storeRow() {
    const [row] = await backend().database.query("select * from tenants where id = $1", [store]);
    return row;
  }

  const pending = { id: "s", action: "CASH_WITHDRAWAL", status: "PENDING", payload: { amount: 5 } };
  const approved = { ...pending, status: "APPROVED", decidedByName: "Ana" };
  const pushRequest = (data: object): PushedRow => ({ entity: "approvalRequests", id: "s", data });

  test.for([
    ["an administrator", admin, approved],
    ["another manager", supervisor, pending],
    ["a till without an account", {}, pending],
  ] as const)("%s decides on a request", async ([, settings, end]) => {
    const till = await openTill(backend(), store, settings);
    const { updated_at: base_updated_at } = await till.push(pushRequest(pending));
    const answer = await till.push({ ...pushRequest(approved), base_updated_at });
    expect(answer).toMatchObject({ data: end, rejected: end === pending, reason: null });

    // The same when the request was made and decided before it was ever sent.
    const early = { ...approved, id: "s2" };
    expect(await till.push({ ...pushRequest(early), id: "s2" })).toMatchObject({
      data: { ...end, id: "s2" },
      rejected: end === pending,
    });
  });

  test("any till uses an approval, without touching the decision", async () => {
    const till = await openTill(backend(), store);
    const [version] = await (await openTill(backend(), store, admin)).pushAll([
      pushRequest(approved),
    ]);
    const applied = { ...approved, status: "APPLIED", appliedAt: "hoy" };
    const answer = await till.push({
      ...pushRequest({ ...applied, decidedByName: "Nadie" }),
      base_updated_at: version?.updated_at,
    });
    expect(answer).toMatchObject({ data: applied, rejected: false });
  });

  test("requests for access are the server's own", async () => {
    const till = await openTill(backend(), store, admin);
    const access = { ...pending, action: "DEVICE_ACCESS" };
    expect(await till.push(pushRequest(access))).toMatchObject({
      rejected: true,
      reason: "REVIVE",
      deleted_at: expect.any(String),
    });
    await backend().addRecord(store, "approvalRequests", access);
    expect(await till.push(pushRequest({ ...access, status: "APPROVED" }))).toMatchObject({
      data: access,
      rejected: true,
      reason: null,
    });
  });

  test("a waiter's phone pushes what waiters write, in its own store", async () => {
    const waiter: TestTill = await openTill(backend(), store, { deviceClass: "WAITER" });
    const answers = await waiter.pushAll([
      { entity: "orderLines", id: "l", data: { id: "l" } },
      { entity: "products", id: "p", data: { id: "p" } },
      { tenant_id: "otra", entity: "orderLines", id: "l", data: { id: "l" } },
    ]);
    expect(answers.map(({ reason, data }) => [reason, data])).toEqual([
      [null, { id: "l" }],
      ["WAITER_SCOPE", null],
      ["WAITER_SCOPE", null],
    ]);
  });
});

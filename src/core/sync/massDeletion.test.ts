import { expect, test } from "vitest";
import { runningBackend } from "../../../testing/backend/runningBackends";
import { testProduct, testShift } from "../../../testing/records";
import { sell } from "../../../testing/sync/shop";
import { openTill, type TestTill } from "../../../testing/sync/testTill";
import type { ApprovalRequest } from "../db/records/approvalRequest";
import { countPendingChanges } from "./pushPlan";

const backend = await runningBackend();
const shiftId = "shift-1";
const productIds = (store: string) => Array.from({ length: 40 }, (_, index) => `${store}-${index}`);

/** A till, the office in which the owner is signed in, and 40 products in each store. */
async function openShop(branches = 0) {
  const storeIds = await backend.addBusiness({ branches });
  const [storeId = ""] = storeIds;
  const till = await openTill(backend, storeId);
  const office = await openTill(backend, storeId);
  const email = `elena@${storeId}.pe`;
  await backend.addManager(storeId, "una clave larga", { email });
  await office.client.auth.signInWithPassword({ email, password: "una clave larga" });
  for (const id of storeIds) {
    const products = productIds(id).map((productId) =>
      testProduct({ id: productId, tenantId: id }),
    );
    await till.db.products.bulkAdd(products);
  }
  await till.db.cashShifts.add(testShift({ id: shiftId, tenantId: storeId }));
  await syncAll([till, office]);
  return { storeIds, storeId, till, office };
}

async function syncAll(tills: readonly TestTill[]): Promise<void> {
  for (let round = 0; round < 3; round++) {
    for (const till of tills) expect(await till.sync()).toMatchObject({ success: true });
  }
}

const requestsOn = ({ db }: TestTill): Promise<ApprovalRequest[]> =>
  db.approvalRequests.orderBy("requestedAt").toArray();

async function answer(office: TestTill, id: string, status: "APPROVED" | "REJECTED") {
  const decidedAt = new Date().toISOString();
  await office.db.approvalRequests.update(id, {
    ...{ status, decidedAt, decidedById: "elena", decidedByName: "Elena Rojas" },
  });
}

const idsOn = ({ db }: TestTill) => db.products.toCollection().primaryKeys();

test("of many deletions exactly those go that an administrator allows, and all else goes at once", async () => {
  const { storeId, till, office } = await openShop();
  const ids = productIds(storeId);
  await sell(till, { shiftId, productId: ids[0] ?? "", amount: 10 });
  await till.db.products.bulkDelete(ids.slice(0, 30));
  await sell(till, { shiftId, productId: ids[35] ?? "", amount: 7 });
  expect(await till.sync()).toMatchObject({
    success: true,
    rowError: "30 registros eliminados esperan a que un administrador los confirme.",
  });
  // What is deleted while the question is open waits, too, and nobody is asked again.
  await till.db.products.delete(ids[30] ?? "");
  await syncAll([till, office]);
  expect(await office.db.sales.count()).toBe(2);
  expect(await idsOn(office)).toHaveLength(40);
  expect(await countPendingChanges([storeId], till.db)).toBe(31);
  const asked = await requestsOn(office);
  expect(asked).toMatchObject([
    { action: "MASS_DELETION", status: "PENDING", summary: "Eliminar 30 productos" },
  ]);
  expect(asked[0]?.payload).toEqual({ records: { products: ids.slice(0, 30).sort() } });

  await answer(office, asked[0]?.id ?? "", "APPROVED");
  await office.sync();
  till.rowsPerPush = 10;
  till.beforeRequest = async () => {
    // The connection goes in the middle of it.
    if ((await backendCount(storeId)) < 40) till.network = "off";
  };
  await till.sync();
  till.beforeRequest = async () => {};
  till.network = "on";
  await syncAll([till, office]);
  expect((await idsOn(office)).sort()).toEqual(ids.slice(31).sort());
  expect(await requestsOn(office)).toMatchObject([{ status: "APPLIED" }]);
  expect(await till.sync()).toEqual(expect.not.objectContaining({ rowError: expect.anything() }));
});

const backendCount = async (storeId: string): Promise<number> => {
  const [row] = await backend.database.query<{ count: number }>(
    `select count(*)::integer as count from sync_records
    where tenant_id = $1 and entity = 'products' and deleted_at is null`,
    [storeId],
  );
  return row?.count ?? 0;
};

test("after a no everything is back with what was sold of it, and the next time is a new question", async () => {
  const { storeId, till, office } = await openShop();
  const ids = productIds(storeId);
  const [sold = ""] = ids;
  till.network = "deaf"; // the sale arrives, and nobody says so
  await sell(till, { shiftId, productId: sold, amount: 10 });
  await till.sync();
  till.network = "on";
  await sell(till, { shiftId, productId: sold, amount: 10 });
  await till.db.products.bulkDelete(ids.slice(0, 30));
  await till.sync();
  await till.db.products.delete(ids[30] ?? "");
  await syncAll([till, office]);

  const [first] = await requestsOn(office);
  await answer(office, first?.id ?? "", "REJECTED");
  await syncAll([office, till]);
  for (const one of [till, office]) {
    expect(await idsOn(one)).toHaveLength(40);
    expect(await one.db.products.get(sold)).toMatchObject({ currentStock: 8 });
  }
  expect(await countPendingChanges([storeId], till.db)).toBe(0);

  await till.db.products.bulkDelete(ids.slice(0, 30));
  await syncAll([till, office]);
  expect(await idsOn(office)).toHaveLength(40);
  expect(await requestsOn(office)).toMatchObject([{ status: "REJECTED" }, { status: "PENDING" }]);
});

test("each store is asked about its own records, and a question that another device settled ends", async () => {
  const { storeIds, till, office } = await openShop(1);
  const [main = "", branch = ""] = storeIds;
  const other = await openTill(backend, main);
  await syncAll([other]);
  for (const { db } of [till, other]) {
    await db.products.bulkDelete([...productIds(main), ...productIds(branch)]);
  }
  await syncAll([till, other, office]);
  const asked = await requestsOn(office);
  expect(asked.map(({ tenantId }) => tenantId).sort()).toEqual([main, main, branch, branch].sort());

  const of = (store: string) =>
    asked.find(({ tenantId, deviceId }) => tenantId === store && deviceId === till.deviceId)?.id;
  await answer(office, of(main) ?? "", "APPROVED");
  await answer(office, of(branch) ?? "", "REJECTED");
  await syncAll([office, till, other]);
  for (const one of [till, office]) {
    expect((await idsOn(one)).sort()).toEqual(productIds(branch).sort());
  }
  const open = (await requestsOn(office)).filter(({ status }) => status === "PENDING");
  expect(open).toMatchObject([{ tenantId: branch, deviceId: other.deviceId }]);
});

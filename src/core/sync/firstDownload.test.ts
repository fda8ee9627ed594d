/*
 * Takes tills through the first download of a business against one running backend, and checks the
 * result, the progress published on the way and the keys left in appMeta. Each test adds its own
 * business, opens a till for it and calls runTenantHydration, mostly with requests made to fail
 * through beforeRequest or the network setting. needsFirstDownload is then asked whether people
 * would still have to wait. The progress, the store last downloaded and the retry action live in
 * modules and outlast a test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { runningBackend } from "../../../testing/backend/runningBackends";
import { testCustomer, testProduct, testShift, testTenant } from "../../../testing/records";
import { openTill } from "../../../testing/sync/testTill";
import { shiftsToCount } from "../db/arrivedRecords";
import { hydratedKey, hydratingKey, pullCursorKey } from "../db/syncMeta";
import {
  type DownloadProgress,
  getDownloadProgress,
  idleProgress,
  publishDownloadProgress,
  subscribeDownloadProgress,
} from "./downloadProgress";
import { runTenantHydration, setDownloadRetry, skipDownloadVerification } from "./firstDownload";
import { needsFirstDownload } from "./needsFirstDownload";

const backend = await runningBackend();
// Progress is shared by the whole module. If isAwaited were left true by an earlier test,
// runTenantHydration would skip its first publish and the list of steps below would come out
// shorter.
beforeEach(() => publishDownloadProgress(idleProgress));

test("downloads the whole business in sight, once, and checks that all of it arrived", async () => {
  const [mainId = "", branchId = ""] = await backend.addBusiness({ branches: 1 });
  for (const id of ["a", "b", "c"]) {
    await backend.addRecord(mainId, "customers", { ...testCustomer({ id, tenantId: mainId }) });
  }
  const till = await openTill(backend, branchId);
  expect(await needsFirstDownload(branchId, till.db)).toBe(true);

  // One customer is written under another id on the way: it never arrives.
  await backend.database.query(
    "update sync_records set data = data || '{\"id\": \"x\"}' where tenant_id = $1 and id = 'b'",
    [mainId],
  );
  // Listeners get no argument, so each call reads the progress that was just published.
  const steps: DownloadProgress[] = [];
  const stop = subscribeDownloadProgress(() => steps.push(getDownloadProgress()));
  const first = runTenantHydration(branchId, till.db, { isAwaited: false });
  // This call isn't silent, so isAwaited defaults to true. It publishes that before it looks for a
  // running download, which makes the first step below, and then gets the very same promise back.
  expect(runTenantHydration(branchId, till.db)).toBe(first); // somebody waits for it now
  // The customers are fetched again, but the renamed one is still missing, so the table stands
  // under both lists. A mismatch doesn't make the download fail.
  expect(await first).toMatchObject({
    success: true,
    retriedTables: [`${mainId}:customers`],
    mismatches: [`${mainId}:customers`],
  });
  stop();
  // Each step takes isAwaited over from the current progress, so it stays true after the second
  // call. The last step is built from idleProgress alone, which sets it back to false and the
  // counts to 0. The total of 5 is the three customers and two records that came with the
  // business.
  expect(steps.map(({ phase, done, total, isAwaited }) => [phase, done, total, isAwaited])).toEqual(
    [
      [null, 0, 0, true],
      ["COUNTING", 0, 0, true],
      ["DOWNLOADING", 0, 5, true],
      ["DOWNLOADING", 4, 5, true],
      ["DOWNLOADING", 5, 5, true],
      ["VERIFYING", 5, 5, true],
      [null, 0, 0, false],
    ],
  );
  expect(await till.db.customers.count()).toBe(2);
  expect(await needsFirstDownload(branchId, till.db)).toBe(false);
  // The finished download has left the map of running ones, so this starts a new one, which finds
  // the work done.
  expect(await runTenantHydration(branchId, till.db)).toMatchObject({ alreadyHydrated: true });
});

test("of a past that arrives whole, only what the open shifts took is worked out", async () => {
  const [tenantId = ""] = await backend.addBusiness();
  for (const status of ["OPEN", "CLOSED"] as const) {
    // The id is the status itself, so the key expected below shows which of the two shifts was
    // noted.
    const shift = testShift({ id: status, tenantId, status });
    await backend.addRecord(tenantId, "cashShifts", { ...shift });
  }
  const { db } = await openTill(backend, tenantId);
  expect(await runTenantHydration(tenantId, db)).toMatchObject({ success: true });
  expect(await db.appMeta.where("key").startsWith(shiftsToCount).primaryKeys()).toEqual([
    `${shiftsToCount}OPEN`,
  ]);
});

test("an interrupted download goes on in sight", async () => {
  const [storeId = ""] = await backend.addBusiness();
  const till = await openTill(backend, storeId);
  // Only pushes fail. What is pulled still arrives, so the cursor is saved although the download
  // as a whole ends in an error.
  till.beforeRequest = async (path) => {
    if (path.endsWith("push_sync_records")) throw new TypeError("Failed to fetch");
  };
  // Gives the till something to push; the failure depends on it.
  await till.db.customers.add(testCustomer({ tenantId: storeId }));
  expect(await runTenantHydration(storeId, till.db)).toMatchObject({ isNetworkError: true });
  expect(getDownloadProgress()).toMatchObject({ status: "ERROR", networkError: true });
  expect(await till.db.appMeta.get(pullCursorKey(storeId))).toBeDefined();
  // A cursor alone is enough for needsFirstDownload to say false, as store "c" in the last test
  // shows. After an interrupted download it must not be.
  expect(await needsFirstDownload(storeId, till.db)).toBe(true);

  till.beforeRequest = async () => {};
  expect(await runTenantHydration(storeId, till.db)).toMatchObject({ success: true });
  expect(getDownloadProgress().status).toBe("DONE");
  expect(await till.db.appMeta.get(hydratingKey(storeId))).toBeUndefined();
});

test("a connection that loses a request now and then brings the business at once; one that hangs isn't insisted on", async () => {
  const [storeId = ""] = await backend.addBusiness({ branches: 1 });
  const till = await openTill(backend, storeId);
  let requests = 0;
  // Requests 15, 30 and so on are lost, so the one right after a lost one gets through.
  till.beforeRequest = async () => {
    requests += 1;
    if (requests % 15 === 0) throw new TypeError("Failed to fetch");
  };
  expect(await runTenantHydration(storeId, till.db)).toMatchObject({ success: true });

  const other = await openTill(backend, storeId);
  // Stands in for the clock so that slow failures cost the test no time. The first request fails
  // at 120,000 ms, the fifth at 600,000 ms, and none may follow after that.
  const clock = vi.spyOn(performance, "now");
  let counts = 0;
  other.beforeRequest = async (path) => {
    if (!path.endsWith("sync_records")) return;
    counts += 1;
    clock.mockReturnValue(counts * 120_000);
    throw new TypeError("Failed to fetch");
  };
  clock.mockReturnValue(0);
  expect(await runTenantHydration(storeId, other.db)).toMatchObject({ isNetworkError: true });
  // Without this the clock would stand still for the tests that follow.
  clock.mockRestore();
  expect(counts).toBe(5); // those that were asked together
});

test("whoever goes on before all of it is here gets the rest unseen", async () => {
  const [storeId = ""] = await backend.addBusiness();
  const till = await openTill(backend, storeId);
  till.network = "off";
  expect(await runTenantHydration(storeId, till.db)).toMatchObject({ isNetworkError: true });
  // Marks the store of the last started download as hydrated, which is why the failed run has to
  // come first.
  await skipDownloadVerification(till.db);
  expect(await needsFirstDownload(storeId, till.db)).toBe(false);
  // Both keys stand side by side now: one lets people in, the other still tells of an unfinished
  // download.
  expect(await till.db.appMeta.get(hydratingKey(storeId))).toBeDefined();

  till.network = "on";
  const rest = await runTenantHydration(storeId, till.db, { silent: true });
  // The hydrated key alone doesn't end the work: alreadyHydrated is false, so the rest was really
  // fetched.
  expect(rest).toMatchObject({ success: true, alreadyHydrated: false });
  expect(await till.db.appMeta.get(hydratingKey(storeId))).toBeUndefined();
});

test("a till that already works is not stopped by a download that failed unseen", async () => {
  const [storeId = ""] = await backend.addBusiness();
  const till = await openTill(backend, storeId);
  await till.db.products.add(testProduct({ tenantId: storeId }));
  till.beforeRequest = async () => {
    throw new TypeError("Failed to fetch");
  };
  const download = runTenantHydration(storeId, till.db, { silent: true });
  expect(await download).toMatchObject({ isNetworkError: true });
  // The till holds a product of the store and the failure was silent. In the interrupted download
  // in sight the till held a customer too, and the answer was true.
  expect(await needsFirstDownload(storeId, till.db)).toBe(false);
});

test("a business that the backend doesn't know can be worked with all the same", async () => {
  const [storeId = ""] = await backend.addBusiness();
  const till = await openTill(backend, storeId);
  expect(await runTenantHydration("unknown", till.db)).toMatchObject({ success: false });
  expect(getDownloadProgress()).toMatchObject({ status: "ERROR", networkError: false });
  let retries = 0;
  // The action stays set in the module until another one replaces it.
  setDownloadRetry(() => {
    retries += 1;
  });
  await skipDownloadVerification(till.db);
  // The key is that of the store asked for last, "unknown", not of the store the till was opened
  // for.
  expect(await till.db.appMeta.get(hydratedKey("unknown"))).toBeDefined();
  // Skipping publishes DONE and then runs the retry action once.
  expect([retries, getDownloadProgress().status]).toEqual([1, "DONE"]);
});

// Store "a" has a product and "c" a pull cursor, so both count as in use. The bare tenant record
// of "b" isn't enough, and "d" has nothing at all.
test("a device that already works for a store shows no download", async () => {
  const { db } = await openTill(backend, (await backend.addBusiness())[0] ?? "");
  await db.products.add(testProduct({ tenantId: "a" }));
  await db.tenants.add(testTenant({ id: "b" }));
  await db.appMeta.add({ key: pullCursorKey("c"), value: "", updatedAt: "" });
  const answers = ["a", "b", "c", "d"].map((storeId) => needsFirstDownload(storeId, db));
  expect(await Promise.all(answers)).toEqual([false, true, false, true]);
});

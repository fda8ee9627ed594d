import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { testSale, testTenant } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import type { LocalDatabase } from "../db/localDatabase";
import { envelopeOf } from "../db/recordEnvelope";
import { syncStateFromEnvelope } from "../db/syncState";
import type { BackendClient } from "../device/backendClient";
import { setDeviceOf } from "./syncDevice";
import { HealthReporter } from "./syncHealth";

const calls: [string, object][] = [];
const answers = { report_sync_health: true, report_app_version: false };
let db: LocalDatabase;

beforeEach(() => {
  db = openTestDatabase();
  const rpc = async (name: keyof typeof answers, params: object) => {
    calls.push([name, params]);
    return { data: answers[name], error: null };
  };
  const client = { rpc } as unknown as BackendClient;
  setDeviceOf(db, { client, deviceId: () => "device", isWaiter: () => false, storeId: () => null });
});
afterEach(() => vi.unstubAllGlobals());

test("tells what waits, and its version until that is taken", async () => {
  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
  const sale = (id: string, days: number) => testSale({ id, createdAt: daysAgo(days), items: [] });
  const sales = [sale("new", 2), sale("answer lost", 1), sale("known", 1), sale("old", 4)];
  await db.tenants.add(testTenant());
  await db.sales.bulkAdd(sales);
  const entry = (index: number) =>
    syncStateFromEnvelope(envelopeOf("sales", "tenant-1", { id: "", ...sales[index] }));
  await db.syncState.bulkAdd([
    { ...entry(1), stockOpId: "operation" },
    { ...entry(2), cloudUpdatedAt: "2026" },
  ]);
  const status = {
    isOnline: true,
    isSyncing: false,
    lastSyncAt: null,
    lastCycleMs: 1234.6,
    lastError: "e".repeat(300),
    consecutiveFailures: 0,
  };
  const reporter = new HealthReporter(db, () => status, "0.2.12");

  expect(await reporter.report()).toBe(true);
  expect(calls[0]).toEqual([
    "report_sync_health",
    {
      p_pending_sales: 2,
      p_oldest_pending_sale_at: sales[0]?.createdAt,
      p_pending_queue: 0,
      p_sunat_pending: 0,
      p_oldest_sunat_at: null,
      p_last_push_at: null,
      p_last_push_ms: 1235,
      p_last_error: "e".repeat(200),
      p_pending_changes: 4,
    },
  ]);
  answers.report_app_version = true;
  for (let report = 0; report < 2; report++) await reporter.report();
  const versions = calls.filter(([name]) => name === "report_app_version");
  expect(versions).toEqual(
    Array(2).fill(["report_app_version", { p_version: "0.2.12", p_platform: "WEB" }]),
  );

  vi.stubGlobal("navigator", { onLine: false });
  const before = calls.length;
  expect(await reporter.report()).toBe(false);
  expect(calls).toHaveLength(before);
});

import { rmSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { emptyDataFolder } from "../../testing/backend/freshData";
import {
  deviceHeaders,
  startTestBackend,
  type TestBackend,
} from "../../testing/backend/testBackend";
import { createDatabase } from "../../testing/backend/testPostgres";
import { answer, openShop, password } from "../../testing/backend/testShop";
import { withNeededFields } from "../../testing/neededFields";
import type { Companies } from "./billing/companies";
import { DocumentSender } from "./billing/documentSender";
import type { Settings } from "./settings";

// Two servers on one PostgreSQL, with the same data folder.
const postgres = process.env.TEST_POSTGRES ?? "";
let settings: Partial<Settings>;
let one: TestBackend;
let other: TestBackend;

beforeAll(async () => {
  if (!postgres) return;
  settings = { databaseUrl: await createDatabase(postgres), dataFolder: emptyDataFolder() };
  one = await startTestBackend(settings);
  other = await startTestBackend(settings);
  return async () => {
    await Promise.all([one.stop(), other.stop()]);
    rmSync(settings.dataFolder ?? "", { recursive: true });
  };
});
beforeEach(({ skip }) => skip(!postgres, "PostgreSQL is not installed."));

test("what a till sends to one of them, the next one hears and gets at the other", async () => {
  const { store, till } = await openShop(one);
  const listener = other.connect(await other.addDevice(store));
  const rings = listener.channel(await answer(listener.rpc("device_salon_topic")));
  const rung = new Promise((resolve) => rings.on("broadcast", { event: "salon" }, resolve));
  await new Promise((resolve) => {
    rings.subscribe((status) => status === "SUBSCRIBED" && resolve(status));
  });
  const data = withNeededFields(store, "openOrders", { id: "order" });
  const row = { tenant_id: store, entity: "openOrders", id: "order", data };
  await answer(one.connect(till).rpc("push_sync_records", { p_rows: [row] }));
  await rung;
  const orders = listener.from("sync_records").select("id").eq("entity", "openOrders");
  expect(await answer(orders)).toEqual([{ id: "order" }]);
  await listener.removeAllChannels();
});

test("wrong passwords count at both, and so does a session", async () => {
  const { store, till, email, admin } = await openShop(one);
  const enter = (server: TestBackend, typed: string) =>
    server.connect(till).auth.signInWithPassword({ email, password: typed });
  const { data } = await admin.auth.getSession();
  const authorization = { Authorization: `Bearer ${data.session?.access_token}` };
  const there = other.connect(till, authorization).from("tenants").select("id");
  expect(await answer(there)).toEqual([{ id: store }]);

  for (let tries = 0; tries < 10; tries++) await enter(one, `${password}${tries}`);
  await expect.poll(async () => (await enter(other, password)).error?.status).toBe(429);
});

test("a till hears of the same start from both", async () => {
  const [store = ""] = await one.addBusiness();
  const headers = deviceHeaders(await one.addDevice(store));
  const startOf = async ({ url }: TestBackend) =>
    (await fetch(`${url}/rest/v1/tenants`, { headers })).headers.get("x-server-start");
  expect(await startOf(other)).toBeTruthy();
  expect(await startOf(one)).toBe(await startOf(other));
});

test("all go by the clock of their database, whatever that of their computer says", async () => {
  const [store = ""] = await one.addBusiness();
  const headers = deviceHeaders(await one.addDevice(store));
  const now = Date.now();
  vi.useFakeTimers({ toFake: ["Date"], now: now + 600_000 });
  onTestFinished(() => void vi.useRealTimers());
  const ahead = await startTestBackend(settings);
  onTestFinished(ahead.stop);
  const { headers: answered } = await fetch(`${ahead.url}/rest/v1/tenants`, { headers });
  expect(Number(answered.get("x-server-time")) - now).toBeLessThan(300_000);

  await addDocuments(store, 1);
  const silent = { send: async () => ({ kind: "unjudged", message: "" }) as const };
  await new DocumentSender(ahead.database, companies, silent).sendDue();
  const isSoon = `select next_attempt_at < now() + interval '5 minutes' as "isSoon"
    from private.tax_documents where tenant_id = $1`;
  expect(await one.database.query(isSoon, [store])).toEqual([{ isSoon: true }]);
});

test("each document goes to the tax authority once", async () => {
  const [store = ""] = await one.addBusiness();
  await addDocuments(store, 50);
  const sent: number[] = [];
  const authority = {
    send: async ({ correlative }: { correlative: number }) => {
      sent.push(correlative);
      await sleep(5);
      return { kind: "judged", code: 0, description: "", notes: [] } as const;
    },
  };
  const senders = [one, other].map(
    ({ database }) => new DocumentSender(database, companies, authority as never),
  );
  await Promise.all(senders.map((sender) => sender.sendDue()));
  expect(sent.sort((a, b) => a - b)).toEqual(Array.from({ length: 50 }, (_, index) => index + 1));
});

const companies = { issuingFor: async () => ({ sol: {} }) } as unknown as Companies;

const addDocuments = (store: string, count: number) =>
  one.database.query(
    `insert into private.tax_documents (tenant_id, key, document_type, series, correlative, ruc, destination,
      signed_xml, digest_value, qr_text, status, next_attempt_at)
    select $1, 'sale-' || n, '03', 'B001', n, '', 'BETA', '', '', '', 'SIGNED_PENDING_SEND', now()
    from generate_series(1, $2::integer) n`,
    [store, count],
  );

import type { SupabaseClient } from "@supabase/supabase-js";
import { newDevice, startTestBackend, type TestBackend } from "../../testing/backend/testBackend";
import { withNeededFields } from "../../testing/neededFields";
import { middleOf, millisecondsOf, timeOf } from "../timing";

const password = "pan con mantequilla";
const owner = "duena@zelto.test";
const businesses = 2000;

/** What the server answers whoever runs the platform, in an embedded database with 2,000 businesses. */
export async function printPlatformServer(): Promise<void> {
  const backend = await startTestBackend();
  await fillBusinesses(backend);
  const console = await openConsole(backend);
  for (const name of ["platform_metrics", "platform_sync_health"]) {
    print(`${name} with ${businesses} tills`, await timeOf(() => answer(console.rpc(name)), 21));
  }
  await printPush(backend);
  for (const lines of [1000, 500_000]) {
    await fillLog(backend, lines);
    print(`The log's first page, among ${lines} lines`, await timeOf(() => readPage(console), 21));
    print(
      `The same of one business, among ${lines} lines`,
      await timeOf(() => readOne(console), 21),
    );
    print(
      `A search for a name, among ${lines} lines`,
      await timeOf(() => readPage(console, "17"), 5),
    );
  }
  await backend.stop();
}

const print = (name: string, figure: string) => globalThis.console.log(`${name}: ${figure}`);

async function fillBusinesses({ database }: TestBackend): Promise<void> {
  await database.query(
    `insert into tenants (id, business_name, trade_name)
    select 'business-' || n, 'COMERCIAL ' || n, 'Comercial ' || n from generate_series(1, $1::int) n`,
    [businesses],
  );
  await database.query(
    `insert into sync_records (tenant_id, entity, id, data, updated_at)
    select id, 'tenants', id, '{"activeModules": ["POS", "SALES", "PRODUCTS"]}', now() from tenants
    on conflict do nothing`,
  );
  await database.query(
    `insert into terminals (id, tenant_id, device_name, status, secret_digest)
    select 'till-' || id, id, 'Caja 1', 'APPROVED', '' from tenants`,
  );
  await database.query(
    `insert into private.device_health (terminal_id, reported_at, last_push_at, oldest_pending_sale_at, pending_sales)
    select id, now(), now(), now() - interval '1 hour', 1 from terminals`,
  );
  await database.query("delete from private.platform_log");
  await database.query("analyze");
}

/** Noting roles in the log must cost an ordinary push nothing. */
async function printPush(backend: TestBackend): Promise<void> {
  const [tenant_id = ""] = await backend.addBusiness();
  const till = backend.connect(await backend.addDevice(tenant_id));
  let price = 0;
  async function push() {
    price += 1;
    const p_rows = Array.from({ length: 200 }, (_, index) => {
      const id = `product-${index}`;
      const data = withNeededFields(tenant_id, "products", { id, name: id, price });
      return { tenant_id, entity: "products", id, data, base_updated_at: new Date().toISOString() };
    });
    await answer(till.rpc("push_sync_records", { p_rows }));
  }
  // In turns: each push leaves more history behind.
  const times: Record<"enable" | "disable", number[]> = { enable: [], disable: [] };
  for (let round = 0; round < 15; round++) {
    for (const act of ["enable", "disable"] as const) {
      await backend.database.query(`alter table sync_records ${act} trigger note_role`);
      times[act].push(await millisecondsOf(push));
    }
  }
  await backend.database.query("alter table sync_records enable trigger note_role");
  const [noted, bare] = [middleOf(times.enable), middleOf(times.disable)];
  print(
    "A push of 200 changed products",
    `${noted.toFixed(1)} ms, without the log ${bare.toFixed(1)} ms`,
  );
}

async function openConsole(backend: TestBackend): Promise<SupabaseClient> {
  await backend.addAccount(owner, password);
  const client = backend.connect(newDevice());
  await client.auth.signInWithPassword({ email: owner, password });
  await client.auth.signInWithOtp({ email: owner });
  await client.auth.verifyOtp({ email: owner, token: backend.lastCode(owner), type: "email" });
  await answer(client.rpc("confirm_admin_device_trust"));
  return client;
}

/** So many lines, an hour's worth of each business after the other; twenty of them are about the first one. */
async function fillLog({ database }: TestBackend, lines: number): Promise<void> {
  await database.query("delete from private.platform_log");
  await database.query(
    `insert into private.platform_log (created_at, action, store_id, store_name, actor_email)
    select now() - n * interval '1 minute', 'DEVICE_STATUS', id, 'Comercial ' || id, 'jefa@' || id || '.pe'
    from (
      select n, 'business-' || case when n % $2 = 0 then 1 else 2 + n % $3 end as id
      from generate_series(1, $1::int) n) lines`,
    [lines, lines / 20, businesses - 1],
  );
  await database.query("analyze private.platform_log");
}

async function readPage(console: SupabaseClient, search: string | null = null): Promise<void> {
  const page = { p_tenant_id: null, p_limit: 50, p_before_at: null, p_before_id: null };
  const filter = { p_from: null, p_to: null, p_actions: null, p_search: search };
  const rows = await answer(console.rpc("platform_list_audit_page", { ...page, ...filter }));
  if (rows.length < 20) throw new Error(`${rows.length} lines`);
}

async function readOne(console: SupabaseClient): Promise<void> {
  const rows = await answer(
    console.rpc("platform_list_audit", { p_tenant_id: "business-1", p_limit: 20 }),
  );
  if (rows.length !== 20) throw new Error(`${rows.length} lines`);
}

async function answer(call: PromiseLike<{ data: unknown; error: unknown }>): Promise<unknown[]> {
  const { data, error } = await call;
  if (error) throw error;
  return Array.isArray(data) ? data : [];
}

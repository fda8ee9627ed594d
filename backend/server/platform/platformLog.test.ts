import type { SupabaseClient } from "@supabase/supabase-js";
import { expect, test } from "vitest";
import { describeBackend } from "../../../testing/backend/describeBackend";
import { newDevice } from "../../../testing/backend/testBackend";
import {
  answer,
  newBusiness,
  newEmail,
  openShop,
  password,
  platformOwner,
  signInByCode,
  signInPlatformOwner,
} from "../../../testing/backend/testShop";

interface Entry {
  readonly id: string;
  readonly created_at: string;
  readonly action: string;
  readonly tenant_name: string;
  readonly actor_email: string | null;
  readonly after_data: Readonly<Record<string, unknown>> | null;
}

describeBackend("The platform's log", (backend) => {
  const openConsole = () => signInPlatformOwner(backend());

  const read = (console: SupabaseClient, store: string): Promise<Entry[]> =>
    answer(console.rpc("platform_list_audit", { p_tenant_id: store, p_limit: 100 }));

  /** What was noted since the business was there, the oldest first: action, who did it, and one value. */
  async function told(console: SupabaseClient, store: string, value = "status") {
    const entries = (await read(console, store)).reverse();
    return entries
      .filter(({ action }) => !["TENANT_CREATE", "BRANCH_CREATE"].includes(action))
      .map(({ action, actor_email, after_data }) => [action, actor_email, after_data?.[value]]);
  }

  const row = (store: string, entity: string, id: string, more: object) => ({
    ...{ tenant_id: store, entity, id, base_updated_at: new Date().toISOString() },
    ...more,
  });
  const push = (client: SupabaseClient, ...p_rows: object[]) =>
    answer(client.rpc("push_sync_records", { p_rows }));

  test("whoever takes a till away is named, with what became of it", async () => {
    const console = await openConsole();
    const { store, branch, admin, email } = await openShop(backend(), { branches: 1 });
    const { deviceId: p_terminal_id } = await backend().addDevice(store, { name: "Caja 2" });
    const setStatus = (p_status: string) =>
      answer(admin.rpc("set_device_status", { p_terminal_id, p_status }));
    await setStatus("SUSPENDED");
    await setStatus("SUSPENDED"); // its answer was lost
    await setStatus("APPROVED");
    await answer(admin.rpc("rename_device", { p_terminal_id, p_device_name: "Caja 3" }));
    await answer(console.rpc("reassign_device", { p_terminal_id, p_tenant_id: branch }));
    await answer(admin.rpc("delete_device", { p_terminal_id }));
    expect(await told(console, branch)).toEqual([
      ["DEVICE_APPROVE", null, undefined], // the two tills that the test wrote itself
      ["DEVICE_APPROVE", null, undefined],
      ["DEVICE_STATUS", email, "SUSPENDED"],
      ["DEVICE_STATUS", email, "APPROVED"],
      ["DEVICE_REASSIGN", platformOwner, undefined],
      ["DEVICE_DELETE", email, undefined],
    ]);
  });

  test("a device that asked is let in by who answers, once", async () => {
    const console = await openConsole();
    const { store, admin, email } = await openShop(backend());
    const person = newEmail();
    await backend().addManager(store, password, { email: person, role: "SUPERVISOR" });
    const device = backend().connect(newDevice());
    const p_nonce = "a1".repeat(32);
    const { data } = await device.functions.invoke("device-access-check", {
      body: {
        ...{ step: "request", email: person, password, deviceName: "Caja 2" },
        ...{ nonce: p_nonce, deviceInfo: {} },
      },
    });
    const request = { p_request_id: data.requestId };
    await answer(admin.rpc("decide_device_access", { ...request, p_approve: true }));
    await answer(device.rpc("redeem_device_access", { ...request, p_nonce }));
    expect(await told(console, store, "deviceName")).toEqual([
      ["DEVICE_APPROVE", null, "Caja"],
      ["DEVICE_APPROVE", email, "Caja 2"],
    ]);
  });

  test("a manager who enters from elsewhere is noted, and one at his own till isn't", async () => {
    const console = await openConsole();
    const { store, admin, email } = await openShop(backend());
    await answer(admin.rpc("start_remote_admin_session"));
    const elsewhere = await signInByCode(backend(), newDevice(), email);
    await answer(elsewhere.rpc("start_remote_admin_session"));
    await answer(elsewhere.rpc("start_remote_admin_session"));
    expect(await told(console, store)).toEqual([
      ["DEVICE_APPROVE", null, undefined],
      ["ADMIN_DEVICE_TRUSTED", email, undefined],
      ["ADMIN_REMOTE_LOGIN", email, undefined],
    ]);
  });

  test("a business that signs up by itself is there with its first till and its RUC", async () => {
    const console = await openConsole();
    const email = newEmail();
    await backend().addAccount(email, password);
    const client = await signInByCode(backend(), newDevice(), email);
    const { tenantId } = await answer(client.rpc("register_trial_business", newBusiness));
    await answer(client.rpc("register_trial_business", newBusiness));
    const own = { p_tenant_id: tenantId, p_device_name: "Caja", p_device_info: {} };
    await answer(client.rpc("self_approve_device", own));
    await answer(client.rpc("self_approve_device", own));
    const number = { p_tenant_id: tenantId, p_ruc: "20100070970" };
    await answer(client.rpc("platform_set_tenant_tax_id", number));
    await answer(client.rpc("platform_set_tenant_tax_id", number));
    expect(
      (await read(console, tenantId)).map((entry) => [entry.action, entry.actor_email]),
    ).toEqual([
      ["TENANT_TAX_ID_CHANGE", email],
      ["DEVICE_APPROVE", email],
      ["TENANT_CREATE", email],
    ]);
  });

  test("a push tells what it deletes, whose role it changes, and once a day what was refused", async () => {
    const console = await openConsole();
    const { store, till, admin, email } = await openShop(backend());
    const stranger = (await backend().addBusiness())[0] ?? "";
    const cashier = await backend().addStaff(store, { email: newEmail() });
    for (const id of ["pan", "queso", "leche"]) {
      await backend().addRecord(store, "products", { id, tenantId: store, name: id });
    }
    const gone = { deleted: true };
    const rows = [
      ...["pan", "queso", "nunca"].map((id) => row(store, "products", id, gone)),
      row(store, "users", cashier, { data: { id: cashier, name: "Luz", role: "SUPERVISOR" } }),
    ];
    await push(admin, ...rows);
    await push(admin, ...rows);
    // What the server itself does is nobody's deletion.
    await backend().database.query("select private.put_record($1, 'products', 'leche', null)", [
      store,
    ]);

    const device = backend().connect(till);
    const refused = row(store, "products", "x", { data: { id: "y" } });
    const foreign = row(stranger, "products", "x", { data: { id: "x" } });
    await push(device, refused, foreign);
    await push(device, refused, foreign);
    expect(await told(console, store, "entity")).toEqual([
      ["DEVICE_APPROVE", null, undefined],
      ["SYNC_DELETE", email, "products"],
      ["USER_ROLE_CHANGE", email, undefined],
      ["SYNC_REJECTED", null, "products"],
      ["SYNC_REJECTED", null, "products"],
    ]);
    expect(
      (await read(console, store)).find(({ action }) => action === "SYNC_DELETE"),
    ).toMatchObject({ after_data: { count: 2 } });
    expect(await told(console, stranger)).toEqual([]);

    await backend().database.query(
      "update private.platform_log set created_at = created_at - interval '1 day' where store_id = $1",
      [store],
    );
    await push(device, refused);
    expect(await told(console, store)).toHaveLength(6);
  });

  test("pages follow each other without a gap, whatever arrives meanwhile", async () => {
    const console = await openConsole();
    const [store = ""] = await backend().addBusiness();
    const { database } = backend();
    await database.query("update tenants set trade_name = 'Panadería 100%_Ñ' where id = $1", [
      store,
    ]);
    // Several lines of one moment, then some that are a microsecond apart.
    const note = (count: number, apart: string) =>
      database.query(
        `select private.note_platform_change('TENANT_MODULES', $1, to_jsonb(n), '2026-01-01'::timestamptz
          + n * $3::interval) from generate_series(1, $2::int) n`,
        [store, count, apart],
      );
    await note(5, "0");
    await note(5, "1 microsecond");

    const page = async (before: Entry | undefined, more: object = {}): Promise<Entry[]> =>
      answer(
        console.rpc("platform_list_audit_page", {
          ...{ p_tenant_id: null, p_limit: 3, p_from: null, p_to: "2026-01-02T00:00:00Z" },
          ...{ p_before_at: before?.created_at ?? null, p_before_id: before?.id ?? null },
          ...{ p_actions: ["TENANT_MODULES"], p_search: "panaderia 100%_n", ...more },
        }),
      );
    const found: Entry[] = [];
    for (let next = await page(undefined); next.length > 0; next = await page(found.at(-1))) {
      found.push(...next);
      await answer(console.rpc("platform_set_modules", { p_tenant_id: store, p_modules: ["POS"] }));
    }
    expect(found.map(({ after_data }) => after_data)).toEqual([5, 4, 3, 2, 1, 5, 4, 3, 2, 1]);

    expect(await page(undefined, { p_search: "1000" })).toEqual([]);
    expect(await page(undefined, { p_actions: ["TENANT_CLOSE"] })).toEqual([]);
    expect(await page(undefined, { p_from: "2026-01-01T00:00:00.000005Z" })).toHaveLength(1);
    const mine = { p_search: "DUENA@zelto", p_to: null, p_tenant_id: store };
    expect(await page(undefined, mine)).toMatchObject([
      { actor_email: platformOwner },
      { actor_email: platformOwner },
      { actor_email: platformOwner },
    ]);
  });
});

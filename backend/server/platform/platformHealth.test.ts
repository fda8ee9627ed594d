import type { SupabaseClient } from "@supabase/supabase-js";
import { expect, test } from "vitest";
import { isModuleEnabledForTenant } from "#admin/modules/storeModuleRules";
import { businessTypes } from "#admin/stores/businessTypeRules";
import { moduleCatalog } from "#platform/moduleCatalogRules";
import { describeBackend } from "../../../testing/backend/describeBackend";
import { answer, openShop, signInPlatformOwner } from "../../../testing/backend/testShop";

const minute = 60_000;
const day = 1440 * minute;
const ago = (time: number) => new Date(Date.now() - time).toISOString();

const nothingWaits = {
  ...{ p_pending_sales: 0, p_oldest_pending_sale_at: null, p_pending_queue: 0, p_sunat_pending: 0 },
  ...{ p_oldest_sunat_at: null, p_last_push_at: null, p_last_push_ms: null, p_last_error: null },
  p_pending_changes: 0,
};

describeBackend("The platform's figures", (backend) => {
  const openConsole = () => signInPlatformOwner(backend());

  const report = (device: SupabaseClient, more: object = {}) =>
    answer(device.rpc("report_sync_health", { ...nothingWaits, ...more }));

  /** Moves what a device told into the past. */
  const age = (deviceId: string, by: string) =>
    backend().database.query(
      `update private.device_health set reported_at = reported_at - $2::interval,
        oldest_pending_sale_at = oldest_pending_sale_at - $2::interval,
        pending_changes_since = pending_changes_since - $2::interval where terminal_id = $1`,
      [deviceId, by],
    );

  test("a till has an alert for what waited too long when it reported, and for silence", async () => {
    const { store, till, admin } = await openShop(backend());
    const device = backend().connect(till);
    const alerts = async () =>
      (await answer(admin.rpc("platform_sync_health"))).openAlerts.map(
        ({ kind }: { kind: string }) => kind,
      );
    const stuck = (sale: number, document: number) => ({
      ...{ p_pending_sales: 1, p_oldest_pending_sale_at: ago(sale) },
      ...{ p_sunat_pending: 1, p_oldest_sunat_at: ago(document) },
    });
    await report(device, stuck(29 * minute, day - minute));
    expect(await alerts()).toEqual([]);
    await age(till.deviceId, "10 hours"); // the shop is closed for the night
    expect(await alerts()).toEqual([]);
    await report(device, stuck(31 * minute, day + minute));
    expect(await alerts()).toEqual(["SALES_STUCK", "SUNAT_STUCK"]);

    await report(device, { p_pending_changes: 2 });
    await age(till.deviceId, "61 minutes");
    expect(await alerts()).toEqual([]);
    await report(device, { p_pending_changes: 1 });
    expect(await alerts()).toEqual(["CHANGES_STUCK"]);

    await report(device);
    const phone = await backend().addDevice(store, { deviceClass: "WAITER" });
    await report(backend().connect(phone));
    for (const { deviceId } of [till, phone]) await age(deviceId, "47 hours");
    expect(await alerts()).toEqual([]);
    for (const { deviceId } of [till, phone]) await age(deviceId, "1 hour");
    expect(await alerts()).toEqual(["DEVICE_SILENT"]);
  });

  test("a manager learns of his own approved devices, the platform's owner of all", async () => {
    const { store, till, admin } = await openShop(backend());
    const { store: other } = await openShop(backend());
    const { deviceId: paused } = await backend().addDevice(store, { status: "SUSPENDED" });
    const read = async (client: SupabaseClient) =>
      (await answer(client.rpc("platform_sync_health"))).devices;
    expect(await read(admin)).toEqual([
      expect.objectContaining({ terminalId: till.deviceId, reportedAt: null, appVersion: null }),
    ]);
    const stores = (await read(await openConsole())).map(
      ({ tenantId }: { tenantId: string }) => tenantId,
    );
    expect(stores).toEqual(expect.arrayContaining([store, other]));
    expect(JSON.stringify(await read(await openConsole()))).not.toContain(paused);
    expect((await admin.rpc("platform_metrics")).error).not.toBeNull();
  });

  test("a store keeps its last sync through a restart of its till, and late ones come first", async () => {
    const console = await openConsole();
    const { devices: before } = await answer(console.rpc("platform_metrics")); // other tests' are there
    const { store, branch, till } = await openShop(backend(), { branches: 1 });
    const device = backend().connect(till);
    const centre = { id: branch, tradeName: "Panadería de Prueba", storeName: "Centro" };
    await backend().addRecord(branch, "tenants", centre);
    const pushed = ago(5 * minute);
    await report(device, { p_last_push_at: pushed, p_last_push_ms: 120 });
    await report(device);
    const { stores, devices } = await answer(console.rpc("platform_metrics"));
    const own = stores.filter(({ tenantId }: { tenantId: string }) =>
      [store, branch].includes(tenantId),
    );
    expect(own).toMatchObject([
      { tenantId: branch, tradeName: "Panadería de Prueba · Centro", lastSyncAt: null },
      { tenantId: store, tradeName: "Panadería de Prueba", lastSyncAt: pushed },
    ]);
    expect(JSON.stringify(stores)).not.toContain("Plataforma Zelto");
    expect(devices.pending).toBe(before.pending);
    const added = devices.approved - before.approved;
    expect([added > 0, devices.offline24h - before.offline24h]).toEqual([true, added]);
  });

  test("the server counts a business's modules as its devices do", async () => {
    for (const type of [undefined, ...businessTypes.map(({ code }) => code)]) {
      for (const list of [undefined, [], ["POS", "SALON", "CODIGO_ANTIGUO"]]) {
        const rows = await backend().database.query<{ module: string }>(
          "select private.modules_of($1::jsonb, $2) as module",
          [list ? JSON.stringify(list) : null, type ?? null],
        );
        const expected = moduleCatalog
          .map(({ key }) => key)
          .filter((key) =>
            list?.length
              ? list.includes(key)
              : isModuleEnabledForTenant(key, type && { businessType: type }),
          );
        expect(
          rows.map(({ module }) => module),
          type,
        ).toEqual(expected);
      }
    }
  });
});

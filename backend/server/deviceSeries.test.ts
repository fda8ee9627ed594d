import { expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import type { TestDevice } from "../../testing/backend/testBackend";
import { answer, openShop } from "../../testing/backend/testShop";

interface SeriesRow {
  readonly tenant_id: string;
  readonly code: string;
  readonly last_boleta: number;
  readonly last_factura: number;
}

describeBackend("Device series", (backend) => {
  const askSeries = (device: TestDevice): Promise<SeriesRow[]> =>
    answer(backend().connect(device).rpc("ensure_device_series"));

  const setRuc = (store: string, ruc: string) =>
    backend().database.query("update tenants set tax_id = $2 where id = $1", [store, ruc]);

  test("every till has a series of its own in each store, for good", async () => {
    const { store, branch, till, admin } = await openShop(backend(), { branches: 1 });
    const second = await backend().addDevice(branch);
    const asked = await Promise.all([till, second, till, second].map(askSeries));

    expect(asked[0]?.map((row) => row.tenant_id)).toEqual([store, branch]);
    expect(asked.slice(2)).toEqual(asked.slice(0, 2));
    const codes = asked.slice(0, 2).flatMap((rows) => rows.map(({ code }) => code));
    expect(new Set(codes).size).toBe(4);
    for (const code of codes) expect(code).toMatch(/^[0-9A-Z](?!\d\d)[0-9A-Z]{2}$/);

    const overview = await answer(admin.rpc("caja_overview", { p_tenant_id: branch }));
    expect(overview).toMatchObject({ used: 2, waiters: 0 });
    expect(overview.series).toHaveLength(4);
    expect(overview.series).toContainEqual({
      terminalId: second.deviceId,
      tenantId: branch,
      code: codes[3],
    });
  });

  test("the last numbers are those of the sales that have arrived", async () => {
    const { store, till } = await openShop(backend());
    const [{ code } = { code: "" }] = await askSeries(till);
    const numbers: [string, unknown][] = [
      [`B${code}`, 9],
      [`B${code}`, 120],
      [`B${code}`, "no number"],
      [`F${code}`, 8],
      [`S${code}`, 500],
      ["B001", 700],
    ];
    for (const [series, correlative] of numbers) {
      const id = `${series}-${correlative}`;
      await backend().addRecord(store, "sales", { id, series, correlative, status: "CANCELLED" });
    }
    const row = { tenant_id: store, code, last_boleta: 120, last_factura: 8 };
    expect(await askSeries(till)).toEqual([row]);
  });

  test("no series repeats within a RUC, also when a store gets its RUC later", async () => {
    const ruc = `20${String(Date.now()).slice(-9)}`;
    const { store, till } = await openShop(backend());
    const [before] = await askSeries(till);
    await setRuc(store, ruc);
    expect(await askSeries(till)).toEqual([before]);

    // The next shop under this RUC would choose codes that are taken.
    const other = await openShop(backend());
    await backend().database.query(
      `insert into private.device_series (issuer, code, terminal_id, tenant_id)
      select $1, code, 'till ' || choice, $2 from private.series_choices($3, $4)
      where choice <= 3 and code !~ '^.[0-9]{2}$'`,
      [ruc, store, other.till.deviceId, other.store],
    );
    const [first] = await askSeries(other.till);
    await setRuc(other.store, ruc);
    const [second] = await askSeries(other.till);
    expect(second?.code).not.toBe(first?.code);
  });

  test.each([
    ["a paused till", { status: "SUSPENDED" }],
    ["a waiter's phone", { deviceClass: "WAITER" }],
  ])("%s gets an error, never an empty list", async (_case, fields) => {
    const { store } = await openShop(backend());
    const device = await backend().addDevice(store, fields);
    const { data, error } = await backend().connect(device).rpc("ensure_device_series");
    expect([data, error?.message]).toEqual([null, "Este equipo no está aprobado como caja."]);
  });

  test("a closed shop gets an error, too", async () => {
    const { store, till } = await openShop(backend());
    await backend().database.query("update tenants set closed_at = now() where id = $1", [store]);
    const { error } = await backend().connect(till).rpc("ensure_device_series");
    expect(error?.message).toBe("La tienda de este equipo está cerrada.");
  });
});

import { expect, test } from "vitest";
import { envelopeOf } from "#core/db/recordEnvelope";
import type { UserRole } from "#core/db/records/user";
import { type AnyRecord, stripForWaiter } from "#core/db/secretFields";
import { type TrackedEntity, trackedEntities, waiterReadEntities } from "#core/db/syncedEntities";
import { describeBackend } from "../../testing/backend/describeBackend";
import { wholeRecords } from "../../testing/wholeRecords";

const roles: Readonly<Record<UserRole, true>> = {
  ...{ SUPERADMIN: true, ADMIN: true, AREA_MANAGER: true, SUPERVISOR: true },
  ...{ CASHIER: true, BAKER: true, WAITER: true },
};

describeBackend("What a waiter's phone reads", (backend) => {
  async function openRestaurant() {
    const [store = "", branch = ""] = await backend().addBusiness({ branches: 1 });
    const device = await backend().addDevice(store, { deviceClass: "WAITER" });
    await backend().addRecord(store, "tenants", { id: store, voidCodeSecret: "x" });
    const records = {
      products: { id: "p", name: "Ceviche", costPrice: 9, supplierId: "x", price: 25 },
      sales: { id: "s", totalAmount: 25 },
    };
    for (const [entity, data] of Object.entries(records)) {
      await backend().addRecord(store, entity, data);
      await backend().addRecord(branch, entity, data);
    }
    const hash = { passwordHash: "x", salt: "x" };
    const waiterPin = { waiterPinHash: "y" };
    await backend().addStaff(store, { role: "WAITER", email: "w@x.pe", ...hash, ...waiterPin });
    await backend().addStaff(store, { role: "CASHIER", email: "c@x.pe", ...hash });
    const client = backend().connect(device);
    const page = async (given: object) =>
      (await client.rpc("waiter_sync_page", { p_tenant_id: store, ...given })).data;
    return { store, branch, client, page };
  }

  test("its store's records without costs and secrets", async () => {
    const { store, page } = await openRestaurant();
    const rows = await page({ p_since: "1970-01-01T00:00:00.000Z", p_offset: 0, p_limit: 1000 });
    expect(rows.map(({ entity }: { entity: string }) => entity)).toEqual([
      "tenants",
      "products",
      "users",
      "users",
    ]);
    const [shop, product, waiter, cashier] = rows;
    expect(shop.data).not.toHaveProperty("voidCodeSecret");
    expect(product).toEqual({
      tenant_id: store,
      entity: "products",
      id: "p",
      data: { id: "p", name: "Ceviche", price: 25 },
      updated_at: expect.stringMatching(/\+00:00$/),
      deleted_at: null,
    });
    expect(waiter.data).toMatchObject({ passwordHash: "x", waiterPinHash: "y" });
    expect(cashier.data).not.toHaveProperty("passwordHash");

    expect(await page({ p_since: product.updated_at })).toEqual([waiter, cashier]);
    expect(await page({ p_entity: "users", p_offset: 1, p_limit: 1 })).toHaveLength(1);
    expect(await page({ p_entity: "products", p_ids: ["p", "q"] })).toEqual([product]);
  });

  test("of each record what a phone keeps that was a till, and no other kinds", async () => {
    const { store, page } = await openRestaurant();
    const { tenants, users, ...others } = wholeRecords;
    const known: Partial<Record<TrackedEntity, readonly AnyRecord[]>> = {
      tenants: [{ ...tenants, id: store }],
      users: Object.keys(roles).map((role) => ({ ...users, id: role, role })),
      ...Object.fromEntries(Object.entries(others).map(([entity, record]) => [entity, [record]])),
    };
    for (const entity of trackedEntities) {
      for (const record of known[entity] ?? [{ id: "any" }]) {
        await backend().addRecord(store, entity, envelopeOf(entity, store, record).data);
        const rows = await page({ p_entity: entity, p_ids: [record.id] });
        const kept = waiterReadEntities.includes(entity) ? [stripForWaiter(entity, record)] : [];
        expect(
          rows.map(({ data }: { data: object }) => data),
          `${entity} ${record.id}`,
        ).toEqual(kept);
      }
    }
  });

  test("counts what it gives, and nothing of the other stores", async () => {
    const { store, branch, client } = await openRestaurant();
    const count = async (p_tenant_id: string, p_entity: string) =>
      (await client.rpc("waiter_sync_count", { p_tenant_id, p_entity })).data;
    expect(await count(store, "users")).toBe(2);
    expect(await count(store, "sales")).toBe(0);
    expect(await count(branch, "products")).toBe(0);
  });

  test("no accounts of long ago, however full the restaurant was", async () => {
    const { store, client, page } = await openRestaurant();
    const salon = ["openOrders", "orderLines", "orderEvents", "kitchenTickets"];
    for (const entity of [...salon, "diningTables"]) {
      await backend().addRecord(store, entity, { id: "old" });
      await backend().database.query(
        "update sync_records set updated_at = now() - interval '31 days' where tenant_id = $1 and id = 'old'",
        [store],
      );
      await backend().addRecord(store, entity, { id: "new" });
      const ids = (await page({ p_entity: entity })).map(({ id }: { id: string }) => id);
      expect(ids, entity).toEqual(entity === "diningTables" ? ["new", "old"] : ["new"]);
    }
    const count = await client.rpc("waiter_sync_count", {
      p_tenant_id: store,
      p_entity: "openOrders",
    });
    expect(count.data).toBe(1);
  });

  test("a till gets an error, not an empty shop", async () => {
    const { store } = await openRestaurant();
    const till = backend().connect(await backend().addDevice(store));
    const { error } = await till.rpc("waiter_sync_page", { p_tenant_id: store });
    expect(error?.message).toBe("Este equipo no está aprobado como equipo de mesero.");
  });
});

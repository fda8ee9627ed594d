import { expect, test } from "vitest";
import { envelopeOf } from "#core/db/recordEnvelope";
import type { UserRole } from "#core/db/records/user";
import { type AnyRecord, stripForWaiter } from "#core/db/secretFields";
import {
  stockEntities,
  type TrackedEntity,
  trackedEntities,
  waiterPushEntities,
  waiterReadEntities,
} from "#core/db/syncedEntities";
import { describeBackend } from "../../testing/backend/describeBackend";
import { answer, newEmail, openShop } from "../../testing/backend/testShop";
import { wholeRecords } from "../../testing/wholeRecords";
import { openTill, testDish } from "./pushingTill";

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

  test("on a waiter's own phone nobody else's hashes", async () => {
    const [store = ""] = await backend().addBusiness();
    const hashes = { passwordHash: "x", salt: "x", waiterPinHash: "y", waiterPinSalt: "y" };
    const addWaiter = (email: string) =>
      backend().addStaff(store, { role: "WAITER", email, name: email, ...hashes });
    const [renzo, lucia] = [await addWaiter("renzo@x.pe"), await addWaiter("lucia@x.pe")];
    const readStaff = async (owner: string | null) => {
      const device = await backend().addDevice(store, { deviceClass: "WAITER" });
      await backend().giveToWaiter(device.deviceId, owner);
      const page = { p_tenant_id: store, p_entity: "users" };
      const rows = await answer(backend().connect(device).rpc("waiter_sync_page", page));
      return new Map(rows.map(({ id, data }: { id: string; data: object }) => [id, data]));
    };

    const own = await readStaff(renzo);
    expect(own.get(renzo)).toMatchObject(hashes);
    expect(own.get(lucia)).toMatchObject({ name: "lucia@x.pe", role: "WAITER" });
    for (const field of Object.keys(hashes)) expect(own.get(lucia)).not.toHaveProperty(field);

    const lentToAll = await readStaff(null);
    for (const id of [renzo, lucia]) expect(lentToAll.get(id)).toMatchObject(hashes);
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

  test.for([
    ["a waiter's phone sends", waiterPushEntities, "{WAITERS_WRITE,OF_A_SHIFT}"],
    ["has a stock", stockEntities, "{STOCK}"],
  ] as const)("devices and server agree on what %s", async ([, entities, traits]) => {
    const kinds = await backend().database.query(
      "select entity from private.record_kinds where traits && $1::text[]",
      [traits],
    );
    expect(kinds.map(({ entity }) => entity).sort()).toEqual([...entities].sort());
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

describeBackend("What a waiter's phone tries", (backend) => {
  const row = (entity: string, id: string, data: object) => ({ entity, id, data: { id, ...data } });

  async function serveTable() {
    const [store = ""] = await backend().addBusiness();
    const till = await openTill(backend(), store);
    const phone = await openTill(backend(), store, { deviceClass: "WAITER" });
    const account = { status: "OPEN", openedAt: "2026-07-01T20:00:00.000Z" };
    const dish = {
      ...{ ...testDish, unitPriceCents: 5400, orderId: "mesa" },
      ...{ kitchenStatus: "SENT", createdAt: "2026-07-01T20:05:00.000Z" },
    };
    await till.pushAll([
      row("cashShifts", "turno", { terminalId: till.deviceId }),
      row("sales", "de la caja", { shiftId: "turno", totalAmount: 20 }),
      row("orderLines", "lomo", dish),
      row("openOrders", "mesa", account),
    ]);
    const stored = async (entity: string, id: string) => {
      const [found] = await backend().database.query<{ data: Record<string, unknown> }>(
        "select data from sync_records where tenant_id = $1 and entity = $2 and id = $3",
        [store, entity, id],
      );
      return found?.data;
    };
    return { phone, till, dish, stored };
  }

  test("no invented sale pays a table", async () => {
    const { phone, till, dish, stored } = await serveTable();
    const never = expect.stringContaining("nunca fue caja");
    for (const money of [
      row("cashShifts", "falso", { terminalId: phone.deviceId, status: "OPEN" }),
      row("sales", "falsa", { shiftId: "falso", totalAmount: 0.1, status: "COMPLETED" }),
      row("saleItems", "item", { saleId: "falsa" }),
      row("cashMovements", "retiro", { shiftId: "falso", type: "OUT", amount: 50 }),
    ]) {
      expect(await phone.push(money), money.entity).toMatchObject({ rejected: true, error: never });
    }
    for (const saleId of ["falsa", "de la caja"]) {
      await phone.push(row("orderLines", "lomo", { ...dish, saleId }));
      // A dish that takes the place of the first one, and is said to be paid.
      const heir = { ...dish, saleId, replacesLineId: "lomo", replacedQuantity: 1 };
      expect(await phone.push(row("orderLines", `otro ${saleId}`, heir))).toMatchObject({
        ...{ rejected: true, reason: "WAITER_SCOPE" },
      });
    }
    expect(await stored("orderLines", "lomo")).not.toHaveProperty("saleId");
    expect(await stored("openOrders", "mesa")).toMatchObject({ status: "OPEN" });

    await till.push(row("orderLines", "lomo", { ...dish, saleId: "de la caja" }));
    expect(await stored("openOrders", "mesa")).toMatchObject({ status: "CLOSED" });
  });

  test.for<[string, object]>([
    ["a negative quantity", { quantity: -1 }],
    ["a negative price", { unitPriceCents: -5390 }],
    ["half a centimo", { unitPriceCents: 0.5 }],
    ["a price in words", { unitPriceCents: "5400" }],
    ["no list of options", { modifiers: null }],
    ["an option without a price", { modifiers: [{ name: "Vale" }] }],
    ["an option that gives money back", { modifiers: [{ name: "Vale", priceDeltaCents: -9000 }] }],
  ])("what is no dish with a price spoils no account: %s", async ([, wrong]) => {
    const { phone, dish, stored } = await serveTable();
    expect(await phone.push(row("orderLines", "resta", { ...dish, ...wrong }))).toMatchObject({
      error: "Este plato no suma a la cuenta: revise su cantidad y su precio.",
    });
    expect(await stored("orderLines", "resta")).toBeUndefined();
    const smaller = { ...dish, modifiers: [{ name: "Media porción", priceDeltaCents: -2000 }] };
    expect(await phone.push(row("orderLines", "media", smaller))).toMatchObject({ error: null });
  });

  test("what the kitchen cooks stands on an account, and isn't taken off it alone", async () => {
    const { phone, dish, stored } = await serveTable();
    const ticket = (id: string, orderId: string, lineIds: readonly string[]) =>
      row("kitchenTickets", id, { orderId, lineIds, sentAt: "2026-07-01T20:06:00.000Z" });
    const waiting = { ...dish, kitchenStatus: "PENDING" };
    await phone.pushAll([
      row("orderLines", "de nadie", { ...dish, orderId: "ninguna" }),
      row("orderLines", "ceviche", waiting),
    ]);
    for (const wrong of [
      ticket("sin cuenta", "ninguna", ["ceviche"]),
      ticket("sin platos", "mesa", ["inventado"]),
      ticket("de nadie", "mesa", ["de nadie"]),
    ]) {
      expect(await phone.push(wrong)).toMatchObject({
        ...{ data: null, reason: "PHOTO", error: "Esta comanda espera a su cuenta." },
      });
    }

    expect(await phone.push(ticket("buena", "mesa", ["ceviche"]))).toMatchObject({ error: null });
    await phone.push(row("orderLines", "ceviche", { ...waiting, voidedAt: "a", voidedBy: "otro" }));
    const cooked = await stored("orderLines", "ceviche");
    expect(cooked).toMatchObject({ kitchenStatus: "SENT" });
    expect(cooked).not.toHaveProperty("voidedAt");
  });

  test("who allowed a void on a phone is named with that phone, however often it is sent", async () => {
    const { phone, till, dish, stored } = await serveTable();
    const allowed = { voidedAt: "a", voidAuthorizedBy: "eva", voidAuthorizedByName: "Eva" };
    const nameAfter = async (device: typeof phone, id: string, fields: object) => {
      await device.push(row("orderLines", id, { ...dish, ...fields }));
      return (await stored("orderLines", id))?.voidAuthorizedByName;
    };
    expect(await nameAfter(phone, "lomo", allowed)).toMatch(/^Eva \(en .+\)$/);
    expect(await nameAfter(phone, "lomo", { ...allowed, note: "b" })).toMatch(
      /^Eva \(en [^()]+\)$/,
    );
    expect(await nameAfter(till, "de la caja", allowed)).toBe("Eva");
    expect(await nameAfter(phone, "de la caja", { ...allowed, note: "b" })).toBe("Eva");
  });

  test("tables are joined and cleaned, and otherwise stay as a till set them up", async () => {
    const { phone, till, stored } = await serveTable();
    const { tenantId: _other, joinGroupId: _joined, ...fields } = wholeRecords.diningTables;
    const table = (changes: object, id = "t4") =>
      row("diningTables", id, { ...fields, ...changes, id });
    const { data: before } = await till.push(table({ needsCleaning: false }));

    const work = { joinGroupId: "juntas", needsCleaning: true, updatedAt: "2026-07-01T20:30:00Z" };
    const vandalism = { label: "x", seats: 0, x: 9999, active: false, areaId: "ninguna" };
    expect(await phone.push(table({ ...work, ...vandalism }))).toMatchObject({
      ...{ data: { ...before, ...work }, rejected: false, error: null, waits: null },
    });
    expect((await phone.push(table({ needsCleaning: false }))).data).toEqual(before);

    const deletion = { entity: "diningTables", id: "t4", deleted: true } as const;
    expect(await phone.push(deletion)).toMatchObject({ data: { id: "t4" }, rejected: true });
    expect(await phone.push(table({}, "nueva"))).toMatchObject({
      ...{ data: null, rejected: true, reason: "WAITER_SCOPE" },
    });
    expect(await stored("diningTables", "nueva")).toBeUndefined();
  });

  test("a dismissed waiter's own phone is blocked, and nobody else's", async () => {
    const { store, admin } = await openShop(backend());
    const staff = { role: "WAITER" };
    const letIn = async () => {
      const id = await backend().addStaff(store, { ...staff, email: newEmail() });
      const device = await backend().addDevice(store, { deviceClass: "WAITER" });
      await backend().giveToWaiter(device.deviceId, id);
      return { id, phone: backend().connect(device) };
    };
    const [renzo, lucia] = [await letIn(), await letIn()];
    const order = { tenant_id: store, ...row("openOrders", "mesa", { status: "OPEN" }) };
    const work = async ({ phone }: typeof renzo) => {
      const [device] = await answer(phone.rpc("get_device_status"));
      const page = await phone.rpc("waiter_sync_page", { p_tenant_id: store });
      const push = await phone.rpc("push_sync_records", { p_rows: [order] });
      return [device.status, page.error?.message, push.error?.message];
    };
    const fine = ["APPROVED", undefined, undefined];
    expect([await work(renzo), await work(lucia)]).toEqual([fine, fine]);

    const dismissal = { tenant_id: store, entity: "users", id: renzo.id, deleted: true };
    const gone = await answer(admin.rpc("push_sync_records", { p_rows: [dismissal] }));
    expect(gone).toMatchObject([{ rejected: false, error: null }]);
    expect([await work(renzo), await work(lucia)]).toEqual([
      [
        "REVOKED",
        "Este equipo no está aprobado como equipo de mesero.",
        "Este equipo no está autorizado para enviar datos.",
      ],
      fine,
    ]);
  });
});

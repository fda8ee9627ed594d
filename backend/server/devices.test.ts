/*
 * Follows devices through their life on a test backend: a person asks for access, an administrator
 * decides, the device redeems the permission once, and later it is paused, moved or deleted.
 * `requestAccess` starts that path and returns the ticket with which the device asks for the
 * answer, cancels or redeems. Effects are mostly read back through another client or straight from
 * the database, since what a device may see is itself under test. The tests differ in who acts:
 * cashier, waiter, supervisor, administrator or the platform's owner.
 */
import { randomBytes } from "node:crypto";
import type { SupabaseClient } from "@supabase/supabase-js";
import { expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { newDevice, type TestDevice } from "../../testing/backend/testBackend";
import { answer, newEmail, openShop, password, signInByCode } from "../../testing/backend/testShop";

/**
 * Describes the asking device. The platform matters: with `WEB` a cashier is turned away.
 */
const deviceInfo = {
  osInfo: "Windows",
  browserInfo: "Edge",
  hardwareSummary: "",
  platform: "DESKTOP",
};
/**
 * The report of a till that has sent everything. Tests spread it and raise single counts.
 */
const idleReport = {
  p_pending_sales: 0,
  p_oldest_pending_sale_at: null,
  p_pending_queue: 0,
  p_sunat_pending: 0,
  p_oldest_sunat_at: null,
  p_last_push_at: null,
  p_last_push_ms: null,
  p_last_error: null,
  p_pending_changes: 0,
};
/**
 * 32 random bytes as 64 hex digits. The device makes it up and has to show it again together with
 * the request id.
 */
const newNonce = () => randomBytes(32).toString("hex");

describeBackend("Devices", (backend) => {
  test("a cashier asks for access, the administrator approves it once", async () => {
    const { store, admin } = await openShop(backend());
    const email = newEmail();
    const cashierId = await backend().addStaff(store, { email, name: "Luz Rojas", ...cashierHash });
    const client = backend().connect(newDevice());

    const wrong = await client.functions.invoke("device-access-check", {
      body: { step: "check", email, password: "otra" },
    });
    // A wrong password is an ordinary answer with `ok: false`, so it is found in `data` and not in
    // `error`.
    expect(wrong.data).toEqual({
      ok: false,
      error: "Correo o contraseña incorrectos.",
      code: "credentials",
    });
    // The address is registered in lower case, so this also shows that case doesn't matter.
    const checked = await client.functions.invoke("device-access-check", {
      body: { step: "check", email: email.toUpperCase(), password: cashierPassword },
    });
    // The shop is the main store of its business, so both ids are the same.
    expect(checked.data).toEqual({ ok: true, businessId: store, tenantId: store });

    const { ticket, requestId } = await requestAccess(client, email, "Caja 2");
    expect(await answer(client.rpc("get_device_access", ticket))).toEqual([
      { status: "PENDING", decision_note: null },
    ]);
    // The request also appears among the synced records, under the same id, with the name of the
    // person whose password was used.
    expect(await approvalRecord(store, requestId)).toMatchObject({
      id: requestId,
      tenantId: store,
      action: "DEVICE_ACCESS",
      payload: { deviceName: "Caja 2" },
      requestedById: cashierId,
      requestedByName: "Luz Rojas",
      status: "PENDING",
    });
    // The ticket is worth nothing before the decision.
    expect((await client.rpc("redeem_device_access", ticket)).error).not.toBeNull();

    const decision = { p_request_id: requestId, p_approve: true, p_note: null };
    expect((await admin.rpc("decide_device_access", decision)).error).toBeNull();
    // The same decision a second time fails, so an answer can't be given twice or turned round
    // later.
    expect((await admin.rpc("decide_device_access", decision)).error?.message).toBe(
      "La solicitud ya fue respondida, cancelada o vencio.",
    );
    expect(await approvalRecord(store, requestId)).toMatchObject({
      status: "APPROVED",
      decidedByName: "Rosa Quispe",
    });

    // The slot is 2 because the till that `openShop` made holds 1.
    const status = {
      status: "APPROVED",
      tenant_id: store,
      device_name: "Caja 2",
      series_slot: 2,
      device_class: "POS",
      business_id: store,
      waiter_user_id: null,
    };
    // Redeeming answers with the same row that `get_device_status` gives from then on.
    expect(await answer(client.rpc("redeem_device_access", ticket))).toEqual([status]);
    expect(await answer(client.rpc("get_device_status"))).toEqual([status]);
    expect(await answer(client.rpc("get_device_access", ticket))).toMatchObject([
      { status: "REDEEMED" },
    ]);
    // The request is now `REDEEMED`, and a second attempt fails although ticket and device are
    // right.
    expect((await client.rpc("redeem_device_access", ticket)).error).not.toBeNull();
    expect(await answer(client.from("tenants").select("id"))).toEqual([{ id: store }]);
  });

  test("a waiter's phone becomes a waiter's device, which reads no records", async () => {
    const { store, admin } = await openShop(backend());
    const email = newEmail();
    const waiterId = await backend().addStaff(store, { email, role: "WAITER", ...cashierHash });
    const client = backend().connect(newDevice());
    const { ticket, requestId } = await requestAccess(client, email, "Teléfono");
    await admin.rpc("decide_device_access", { p_request_id: requestId, p_approve: true });

    // A waiter's device has no series slot and is tied to the person who asked for it.
    expect(await answer(client.rpc("redeem_device_access", ticket))).toMatchObject([
      { device_class: "WAITER", series_slot: null, waiter_user_id: waiterId },
    ]);
    const devices = await answer(admin.from("terminals").select("waiter_user_id"));
    expect(devices).toContainEqual({ waiter_user_id: waiterId });
    // The access request has itself left a record in this store, so the empty list comes from
    // missing rights and not from an empty table. The store's own row can be read all the same.
    expect(await answer(client.from("sync_records").select("id"))).toEqual([]);
    expect(await answer(client.from("tenants").select("id"))).toEqual([{ id: store }]);
  });

  test("in a browser only waiters ask for access", async () => {
    const { store } = await openShop(backend());
    // Both roles send the same request from a new device, so only the role can explain the
    // different answers.
    const ask = async (role: string) => {
      const email = newEmail();
      await backend().addStaff(store, { email, role, ...cashierHash });
      const { data } = await backend()
        .connect(newDevice())
        .functions.invoke("device-access-check", {
          body: {
            ...{ step: "request", email, password: cashierPassword, nonce: newNonce() },
            ...{ deviceName: "Celular", deviceInfo: { platform: "WEB" } },
          },
        });
      return data;
    };
    expect(await ask("CASHIER")).toEqual({
      ok: false,
      error: `Los cajeros entran desde la app de Zelto. Pide a tu administrador el instalador o descárgala en ${backend().url}/descargar.`,
    });
    expect(await ask("WAITER")).toMatchObject({ ok: true });
  });

  test("what somebody was allowed before he was dismissed lets no device in", async () => {
    const { store, admin } = await openShop(backend());
    const [email, other] = [newEmail(), newEmail()];
    const id = await backend().addStaff(store, { email, ...cashierHash });
    await backend().addStaff(store, { email: other, ...cashierHash });
    const device = backend().connect(newDevice());
    const othersDevice = backend().connect(newDevice());
    const asked = await requestAccess(device, email);
    const othersRequest = await requestAccess(othersDevice, other);
    // Both permissions are granted while both people still work here. What follows depends on the
    // dismissal alone.
    for (const { requestId } of [asked, othersRequest]) {
      const decision = { p_request_id: requestId, p_approve: true };
      await answer(admin.rpc("decide_device_access", decision));
    }

    // A dismissal arrives as a deleted `users` record through the ordinary sync, not through a
    // call that names devices.
    const dismissal = { tenant_id: store, entity: "users", id, deleted: true };
    await answer(admin.rpc("push_sync_records", { p_rows: [dismissal] }));
    // The person is checked again when the permission is redeemed; an earlier approval isn't
    // enough.
    expect((await device.rpc("redeem_device_access", asked.ticket)).error?.message).toBe(
      "Este permiso ya no vale. Envíe una solicitud nueva.",
    );
    // The colleague's permission still works, so the dismissal has touched only the requests of
    // the one who left.
    expect(await answer(othersDevice.rpc("redeem_device_access", othersRequest.ticket))).toEqual([
      expect.objectContaining({ status: "APPROVED" }),
    ]);
  });

  test("a request can be rejected with a note, taken back, and lapses", async () => {
    const { store, admin } = await openShop(backend());
    const email = newEmail();
    await backend().addStaff(store, { email, ...cashierHash });
    const client = backend().connect(newDevice());

    const rejected = await requestAccess(client, email);
    // The spaces around the note are there to show that it comes back trimmed.
    const decision = {
      p_request_id: rejected.requestId,
      p_approve: false,
      p_note: " No es nuestro ",
    };
    await admin.rpc("decide_device_access", decision);
    expect(await answer(client.rpc("get_device_access", rejected.ticket))).toEqual([
      { status: "REJECTED", decision_note: "No es nuestro" },
    ]);

    // A rejection doesn't block the device: it can ask again with the same person and gets a new
    // request.
    const cancelled = await requestAccess(client, email);
    expect((await client.rpc("cancel_device_access", cancelled.ticket)).error).toBeNull();
    expect(await answer(client.rpc("get_device_access", cancelled.ticket))).toMatchObject([
      { status: "CANCELLED" },
    ]);
    // `toBeNull` doesn't accept undefined, so the row must still exist with its data emptied. A
    // row that was gone would fail here.
    expect(await approvalRecord(store, cancelled.requestId)).toBeNull();

    const late = await requestAccess(client, email);
    // Moves the end of the request to now instead of waiting for it. From then on it reads as
    // `EXPIRED`, and the administrator's approval comes too late.
    await backend().database.query(
      "update private.access_requests set expires_at = now() where id = $1",
      [late.requestId],
    );
    expect(await answer(client.rpc("get_device_access", late.ticket))).toMatchObject([
      { status: "EXPIRED" },
    ]);
    const tooLate = { p_request_id: late.requestId, p_approve: true };
    expect((await admin.rpc("decide_device_access", tooLate)).error?.message).toContain(
      "ya fue respondida, cancelada o vencio",
    );
  });

  test("the answer to a request is only for the device and the nonce that asked", async () => {
    const { store } = await openShop(backend());
    const email = newEmail();
    await backend().addStaff(store, { email, ...cashierHash });
    const client = backend().connect(newDevice());
    const { ticket } = await requestAccess(client, email);

    const stranger = backend().connect(newDevice());
    // The right ticket on another device gets an empty list rather than an error.
    expect(await answer(stranger.rpc("get_device_access", ticket))).toEqual([]);
    // The reverse case: the right device with a wrong nonce.
    expect(
      await answer(client.rpc("get_device_access", { ...ticket, p_nonce: newNonce() })),
    ).toEqual([]);
    // The reply isn't looked at. What counts is that the request is still pending afterwards.
    await stranger.rpc("cancel_device_access", ticket);
    expect(await answer(client.rpc("get_device_access", ticket))).toMatchObject([
      { status: "PENDING" },
    ]);
  });

  test("a till of another business can't ask under the identity that it has there", async () => {
    const { store } = await openShop(backend());
    const { till } = await openShop(backend());
    const email = newEmail();
    await backend().addStaff(store, { email, ...cashierHash });
    // This refusal comes with an error status, so supabase-js leaves `data` empty and the message
    // has to be read from the response in `error.context`. A wrong password, by contrast, is
    // answered in `data`.
    const { error } = await backend()
      .connect(till)
      .functions.invoke("device-access-check", {
        body: {
          step: "request",
          email,
          password: cashierPassword,
          deviceName: "Caja",
          nonce: newNonce(),
          deviceInfo,
        },
      });
    expect(await error.context.json()).toEqual({
      error: "Este equipo ya trabaja para otro negocio.",
    });
  });

  test("whoever works on a till can ask that another device may be one", async () => {
    const { store, till } = await openShop(backend());
    const email = newEmail();
    await backend().addStaff(store, { email });
    // No password is sent here: the registered till vouches for the request, and the address names
    // the person.
    const request = {
      p_email: email,
      p_device_name: "Laptop",
      p_nonce: newNonce(),
      p_device_info: deviceInfo,
    };
    const sent = await backend().connect(till).rpc("request_device_access", request);
    expect(sent.data).toMatchObject([{ request_id: expect.any(String) }]);

    const { store: otherStore } = await openShop(backend());
    const stranger = await backend().addDevice(otherStore);
    // The same request from a till of another business fails, because the person has to belong to
    // the business of the till that asks.
    const refused = await backend().connect(stranger).rpc("request_device_access", request);
    expect(refused.error?.message).toBe("Ese correo no es de una persona de este negocio.");
  });

  test("a paused, revoked or deleted till loses the records and learns why", async () => {
    const { store, admin } = await openShop(backend());
    const till = await backend().addDevice(store);
    const client = backend().connect(till);
    // Means something only if the store has records. The first check, which expects true, makes
    // sure of that.
    const readable = async () =>
      (await answer(client.from("sync_records").select("id"))).length > 0;
    const status = async () => (await answer(client.rpc("get_device_status")))[0];
    // Returns the whole response, because the last check needs the error.
    const set = (p_status: string) =>
      admin.rpc("set_device_status", { p_terminal_id: till.deviceId, p_status });
    expect(await readable()).toBe(true);

    await set("SUSPENDED");
    // A paused till still learns which store it belongs to, though it can no longer read the
    // records.
    expect(await status()).toMatchObject({ status: "SUSPENDED", tenant_id: store });
    expect(await readable()).toBe(false);
    await set("APPROVED");
    expect(await readable()).toBe(true);

    await admin.rpc("delete_device", { p_terminal_id: till.deviceId });
    // Even after deletion the status names the store, so the till can tell this from never having
    // been registered.
    expect(await status()).toMatchObject({ status: "UNREGISTERED", tenant_id: store });
    expect(await readable()).toBe(false);
    // Only the till from `openShop` is left in the list.
    expect(await answer(admin.from("terminals").select("id"))).toHaveLength(1);
    expect((await set("APPROVED")).error?.message).toBe("No se encontró el equipo.");
  });

  test("a till keeps its series slot, which nobody else ever gets", async () => {
    const { store, till, admin } = await openShop(backend());
    const second = await backend().addDevice(store);
    const slotOf = async (device: TestDevice) =>
      (await answer(backend().connect(device).rpc("get_device_status")))[0]?.series_slot;
    expect([await slotOf(till), await slotOf(second)]).toEqual([1, 2]);

    // The first till gives up slot 1 in its status while it serves a waiter, and the second is
    // deleted with slot 2. The third till must get 3: 1 is kept for the first one's return, and 2
    // is never given out again.
    const waiter = { p_terminal_id: till.deviceId, p_waiter: true };
    await admin.rpc("set_device_waiter", waiter);
    await admin.rpc("delete_device", { p_terminal_id: second.deviceId });
    expect(await slotOf(till)).toBeNull();
    const third = await backend().addDevice(store);
    await admin.rpc("set_device_waiter", { ...waiter, p_waiter: false });
    expect([await slotOf(till), await slotOf(third)]).toEqual([1, 3]);
    // Two tills count, the first and the third. There are no series, because a slot alone makes
    // none: no till here has called `ensure_device_series`.
    expect(await answer(admin.rpc("caja_overview", { p_tenant_id: store }))).toEqual({
      used: 2,
      waiters: 0,
      series: [],
    });
  });

  const manager = (role: string, fields: object = {}) => ({ role, fields });
  test.for<[string, { role: string; fields: object }, isAllowed: boolean]>([
    ["an administrator", manager("ADMIN"), true],
    [
      "a supervisor with that right",
      manager("SUPERVISOR", { allowedModules: ["TERMINALS"] }),
      true,
    ],
    ["a supervisor without it", manager("SUPERVISOR", { allowedModules: ["POS"] }), false],
  ])("runs the devices of his store: %s", async ([, { role, fields }, isAllowed]) => {
    const { store, till, admin } = await openShop(backend());
    const email = newEmail();
    await backend().addManager(store, password, { email, role, ...fields });
    // The person signs in on the shop's till, so the right to rename has to come from his role and
    // modules.
    const client = backend().connect(till);
    await client.auth.signInWithPassword({ email, password });
    // A refusal isn't read from this reply but from the name that the administrator sees: it stays
    // `Caja`, or becomes `Caja 9` without the spaces.
    await client.rpc("rename_device", { p_terminal_id: till.deviceId, p_device_name: " Caja 9 " });
    expect(await answer(admin.from("terminals").select("device_name"))).toEqual([
      { device_name: isAllowed ? "Caja 9" : "Caja" },
    ]);
  });

  test("a supervisor runs no device of another store of the business", async () => {
    const { store, branch, till } = await openShop(backend(), { branches: 1 });
    const email = newEmail();
    // He has the right module, so only the store of the device can be the reason for the refusal.
    const fields = { email, role: "SUPERVISOR", allowedModules: ["TERMINALS"] };
    await backend().addManager(store, password, fields);
    const client = backend().connect(till);
    await client.auth.signInWithPassword({ email, password });
    const { deviceId } = await backend().addDevice(branch);
    const { error } = await client.rpc("delete_device", { p_terminal_id: deviceId });
    expect(error?.message).toBe("No tiene permiso para administrar los equipos de esta tienda.");
  });

  test("whoever manages two businesses moves no device from one to the other", async () => {
    const { store, till, email } = await openShop(backend());
    const { store: otherStore } = await openShop(backend());
    // The same address now manages both businesses, so a lack of rights in the other one can't
    // explain the refusal.
    await backend().addManager(otherStore, password, { email });
    const admin = await signInByCode(backend(), till, email);
    const approve = (p_tenant_id: string) =>
      admin.rpc("approve_device", {
        p_terminal_id: till.deviceId,
        p_device_name: "Caja 1",
        p_tenant_id,
      });
    expect((await approve(otherStore)).error?.message).toBe("El equipo es de otro negocio.");
    // The same call with the device's own store goes through.
    expect((await approve(store)).error).toBeNull();
  });

  test("only the platform's owner moves a device to another business", async () => {
    const [from, to] = [await openShop(backend()), await openShop(backend())];
    const move = { p_terminal_id: from.till.deviceId, p_tenant_id: to.store };
    // An administrator can't do it even with a device of his own business.
    expect((await from.admin.rpc("reassign_device", move)).error).not.toBeNull();

    const email = "duena@zelto.test";
    await backend().addAccount(email, password);
    const owner = await signInByCode(backend(), newDevice(), email);
    const till = backend().connect(from.till);
    // Each call really tries the move. An undefined result therefore means that the device has
    // been moved, so the obstacles have to be tested before that.
    const problem = async () => (await owner.rpc("reassign_device", move)).error?.message;
    // Both records below have the same id, so the second one closes this shift instead of adding
    // another.
    const shift = { id: "turno", cashierName: "Rosa", terminalId: from.till.deviceId };
    await backend().addRecord(from.store, "cashShifts", { ...shift, status: "OPEN" });
    expect(await problem()).toContain("tiene un turno abierto por Rosa");
    await backend().addRecord(from.store, "cashShifts", { ...shift, status: "CLOSED" });
    // One unsent sale is enough to hold the till back, since it would otherwise leave with sales
    // of its old business. The idle report that follows replaces this one.
    await answer(till.rpc("report_sync_health", { ...idleReport, p_pending_sales: 1 }));
    expect(await problem()).toContain("sin subir a la nube");
    await answer(till.rpc("report_sync_health", idleReport));
    expect(await problem()).toBeUndefined();
    // In the new business the till gets slot 2, because the till there already holds 1.
    expect(await answer(till.rpc("get_device_status"))).toMatchObject([
      { tenant_id: to.store, business_id: to.store, series_slot: 2 },
    ]);
  });

  test("a manager learns what his tills haven't sent, the platform's owner of every till", async () => {
    const [own, other] = [await openShop(backend()), await openShop(backend())];
    const report = { ...idleReport, p_pending_sales: 2, p_pending_changes: 5 };
    for (const { till } of [own, other]) {
      await answer(backend().connect(till).rpc("report_sync_health", report));
    }
    const heardBy = async (client: SupabaseClient) => {
      const { devices } = await answer(client.rpc("platform_sync_health"));
      return devices as { terminalId: string }[];
    };
    // Exactly one entry: the other business's till has reported too, but doesn't show up for this
    // manager.
    expect(await heardBy(own.admin)).toEqual([
      expect.objectContaining({
        terminalId: own.till.deviceId,
        deviceName: "Caja",
        tenantId: own.store,
        tradeName: "Panadería de Prueba",
        reportedAt: expect.stringMatching(/Z$/),
        pendingSales: 2,
        pendingChanges: 5,
      }),
    ]);
    expect(await heardBy(backend().connect(own.till))).toEqual([]); // a cashier there

    const email = "duena@zelto.test";
    await backend().addAccount(email, password);
    const owner = await signInByCode(backend(), newDevice(), email);
    const tills = (await heardBy(owner)).map(({ terminalId }) => terminalId);
    // Checked for containing both tills, not for equality, because the owner may also see tills
    // that other tests have left.
    expect(tills).toEqual(expect.arrayContaining([own.till.deviceId, other.till.deviceId]));
  });

  test("the platform's owner runs the devices of a business that isn't his", async () => {
    const { store, till } = await openShop(backend());
    const email = "duena@zelto.test";
    await backend().addAccount(email, password);
    const owner = await signInByCode(backend(), newDevice(), email);
    const p_terminal_id = till.deviceId;
    // Reads through the owner's own client, so it also shows that he can see the device. Undefined
    // means that the row is gone.
    const listed = async () =>
      (await answer(owner.from("terminals").select("status").eq("id", p_terminal_id)))[0]?.status;
    // Ends with `REVOKED`, so the approval that follows also shows that a revoked device can be
    // let in again.
    for (const p_status of ["SUSPENDED", "APPROVED", "REVOKED"]) {
      await answer(owner.rpc("set_device_status", { p_terminal_id, p_status }));
      expect(await listed()).toBe(p_status);
    }
    const approval = { p_terminal_id, p_device_name: "Caja 1", p_tenant_id: store };
    await answer(owner.rpc("approve_device", approval));
    expect(await listed()).toBe("APPROVED");
    await answer(owner.rpc("delete_device", { p_terminal_id }));
    expect(await listed()).toBeUndefined();
  });

  async function requestAccess(client: SupabaseClient, email: string, deviceName = "Caja nueva") {
    // The nonce is made here and handed back only inside the ticket, whose keys are the parameter
    // names of the RPCs. Callers can pass it on as it is.
    const nonce = newNonce();
    // Always sends `cashierPassword`, so whoever asks must have been added with `cashierHash`.
    const { data } = await client.functions.invoke("device-access-check", {
      body: { step: "request", email, password: cashierPassword, deviceName, nonce, deviceInfo },
    });
    expect(data).toMatchObject({ ok: true, expiresAt: expect.any(String) });
    const requestId: string = data.requestId;
    return { requestId, ticket: { p_request_id: requestId, p_nonce: nonce } };
  }

  async function approvalRecord(store: string, id: string): Promise<unknown> {
    // Goes past the access rules. No row gives undefined, a row with emptied data gives null, and
    // callers rely on that difference.
    const [row] = await backend().database.query(
      "select data from sync_records where tenant_id = $1 and entity = 'approvalRequests' and id = $2",
      [store, id],
    );
    return row?.data;
  }
});

/** Made by a till: PBKDF2 with the iterations that the salt names. */
const cashierPassword = "caja2026";
/**
 * Belongs to the password above, so the two can only be changed together. The part before the
 * dollar sign is the number of iterations, 10000. It can stand below the tests because they read
 * it only when they run, after the whole module has been loaded.
 */
const cashierHash = {
  salt: "10000$00112233445566778899aabbccddeeff",
  passwordHash: "008666780ff5f097d763f64f398e2585f5df977aa1288f6cc5cc1a63d811ff87",
};

import { expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { newDevice } from "../../testing/backend/testBackend";
import {
  answer,
  newBusiness,
  newEmail,
  openShop,
  password,
  signInByCode,
} from "../../testing/backend/testShop";

const approval = (store: string) => ({
  p_tenant_id: store,
  p_device_name: "Caja",
  p_device_info: { platform: "WEB" },
});

describeBackend("Managers on other devices", (backend) => {
  test("a device enters a second business under its second identity", async () => {
    const { store: firstStore, till } = await openShop(backend());
    const { store, email } = await openShop(backend());
    const client = await signInByCode(backend(), till, email);
    expect((await client.rpc("self_approve_device", approval(store))).error?.message).toBe(
      "Este equipo ya trabaja para otro negocio.",
    );

    const derived = newDevice();
    const approved = await client.rpc("self_approve_business_device", {
      ...approval(store),
      p_device_id: derived.deviceId,
      p_secret: derived.secret,
    });
    expect(approved.data).toMatchObject([{ status: "APPROVED", tenant_id: store }]);
    expect(await answer(backend().connect(derived).from("tenants").select("id"))).toEqual([
      { id: store },
    ]);
    expect(await answer(backend().connect(till).from("tenants").select("id"))).toEqual([
      { id: firstStore },
    ]);
  });

  test("a manager's password alone opens nothing; the mailed code does", async () => {
    const { store, email } = await openShop(backend());
    const device = newDevice();
    const client = backend().connect(device);
    await client.auth.signInWithPassword({ email, password });
    expect(await answer(client.rpc("begin_admin_device_trust"))).toEqual([
      { status: "CODE_REQUIRED" },
    ]);
    expect((await client.rpc("confirm_admin_device_trust")).error).not.toBeNull();
    expect((await client.rpc("start_remote_admin_session")).error).not.toBeNull();
    expect((await client.rpc("self_approve_device", approval(store))).error).not.toBeNull();
    expect(await answer(client.from("sync_records").select("id"))).toEqual([]);

    const trusted = await signInByCode(backend(), device, email);
    expect(await answer(trusted.rpc("start_remote_admin_session"))).toEqual([{ tenant_id: store }]);
    expect(await answer(trusted.from("tenants").select("id"))).toEqual([{ id: store }]);
    expect(await answer(trusted.from("tenant_members").select("tenant_id").limit(1))).toEqual([
      { tenant_id: store },
    ]);

    // The next time on this device no code is needed.
    const later = backend().connect(device);
    await later.auth.signInWithPassword({ email, password });
    expect(await answer(later.rpc("begin_admin_device_trust"))).toEqual([{ status: "TRUSTED" }]);
    expect(await answer(later.rpc("start_remote_admin_session"))).toEqual([{ tenant_id: store }]);
  });

  test("a new account registers one business, however often it asks, and works in it at once", async () => {
    const email = newEmail();
    const client = backend().connect(newDevice());
    const { auth } = client;
    await auth.signUp({ email, password });
    const token = backend().lastCode(email);
    const { data } = await auth.verifyOtp({ email, token, type: "signup" });
    expect((await client.rpc("trust_device_after_signup")).error).not.toBeNull();
    const wrongPhone = { ...newBusiness, p_phone: "87654321" };
    expect((await client.rpc("register_trial_business", wrongPhone)).error?.message).toBe(
      "Escribe un celular de 9 dígitos que empiece en 9.",
    );
    const [first, second] = await Promise.all([
      answer(client.rpc("register_trial_business", newBusiness)),
      answer(client.rpc("register_trial_business", newBusiness)),
    ]);
    expect(second).toEqual(first);

    expect((await client.rpc("trust_device_after_signup")).error).toBeNull();
    const consents = {
      p_subject_kind: "account",
      p_subject_id: data.user?.id,
      p_items: [
        { type: "terminos", granted: true, version: "2026-10-28", checkbox_text: "Acepto" },
      ],
      p_source: "registro",
      p_page: "/registro",
      p_locale: "es-PE",
    };
    expect((await client.rpc("record_legal_consents", consents)).error).toBeNull();
    const forSomebodyElse = { ...consents, p_subject_id: "otra" };
    expect((await client.rpc("record_legal_consents", forSomebodyElse)).error).not.toBeNull();

    await auth.signInWithPassword({ email, password });
    expect(await answer(client.rpc("begin_admin_device_trust"))).toEqual([{ status: "TRUSTED" }]);
    expect(await answer(client.rpc("start_remote_admin_session"))).toEqual([
      { tenant_id: first.tenantId },
    ]);
    const users = client.from("sync_records").select("data").eq("entity", "users");
    expect(await answer(users)).toMatchObject([
      { data: { email, role: "ADMIN", name: "Ana Torres", tenantId: first.tenantId } },
    ]);
    expect(await answer(client.rpc("self_approve_device", approval(first.tenantId)))).toMatchObject(
      [{ status: "APPROVED", series_slot: 1 }],
    );
  });

  test("signing up a business makes no device trusted for another one", async () => {
    const { email } = await openShop(backend());
    const client = backend().connect(newDevice());
    await client.auth.signInWithPassword({ email, password });
    await client.auth.signInWithOtp({ email });
    await client.auth.verifyOtp({ email, token: backend().lastCode(email), type: "email" });
    expect((await client.rpc("register_trial_business", newBusiness)).error).toBeNull();
    expect((await client.rpc("trust_device_after_signup")).error).not.toBeNull();
    expect((await client.rpc("start_remote_admin_session")).error).not.toBeNull();
  });

  test("an invitation makes its person a manager, once", async () => {
    const { store } = await openShop(backend());
    const email = newEmail();
    await backend().addAccount(email, password);
    await backend().database.query(
      "insert into private.tenant_invites (tenant_id, email, role) values ($1, $2, 'SUPERVISOR')",
      [store, email],
    );
    const client = backend().connect(newDevice());
    await client.auth.signInWithPassword({ email, password });
    expect(await answer(client.rpc("my_tenant_invites"))).toMatchObject([
      { tenant_id: store, trade_name: "Panadería de Prueba", role: "SUPERVISOR" },
    ]);
    const accept = { p_tenant_id: store, p_accept: true };
    expect(await answer(client.rpc("decide_tenant_invite", accept))).toBe(true);
    expect(await answer(client.rpc("decide_tenant_invite", accept))).toBe(false);
    expect(await answer(client.from("tenant_members").select("tenant_id"))).toEqual([
      { tenant_id: store },
    ]);
  });
});

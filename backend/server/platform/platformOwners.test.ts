import { rmSync } from "node:fs";
import { expect, test } from "vitest";
import { usualPlatformCompanyId } from "#admin/stores/platformCompanyId";
import { describeBackend } from "../../../testing/backend/describeBackend";
import { freshDataFolder } from "../../../testing/backend/freshData";
import {
  newDevice,
  startTestBackend,
  type TestBackend,
} from "../../../testing/backend/testBackend";
import {
  answer,
  newBusiness,
  openShop,
  password,
  signInByCode,
} from "../../../testing/backend/testShop";
import { warnOwnersOfShops } from "./platformOwners";

const owner = "duena@zelto.test";

const enter = async (backend: TestBackend, device = newDevice()) => {
  const client = await signInByCode(backend, device, owner);
  return { client, entered: await answer(client.rpc("start_remote_admin_session")) };
};

describeBackend("Whoever runs the platform", (backend) => {
  test("gets in by the code from her e-mail, and from then on also by her password on that device", async () => {
    const { store } = await openShop(backend());
    await backend().addAccount(owner, password);
    const device = newDevice();
    const { client, entered } = await enter(backend(), device);
    expect(entered).toEqual([{ tenant_id: usualPlatformCompanyId }]);
    const people = client
      .from("sync_records")
      .select("data")
      .eq("tenant_id", usualPlatformCompanyId)
      .eq("entity", "users");
    expect(await answer(people)).toMatchObject([{ data: { email: owner, role: "SUPERADMIN" } }]);
    expect(await answer(client.from("tenants").select("id").eq("id", store))).toHaveLength(1);

    const later = backend().connect(device);
    await later.auth.signInWithPassword({ email: owner, password });
    expect(await answer(later.rpc("begin_admin_device_trust"))).toEqual([{ status: "TRUSTED" }]);
  });

  test("hears at the start that she only looks into a shop that she ran before", async () => {
    const { store, email } = await openShop(backend(), { branches: 1 });
    const warn = () =>
      warnOwnersOfShops(backend().database, {
        platformOwners: [email, owner],
        platformCompanyId: usualPlatformCompanyId,
      });
    expect(await warn()).toEqual([
      expect.stringMatching(`^${email} administra .+, y ahora ahí solo puede mirar\\.`),
    ]);
    await backend().database.query("update tenants set closed_at = now() where id = $1", [store]);
    expect(await warn()).toEqual([]);
  });

  test("proves herself on a shop's till like everywhere, and signs up no business", async () => {
    const { till } = await openShop(backend());
    await backend().addAccount(owner, password);
    const client = backend().connect(till);
    await client.auth.signInWithPassword({ email: owner, password });
    expect(await answer(client.rpc("begin_admin_device_trust"))).toEqual([
      { status: "CODE_REQUIRED" },
    ]);
    expect((await client.rpc("start_remote_admin_session")).error).not.toBeNull();
    expect((await client.rpc("platform_list_tenants")).error).not.toBeNull();

    const device = newDevice();
    const newcomer = backend().connect(device);
    await newcomer.auth.signInWithPassword({ email: owner, password });
    await newcomer.auth.signInWithOtp({ email: owner });
    const token = backend().lastCode(owner);
    await newcomer.auth.verifyOtp({ email: owner, token, type: "email" });
    for (const call of [
      newcomer.rpc("register_trial_business", newBusiness),
      newcomer.rpc("trust_device_after_signup"),
    ]) {
      expect((await call).error?.message).toContain("Con este correo se administra la plataforma");
    }

    const { entered } = await enter(backend(), till);
    expect(entered).toEqual([{ tenant_id: usualPlatformCompanyId }]);
  });
});

test("the setting alone decides who runs the platform, from the next start on", async () => {
  const dataFolder = await freshDataFolder();
  const restart = (...platformOwners: string[]) => startTestBackend({ dataFolder, platformOwners });
  try {
    let backend = await restart(owner);
    expect(backend.lastLink(owner)).toContain("type=invite");
    await backend.addAccount(owner, password);
    const device = newDevice();
    const { client } = await enter(backend, device);
    const { data } = await client.auth.getSession();
    await backend.stop();

    backend = await restart("otra@zelto.test");
    expect(backend.lastLink(owner)).toBe("");
    const session = await fetch(`${backend.url}/auth/v1/user`, {
      headers: { authorization: `Bearer ${data.session?.access_token}` },
    });
    expect(session.ok).toBe(false);
    const former = backend.connect(device);
    await former.auth.signInWithPassword({ email: owner, password });
    expect(await answer(former.from("tenant_members").select("tenant_id"))).toEqual([]);
    expect(await answer(former.rpc("begin_admin_device_trust"))).toEqual([
      { status: "CODE_REQUIRED" },
    ]);
    const people = await backend.database.query(
      "select data ->> 'email' as email from sync_records where entity = 'users' and data is not null",
    );
    expect(people).toEqual([{ email: "otra@zelto.test" }]);
    await backend.stop();

    // Back on the list, she proves her devices anew.
    backend = await restart(owner);
    const again = backend.connect(device);
    await again.auth.signInWithPassword({ email: owner, password });
    expect((await again.rpc("platform_list_tenants")).error).not.toBeNull();
    await backend.stop();
  } finally {
    rmSync(dataFolder, { recursive: true, force: true });
  }
});

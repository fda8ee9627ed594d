/*
 * Plays the invitation of managers through the real client against a test backend, from the
 * request over the mailed link to the membership. Each test opens its own shop with fresh
 * addresses. The helpers send the request, list a person's open invitations and push changed staff
 * records, so that a test can follow how the staff record, the invitation and the membership
 * depend on each other.
 */
import { expect, test } from "vitest";
import { describeBackend } from "../../../testing/backend/describeBackend";
import { newDevice } from "../../../testing/backend/testBackend";
import {
  answer,
  newEmail,
  openShop,
  password,
  signInByCode,
} from "../../../testing/backend/testShop";

const owner = "duena@zelto.test";

describeBackend("Letting managers in", (backend) => {
  type Client = Awaited<ReturnType<typeof openShop>>["admin"];

  /** What the function answers, and what it sent meanwhile. */
  async function invite(client: Client, body: Record<string, unknown>) {
    // For a refused call the client puts the HTTP response into error.context. Reading its body
    // lets a test compare { error } just like a { status }.
    const { data, error } = await client.functions.invoke("invite-admin", { body });
    return error ? error.context.json() : data;
  }

  const sendAccess = (client: Client, tenantId: string, email: string) =>
    invite(client, { tenantId, email, method: "credentials" });

  // Signs in from a new device each time, as the invited person would, so the list holds what the
  // server knows now.
  const invitesOf = async (email: string) => {
    const client = backend().connect(newDevice());
    await client.auth.signInWithPassword({ email, password });
    return answer(client.rpc("my_tenant_invites"));
  };

  const push = (client: Client, row: object) =>
    answer(client.rpc("push_sync_records", { p_rows: [row] }));

  // The platform's owner signs in by code, not just by password, because requireRights also calls
  // private.require_code.
  async function platformOwner() {
    await backend().addAccount(owner, password);
    return signInByCode(backend(), newDevice(), owner);
  }

  test("a new manager chooses his password by the mailed link, accepts, and is what his record says", async () => {
    const { store, admin, email: sender } = await openShop(backend());
    const email = newEmail();
    await backend().addStaff(store, { email, role: "AREA_MANAGER" });
    // The address goes out in capitals and with spaces around it, and must still match the one in
    // the staff record.
    expect(await sendAccess(admin, store, ` ${email.toUpperCase()} `)).toEqual({
      status: "invited",
    });

    // The redirect isn't followed, because the tokens stand in the fragment of its Location header
    // and the test has to read them there.
    const opened = await fetch(backend().lastLink(email), { redirect: "manual" });
    const back = new URL(opened.headers.get("location") ?? "");
    expect(back.origin).toBe(backend().url);
    const tokens = new URLSearchParams(back.hash.slice(1));
    expect(tokens.get("type")).toBe("invite");
    const manager = backend().connect(newDevice());
    const { data } = await manager.auth.setSession({
      access_token: tokens.get("access_token") ?? "",
      refresh_token: tokens.get("refresh_token") ?? "",
    });
    // The account exists now but still waits for a password of its own; the next call sets one and
    // clears the mark.
    expect(data.user?.user_metadata).toEqual({ password_pending: true });
    await manager.auth.updateUser({ password, data: { password_pending: false } });

    // Opening the link and choosing a password make him no member yet. That takes the yes given
    // through decide_tenant_invite.
    expect(await answer(manager.from("tenant_members").select("role"))).toEqual([]);
    expect(await answer(manager.rpc("my_tenant_invites"))).toEqual([
      {
        ...{ tenant_id: store, trade_name: "Panadería de Prueba", role: "SUPERVISOR" },
        invited_by: sender,
      },
    ]);
    await answer(manager.rpc("decide_tenant_invite", { p_tenant_id: store, p_accept: true }));
    expect(await answer(manager.from("tenant_members").select("role"))).toEqual([
      { role: "AREA_MANAGER" },
    ]);
    // He is a member by now, so the same request only sends a reminder, whose link is the plain
    // site address without a secret.
    expect(await sendAccess(admin, store, email)).toEqual({ status: "sent" });
    expect(backend().lastLink(email)).toBe(backend().url);
  });

  test("whoever has an account is asked at his next sign-in, as long as he works there", async () => {
    const { store, admin } = await openShop(backend());
    const email = newEmail();
    await backend().addAccount(email, password);
    const id = await backend().addStaff(store, { email, role: "SUPERVISOR" });
    // The account has a password already, so he gets no link to choose one, only the news that an
    // invitation waits.
    expect(await sendAccess(admin, store, email)).toEqual({ status: "linked" });
    expect(await invitesOf(email)).toMatchObject([{ role: "SUPERVISOR" }]);

    // The open invitation follows the staff record: a new role shows in it at once, and deleting
    // the record takes it away.
    const row = { tenant_id: store, entity: "users", id };
    const data = { id, tenantId: store, name: "Rosa Quispe", email, role: "ADMIN" };
    await push(admin, { ...row, data, base_updated_at: new Date().toISOString() });
    expect(await invitesOf(email)).toMatchObject([{ role: "ADMIN" }]);
    await push(admin, { ...row, deleted: true, base_updated_at: new Date().toISOString() });
    expect(await invitesOf(email)).toEqual([]);
  });

  test("nobody lets in whom he may not, nor whom the store doesn't know", async () => {
    const { store, admin, till } = await openShop(backend(), { branches: 1 });
    const other = await openShop(backend());
    const [email, supervisor, cashier] = [newEmail(), newEmail(), newEmail()];
    await backend().addStaff(store, { email, role: "ADMIN" });
    await backend().addStaff(store, { email: cashier });
    await backend().addManager(store, password, { email: supervisor, role: "SUPERVISOR" });
    const chief = backend().connect(till);
    await chief.auth.signInWithPassword({ email: supervisor, password });

    // In turn: a supervisor of the same store, the administrator of another business, a till on
    // which nobody signed in, and a client without a device.
    for (const client of [chief, other.admin, backend().connect(till), backend().connect()]) {
      const { error } = await sendAccess(client, store, email);
      expect(error).toContain("Solo un administrador del negocio");
    }
    // A cashier of the store, an address nobody has, and the administrator of another business all
    // get the same answer, so it doesn't tell which of them is known.
    for (const unknown of [cashier, newEmail(), other.email]) {
      const { error } = await sendAccess(admin, store, unknown);
      expect(error).toBe("Ese correo no es de un administrador o jefe de la tienda.");
    }
    // The address is an administrator in the main store but not in the branch, and the record has
    // to be in the very store that is named.
    expect((await sendAccess(admin, `${store}-1`, email)).error).toContain("no es de un");
    // Without a method the request counts as "invite", which takes the platform's owner.
    expect((await invite(admin, { tenantId: store, email })).error).toContain("Solo la plataforma");
    expect((await invite(admin, { tenantId: store, email, method: "?" })).error).toContain(
      "no ent",
    );
    // None of the refusals above may have sent a mail.
    expect(backend().lastLink(email)).toBe("");

    const platform = await platformOwner();
    // The platform invites administrators only, so the supervisor is refused here although
    // "credentials" would accept him.
    expect((await invite(platform, { tenantId: store, email: supervisor })).error).toBe(
      "Ese correo no es de un administrador de la tienda.",
    );
    expect(await invite(platform, { tenantId: store, email })).toEqual({ status: "invited" });
  });

  test("one address gets only so many mails", async () => {
    const { store, admin } = await openShop(backend());
    const email = newEmail();
    await backend().addStaff(store, { email, role: "SUPERVISOR" });
    const answers = [];
    // Only the first and the ninth answer are checked, so the test doesn't fix at which request
    // the limit sets in.
    for (let time = 0; time < 9; time++) answers.push(await sendAccess(admin, store, email));
    expect(answers[0]).toEqual({ status: "invited" });
    expect(answers.at(-1)).toEqual({ error: "Demasiados intentos. Espere unos minutos." });
  });

  test("an account without a mailbox enters trial businesses alone, and only there without a code", async () => {
    const platform = await platformOwner();
    const [trial = ""] = await backend().addBusiness({ isSandbox: true });
    const [real = ""] = await backend().addBusiness();
    const email = `${trial}@prueba.zelto.test`;
    const create = (tenantId: string, changes = {}) =>
      invite(platform, { tenantId, email, method: "direct", password, ...changes });
    for (const store of [trial, real]) await backend().addStaff(store, { email, role: "ADMIN" });
    const outside = newEmail();
    await backend().addStaff(trial, { email: outside, role: "ADMIN" });

    expect((await create(real)).error).toContain("de prueba");
    expect((await create(trial, { email: outside })).error).toContain("@prueba.zelto.test");
    expect((await create(trial, { password: "corta" })).error).toContain("8 a 72");
    // 37 times "ñ" is only 37 characters but 74 bytes in UTF-8, above the limit of 72.
    expect((await create(trial, { password: "ñ".repeat(37) })).error).toContain("8 a 72");
    expect(await create(trial)).toEqual({ status: "created" });
    const [second = ""] = await backend().addBusiness({ isSandbox: true });
    await backend().addStaff(second, { email, role: "ADMIN" });
    // This password is long enough, so the refusal comes from the membership in the first trial
    // business. It must also undo the change of password, which the sign-in with the old one
    // proves next.
    expect((await create(second, { password: "la de otro" })).error).toContain("otro negocio");

    const tester = backend().connect(newDevice());
    expect((await tester.auth.signInWithPassword({ email, password })).error).toBeNull();
    const trust = () => answer(tester.rpc("begin_admin_device_trust"));
    expect(await trust()).toEqual([{ status: "TRUSTED" }]);
    expect(await answer(tester.rpc("start_remote_admin_session"))).toEqual([{ tenant_id: trial }]);

    // Once the business is no longer a trial, the same account on the same device needs a code.
    await backend().database.query("update tenants set is_sandbox = false where id = $1", [trial]);
    await backend().database.query(
      "delete from private.remote_admin_sessions where tenant_id = $1",
      [trial],
    );
    expect(await trust()).toEqual([{ status: "CODE_REQUIRED" }]);
  });
});

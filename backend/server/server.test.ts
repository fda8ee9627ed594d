import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { RealtimeChannel, RealtimeClient } from "@supabase/realtime-js";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { WebSocket } from "ws";
import { connectBackend } from "#core/device/connectBackend";
import { describeBackend } from "../../testing/backend/describeBackend";
import {
  deviceHeaders,
  startTestBackend,
  type TestBackend,
} from "../../testing/backend/testBackend";
import { measured } from "../../testing/measured";
import { readSettings } from "./settings";

describeBackend("Tables and rings", (backend) => {
  test("answers the reads that the application makes", async () => {
    const [store = "", branch = ""] = await backend().addBusiness({ branches: 1 });
    const client = backend().connect(await backend().addDevice(branch));
    for (const id of ["c", "a", "b"])
      await backend().addRecord(store, "products", { id, name: id });
    const products = () =>
      client.from("sync_records").select("id").eq("tenant_id", store).eq("entity", "products");
    const ids = ({ data }: { data: { id: string }[] | null }) => data?.map(({ id }) => id);

    expect(ids(await products().order("updated_at").order("id"))).toEqual(["c", "a", "b"]);
    expect(ids(await products().order("id").range(1, 2))).toEqual(["b", "c"]);
    expect(ids(await products().in("id", ["a", "x,y"]))).toEqual(["a"]);
    const [first] = (await client.from("sync_records").select("*").eq("id", "c")).data ?? [];
    expect(ids(await products().gt("updated_at", first.updated_at).order("id"))).toEqual([
      "a",
      "b",
    ]);

    await backend().database.query("select private.put_record($1, 'products', 'b', null)", [store]);
    const counted = await client
      .from("sync_records")
      .select("*", { count: "exact", head: true })
      .eq("tenant_id", store)
      .eq("entity", "products")
      .is("deleted_at", null);
    expect(counted).toMatchObject({ count: 2, data: null, error: null });

    const group = client
      .from("tenants")
      .select("*")
      .or(`id.eq.${store},parent_tenant_id.eq.${store}`);
    expect(ids(await group)).toHaveLength(2);
    const probe = await backend().connect().from("tenants").select("id").limit(1);
    expect(probe).toMatchObject({ error: null, data: [] });
  });

  test("what can't be read says so in a sentence for people", async () => {
    const client = backend().connect();
    expect((await client.from("terminals").select("secret_digest")).error?.message).toBe(
      "No tiene permiso para esta operación.",
    );
    expect((await client.rpc("no_existe")).error?.message).toContain("Actualice Zelto.");
  });

  test("a ring reaches those who know its topic, and only the server rings", async () => {
    vi.stubGlobal("WebSocket", WebSocket); // as every browser has one
    const application = connectBackend(backend().url, "anon", {
      fetch,
      auth: { persistSession: false, autoRefreshToken: false },
    });
    const [listener, stranger] = [await application.openRealtime(), backend().connect().realtime];
    const heard: unknown[] = [];
    const join = (client: RealtimeClient, onRing: () => void) =>
      new Promise<RealtimeChannel>((resolve) => {
        const channel = client.channel("salon:secreto");
        channel.on("broadcast", { event: "salon" }, ({ payload }) => {
          heard.push(payload);
          onRing();
        });
        channel.subscribe((status) => status === "SUBSCRIBED" && resolve(channel));
      });

    await new Promise<void>((resolve) => {
      void join(listener, resolve)
        .then(() => join(stranger, () => {}))
        .then((channel) => channel.send({ type: "broadcast", event: "salon", payload: {} }))
        .then(() =>
          backend().database.run(`
            select private.broadcast('salon:otro', 'salon', '{"d": "otro"}');
            select private.broadcast('salon:secreto', 'salon', '{"d": "caja"}');`),
        );
    });
    await Promise.all([listener.removeAllChannels(), stranger.removeAllChannels()]);
    expect(heard[0]).toEqual({ d: "caja" });
  });

  test("devices learn the time that it was in the middle of their request", measured, async () => {
    const [store = ""] = await backend().addBusiness();
    const headers = deviceHeaders(await backend().addDevice(store));
    const busy = backend().database.transaction(async (connection) => {
      await connection.run("lock table public.terminals in access exclusive mode");
      await new Promise((resolve) => setTimeout(resolve, 800));
    });
    const beganAt = Date.now();
    const answer = await fetch(`${backend().url}/rest/v1/tenants?select=id`, { headers });
    const tookMs = Date.now() - beganAt;
    await busy;
    const told = Number(answer.headers.get("x-server-time"));
    expect(Math.abs(told - beganAt - tookMs / 2)).toBeLessThan(tookMs / 4);
  });
});

let backend: TestBackend;
const appFolder = mkdtempSync(join(tmpdir(), "zelto-app-"));

beforeAll(async () => {
  mkdirSync(join(appFolder, "assets"));
  writeFileSync(join(appFolder, "index.html"), "inicio");
  writeFileSync(join(appFolder, "muestrario.html"), "muestrario");
  writeFileSync(join(appFolder, "assets/app-1a2b.js"), "programa");
  backend = await startTestBackend({ appFolder });
});
afterAll(async () => {
  await backend.stop();
  rmSync(appFolder, { recursive: true });
});

test.each([
  ["/", 200, "inicio", "no-cache"],
  ["/ventas/hoy", 200, "inicio", "no-cache"],
  ["/muestrario", 200, "muestrario", "no-cache"],
  ["/assets/app-1a2b.js", 200, "programa", "public, max-age=31536000, immutable"],
  // An old page that asks for a script of the version before must not get a page in its place.
  ["/assets/app-0000.js", 404, "No se encontró la página.", null],
  ["/..%2f..%2fetc%2fpasswd", 200, "inicio", "no-cache"],
])("serves the application: %s", async (path, status, content, caching) => {
  for (const encoding of ["gzip", "gzip", "identity"]) {
    const answer = await fetch(backend.url + path, { headers: { "accept-encoding": encoding } });
    expect(answer.status).toBe(status);
    expect(await answer.text()).toBe(content);
    expect(answer.headers.get("cache-control")).toBe(caching);
  }
});

test("e-mails are shown only at the address that the terminal tells, the stand-in for Google only in a demo", async () => {
  await backend.connect().auth.signUp({ email: "ana@ejemplo.pe", password: "pan y queso" });
  const code = backend.lastCode("ana@ejemplo.pe");
  const read = async (address: string, headers = {}) => (await fetch(address, { headers })).text();
  const proxied = { "x-forwarded-for": "190.1.2.3" };
  expect(await read(backend.mailsAddress)).toContain(code);
  expect(await read(backend.mailsAddress, proxied)).toBe("inicio");
  for (const guess of ["", "/", "/clave", `/${"A".repeat(43)}`]) {
    expect(await read(`${backend.url}/correo${guess}`)).toBe("inicio");
  }

  // A proxy on the same computer can look like nothing but this computer.
  const plain = await startTestBackend({ hasTestGoogle: false });
  onTestFinished(plain.stop);
  for (const [{ url }, headers, isOffered] of [
    [backend, {}, true],
    [backend, proxied, false],
    [plain, {}, false],
  ] as const) {
    const settings = await (await fetch(`${url}/auth/v1/settings`, { headers })).json();
    expect(settings.external.google).toBe(isOffered);
    const google = `${url}/auth/v1/authorize?provider=google&redirect_to=${url}/?google=login`;
    const page = await fetch(google, { headers, redirect: "manual" });
    const refusal = page.headers.get("location") ?? "";
    expect(refusal.includes("#error=server_error")).toBe(!isOffered);
    const form = new URLSearchParams({ email: "ana@ejemplo.pe", name: "Ana", redirect_to: url });
    const sent = await fetch(google, {
      method: "POST",
      headers: { ...headers, origin: url },
      body: form,
      redirect: "manual",
    });
    expect((sent.headers.get("location") ?? "").includes("access_token")).toBe(isOffered);
  }
});

test("only a demo has the stand-in for Google", () => {
  expect(readSettings({}, [])).toMatchObject({ isDevelopment: true, hasTestGoogle: false });
  expect(readSettings({}, ["--demo"])).toMatchObject({ hasTestGoogle: true });
});

test("the stand-in for Google signs in, but not at another site's request", async () => {
  const submit = (origin: string) =>
    fetch(`${backend.url}/auth/v1/authorize`, {
      method: "POST",
      headers: { origin },
      body: new URLSearchParams({
        email: "Luis@ejemplo.pe",
        name: "Luis Paz",
        redirect_to: `${backend.url}/?google=login`,
      }),
      redirect: "manual",
    });
  expect((await submit("https://otro.example")).headers.get("location")).toBeNull();

  const address = new URL((await submit(backend.url)).headers.get("location") ?? "");
  expect(address.search).toBe("?google=login");
  const token = new URLSearchParams(address.hash.slice(1)).get("access_token") ?? "";
  const { data } = await backend.connect().auth.getUser(token);
  expect(data.user).toMatchObject({
    email: "luis@ejemplo.pe",
    user_metadata: { full_name: "Luis Paz" },
  });
});

test("where e-mails go nowhere, nobody is told that one was sent, and the tills go on", async () => {
  const silent = await startTestBackend({ isDevelopment: false });
  onTestFinished(silent.stop);
  const email = "ana@ejemplo.pe";
  const [store = ""] = await silent.addBusiness();
  await silent.addManager(store, "pan y queso", { email });
  const client = silent.connect(await silent.addDevice(store));

  expect((await client.rpc("self_signup_open")).data).toBe(false);
  const { auth } = client;
  expect((await auth.signInWithPassword({ email, password: "pan y queso" })).error).toBeNull();
  const refusals = await Promise.all([
    auth.signUp({ email: "luz@ejemplo.pe", password: "pan y queso" }),
    auth.resetPasswordForEmail(email),
    auth.signInWithOtp({ email }),
  ]);
  for (const { error } of refusals) expect(error?.code).toBe("email_provider_disabled");
  // She typed a code before the e-mails ended.
  await silent.database.query("update auth.sessions set method = 'otp'");
  await auth.refreshSession();
  const invitation = { tenantId: store, email, method: "credentials" };
  const { error } = await client.functions.invoke("invite-admin", { body: invitation });
  expect((await error.context.json()).error).toContain("no puede enviar correos");
  expect((await client.from("tenants").select("id")).data).toEqual([{ id: store }]);
});

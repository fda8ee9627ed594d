import { Hono } from "hono";
import { expect, test } from "vitest";
import { readSettings } from "../settings";
import { demoDevices } from "./demoDevices";
import { newIdentity } from "./registerDevice";

const access = {
  till: newIdentity(),
  restaurantTill: newIdentity(),
  kitchen: newIdentity(),
  waiterPhone: newIdentity(),
  workshopTill: newIdentity(),
};
const printed: string[] = [];
const print = (name: string) => printed.push(name);
const printer = { id: "tcp:127.0.0.1:4500", name: "Ticketera", connection: "system" } as const;
const settings = readSettings({}, ["--demo"]);
const devices = { settings, access, printer, print, database: undefined as never };
const app = new Hono()
  .route("/", demoDevices(devices))
  .get("*", (context) => context.html("<html><head></head></html>"));

function open(host: string, path: string, request: RequestInit = {}) {
  const incoming = { httpVersion: "1.1", socket: { remoteAddress: "127.0.0.1" } };
  return app.request(`http://${host}:4400${path}`, request, { incoming });
}

const proxied = { "x-forwarded-for": "190.1.2.3" };

test.each<[string, string, Record<string, string>, { hasHost: boolean; identity?: object | null }]>(
  [
    ["the till", "caja.localhost", {}, { hasHost: true, identity: access.till }],
    ["the kitchen", "cocina.localhost", {}, { hasHost: true, identity: access.kitchen }],
    ["the new device", "equipo-nuevo.localhost", {}, { hasHost: true, identity: null }],
    ["an ordinary browser", "127.0.0.1", {}, { hasHost: false }],
    ["whoever comes through a proxy", "caja.localhost", proxied, { hasHost: false }],
  ],
)("what %s gets", async (_case, host, headers, { hasHost, identity }) => {
  const page = await (await open(host, "/", { headers })).text();
  expect(page.includes("/equipo/guion.js")).toBe(hasHost);
  const script = await (await open(host, "/equipo/guion.js", { headers })).text();
  expect(script.includes("__TAURI_INTERNALS__")).toBe(hasHost);

  const ask = { method: "POST", body: "{}" };
  const keyed = { ...headers, "x-zelto-key": "demo" };
  const path = "/equipo/comandos/device_identity";
  const answer = await open(host, path, { ...ask, headers: keyed });
  expect(answer.status).toBe(hasHost ? 200 : 403);
  if (hasHost) expect(await answer.json()).toEqual({ value: identity });
  // A page of another site can't send the header.
  expect((await open(host, path, { ...ask, headers })).status).toBe(403);
});

test("the waiter's phone opens the page for phones as the one that was let in", async () => {
  const host = "mozo.localhost";
  const script = await (await open(host, "/equipo/guion.js")).text();
  expect(script).toContain(access.waiterPhone.secret);
  expect(script).toContain('location.replace("/mozo")');
  expect(script).not.toContain("__TAURI_INTERNALS__");
});

test.each([{ HOST: "0.0.0.0" }, { SITE_URL: "https://caja.pe" }, { NODE_ENV: "production" }])(
  "there is no demo with %o",
  (environment) => {
    expect(() => readSettings(environment, ["--demo"])).toThrow("this computer alone");
  },
);

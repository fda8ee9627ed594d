import { Hono } from "hono";
import { expect, test } from "vitest";
import { readSettings } from "../settings";
import { demoDevices, deviceScript } from "./demoDevices";

const till = { deviceId: "6d1f3a52-0000-4000-8000-000000000000", secret: "secreto-de-la-caja" };
const settings = readSettings({}, ["--demo"]);
const app = new Hono()
  .route("/", demoDevices(settings, till))
  .get("*", (context) => context.html("<html><head></head></html>"));

async function open(host: string, path: string, headers = {}) {
  const incoming = { httpVersion: "1.1", socket: { remoteAddress: "127.0.0.1" } };
  const answer = await app.request(`http://${host}:4400${path}`, { headers }, { incoming });
  return answer.text();
}

test.each([
  ["the till", "caja.localhost", {}, { hasHost: true, isTill: true }],
  ["the new device", "equipo-nuevo.localhost", {}, { hasHost: true, isTill: false }],
  ["an ordinary browser", "127.0.0.1", {}, { hasHost: false, isTill: false }],
  [
    "whoever comes through a proxy",
    "caja.localhost",
    { "x-forwarded-for": "190.1.2.3" },
    { hasHost: false, isTill: false },
  ],
])("what %s gets", async (_case, host, headers, { hasHost, isTill }) => {
  expect((await open(host, "/", headers)).includes(deviceScript)).toBe(hasHost);
  const script = await open(host, deviceScript, headers);
  expect(script.includes("__TAURI_INTERNALS__")).toBe(hasHost);
  expect(script.includes(till.secret)).toBe(isTill);
});

test.each([{ HOST: "0.0.0.0" }, { SITE_URL: "https://caja.pe" }, { NODE_ENV: "production" }])(
  "there is no demo with %o",
  (environment) => {
    expect(() => readSettings(environment, ["--demo"])).toThrow("this computer alone");
  },
);

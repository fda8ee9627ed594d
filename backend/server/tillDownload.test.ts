import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { readServerMark } from "../../till/serverMark";
import { readSettings } from "./settings";
import { tillDownload } from "./tillDownload";

const folder = mkdtempSync(join(tmpdir(), "zelto-programs-"));
writeFileSync(join(folder, "Zelto.exe"), "MZ program");
afterAll(() => rmSync(folder, { recursive: true }));

const open = (address: string, environment: NodeJS.ProcessEnv = {}, request: RequestInit = {}) =>
  tillDownload(readSettings(environment, []), folder).request(address, request);

test.each([
  ["the address that people use", { SITE_URL: "https://caja.tienda.pe" }, "https://caja.tienda.pe"],
  ["the address of the request", {}, "http://127.0.0.1:4400"],
])("the program carries %s behind its last byte", async (_case, environment, expected) => {
  const answer = await open("http://127.0.0.1:4400/descargar/Zelto.exe", environment);
  const content = await answer.text();
  expect(content.startsWith("MZ program\n")).toBe(true);
  expect(readServerMark(content)).toBe(expected);
  expect(answer.headers.get("Content-Length")).toBe(String(content.length));
});

test("a phone is led to the page of the waiters, and to the application in its store where there is one", async () => {
  const phone = { headers: { "User-Agent": "Mozilla/5.0 (Linux; Android 14; Pixel 8)" } };
  const store = { VITE_ANDROID_STORE_URL: "https://tienda.example/zelto" };
  const page = async (environment = {}, address = "http://127.0.0.1:4400") =>
    (await open(`${address}/descargar`, environment, phone)).text();
  expect(await page()).toContain('href="/mozo"');
  expect(await page()).not.toContain("Zelto.exe");
  expect(await page(store)).toContain('href="https://tienda.example/zelto"');
  expect(await page({}, "http://192.168.1.10:4400")).not.toContain("href=");
});

test("the page offers what is built, and nothing at an address that tills refuse", async () => {
  const page = await (await open("http://127.0.0.1:4400/descargar")).text();
  expect(page).toContain('href="/descargar/Zelto.exe"');
  expect(page).not.toContain('href="/descargar/zelto"');
  expect(page).toContain("todavía no está publicado");
  expect(page).toContain("Después");
  const inTheClear = await (await open("http://192.168.1.10:4400/descargar")).text();
  expect(inTheClear).toContain("no cifra lo que se le envía");
  expect(inTheClear).not.toContain("href=");
  expect(inTheClear).not.toContain("Después");
  const other = await open("http://127.0.0.1:4400/descargar/..%2Fmain.js");
  expect(other.headers.get("Location")).toBe("/descargar");
});

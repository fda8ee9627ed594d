/*
 * Puts the documented proxy between a till and the backend and checks that everything a till needs
 * passes through it. A very long push and a live connection are tried directly first; then the
 * till program is built, started against the proxy and used for one sale, which has to arrive at
 * the backend.
 */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { request } from "node:https";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { WebSocket } from "ws";
import { test } from "../testing/backend/backendFixture";
import { deviceHeaders } from "../testing/backend/testBackend";
import { freePort } from "../testing/freePort";
import { enterCounter, openShift, sell, sentBooks } from "../testing/host/alikeSales";
import { waitForShop } from "../testing/host/openDemoTill";
import { openTillPage } from "../testing/till/openTillPage";
import { startReadmeProxy } from "../testing/till/readmeProxy";
import { buildTillProgram, hiddenWindow, startTillProgram } from "../testing/till/tillProgram";

test("a till sells through the proxy that the README describes", async ({ backend }) => {
  const proxy = await startReadmeProxy(backend.url, test.info().outputPath("proxy"));
  // A true condition ends the test here. The return after it is for the types, so that proxy
  // counts as present below.
  test.skip(!proxy, "nginx is not installed.");
  if (!proxy) return;
  const shop = await backend.addDemoShop();
  const ca = readFileSync(proxy.certificate);

  // The longest push that the server takes, and the live connection.
  const row = { tenant_id: shop.id, entity: "notes", id: "long", data: { text: "x".repeat(19e6) } };
  const headers = { ...deviceHeaders(shop.till), "content-type": "application/json" };
  const status = await new Promise((resolve, reject) => {
    const path = `${proxy.url}/rest/v1/rpc/push_sync_records`;
    request(path, { method: "POST", ca, headers }, ({ statusCode }) => resolve(statusCode))
      .once("error", reject)
      .end(JSON.stringify({ p_rows: [row] }));
  });
  // The body is about 19 MB. Unless told otherwise, nginx takes 1 MB and answers 413.
  expect(status).toBe(200);
  const live = new WebSocket(`${proxy.url}/realtime/v1/websocket`, { ca });
  await new Promise((resolve, reject) => live.once("open", resolve).once("error", reject));
  live.terminate();

  const program = await buildTillProgram();
  const folder = test.info().outputPath("till");
  mkdirSync(folder);
  // The till's identity has to be in its folder before the program starts.
  writeFileSync(join(folder, "identidad.json"), JSON.stringify(shop.till));
  const till = startTillProgram(program.file, {
    folder,
    port: freePort(),
    server: proxy.url,
    settings: {
      NODE_EXTRA_CA_CERTS: proxy.certificate,
      TILL_BROWSER_ARGUMENTS: `${hiddenWindow} --ignore-certificate-errors`,
    },
  });
  const page = await openTillPage(till);
  await waitForShop(page);
  await enterCounter(page, shop.cashier, shop.password);
  await openShift(page);
  await sell(page);
  // Asked repeatedly, because the sale may reach the backend later than the till shows it.
  await expect.poll(async () => (await sentBooks(backend, shop.id)).sales.length).toBe(1);
  await till.kill();
  program.remove();
  proxy.stop();
});

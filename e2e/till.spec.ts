/*
 * Starts the real till program as a process of its own and uses it through its window, checking
 * that it survives power cuts, updates itself and answers only that window. The program is built
 * once before the tests and removed after them. Each test gives it a folder and a free port;
 * keeping both across restarts is what makes a restarted program the same till. A relay in front
 * of the backend lets the first test cut the connection without stopping the server.
 */
import { appendFileSync, cpSync, mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";
import { freePort } from "../testing/freePort";
import {
  enterCounter,
  expectToAddUp,
  openShift,
  readBooks,
  sell,
  sentBooks,
} from "../testing/host/alikeSales";
import { signIn, waitForShop } from "../testing/host/openDemoTill";
import { letTillIn } from "../testing/till/letTillIn";
import { openTillPage } from "../testing/till/openTillPage";
import { startRelay } from "../testing/till/relay";
import { buildTillProgram, startTillProgram } from "../testing/till/tillProgram";

let program: Awaited<ReturnType<typeof buildTillProgram>>;
test.beforeAll(async () => {
  program = await buildTillProgram();
});
test.afterAll(() => program.remove());

test("a new till is let in, sells, and after a power cut sells on without its server", async ({
  backend,
}) => {
  const shop = await backend.addDemoShop();
  const server = await startRelay(backend.url);
  const options = { folder: test.info().outputPath("till"), port: freePort() };
  // Passes no server address: only the first start names it, and the later ones have to manage
  // with what the till has kept.
  const start = () => startTillProgram(program.file, options);

  // Cut before the first start, so the first sign-in fails with a message and the same page has to
  // recover once the relay is mended.
  server.cut();
  let till = startTillProgram(program.file, { ...options, server: server.url });
  let page = await openTillPage(till);
  await signIn(page, shop.cashier, shop.password);
  await expect(page.getByRole("alert")).toContainText("Sin conexión");
  server.mend();
  await signIn(page, shop.cashier, shop.password);
  await letTillIn(page, backend, shop);
  expect(await page.evaluate(() => navigator.storage.persisted())).toBe(true);
  await enterCounter(page, shop.cashier, shop.password);
  await openShift(page);
  const numbers = [await sell(page)];

  server.cut();
  // Twice the process is killed and started again with the server still cut, and each time one
  // more sale is made: three in all with the one before.
  for (let cuts = 0; cuts < 2; cuts++) {
    await till.kill();
    till = start();
    page = await openTillPage(till);
    await enterCounter(page, shop.cashier, shop.password);
    numbers.push(await sell(page));
  }
  await till.kill();

  server.mend();
  till = start();
  page = await openTillPage(till);
  await enterCounter(page, shop.cashier, shop.password);
  expectToAddUp(await readBooks(page));
  // The sales made offline go out after the start, at no fixed moment, so the count is polled
  // before the sent books are added up.
  await expect
    .poll(async () => (await sentBooks(backend, shop.id)).sales.length)
    .toBe(numbers.length);
  expectToAddUp(await sentBooks(backend, shop.id));
  // Three different numbers: no restart may hand out a receipt number again.
  expect(new Set(numbers).size).toBe(3);
  await till.kill();
  server.stop();
});

test("an update is installed by a press, and the till goes on with it", async ({ backend }) => {
  const shop = await backend.addDemoShop();
  const folder = test.info().outputPath("till");
  const older = test.info().outputPath("older");
  mkdirSync(folder);
  // With its identity already in the folder, the till starts as an approved one and needs no
  // letting in.
  writeFileSync(join(folder, "identidad.json"), JSON.stringify(shop.till));
  cpSync("dist/test-app", older, { recursive: true });
  // The mark is all that distinguishes the older copy from the current app, and it shows which of
  // them is being served.
  appendFileSync(join(older, "index.html"), "<!-- older -->");
  const till = startTillProgram(program.file, {
    folder,
    port: freePort(),
    server: backend.url,
    settings: { APP_FOLDER: older },
  });
  const page = await openTillPage(till);
  // Asks the program for the page again instead of reading the open one, so it tells what is
  // served now.
  const version = async () => (await page.request.get(page.url())).text();
  await waitForShop(page);
  await signIn(page, shop.cashier, shop.password);
  expect(await version()).toContain("<!-- older -->");
  await page.getByRole("button", { name: "Instalar y reiniciar" }).click();

  await expect.poll(version).not.toContain("<!-- older -->");
  await enterCounter(page, shop.cashier, shop.password);
  await openShift(page);
  await sell(page);
  await till.kill();
});

test("only the till's own window gets anything from the program", async ({ page, backend }) => {
  const port = freePort();
  const till = startTillProgram(program.file, {
    folder: test.info().outputPath("till"),
    port,
    server: backend.url,
  });
  await expect((await openTillPage(till)).getByLabel("Correo electrónico")).toBeVisible();

  const address = `http://127.0.0.1:${port}`;
  // An ordinary browser on the same port gets just this sentence, not the app.
  await page.goto(address);
  await expect(page.locator("body")).toHaveText("Abre Zelto con su icono.");
  expect(await page.evaluate(() => localStorage.length)).toBe(0); // no device was made here

  await page.goto("/");
  // Called from a page of another origin, once with an extra header and once as a plain request.
  // fetch rejects when the page gets no response it may read; an HTTP error status would count as
  // "fulfilled" and fail the test. allSettled keeps both outcomes.
  const stolen = await page.evaluate(async (path) => {
    const headers = { "X-Zelto-Key": "x" };
    const asked = await Promise.allSettled([
      fetch(path, { method: "POST", body: "{}", headers }),
      fetch(path, { method: "POST", body: "{}" }),
    ]);
    return asked.map(({ status }) => status);
  }, `${address}/equipo/comandos/device_identity`);
  expect(stolen).toEqual(["rejected", "rejected"]);
  await till.kill();
});

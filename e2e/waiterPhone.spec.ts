import { cpSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import { build } from "vite";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { createPasswordHash } from "#core/device/passwordHash";
import { projectFolder } from "../backend/server/projectFolder";
import { test } from "../testing/backend/backendFixture";
import { startTestBackend, type TestBackend } from "../testing/backend/testBackend";
import { signIn } from "../testing/host/openDemoTill";
import { openRestaurant, restaurantPassword, table } from "../testing/host/openRestaurant";
import { readStored } from "../testing/host/readStored";

const phone = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true };

const kitchenWaits = /^(Esperando que cocina reciba|Sin conexión, cocina aún no recibe)/;

type Way = NonNullable<Tenant["kitchenDelivery"]>;

for (const kitchenDelivery of ["SCREEN", "KITCHEN_PRINTER", "CASH_PRINTER"] as const) {
  test(`a waiter's own phone goes on without internet, and the kitchen hears of each dish once: ${kitchenDelivery}`, async ({
    browser,
    backend,
  }) => {
    const { storeId, enter } = await openRestaurant(browser, backend, { kitchenDelivery });
    const tills = [await enter("ana"), await enter("beto")];
    const heard = await openKitchen(kitchenDelivery, storeId, tills);

    const context = await browser.newContext({ baseURL: backend.url, ...phone });
    const page = await context.newPage();
    await letWaiterIn(page, backend, storeId);
    await openSalon(page);
    await table(page, /^Mesa 5, Libre/).tap();
    await page.getByRole("button", { name: "Abrir mesa" }).tap();
    await order(page, /^Lomo saltado/);
    await expect.poll(() => heard("Lomo saltado")).toBe(1);

    await isKept(page);
    await context.setOffline(true);
    await page.close();
    const again = await context.newPage();
    await again.goto("/mozo");
    await openSalon(again);
    await table(again, /^Mesa 5, Ocupada/).tap();
    await again.getByRole("button", { name: "Ver cuenta" }).tap();
    await order(again, /^Causa/);
    // The second one once it has waited for long.
    const waits = again.getByText(kitchenWaits);
    await expect(waits).toBeVisible();
    await again.reload();
    await openSalon(again);
    await table(again, /^Mesa 5, Ocupada/).tap();
    await again.getByRole("button", { name: "Ver cuenta" }).tap();
    await expect(waits).toBeVisible();

    await context.setOffline(false);
    await expect.poll(() => heard("Causa")).toBe(1);
    await expect(again.getByText("La comanda salió en cocina")).toBeVisible();
    expect(await heard("Lomo saltado")).toBe(1);
    await context.close();
  });
}

test("a phone that another waiter gets is his once an administrator has let him in, with what waits on it", async ({
  browser,
  backend,
}) => {
  const { storeId, enter } = await openRestaurant(browser, backend);
  const till = await enter("ana");
  const context = await browser.newContext({ baseURL: backend.url, ...phone });
  const page = await context.newPage();
  const office = await letWaiterIn(page, backend, storeId);
  const renzo = await hire(backend, storeId, "Renzo Palacios");
  await isKept(page);
  await openSalon(page);
  await table(page, /^Mesa 5, Libre/).tap();
  await page.getByRole("button", { name: "Abrir mesa" }).tap();
  const staff = async () => (await readStored<{ users: User[] }>(page, ["users"])).users;
  await expect.poll(staff).toContainEqual(expect.objectContaining({ name: "Renzo Palacios" }));
  await context.setOffline(true);
  await order(page, /^Causa/);
  await expect(page.getByText(kitchenWaits)).toBeVisible();
  await page.goto("/mozo");
  await signOut(page);
  const { data: devices } = await office
    .from("terminals")
    .select("id")
    .eq("device_class", "WAITER");
  await office.rpc("delete_device", { p_terminal_id: devices?.[0]?.id });
  await signIn(page, renzo, restaurantPassword);
  await expect(page.getByRole("alert")).toHaveText(/^Este teléfono es de Lucía Mendoza\./);

  await context.setOffline(false);
  await page.reload();
  await expect(page.getByRole("alert")).toHaveText(/Se conservan en este equipo/);
  await askToEnter(page, renzo);
  await approve(page, office);
  const account = table(till, /^Mesa 5, Ocupada, [\d:]+ abierta, consumo S\/ 18\.00, mozo Lucía/);
  await expect(account).toBeVisible();
  await context.close();
});

test("a new version disturbs no open page, and is there once all are closed", async ({
  browser,
}) => {
  const builtPages = join(projectFolder, "dist/test-app");
  const appFolder = mkdtempSync(join(tmpdir(), "zelto-app-"));
  cpSync(builtPages, appFolder, { recursive: true });
  const backend = await startTestBackend({ appFolder });
  const { storeId } = await openRestaurant(browser, backend);
  const context = await browser.newContext({ baseURL: backend.url, ...phone });
  const page = await context.newPage();
  await letWaiterIn(page, backend, storeId);
  await isKept(page);
  const first = await versionOf(page);

  // While it is open. Of the old version the server has no file any more.
  process.env.VITE_APP_VERSION = "99.0.0";
  await build({ logLevel: "error", build: { outDir: appFolder, emptyOutDir: true } });
  await page.reload();
  await openSalon(page);
  expect(await versionOf(page)).toBe(first);
  await newVersionWaits(page);
  await context.setOffline(true);
  await page.close();
  const next = await context.newPage();
  await next.goto("/mozo");
  await openSalon(next);
  const second = await versionOf(next);
  expect(second).not.toBe(first);

  // While it is closed: the page opens as the phone has it, and fetches the new one beside it.
  await next.close();
  await context.setOffline(false);
  rmSync(appFolder, { recursive: true });
  cpSync(builtPages, appFolder, { recursive: true });
  const late = await context.newPage();
  await late.goto("/mozo");
  await openSalon(late);
  expect(await versionOf(late)).toBe(second);
  await newVersionWaits(late);
  await late.close();
  const last = await context.newPage();
  await last.goto("/mozo");
  await openSalon(last);
  expect(await versionOf(last)).toBe(first);

  await context.close();
  await backend.stop();
  rmSync(appFolder, { recursive: true });
});

async function signOut(page: Page) {
  await page.getByRole("button", { name: "Más", exact: true }).tap();
  await page.getByRole("button", { name: "Cerrar sesión" }).tap();
}

async function openSalon(page: Page) {
  await page.getByRole("button", { name: "Salón" }).first().tap();
  await expect(table(page, /^Mesa 5/)).toBeVisible();
}

const newVersionWaits = (page: Page) =>
  expect
    .poll(() => page.evaluate(async () => (await navigator.serviceWorker.ready).waiting?.state))
    .toBe("installed");

const versionOf = (page: Page) => page.locator("script[type=module]").getAttribute("src");

/** Answers how often the kitchen has heard of a dish, whichever till told it. */
async function openKitchen(way: Way, storeId: string, tills: readonly Page[]) {
  const [first] = tills;
  if (way === "SCREEN") await first?.getByRole("button", { name: "Pantalla de cocina" }).click();
  for (const till of tills) {
    await till.evaluate((id) => {
      window.hostDouble.printers.push({
        id: "tcp:10.0.0.50:9100",
        name: "Red",
        connection: "system",
      });
      localStorage.setItem(`zelto.directPrinter.${id}`, JSON.stringify({ printerId: "caja" }));
    }, storeId);
  }
  return async (dish: string): Promise<number> => {
    if (way === "SCREEN" && first) {
      return first
        .getByRole("article", { name: /^Comanda/ })
        .getByText(dish)
        .count();
    }
    const papers = await Promise.all(
      tills.map((till) => till.evaluate(() => window.hostDouble.printedText())),
    );
    return papers.join().split(dish.toUpperCase()).length - 1;
  };
}

/** A waiter asks for access on the phone, and an administrator grants it. */
async function letWaiterIn(page: Page, backend: TestBackend, storeId: string) {
  const waiter = await hire(backend, storeId, "Lucía Mendoza");
  await page.goto("/mozo");
  await askToEnter(page, waiter);

  const boss = `carmen@${storeId}.pe`;
  await backend.addManager(storeId, restaurantPassword, { email: boss, name: "Carmen Ríos" });
  const office = backend.connect(await backend.addDevice(storeId));
  await office.auth.signInWithPassword({ email: boss, password: restaurantPassword });
  await backend.enterCode(office, boss);
  await approve(page, office);
  return office;
}

async function hire(backend: TestBackend, storeId: string, name: string) {
  const email = `${name.charCodeAt(0)}@${storeId}.pe`;
  const hash = await createPasswordHash(restaurantPassword);
  const fields = { email, name, role: "WAITER", allowedModules: ["SALON"], ...hash };
  await backend.addStaff(storeId, fields);
  return email;
}

async function askToEnter(page: Page, email: string) {
  await signIn(page, email, restaurantPassword);
  await expect(page.getByText("Esperando aprobación de un administrador")).toBeVisible();
}

async function approve(page: Page, office: ReturnType<TestBackend["connect"]>) {
  const { data } = await office
    .from("sync_records")
    .select("id,data")
    .eq("entity", "approvalRequests");
  const request = data?.find((one) => one.data.status === "PENDING");
  expect(request?.data).toMatchObject({ reason: "Acceso de un celular de mozo" });
  await office.rpc("decide_device_access", { p_request_id: request?.id, p_approve: true });
  await page.evaluate(() => dispatchEvent(new Event("focus")));
  await expect(page.getByRole("button", { name: "Salón" })).toBeVisible();
}

async function order(page: Page, dish: RegExp) {
  const dishes = page.getByRole("region", { name: "Productos" });
  await dishes.getByRole("button", { name: dish }).tap();
  await page.getByRole("button", { name: "Agregar a la cuenta" }).tap();
  await page
    .getByRole("group", { name: "Barra de la cuenta" })
    .getByRole("button", { name: /^Enviar a cocina/ })
    .tap();
}

/** Until then only the server has the application. */
const isKept = (page: Page) =>
  page.evaluate(async () => void (await navigator.serviceWorker.ready));

/*
 * These tests check that tills sharing one store end up with the same product and sales after
 * working apart. `openShop` prepares the store, `openProfile` opens two tabs of one device on it,
 * and `expectAgreement` keeps asking the cloud until a page shows the expected state. Going
 * offline applies to a whole browser context, so both tabs of a profile lose the network together
 * while other profiles keep it. Two further tests cover a till with a wrong clock and a first
 * download that fails.
 */
import { type Browser, expect, type Page } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";
import type { TestBackend } from "../testing/backend/testBackend";
import {
  enterCounter,
  fillCheckout,
  openShift,
  press,
  readBooks,
} from "../testing/host/alikeSales";
import { openDemoTill } from "../testing/host/openDemoTill";
import { openTill } from "../testing/host/openTill";
import { testProduct, testShift } from "../testing/records";

async function openShop(backend: TestBackend): Promise<string> {
  const [storeId = ""] = await backend.addBusiness();
  await backend.addRecord(storeId, "products", { ...testProduct({ tenantId: storeId }) });
  await backend.addRecord(storeId, "cashShifts", {
    ...testShift({ id: "shift-1", tenantId: storeId }),
  });
  return storeId;
}

/** Tabs of a till with a browser profile of its own. */
async function openProfile(
  browser: Browser,
  backend: TestBackend,
  storeId: string,
): Promise<[Page, Page]> {
  // One device and one context serve both tabs, so they share storage and count as a single till.
  // Calling this function again gives a separate till for the same store.
  const device = await backend.addDevice(storeId);
  const context = await browser.newContext({ baseURL: backend.url });
  const tabs: Page[] = [];
  for (const page of [await context.newPage(), await context.newPage()]) {
    await openTill(page, device, `/testing/pages/syncPage.html?tienda=${storeId}`);
    tabs.push(page);
  }
  // The loop runs over exactly two pages, which is what makes this cast hold.
  return tabs as [Page, Page];
}

const badge = (page: Page) => page.getByRole("status", { name: "Sincronización" });
const product = (page: Page) => page.getByRole("region", { name: "Producto" });

/** Until this page shows it; what others sent is fetched at the latest after half a minute. */
async function expectAgreement(page: Page, shown: string): Promise<void> {
  // Asking is part of the repeated block because the other till may send its change after the
  // first question. The badge is checked only afterwards, when the data is already right.
  await expect(async () => {
    await press(page, "Preguntar a la nube");
    await expect(product(page)).toContainText(shown, { timeout: 2_000 });
  }).toPass();
  await expect(badge(page)).toHaveText("Sincronizado");
}

test("two tills edit and sell one product offline, and agree once they are back", async ({
  browser,
  backend,
}) => {
  const storeId = await openShop(backend);
  const [a] = await openProfile(browser, backend, storeId);
  const [b] = await openProfile(browser, backend, storeId);
  // Each till must hold the starting product before it loses the network, or it would have nothing
  // to edit and sell.
  for (const page of [a, b]) {
    await expectAgreement(page, "Precio 4.5, stock 10");
    await page.context().setOffline(true);
    await expect(badge(page)).toHaveText("Guardado Local (Offline)");
  }

  // The two tills change different fields of the same product, so both edits have to survive the
  // merge.
  await a.getByLabel("Precio").fill("5");
  await press(a, "Guardar precio");
  await b.getByLabel("Nombre").fill("Empanada de pollo");
  await press(b, "Guardar nombre");
  for (const page of [a, b]) {
    await press(page, "Vender uno");
    await expect(page.getByText("Pendientes de enviar: 1")).toBeVisible();
  }

  // Both go back online before either is checked. In a single loop, the first would wait for a
  // sale that the second, still offline, could not send.
  for (const page of [a, b]) await page.context().setOffline(false);
  for (const page of [a, b]) {
    // Stock is 10 - 1 - 1 = 8. If each till sent its own total instead of its sale, the last one
    // would leave 9. The price comes from one till and the name below from the other.
    await expectAgreement(page, "Precio 5, stock 8");
    await expect(page.getByRole("heading", { name: "Empanada de pollo" })).toBeVisible();
    await expect(page.getByText("Ventas: 2")).toBeVisible();
  }
});

test("a till whose clock is a year ahead sells by the server's, and says so before it charges", async ({
  page,
  backend,
}) => {
  // Only the page's clock is moved, by 365 days in milliseconds, and before the till is opened.
  // `Date.now()` in the test itself keeps the real time, which the last check relies on.
  await page.clock.install({ time: Date.now() + 365 * 86_400_000 });
  const shop = await openDemoTill(page, backend);
  await enterCounter(page, shop.cashier, shop.password);
  await openShift(page);
  await fillCheckout(page);
  const checkout = page.getByRole("dialog", { name: "Cobro" });
  await expect(checkout.getByText(/^Este equipo dice que es el .* y la nube, el/)).toBeVisible();
  await press(page, "Validar");
  await expect(page.getByRole("dialog", { name: "Vista previa de impresión" })).toBeVisible();
  const [sale] = (await readBooks(page)).sales;
  // An hour of tolerance is ample for a slow run, yet far below the year by which the sale would
  // be off if it took the page's clock.
  expect(Math.abs(Date.parse(sale?.createdAt ?? "") - Date.now())).toBeLessThan(3_600_000);
});

test("two tabs are one till: what one sold and could not send, the other sends once", async ({
  browser,
  backend,
}) => {
  const storeId = await openShop(backend);
  const [first, second] = await openProfile(browser, backend, storeId);
  const [other] = await openProfile(browser, backend, storeId);
  for (const page of [first, second]) await expectAgreement(page, "stock 10");

  // The second tab goes offline too, being in the same context, so neither sale can leave yet.
  await first.context().setOffline(true);
  await press(first, "Vender uno");
  await press(second, "Vender uno");
  await expect(first.getByText("Ventas: 2")).toBeVisible();
  // With the tab that made it closed, the second sale can only be sent by the one that stays open.
  await second.close();
  await first.context().setOffline(false);

  // Two sales take 10 to 8; sending either of them twice would take it lower. The other till
  // confirms that the cloud has the same figures.
  await expectAgreement(first, "stock 8");
  await expectAgreement(other, "stock 8");
  await expect(other.getByText("Ventas: 2")).toBeVisible();
});

test("the first download tells how it goes, and tries again", async ({ browser, backend }) => {
  const storeId = await openShop(backend);
  const device = await backend.addDevice(storeId);
  const page = await (await browser.newContext({ baseURL: backend.url })).newPage();
  const stores = "**/rest/v1/tenants*";
  let loseConnection = () => {};
  // The promise runs its function at once, so `loseConnection` already holds the real resolver
  // when the route is set up.
  const connectionLost = new Promise<void>((resolve) => {
    loseConnection = resolve;
  });
  // The route has to be in place before the till opens. It holds the request for stores until the
  // test lets go, which keeps the overlay at its first message long enough to be read, and then
  // fails it.
  await page.route(stores, async (route) => {
    await connectionLost;
    await route.abort();
  });
  await openTill(page, device, `/testing/pages/syncPage.html?tienda=${storeId}&primera`);

  const overlay = page.getByRole("dialog", { name: "Preparando este equipo" });
  await expect(overlay).toContainText("Preparando la descarga...");
  loseConnection();
  await expect(overlay).toContainText("Sin conexion con la nube.");
  // Given a list, `toHaveText` also checks the number of buttons: retrying is the only choice
  // offered.
  await expect(overlay.getByRole("button")).toHaveText(["Reintentar"]);
  // The promise stays resolved, so with the route still in place the retry would fail at once as
  // well.
  await page.unroute(stores);
  await overlay.getByRole("button", { name: "Reintentar" }).click();
  await expect(product(page)).toContainText("stock 10");
  await expect(overlay).toBeHidden();
});

/*
 * Checks the list of tills in the browser against faked server answers, so no backend runs here.
 * The routes are set before enterWorkplace opens the page, since its first requests already need
 * them. One test records the request that moves a till to another business; the other switches the
 * list's answer between success and a broken connection while a fake clock drives the page's
 * retries.
 */
import { expect, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { testStoreId } from "../testing/records";

const device = {
  tenant_id: testStoreId,
  status: "APPROVED",
  registered_at: "2026-07-01T13:00:00Z",
};

test("the platform's owner moves a till to another business, knowing what it still holds", async ({
  page,
}) => {
  // Collects the body of each reassignment request, so the final comparison also fails if the move
  // is sent twice.
  const moves: unknown[] = [];
  await page.route("**/rest/v1/terminals?*", (route) =>
    route.fulfill({
      json: [
        { ...device, id: "till-2", device_name: "Caja 2", fingerprint: "TERM-3F2A-9C1E-7B4D" },
        { ...device, id: "till-3", device_name: "Caja Sur", tenant_id: "branch" },
      ],
    }),
  );
  await page.route("**/rpc/waiting_devices", (route) => route.fulfill({ json: [] }));
  await page.route("**/rpc/platform_sync_health", (route) => {
    // One hour ago, 60 times 60,000 ms. A report this old, for till-2, goes with the warning about
    // unsent sales expected in the dialog.
    const reportedAt = new Date(Date.now() - 60 * 60_000).toISOString();
    return route.fulfill({ json: { devices: [{ terminalId: "till-2", reportedAt }] } });
  });
  await page.route("**/rpc/reassign_device", (route) => {
    moves.push(route.request().postDataJSON());
    return route.fulfill({ status: 204 });
  });
  await enterWorkplace(page, "rol=SUPERADMIN&vista=TERMINALS");

  // Typed in small letters, while the fingerprint is stored in capitals. Only Caja 2 has one that
  // begins like this.
  await page.getByRole("searchbox").fill("term-3f2a");
  await expect(page.getByRole("row")).toHaveCount(2); // with the titles
  await page.getByRole("button", { name: "Acciones para Caja 2" }).click();
  await page.getByRole("button", { name: "Mover", exact: true }).click();
  const moving = page.getByRole("dialog", { name: "Mover Computadora a Otro Negocio" });
  await expect(moving).toContainText("Puede tener ventas hechas sin conexión");
  await moving.getByLabel("Seleccionar Nueva Empresa Destino").selectOption("branch");
  await moving.getByRole("button", { name: "Confirmar Reasignación" }).click();
  await expect(moving).toBeHidden();
  expect(moves).toEqual([{ p_terminal_id: "till-2", p_tenant_id: "branch" }]);
});

test("tills that can't be listed are not taken for none, and the last list stays", async ({
  page,
}) => {
  // The handler reads this flag at each request, so changing it takes effect without a new route.
  let isReachable = false;
  await page.route("**/rest/v1/terminals?*", (route) =>
    isReachable
      ? route.fulfill({ json: [{ ...device, id: "till-2", device_name: "Caja 2" }] })
      : route.abort(),
  );
  await page.route("**/rpc/waiting_devices", (route) => route.fulfill({ json: [] }));
  // Has to come before the page is opened, so that the page's timers run on the fake clock.
  await page.clock.install();
  await enterWorkplace(page, "rol=ADMIN&vista=TERMINALS");
  await expect(page.getByText("Terminales y Cajas")).toBeVisible();
  await expect(page.getByText(/^En esta misma computadora abre http.+\/descargar e/)).toBeVisible();
  const again = page.getByRole("button", { name: "Intentar de nuevo" });
  // The number of failed attempts before the button appears is left open: each round moves the
  // clock on by five seconds and looks briefly, until the button is there.
  await expect(async () => {
    await page.clock.runFor(5_000);
    await expect(again).toBeVisible({ timeout: 500 });
  }).toPass();
  isReachable = true;
  await again.click();
  await expect(page.getByRole("row", { name: /^Caja 2/ })).toBeVisible();

  isReachable = false;
  const notice = page.getByText("Esta es la última lista que se recibió");
  await expect(async () => {
    await page.clock.runFor(20_000);
    await expect(notice).toBeVisible({ timeout: 500 });
  }).toPass();
  // The failed refresh adds the notice but leaves the rows received earlier in place.
  await expect(page.getByRole("row", { name: /^Caja 2/ })).toBeVisible();
});

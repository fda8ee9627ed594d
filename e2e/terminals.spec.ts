/*
 * Runs the administration of tills against a real test backend, with several devices open at once:
 * an office, tills, a newcomer and a pinned tablet. openRestaurant creates the business and its
 * two people; reportHealth and heardLast write straight into the database what absent devices
 * would have reported. What one device does reaches another by synchronization, so seesAfterSync
 * and the polls repeat catchUp until the effect shows. The order of steps counts, since each
 * builds on the state that the one before has left.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import { createPasswordHash } from "#core/device/passwordHash";
import { test } from "../testing/backend/backendFixture";
import type { TestBackend, TestDevice } from "../testing/backend/testBackend";
import { openTablet } from "../testing/host/openTablet";
import { openTill } from "../testing/host/openTill";
import { catchUp, confirmByCode, openModule, signedIn, signIn } from "../testing/host/signedIn";
import { testShift } from "../testing/records";

const password = "una buena clave";

test("the owner names a till, lends it to the waiters, lets one in and takes others away", async ({
  browser,
  backend,
}) => {
  const shop = await openRestaurant(backend, "terminales");
  const office = await backend.addDevice(shop.id, { name: "Oficina" });
  const patio = await backend.addDevice(shop.id, { name: "Caja 2" });
  const gone = await backend.addDevice(shop.id, { name: "Caja 3" });
  // These three unsent sales come back in the warning when Caja 2 is deactivated.
  await reportHealth(backend, patio, 3);
  // A minute of silence still passes for connected, three hours do not: Caja 3 is shown as without
  // connection. Both times are written before the office signs in and reads the list.
  await heardLast(backend, patio, "1 minute");
  await heardLast(backend, gone, "3 hours");
  // Bound to the terminal Caja 2, this open shift blocks its change into a waiter's device and is
  // closed later by the deactivation.
  await backend.addRecord(shop.id, "cashShifts", {
    ...testShift({ id: `${shop.id}-turno`, tenantId: shop.id, terminalId: patio.deviceId }),
  });

  const page = await signedIn(browser, office, shop.boss, password);
  await openModule(page, "Terminales & Cajas");
  // Matches the beginning of a row's name. The result is a locator, looked up at each use, so it
  // also follows a till through renaming and removal.
  const caja = (name: string) => page.getByRole("row", { name: new RegExp(`^${name}`) });
  await expect(caja("Caja 2")).toContainText("Turno abierto por Rosa Quispe");
  await expect(caja("Caja 3")).toContainText("Sin conexión desde");

  await page.getByRole("button", { name: "Ver turnos de Caja 2" }).click();
  await expect(page.getByRole("button", { name: "Quitar filtro de Caja 2" })).toBeVisible();
  await expect(page.getByRole("row", { name: /Rosa Quispe/ })).toContainText("Caja");
  await page.getByRole("button", { name: "Volver al inicio" }).click();
  await openModule(page, "Terminales & Cajas");

  await choose(page, "Caja 3", "Renombrar");
  const renaming = page.getByRole("dialog", { name: "Renombrar caja" });
  await renaming.getByLabel("Nombre").fill(" Caja Patio ");
  await renaming.getByRole("button", { name: "Guardar" }).click();
  await expect(caja("Caja Patio")).toBeVisible();

  await choose(page, "Caja 2", "Volver equipo de mesero");
  await expect(page.getByText("tiene un turno abierto: ciérrelo antes")).toBeVisible();
  // With no open shift this till may change. Going back to being a till takes a code, and its
  // series is pending again afterwards.
  await choose(page, "Caja Patio", "Volver equipo de mesero");
  await expect(caja("Caja Patio")).toContainText("Sin serie: equipo de mesero");
  await choose(page, "Caja Patio", "Volver caja");
  await confirmByCode(page, backend, shop.boss);
  await expect(caja("Caja Patio")).toContainText("Serie pendiente");

  // It holds sales that nobody knows of, perhaps.
  await choose(page, "Caja Patio", "Desactivar");
  // Used for all three deactivations below: the locator finds whichever dialog is open at the
  // time.
  const asking = page.getByRole("dialog", { name: "Desactivar caja" });
  await expect(asking).toContainText('"Caja Patio" no informa a la nube desde');
  // A failed attempt must leave the dialog open with its message, so that the same button works
  // once the connection is back.
  await page.context().setOffline(true);
  await asking.getByRole("button", { name: "Desactivar" }).click();
  await expect(asking.getByText("Sin conexión con la nube. Intente de nuevo.")).toBeVisible();
  await page.context().setOffline(false);
  await asking.getByRole("button", { name: "Desactivar" }).click();
  await expect(caja("Caja Patio")).toHaveCount(0);

  await choose(page, "Caja 2", "Desactivar");
  await expect(asking).toContainText("tiene un turno abierto por Rosa Quispe con 0 ventas.");
  await expect(asking).toContainText("lo correcto es cerrar el turno desde ella");
  await expect(asking).toContainText("esta caja tiene 3 ventas sin subir a la nube");
  await asking.getByRole("button", { name: "Desactivar" }).click();
  await expect(caja("Caja 2")).toHaveCount(0);
  // Deactivating also closes the shift, but that may not have reached the database yet. Each round
  // synchronizes the office page first and then reads the stored record; other fields of the shift
  // are not compared.
  await expect
    .poll(async () => {
      await catchUp(page);
      return storedShift(backend, shop.id);
    })
    .toMatchObject({
      status: "CLOSED",
      difference: 0,
      notes: "Cerrado al desactivar la caja por Elena Rojas, sin contar el dinero.",
    });

  // A fresh context has no device identity, so after the password it ends up waiting for approval.
  const newTill = await (await browser.newContext()).newPage();
  await openTill(newTill);
  await newTill.getByLabel("Correo electrónico").fill(shop.cashier);
  await newTill.getByLabel("Contraseña", { exact: true }).fill(password);
  await newTill.getByRole("button", { name: "Iniciar Sesión" }).click();
  await expect(newTill.getByText("Esperando aprobación de un administrador")).toBeVisible();
  const code = await newTill.getByText("Código de este equipo").locator("strong").innerText();
  // Offline, the new till can't collect its approval, which keeps the state "Aprobada, sin
  // recoger" in the list long enough to be checked.
  await newTill.context().setOffline(true);
  const letIn = page.getByRole("button", { name: /^Activar: Rosa Quispe/ });
  await seesAfterSync(page, letIn);
  // The entry shows the same code as the waiting device, so the administrator can tell which
  // machine is being let in.
  await expect(page.getByRole("listitem").filter({ has: letIn })).toContainText(code);
  await letIn.click();
  await expect(letIn).toHaveCount(0);
  await expect(caja("Linux")).toContainText("Aprobada, sin recoger");
  await newTill.context().setOffline(false);
  await newTill.evaluate(() => dispatchEvent(new Event("focus"))); // somebody comes back to it
  await expect(newTill.getByRole("heading", { name: "Centro de administración" })).toBeVisible();

  // The till he sits at: one step, since he is out after it.
  await choose(page, "Oficina", "Desactivar");
  await asking.getByRole("button", { name: "Desactivar" }).click();
  await expect(page.getByRole("button", { name: "Iniciar Sesión" })).toBeVisible();
  // The office is signed out by now and can't show the list any more, so the removal is read from
  // the database.
  const [left] = await backend.database.query<{ is_removed: boolean }>(
    "select removed_at is not null as is_removed from terminals where id = $1",
    [office.deviceId],
  );
  expect(left?.is_removed).toBe(true);
});

test("a tablet stays pinned through a restart, until an administrator far away lets the cashier out", async ({
  browser,
  backend,
}) => {
  const shop = await openRestaurant(backend, "kiosco");
  const device = await backend.addDevice(shop.id, { name: "Tablet" });
  // The host stands in for the tablet's native side and records the calls that the page makes to
  // it.
  const { page: tablet, host } = await openTablet(browser, backend.url, device);
  await signIn(tablet, shop.boss, password);
  await openModule(tablet, "Personalización del negocio");
  const pin = tablet.getByRole("checkbox", { name: "Fijar la app en este equipo" });
  await pin.click();
  const asking = tablet.getByRole("dialog", { name: "Fijar la app en este equipo" });
  await asking.getByRole("button", { name: "Cancelar" }).click();
  // Cancelling must leave the box unchecked; only the password given in the second round pins the
  // app.
  await expect(pin).not.toBeChecked();
  await pin.click();
  await asking.getByLabel(/^Tu contraseña/).fill(password);
  await asking.getByRole("button", { name: "Sí, fijar la app" }).click();
  await expect(pin).toBeChecked();

  await tablet.reload();
  // The reload plays the restart. The page has to ask for the kiosk mode again by itself, which
  // happens some time after loading, hence the poll.
  await expect.poll(() => host.calls("ZeltoKiosk.start")).toHaveLength(1);
  await tablet.getByRole("button", { name: "Inicio", exact: true }).click();
  await expect(tablet.getByRole("button", { name: "Salir del modo kiosco" })).toBeVisible();
  await tablet.getByRole("button", { name: "Cerrar sesión" }).click();

  // Anybody can create a business and be its administrator.
  const trial = await openRestaurant(backend, "negocio-propio");
  await tablet.getByLabel("Correo electrónico").fill(trial.boss);
  await tablet.getByLabel("Contraseña", { exact: true }).fill(password);
  await tablet.getByRole("button", { name: "Iniciar Sesión" }).click();
  await expect(tablet.getByLabel("Código")).toBeVisible();
  await tablet.getByLabel("Código").fill(backend.lastCode(trial.boss));
  await tablet.getByRole("button", { name: "Verificar y entrar" }).click();
  await expect(tablet.getByText("Esta tablet la fijó Panadería de Prueba.")).toBeVisible();
  // An administrator of another business gets neither the button to leave nor the one to ask. The
  // count is meaningful because the message above shows that the page has been drawn.
  await expect(tablet.getByRole("button", { name: /kiosco/ })).toHaveCount(0);
  await tablet.getByRole("button", { name: "Cerrar sesión" }).click();

  await signIn(tablet, shop.cashier, password);
  await tablet.getByRole("button", { name: "Pedir salida del kiosco" }).click();
  const asked = tablet.getByRole("button", { name: "Salida pedida al administrador" });
  // The cashier can only ask. The button stays disabled while the request is open, so it can't be
  // sent a second time.
  await expect(asked).toBeDisabled();

  const office = await signedIn(
    browser,
    await backend.addDevice(shop.id, { name: "Oficina" }),
    shop.boss,
    password,
  );
  const bell = office.getByRole("button", { name: "Notificaciones: 1 por revisar" });
  await seesAfterSync(office, bell);
  await bell.click();
  const requests = office.getByRole("region", { name: "Notificaciones" });
  await expect(requests).toContainText("Salir del modo kiosco en este equipo");
  await requests.getByRole("button", { name: "Aprobar" }).click();
  // This waits until the approval has arrived at the tablet. The next line reads the recorded
  // calls just once, so it must not come earlier.
  await expect(asked).toHaveCount(0);
  expect(await host.calls("ZeltoKiosk.stop")).toHaveLength(1);
  // The button to ask is gone as well, which shows that the pin was lifted and not merely that the
  // request was closed.
  await expect(tablet.getByRole("button", { name: "Pedir salida del kiosco" })).toHaveCount(0);
});

/** A restaurant as it is after the sign-up, with its cashier. */
async function openRestaurant(backend: TestBackend, name: string) {
  const [id = ""] = await backend.addBusiness();
  // The || operator merges the two JSON objects: businessType is set or replaced, and the other
  // fields of the business stay.
  await backend.database.query(
    `update sync_records set data = data || '{"businessType": "RESTAURANTE"}'
    where tenant_id = $1 and entity = 'tenants'`,
    [id],
  );
  // The name becomes part of both addresses, so two restaurants in one test need different names.
  const boss = `elena@${name}.pe`;
  const cashier = `rosa@${name}.pe`;
  await backend.addManager(id, password, { email: boss, name: "Elena Rojas" });
  // Staff are stored with the hash instead of the password, so it is computed here and its fields
  // are spread into the record.
  const hash = await createPasswordHash(password);
  await backend.addStaff(id, { email: cashier, name: "Rosa Quispe", ...hash });
  return { id, boss, cashier };
}

/**
 * Opens the menu of one till and picks an action. The action is matched exactly, so a longer label
 * containing the same words is not taken for it.
 */
async function choose(page: Page, caja: string, action: string): Promise<void> {
  await page.getByRole("button", { name: `Acciones para ${caja}` }).click();
  await page.getByRole("button", { name: action, exact: true }).click();
}

const reportHealth = (backend: TestBackend, { deviceId }: TestDevice, sales: number) =>
  backend.database.query(
    `insert into private.device_health (terminal_id, reported_at, pending_sales)
    values ($1, now(), $2)`,
    [deviceId, sales],
  );

/**
 * Takes an interval as PostgreSQL reads it, such as "3 hours", and moves the last contact that far
 * into the past.
 */
const heardLast = (backend: TestBackend, { deviceId }: TestDevice, ago: string) =>
  backend.database.query("update terminals set last_seen_at = now() - $2::interval where id = $1", [
    deviceId,
    ago,
  ]);

/**
 * Takes the first shift of the store, which is enough while a test stores only one. Without any it
 * returns undefined, and a polling caller simply tries again.
 */
async function storedShift(backend: TestBackend, storeId: string): Promise<unknown> {
  const [shift] = await backend.database.query<{ data: unknown }>(
    "select data from sync_records where tenant_id = $1 and entity = 'cashShifts'",
    [storeId],
  );
  return shift?.data;
}

/**
 * Synchronizes before every look. The short timeout matters: with a long one, a look that comes
 * too early would delay the next synchronization.
 */
const seesAfterSync = (page: Page, place: Locator) =>
  expect(async () => {
    await catchUp(page);
    await expect(place).toBeVisible({ timeout: 1000 });
  }).toPass();

import { type Browser, expect, type Page } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";
import type { TestBackend } from "../testing/backend/testBackend";
import { confirmByCode, openModule, signedIn } from "../testing/host/signedIn";
import { testProduct } from "../testing/records";

const password = "una buena clave";

async function fillIn(office: Page, name: string, email: string) {
  await office.getByRole("button", { name: "Agregar cajero / personal" }).click();
  const form = office.getByRole("dialog", { name: "Registrar Nuevo Cajero / Colaborador" });
  await form.getByLabel("Nombre del Colaborador").fill(name);
  await form.getByRole("button", { name: "Jefe de tienda" }).click();
  await form.getByLabel("Correo Electrónico").fill(email);
  await form.getByRole("button", { name: "Registrar Colaborador" }).click();
}

async function hire(office: Page, name: string, email: string) {
  await fillIn(office, name, email);
  await isInvited(office, email);
}

async function isInvited(office: Page, email: string) {
  await expect(office.getByRole("dialog")).toHaveCount(0);
  await expect(office.getByText(`Se envió una invitación a ${email}`)).toBeVisible();
}

/** A computer that belongs to no business. */
const ownComputer = async (browser: Browser, backend: TestBackend) =>
  (await browser.newContext({ baseURL: backend.url })).newPage();

async function choosePassword(page: Page, link: string) {
  await page.goto(link);
  await expect(page.getByRole("heading", { name: "Cree su contraseña" })).toBeVisible();
  await page.getByLabel("Nueva Contraseña").fill(password);
  await page.getByRole("button", { name: "Guardar contraseña" }).click();
}

async function signIn(page: Page, email: string) {
  await page.getByLabel("Correo electrónico").fill(email);
  await page.getByLabel("Contraseña", { exact: true }).fill(password);
  await page.getByRole("button", { name: "Iniciar Sesión" }).click();
}

async function accept(page: Page, backend: TestBackend, email: string) {
  const invitation = page.getByRole("dialog", { name: "Te invitaron a Panadería de Prueba" });
  await expect(invitation).toContainText(/Te invita \S+@jefes\.pe/);
  await invitation.getByRole("button", { name: "Aceptar" }).click();
  await expect(invitation).toBeHidden();
  await page.getByRole("button", { name: "Iniciar Sesión" }).click();
  await enterCode(page, backend, email);
}

async function enterCode(page: Page, backend: TestBackend, email: string) {
  await expect(page.getByRole("heading", { name: "Código de verificación" })).toBeVisible();
  await page.getByLabel("Código").fill(backend.lastCode(email));
  await page.getByRole("button", { name: "Verificar y entrar" }).click();
}

test("managers get in by the mail that their administrator sends", async ({ browser, backend }) => {
  const [store = ""] = await backend.addBusiness();
  const boss = "elena@jefes.pe";
  await backend.addManager(store, password, { email: boss, name: "Elena Rojas" });
  const office = await signedIn(browser, await backend.addDevice(store), boss, password);
  await openModule(office, "Personal & Cajeros");

  const [marco, ines, luis] = ["marco@jefes.pe", "ines@jefes.pe", "luis@jefes.pe"];
  await backend.addAccount(luis, password);
  await fillIn(office, "Marco Salas", marco);
  await confirmByCode(office, backend, boss);
  await isInvited(office, marco);
  await hire(office, "Inés Paz", ines);
  await hire(office, "Luis Soto", luis);

  const marcos = await ownComputer(browser, backend);
  await choosePassword(marcos, backend.lastLink(marco));
  await signIn(marcos, marco);
  await accept(marcos, backend, marco);
  await expect(marcos.getByText("Marco Salas").first()).toBeVisible();

  // He has an account: nothing is his before he says yes.
  const luiss = await ownComputer(browser, backend);
  await luiss.goto(backend.lastLink(luis));
  await signIn(luiss, luis);
  await accept(luiss, backend, luis);
  await expect(luiss.getByText("Luis Soto").first()).toBeVisible();

  // Whoever is dismissed before he answers finds no invitation.
  await office.getByRole("button", { name: "Eliminar a Inés Paz" }).click();
  await office.getByRole("button", { name: "Eliminar usuario" }).last().click();
  const waiting = () =>
    backend.database.query("select email from private.tenant_invites where email = $1", [ines]);
  await expect.poll(waiting).toEqual([]);

  await office.getByRole("button", { name: "Enviar acceso a Marco Salas" }).click();
  await expect(office.getByRole("status").getByText(/invitación a marco@jefes.pe/)).toBeVisible();
  await office.context().setOffline(true);
  await office.getByRole("button", { name: "Enviar acceso a Marco Salas" }).click();
  await expect(office.getByText("No se envió el acceso: Sin conexión con la nube.")).toBeVisible();
});

test("a manager's own address changes by a code, and she goes on with the new one", async ({
  browser,
  backend,
}) => {
  const [store = ""] = await backend.addBusiness();
  const [former, address] = ["patricia@jefes.pe", "patricia.luna@jefes.pe"];
  await backend.addManager(store, password, { email: former, name: "Patricia Luna" });
  const office = await signedIn(browser, await backend.addDevice(store), former, password);
  await openModule(office, "Personal & Cajeros");
  await office.getByRole("button", { name: "Editar a Patricia Luna" }).click();
  await office.getByLabel("Contraseña de Administrador (Patricia Luna)").fill(password);
  await office.getByRole("button", { name: "Confirmar y Desbloquear" }).click();
  const ownAddress = office.getByLabel("Correo Electrónico");
  await expect(ownAddress).toBeDisabled();

  await office.getByRole("button", { name: "Cambiar mi correo" }).click();
  const dialog = office.getByRole("dialog", { name: "Cambiar mi correo" });
  await dialog.getByLabel("Correo nuevo").fill(address);
  await dialog.getByRole("button", { name: "Enviar código" }).click();
  await confirmByCode(office, backend, former); // at a till her password alone proves little
  await expect.poll(() => backend.lastCode(address)).not.toBe("");
  await dialog.getByLabel("Código").fill(backend.lastCode(address));
  await dialog.getByRole("button", { name: "Confirmar correo" }).click();
  await expect(dialog).toBeHidden();
  await expect(ownAddress).toHaveValue(address);

  await office.reload();
  await expect(office.getByRole("row", { name: /Patricia Luna/ })).toContainText(address);
  await office.getByRole("button", { name: "Área administrativa" }).click();
  await office.getByRole("button", { name: "Cerrar sesión" }).click();
  await signIn(office, address);
  await expect(office.getByRole("heading", { name: "Centro de administración" })).toBeVisible();
});

test("whoever runs the platform gets in by the mail of the server's first start, and opens a business whole", async ({
  browser,
  backend,
}) => {
  const [store = ""] = await backend.addBusiness();
  await backend.database.query(
    'update sync_records set data = data || \'{"tradeName": "Bodega Lejana"}\' where id = $1',
    [store],
  );
  await backend.addRecord(store, "products", {
    ...testProduct({ tenantId: store, name: "Quinua" }),
  });
  const owner = "duena@zelto.test";
  const page = await ownComputer(browser, backend);
  await choosePassword(page, backend.lastLink(owner));
  await signIn(page, owner);
  await enterCode(page, backend, owner);

  await expect(page.getByRole("heading", { name: "Plataforma Zelto" })).toBeVisible();
  await page.getByRole("searchbox").fill("lejana");
  await page.getByRole("button", { name: "Ingresar a Bodega Lejana" }).click();
  await openModule(page, "Productos & Precios");
  await expect(page.getByText("Quinua").first()).toBeVisible();
  await page.getByRole("button", { name: "« Volver a mi Panel SuperAdmin" }).click();
  await expect(page.getByRole("heading", { name: "Plataforma Zelto" })).toBeVisible();
});

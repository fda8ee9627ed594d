/*
 * One long test follows an owner who opens branches and moves between them, first on a computer of
 * her own and then on a till that is offline. `openBranch` fills in the same form for both, and
 * `card` finds a branch in the list afterwards. Each new branch becomes the one she works in, so
 * what is done next on that page belongs to it. The last part uses up the password attempts for
 * changing stores, which is why it comes at the end.
 */
import { expect, type Page } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";
import { catchUp, goHome, openModule, signedIn } from "../testing/host/signedIn";
import { nothingMoreFetched } from "../testing/nothingMoreFetched";
import { testProduct } from "../testing/records";

const password = "una buena clave";

/**
 * The form must already be open, because callers reach it in different ways. It is sent without a
 * name first, to see that it refuses and stays open, and only then filled in. On return the page
 * is working in the new branch.
 */
async function openBranch(page: Page, name: string) {
  const form = page.getByRole("dialog", { name: "Agregar nueva tienda" });
  await form.getByRole("button", { name: "Registrar y Crear Tienda" }).click();
  await expect(form.getByRole("alert")).toHaveText(
    "El nombre de la nueva tienda o sucursal es obligatorio.",
  );
  await form.getByLabel("Nombre de la Sucursal o Tienda").fill(name);
  await form.getByLabel("Direccion").fill("Av. Grau 120");
  // Two quick presses stand for an impatient finger; the caller counts the stores later to see
  // that only one was made.
  await form.getByRole("button", { name: "Registrar y Crear Tienda" }).dblclick();
  await expect(form).toBeHidden();
  await expect(page.getByText(`ahora trabajas en ${name}`)).toBeVisible();
}

const card = (page: Page, name: string) => page.getByRole("article", { name });

test("an owner opens branches from anywhere, and moves between them", async ({
  browser,
  page,
  backend,
}) => {
  const [store = ""] = await backend.addBusiness();
  const boss = "elena@tiendas.pe";
  await backend.addManager(store, password, { email: boss, name: "Elena Rojas" });
  await backend.addRecord(store, "products", {
    ...testProduct({ id: `${store}-pan`, tenantId: store }),
  });

  // Her own computer doesn't know her password.
  await page.goto("/");
  await page.getByLabel("Correo electrónico").fill(boss);
  await page.getByLabel("Contraseña", { exact: true }).fill(password);
  await page.getByRole("button", { name: "Iniciar Sesión" }).click();
  await expect(page.getByRole("heading", { name: "Código de verificación" })).toBeVisible();
  // The code is read right here, without waiting, so the heading above must be visible first: it
  // shows that the sign-in was accepted and a code asked for.
  await page.getByLabel("Código").fill(backend.lastCode(boss));
  await page.getByRole("button", { name: "Verificar y entrar" }).click();

  await openModule(page, "Agregar Nueva Tienda");
  await openBranch(page, "Sede Norte");
  // Nadia is registered while Sede Norte is the active store, which shows that a branch just
  // opened can take staff at once.
  await openModule(page, "Personal & Cajeros");
  await page.getByRole("button", { name: "Agregar cajero / personal" }).click();
  const form = page.getByRole("dialog", { name: "Registrar Nuevo Cajero / Colaborador" });
  await form.getByLabel("Nombre del Colaborador").fill("Nadia Campos");
  await form.getByLabel("Correo Electrónico").fill("nadia@tiendas.pe");
  await form.getByLabel("Contraseña de Acceso").fill(password);
  await form.getByRole("button", { name: "Registrar Colaborador" }).click();
  await expect(page.getByRole("row", { name: /Nadia Campos/ })).toBeVisible();

  await goHome(page);
  await openModule(page, "Administrar Tiendas");
  await expect(page.getByRole("article")).toHaveCount(2); // pressed twice, made once
  await expect(card(page, "Sede Norte")).toContainText("Activa Ahora");
  await expect(card(page, "Sede Norte")).toContainText("1 un.");
  const main = card(page, "Panadería de Prueba");
  await main.getByRole("button", { name: "Cambiar a esta Tienda" }).click();
  const dialog = page.getByRole("dialog", { name: "Confirmar Cambio de Tienda" });
  await dialog.getByLabel("Contraseña de Elena Rojas").fill("otra clave");
  await dialog.getByRole("button", { name: "Autorizar y Cambiar" }).click();
  // Five attempts are allowed, so one failure leaves 5 - 1 = 4.
  await expect(dialog.getByRole("alert")).toHaveText("Dato incorrecto. Quedan 4 intentos.");
  // Spaces around the right password don't count against her, as when it is pasted.
  await dialog.getByLabel("Contraseña de Elena Rojas").fill(` ${password} `);
  await dialog.getByRole("button", { name: "Autorizar y Cambiar" }).click();
  await expect(page.getByRole("heading", { name: "Centro de administración" })).toBeVisible();
  await openModule(page, "Administrar Tiendas");
  await expect(main).toContainText("Activa Ahora");

  // At the till the cable is unplugged: the branch is there all the same, and everywhere once it is back.
  const till = await signedIn(browser, await backend.addDevice(store), boss, password);
  // This goes before the cable is pulled, since a request cut off halfway would disturb the
  // offline steps that follow.
  await nothingMoreFetched(till);
  await till.context().setOffline(true);
  await openModule(till, "Administrar Tiendas");
  await till.getByRole("button", { name: "Agregar nueva tienda" }).click();
  await openBranch(till, "Sede Sur");
  await till.context().setOffline(false);
  // The till has to send its branch before the other page can fetch it, hence the order of the two
  // calls. The short timeout gives up on a round early, so that both are asked again instead of
  // waiting on a page that has nothing new.
  await expect(async () => {
    await catchUp(till);
    await catchUp(page);
    await expect(card(page, "Sede Sur")).toContainText("1 un.", { timeout: 2_000 });
  }).toPass();

  await card(page, "Sede Sur").getByRole("button", { name: "Cambiar a esta Tienda" }).click();
  // The count starts afresh after the earlier successful change: `time` 0 leaves 4 attempts,
  // `time` 3 leaves 1, and `time` 4, the fifth failure, blocks.
  for (let time = 0; time < 5; time++) {
    await dialog.getByLabel("Contraseña de Elena Rojas").fill(`otra clave ${time}`);
    await dialog.getByRole("button", { name: "Autorizar y Cambiar" }).click();
    await expect(dialog.getByRole("alert")).toContainText(
      time < 4 ? `Quedan ${4 - time} intentos` : "Demasiados intentos",
    );
  }
  // Once blocked, even the right password is refused, so the block doesn't depend on what is
  // typed.
  await dialog.getByLabel("Contraseña de Elena Rojas").fill(password);
  await dialog.getByRole("button", { name: "Autorizar y Cambiar" }).click();
  await expect(dialog.getByRole("alert")).toContainText("Demasiados intentos");
});

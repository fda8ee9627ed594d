import { expect, type Page } from "@playwright/test";
import type { Tenant } from "#core/db/records/tenant";
import { test } from "../testing/backend/backendFixture";
import { readStored } from "../testing/host/readStored";
import { catchUp, openModule, signedIn } from "../testing/host/signedIn";

const password = "una buena clave";

test("two administrators change the settings at once, and every device has all of it", async ({
  browser,
  backend,
}) => {
  const [store = "", branch = ""] = await backend.addBusiness({ branches: 1 });
  const openSettings = async (name: string) => {
    const email = `${name}@${store}.pe`;
    await backend.addManager(store, password, { email, name });
    const page = await signedIn(browser, await backend.addDevice(store), email, password);
    await openModule(page, "Personalización del negocio");
    return page;
  };
  const elena = await openSettings("elena");
  const luis = await openSettings("luis");
  const phone = (page: Page) => page.getByLabel(/^Teléfonos de Contacto/);
  const footer = (page: Page) => page.getByLabel(/^Mensaje de Agradecimiento/);
  const strict = (page: Page) =>
    page.getByRole("radio", { name: /^No permitir montos en negativo/ });
  const save = (page: Page) => page.getByRole("button", { name: "Guardar todo" }).click();

  await phone(elena).fill("987 654 321");
  await footer(luis).fill("Vuelva pronto");
  await save(elena);
  await strict(luis).click();
  await luis.getByLabel(/^Tu contraseña/).fill(password);
  await luis.getByRole("button", { name: "Sí, no permitir negativos" }).click();
  await expect(strict(luis)).toBeChecked();
  await save(luis);
  await expect(luis.getByText("Cambios guardados")).toBeVisible();
  for (const page of [elena, luis]) {
    await expect(async () => {
      await catchUp(page);
      await expect(phone(page)).toHaveValue("987 654 321", { timeout: 2_000 });
      await expect(footer(page)).toHaveValue("Vuelva pronto", { timeout: 2_000 });
      await expect(strict(page)).toBeChecked({ timeout: 2_000 });
    }).toPass();
  }

  const ruc = elena.getByLabel(/^Número de R.U.C./);
  const refusal = elena.getByRole("alert").last(); // the first speaks of the storage
  await ruc.fill("2010007097");
  await save(elena);
  await expect(refusal).toHaveText("El RUC debe tener exactamente 11 digitos numericos.");
  await ruc.fill("20100070971");
  await save(elena);
  await expect(refusal).toHaveText("El RUC no es valido. Revise sus 11 digitos.");
  await ruc.fill("20100070970");
  await elena.context().setOffline(true);
  await save(elena);
  await expect(refusal).toContainText("No se sabe si el RUC cambió");
  await elena.context().setOffline(false);
  await save(elena);
  await expect(elena.getByText("Cambios guardados")).toBeVisible();
  await expect(async () => {
    await catchUp(luis);
    await expect(luis.getByLabel(/^Número de R.U.C./)).toHaveValue("20100070970", {
      timeout: 2_000,
    });
    const { tenants } = await readStored<{ tenants: Tenant[] }>(luis, ["tenants"]);
    expect(tenants.find(({ id }) => id === branch)).toMatchObject({ taxId: "20100070970" });
  }).toPass();
});

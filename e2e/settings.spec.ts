import { expect, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

const openSettings = (page: Page) =>
  page
    .getByRole("main")
    .getByRole("button", { name: /^Personalización del negocio/ })
    .click();
const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

test("the next ticket looks like the one that the owner saw while she typed", async ({ page }) => {
  await enterWorkplace(page, "rol=ADMIN&turno");
  await openSettings(page);
  const preview = page.getByRole("article");
  await page.getByLabel(/^Nombre Comercial/).fill("Panadería Doña Elena");
  await page.getByLabel(/^Eslogan/).fill("Pan caliente a toda hora");
  await page.getByLabel(/^58 mm/).check();
  await expect(preview).toContainText(/Panadería Doña Elena.*"Pan caliente a toda hora"/);
  const choosing = page.waitForEvent("filechooser");
  await press(
    page,
    "Subir imagen o logo del negocio PNG o JPG (se comprime automáticamente a ~20KB)",
  );
  await (await choosing).setFiles("public/brand/zelto-logo.png");
  await expect(preview.getByRole("img", { name: "Logo del negocio" })).toBeVisible();

  const question = page.getByRole("dialog", { name: "Tienes cambios sin guardar" });
  await press(page, "Área administrativa");
  await question.getByRole("button", { name: "Seguir editando" }).click();
  await page.getByRole("button", { name: /ROSA QUISPE/i }).click();
  await page.getByRole("button", { name: "Cerrar sesión" }).click();
  await question.getByRole("button", { name: "Seguir editando" }).click();
  const closing = page.waitForEvent("dialog");
  await page.close({ runBeforeUnload: true });
  await (await closing).dismiss();
  await press(page, "Área administrativa");
  await question.getByRole("button", { name: "Guardar cambios" }).click();

  await page.getByRole("button", { name: /^Punto de Venta/ }).click();
  await page.getByRole("button", { name: /^Empanada de carne/ }).click();
  await press(page, "Pagos");
  await press(page, "Exacto");
  await press(page, "Validar");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  await expect(receipt).toContainText("Papel 58mm");
  await expect(receipt).toContainText(/Panadería Doña Elena.*"Pan caliente a toda hora"/);
  await expect(receipt.getByRole("img", { name: "Logo del negocio" })).toBeVisible();
});

test("a setting that changes how the till works asks first", async ({ page }) => {
  await enterWorkplace(page, "rol=ADMIN&dolares");
  await openSettings(page);
  await page.getByLabel("Nombre del negocio en la app").fill("Doña Elena");

  await page.getByLabel(/^No permitir montos en negativo/).click();
  const stock = page.getByRole("dialog", { name: "No permitir montos en negativo" });
  await stock.getByLabel(/^Tu contraseña/).fill("otra clave");
  await stock.getByRole("button", { name: "Sí, no permitir negativos" }).click();
  await expect(stock.getByRole("alert")).toBeVisible();
  await stock.getByLabel(/^Tu contraseña/).fill("una buena clave");
  await stock.getByRole("button", { name: "Sí, no permitir negativos" }).click();
  await expect(page.getByText("Guardado", { exact: true })).toBeVisible();
  await expect(page.getByLabel(/^No permitir montos en negativo/)).toBeChecked();

  const rate = page.getByLabel("Tipo de cambio (S/ por dólar)");
  await expect(rate).toHaveValue("3.75");
  await rate.fill("0");
  await press(page, "Guardar tipo de cambio");
  await expect(page.getByText(/^Escribe un tipo de cambio mayor que 0/)).toBeVisible();
  await rate.fill("3,805");
  await rate.press("Enter");
  await expect(rate).toHaveValue("3.805");

  await press(page, "Guardar datos de la empresa");
  await expect(page.getByText("Cambios guardados").last()).toBeInViewport();

  await page.getByLabel(/^Diseño Clásico/).click();
  await press(page, "Sí, cambiar el estilo");
  await expect(page.getByLabel(/^Diseño Clásico/)).toBeChecked();
  await press(page, "Área administrativa");
  await press(page, "Salir sin guardar"); // what was typed is still only typed
  await expect(page.getByRole("button", { name: "Personal & Cajeros", exact: true })).toBeVisible();
  await expect(page.getByText("Doña Elena")).toHaveCount(0);
});

test("whoever may only look changes nothing", async ({ page }) => {
  await enterWorkplace(page, "rol=SUPERADMIN&vista=SETTINGS");
  await expect(page.getByText("Solo lectura", { exact: true })).toBeVisible();
  for (const name of ["Guardar apariencia", "Guardar datos de la empresa", /^Subir imagen/]) {
    await expect(page.getByRole("button", { name })).toBeDisabled();
  }
  await expect(page.getByLabel("Soles y dólares")).toBeDisabled();
  await page.getByLabel(/^Eslogan/).fill("Pan caliente");
  await press(page, "Área administrativa");
  await expect(page.getByRole("heading", { name: "Centro de administración" })).toBeVisible();
});

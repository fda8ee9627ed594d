import { expect, type Page, test } from "@playwright/test";
import type { Product } from "#core/db/records/product";
import { closeReceipt } from "../testing/host/alikeSales";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { readStored } from "../testing/host/readStored";
import { readCodes } from "../testing/readCodes";

const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true }).last().click();
const row = (page: Page, name: string) =>
  page.getByRole("table", { name: "Combos" }).getByRole("row", { name });

async function stockOf(page: Page, name: string): Promise<number | undefined> {
  const { products } = await readStored<{ products: readonly Product[] }>(page, ["products"]);
  return products.find((product) => product.name === name)?.currentStock;
}

test("a proposal becomes a pack, and is sold by touch and by its code", async ({
  page,
  context,
}) => {
  await enterWorkplace(page, "rol=ADMIN&vista=COMBOS&turno&ventas=0&bloquear");
  await expect(page.getByText("Aun no hay combos")).toBeVisible();
  const proposal = page
    .getByRole("list", { name: "Recomendaciones" })
    .getByRole("listitem")
    .filter({ hasText: "Duo Estadio: Gaseosa 500 ml + Empanada de carne" });
  await expect(proposal).toContainText("Margen proyectado del 38.2% con S/ 6.80.");
  await proposal.getByRole("button", { name: "Activar Pack en 1 Clic" }).click();

  const form = page.getByRole("dialog", { name: "Nuevo combo" });
  await expect(form.getByLabel("SKU")).toHaveValue("CMB-001");
  await readCodes(page, ["7751234567892"]); // the bread's
  await press(page, "Guardar combo");
  await expect(form.getByRole("alert")).toHaveText('El codigo de barras ya lo usa "Pan francés".');
  await form.getByRole("button", { name: /^Empanada de carne/ }).click();
  const chooser = page.getByRole("dialog", { name: "Elegir producto" });
  await readCodes(page, ["7751234567892"]);
  await expect(chooser.getByRole("listitem")).toHaveText([/Pan francés/]);
  await page.keyboard.press("Escape");
  await form.getByLabel(/^Codigo de barras/).fill("7759990000011");
  await form.getByLabel("Nombre").fill("Dúo estadio");
  await press(page, "Mas"); // two empanadas
  await form.getByLabel("Precio del combo").fill("10,5");
  await expect(form).toContainText("S/ 2.00 (16.0%)");
  await expect(form).toContainText("Se pueden vender hoy6 und");
  await press(page, "Guardar combo");
  await expect(row(page, "Dúo estadio")).toContainText("CMB-001 · Virtual");

  await page.getByRole("button", { name: "Volver al inicio" }).click();
  await page.getByTitle("Punto de Venta", { exact: true }).click();
  await expect(page.getByRole("heading", { name: "Ticket vacio" })).toBeVisible();
  await context.setOffline(true);
  await page.getByRole("button", { name: /^Dúo estadio/ }).click();
  await readCodes(page, ["7759990000011"]);
  const ticket = page.getByRole("region", { name: "Ticket de Venta" });
  await expect(ticket.getByText("Total:")).toHaveText("Total:S/ 21.00");
  await press(page, /^Pagos/);
  await press(page, "Exacto");
  await press(page, "Validar");
  await closeReceipt(page);
  const shelf = page.getByRole("region", { name: "Productos" });
  await expect(shelf.getByRole("button", { name: /^Dúo estadio/ })).toContainText("4");
  await expect(
    page.getByRole("button", { name: "Empanada de carne Precio S/ 4.50 8" }),
  ).toBeVisible();

  await readCodes(page, Array(5).fill("7759990000011"));
  await press(page, /^Pagos/);
  await expect(
    page.getByText('Stock insuficiente para "Empanada de carne". Disponible: 8, Solicitado: 10'),
  ).toBeVisible();
  await expect(page.getByRole("dialog", { name: "Cobro" })).toBeHidden();
});

test("packages are made and taken apart, and a new price leaves the rest of a pack alone", async ({
  page,
}) => {
  await enterWorkplace(page, "rol=ADMIN&vista=COMBOS&combos=4");
  const box = row(page, "Caja dulce");
  await expect(page.getByText("Paquetes armados").locator("..")).toContainText("3");
  await box.getByRole("button", { name: "Armar", exact: true }).click();
  const dialog = page.getByRole("dialog");
  await dialog.getByLabel("Cantidad de paquetes").fill("9");
  await expect(dialog.getByRole("button", { name: "Armar" })).toBeDisabled();
  await dialog.getByLabel("Cantidad de paquetes").fill("5");
  await dialog.getByRole("button", { name: "Armar" }).click();
  await expect(dialog).toBeHidden();
  await expect(box).toContainText("8");
  expect(await stockOf(page, "Croissant")).toBe(6);

  await box.getByRole("button", { name: "Eliminar" }).click();
  await dialog.getByRole("button", { name: "Eliminar" }).click();
  await expect(dialog.getByRole("alert")).toHaveText(
    "Desarma los paquetes armados antes de eliminar el combo",
  );
  await dialog.getByRole("button", { name: "Cancelar" }).click();
  await box.getByRole("button", { name: "Desarmar" }).click();
  await dialog.getByLabel("Cantidad de paquetes").fill("8");
  await dialog.getByRole("button", { name: "Desarmar" }).click();
  await expect(box.getByRole("button", { name: "Desarmar" })).toBeDisabled();
  expect(await stockOf(page, "Croissant")).toBe(22);

  const friday = row(page, "Viernes de noche");
  await friday.getByRole("button", { name: "Editar" }).click();
  await dialog.getByLabel("Precio del combo").fill("4.20");
  await dialog.getByRole("button", { name: "Guardar combo" }).click();
  await expect(friday).toContainText("S/ 4.20");
  const { products } = await readStored<{ products: readonly Product[] }>(page, ["products"]);
  expect(products.find(({ name }) => name === "Viernes de noche")?.combo).toMatchObject({
    days: [5],
    hours: { from: "18:00", to: "02:00" },
  });
  await friday.getByRole("button", { name: "Pausar" }).click();
  await expect(friday).toContainText("Pausado");
  await expect(row(page, "Desayuno de verano")).toContainText("Vencido");
});

test("an event is kept, and who may not edit only looks", async ({ page }) => {
  await enterWorkplace(page, "rol=ADMIN&vista=COMBOS&combos=4");
  await press(page, "Eventos (2)");
  await press(page, "Agregar");
  await expect(page.getByRole("main").getByRole("alert")).toHaveText(
    "Escribe el nombre y la fecha del evento.",
  );
  await page.getByLabel("Evento", { exact: true }).fill("Feria escolar");
  await page.getByLabel("Fecha").fill("2031-03-01");
  await press(page, "Agregar");
  const events = page.getByRole("list", { name: "Eventos" }).getByRole("listitem");
  await expect(events.first()).toContainText("Feria escolar");
  await press(page, "Eliminar Peru vs Chile");
  await expect(events).toHaveCount(2);
  await expect(page.getByRole("button", { name: "Eventos (2)" })).toBeVisible();

  await enterWorkplace(page, "rol=SUPERVISOR&modulos=COMBOS&vista=COMBOS&combos=4");
  await expect(row(page, "Caja dulce")).toBeVisible();
  await expect(page.getByRole("listitem").filter({ hasText: "Duo Estadio" })).toBeVisible();
  await expect(
    page.getByRole("button", { name: /^(Nuevo combo|Activar Pack|Editar|Eliminar)/ }),
  ).toHaveCount(0);
});

import { readFileSync } from "node:fs";
import { expect, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { ensureWorkbookTools, readWorkbook } from "../testing/workbooks/workbookTools";

test.beforeAll(ensureWorkbookTools);

test.beforeEach(async ({ page }) => {
  await page.clock.setFixedTime("2026-07-15T17:00:00Z");
});

test("the owner sets a goal, sees what each day has to bring, and looks at her branch", async ({
  page,
}) => {
  await enterWorkplace(page, "rol=ADMIN&ventas=3000");
  await page.getByRole("button", { name: /^Metas de Ventas/ }).click();
  await expect(page.getByText("S/ 53,895.00 / S/ 0.00")).toBeVisible();
  await page.getByRole("button", { name: "Establecer Meta" }).click();
  const form = page.getByRole("dialog", { name: "Configurar Meta Mensual" });
  const save = form.getByRole("button", { name: "Guardar Meta" });
  await save.click();
  await expect(form.getByRole("alert")).toHaveText("Ingresa un monto de meta valido mayor a 0");
  await form.getByRole("button", { name: "Sugerir Meta (+10%)" }).click();
  await expect(form.getByLabel("Monto Objetivo Mensual (S/)")).toHaveValue("122600");
  await expect(form.getByLabel("Supervisor / Encargado Responsable")).toHaveValue("boss");
  await save.click();
  await expect(form).toBeHidden();
  await expect(page.getByText(/en los 17 días restantes/)).toContainText("S/ 4,139.41 diarios.");
  await expect(page.getByText("Cuota del Día").locator("..")).toContainText("S/ 4139.41");

  await page.getByLabel("Seleccionar día del mes").selectOption("9");
  await expect(page.getByText("Transacciones").locator("..")).toContainText("130 ventas");
  await page.getByRole("button", { name: "Día 9 seleccionado" }).click();
  await expect(page.getByText("Transacciones")).toBeHidden();

  const downloading = page.waitForEvent("download");
  await page.getByRole("button", { name: "Exportar a Excel" }).click();
  await page.getByRole("button", { name: "Descargar Excel" }).click();
  const download = await downloading;
  expect(download.suggestedFilename()).toBe("metas_venta_2026-07.xlsx");
  const { sheets } = readWorkbook(readFileSync(await download.path()));
  expect(sheets[0]?.results.at(-1)?.slice(1, 3)).toEqual([1898, 53_895]);
  await page.getByRole("button", { name: "Cerrar" }).last().click();

  await page.getByRole("button", { name: "Mes anterior" }).click();
  await page.getByRole("button", { name: "Mes siguiente" }).dblclick();
  await expect(page.getByText("Evolución de Ventas — Agosto 2026")).toBeVisible();
  await page.getByLabel("Tienda", { exact: true }).selectOption("branch");
  await expect(page.getByText("Visualizando: Tienda Sur")).toBeVisible();
  await expect(page.getByText("S/ 0.00 / S/ 0.00")).toBeVisible();
  await page.getByRole("button", { name: "Volver a Mi Tienda" }).click();
  await expect(page.getByText(/^Visualizando/)).toBeHidden();
});

test("a supervisor sets the goal of his own store and of no other", async ({ page }) => {
  await enterWorkplace(page, "rol=SUPERVISOR&modulos=SALES_GOALS&vista=SALES_GOALS");
  await page.getByLabel("Tienda", { exact: true }).selectOption("branch");
  await page.getByRole("button", { name: "Configurar meta" }).click();
  const form = page.getByRole("dialog", { name: "Configurar Meta Mensual" });
  await expect(form.getByRole("alert")).toHaveText(
    "Solo puedes poner metas en las tiendas que administras.",
  );
  await expect(form.getByRole("button", { name: "Guardar Meta" })).toBeDisabled();
  await form.getByRole("button", { name: "Cancelar" }).click();

  await page.getByRole("button", { name: "Volver a Mi Tienda" }).click();
  await page.getByRole("button", { name: "Configurar meta" }).click();
  await form.getByLabel("Monto Objetivo Mensual (S/)").fill("100");
  await form.getByRole("button", { name: "Guardar Meta" }).click();
  await expect(page.getByText("¡Meta Alcanzada!")).toBeVisible();
});

import { readFileSync } from "node:fs";
import { expect, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { installAndroidHost } from "../testing/host/playwrightHosts";
import { nothingMoreFetched } from "../testing/nothingMoreFetched";
import { ensureWorkbookTools, readWorkbook } from "../testing/workbooks/workbookTools";

test.beforeAll(ensureWorkbookTools);

/** At noon on 15 July, with a sale every eleven minutes before it. */
async function enter(page: Page, settings: string) {
  await page.clock.setFixedTime("2026-07-15T17:00:00Z");
  await enterWorkplace(page, settings);
}

const dialogOf = (page: Page) => page.getByRole("dialog", { name: /^Exportar a Excel/ });

test("the owner sends her accountant the year, and it adds up to what the list shows", async ({
  page,
}) => {
  await enter(page, "rol=ADMIN&ventas=3000");
  await page.getByRole("button", { name: /^Ventas Historial/ }).click();
  await page.getByRole("button", { name: "Este mes" }).click();
  await expect(page.getByText(/de 1898 registros/)).toBeVisible();
  const listed = page.getByText("Venta total").locator("..");

  await page.getByRole("button", { name: "Comprobantes a Excel" }).click();
  const dialog = dialogOf(page);
  const save = dialog.getByRole("button", { name: "Descargar Excel" });
  await dialog.getByLabel("Año completo").check();
  await dialog.getByLabel("Tablas con gráficos").check();
  await dialog.getByLabel("Comprobantes por estado SUNAT", { exact: true }).uncheck();
  await dialog.getByLabel("Monto por tipo de comprobante", { exact: true }).uncheck();
  await expect(dialog.getByText(/^Elige al menos un gráfico/)).toBeVisible();
  await expect(save).toBeDisabled();
  await dialog.getByLabel("Monto por tipo de comprobante", { exact: true }).check();

  let downloads = 0;
  page.on("download", () => {
    downloads += 1;
  });
  const downloading = page.waitForEvent("download");
  await save.dblclick();
  const file = readFileSync(await (await downloading).path());
  await expect(dialog.getByText("Listo: comprobantes_electronicos_2026.xlsx.")).toBeVisible();
  expect(downloads).toBe(1);

  const { sheets } = readWorkbook(file);
  expect(sheets.map(({ name }) => name)).toEqual([
    "RESUMEN",
    ..."ENERO FEBRERO MARZO ABRIL MAYO JUNIO JULIO".split(" "),
    "GRAFICOS",
  ]);
  const july = sheets[0]?.results.find(([month]) => month === "JULIO");
  expect(july?.[1]).toBe(1898);
  await expect(listed).toContainText(`S/ ${Number(july?.[5]).toFixed(2)}`);
  expect(sheets.at(-1)?.charts).toHaveLength(1);

  // A browser that can't download
  await page.evaluate(() => Reflect.deleteProperty(URL, "createObjectURL"));
  await dialog.getByLabel("Mes", { exact: true }).check();
  await expect(dialog.getByText(/^Listo/)).toBeHidden();
  await save.click();
  await expect(dialog.getByRole("alert")).toHaveText(
    "No se pudo generar el Excel. Intenta de nuevo.",
  );
  await page.keyboard.press("Escape");
  await expect(dialog).toBeHidden();
  await page.getByRole("button", { name: /^Exportar reporte fiscal/ }).click();
  await expect(page.getByText(/^No se pudo generar el Excel de ventas/)).toBeVisible();
});

test("without a connection an administrator exports closings and sales, a cashier no closings", async ({
  page,
}) => {
  await enter(page, "rol=ADMIN&turno&ventas=3");
  await nothingMoreFetched(page);
  await page.route("**/*", (route) => route.abort());
  await page.getByRole("button", { name: /^Arqueo/ }).click();
  await expect(page.getByRole("button", { name: "Movimientos a Excel" })).toBeVisible();
  await page.getByRole("button", { name: "Exportar a Excel" }).click();
  await dialogOf(page).getByLabel("Todas las tiendas").check();
  const downloading = page.waitForEvent("download");
  await dialogOf(page).getByRole("button", { name: "Descargar Excel" }).click();
  const file = readFileSync(await (await downloading).path());
  const [july] = readWorkbook(file).sheets;
  expect(july?.name).toBe("JULIO");
  expect(july?.rows.flat()).toEqual(
    expect.arrayContaining(["Tienda: Todas las tiendas", "Total sistema"]),
  );

  await dialogOf(page).getByRole("button", { name: "Cerrar" }).last().click();
  await page.getByRole("button", { name: "Área administrativa" }).click();
  await page.getByRole("button", { name: /^Ventas Historial/ }).click();
  const reporting = page.waitForEvent("download");
  await page.getByRole("button", { name: /^Exportar reporte fiscal/ }).click();
  const report = await reporting;
  expect(report.suggestedFilename()).toBe("ventas_2026-07-15.xlsx");
  const [sales] = readWorkbook(readFileSync(await report.path())).sheets;
  expect(sales?.rows.flat()).toContain("Tienda: Tienda Centro");
  await expect(page.getByText("Excel de ventas generado y descargado")).toBeVisible();

  await page.unroute("**/*");
  await enter(page, "rol=CASHIER&turno&ventas=3");
  await page.getByRole("button", { name: /^Arqueo/ }).click();
  await expect(page.getByRole("button", { name: "Retiro / Entrada" })).toBeVisible();
  await expect(page.getByRole("button", { name: /Excel/ })).toHaveCount(0);
});

test.describe("on a phone", () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });

  test("a file stays ready when the share sheet is closed", async ({ page }) => {
    const host = await installAndroidHost(page, { failures: { "Share.share": "Share canceled" } });
    await enter(page, "rol=ADMIN&ventas=3");
    await page.getByRole("button", { name: "Omitir" }).tap();
    await page.getByRole("button", { name: "Ver ventas" }).tap();
    await page.getByRole("button", { name: "Cifras y filtros" }).tap();
    await page.getByRole("button", { name: "Comprobantes a Excel" }).tap();
    const dialog = dialogOf(page);
    await dialog.getByRole("button", { name: "Descargar Excel" }).tap();
    const name = "comprobantes_electronicos_2026-07.xlsx";
    await expect(dialog.getByText(`${name} no se guardó.`)).toBeVisible();

    await host.setFailure("Share.share", null);
    await dialog.getByRole("button", { name: "Descargar de nuevo" }).tap();
    await expect(dialog.getByText(`Listo: ${name}.`)).toBeVisible();
    expect(Object.keys(await host.files())).toEqual([`exportaciones/${name}`]);
  });
});

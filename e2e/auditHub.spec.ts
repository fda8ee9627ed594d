import { readFileSync } from "node:fs";
import { expect, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { nothingMoreFetched } from "../testing/nothingMoreFetched";
import { ensureWorkbookTools, readWorkbook } from "../testing/workbooks/workbookTools";

test.beforeAll(ensureWorkbookTools);

/** The owner, the morning after, without connection. */
async function openAudit(page: Page) {
  await page.clock.setFixedTime("2026-07-15T17:00:00Z");
  await enterWorkplace(page, "rol=ADMIN&auditoria&ventas=3");
  await page.getByRole("button", { name: /^Auditoría Integral/ }).click();
  await expect(page.getByRole("heading", { name: "Areas de auditoria" })).toBeVisible();
  await nothingMoreFetched(page);
  await page.route("**/*", (route) => route.abort());
}

const rowsOf = (page: Page, list: string) =>
  page.getByRole("table", { name: list }).locator("tbody tr:not([aria-hidden])");

test("the owner finds the evening on which everything went wrong in two presses", async ({
  page,
}) => {
  await openAudit(page);
  await page.getByRole("button", { name: /^Cuadres de caja/ }).click();
  const evening = rowsOf(page, "Cuadres y turnos de caja").filter({ hasText: "Caja 2" });
  await expect(evening).toContainText("S/ -12.40");
  await expect(evening).toContainText("$ -5.00");
  await expect(evening).toContainText("Apertura -S/ 3.50");
  await expect(evening.getByText("Tarjeta S/ -5.00")).toBeHidden(); // it has a column
  await page.setViewportSize({ width: 1000, height: 768 });
  await expect(evening.getByText("Tarjeta S/ -5.00")).toBeVisible();
  await evening.getByRole("button", { name: "Detalles" }).click();

  const shift = page.getByRole("dialog", { name: /^Abrió: 15\/07 3:00 a\.m\./ });
  await expect(shift).toContainText("Devoluciones de otros turnos- S/ 15.00");
  await shift.getByRole("button", { name: "6 alerta(s) grave(s)" }).click();
  for (const alert of [
    "Faltante de efectivo al cierre: S/ 12.40",
    "Faltante de dólares al cierre: $ 5.00",
    "Faltante de tarjeta al cierre: S/ 5.00",
    "Venta anulada: S/ 15.00 (Efectivo)",
    "Cambio de pago: Efectivo a Tarjeta (S/ 20.00)",
    "1 comprobante(s) rechazado(s) por SUNAT",
    "Apertura con -S/ 3.50 respecto al cierre anterior",
    "Retiro de caja sin autorizacion de administrador: S/ 30.00",
  ]) {
    await expect(shift.getByText(alert)).toBeVisible();
  }
  await shift.getByRole("button", { name: "Movimientos (2)" }).click();
  await expect(shift.getByRole("listitem")).toContainText(["A la caja fuerte", "Movilidad"]);
  await shift.getByRole("button", { name: "Arqueo" }).click();
  await expect(shift.getByRole("row", { name: /^S\/ 100\.00 billete/ })).toContainText("S/ 100.00");
});

test("a section lists what is asked for, and its workbook holds the same", async ({ page }) => {
  await openAudit(page);
  await page.getByRole("button", { name: /^Mermas y perdidas S\/ 28\.00/ }).click();
  const waste = rowsOf(page, "Mermas, roturas y perdidas");
  await expect(waste).toHaveCount(2);
  await page.getByRole("searchbox", { name: "Buscar en registros..." }).fill("torta");
  await expect(waste).toHaveCount(1);
  await expect(waste).toContainText("Rotura / Daño");
  expect(await exportedRows(page, "auditoria_mermas_2026-07-15.xlsx")).toEqual([
    expect.arrayContaining(["Torta de chocolate", "Producto", "Rotura o daño", 28, "Luis Rojas"]),
  ]);

  await page.getByRole("searchbox").fill("");
  await page.getByRole("combobox", { name: "Tienda" }).selectOption("Tienda Sur");
  await expect(page.getByText("Sin mermas registradas")).toBeVisible();
  await page.getByRole("button", { name: "Areas de auditoria" }).click();
  await page.getByRole("button", { name: /^Cuadres de caja 1/ }).click();
  await expect(rowsOf(page, "Cuadres y turnos de caja")).toContainText(["Carmen Huamán"]);

  await page.getByRole("combobox", { name: "Tienda" }).selectOption("Todas las tiendas");
  await page.getByRole("combobox", { name: "Período" }).selectOption("Solo hoy");
  await expect(rowsOf(page, "Cuadres y turnos de caja")).toHaveCount(2);

  await page.evaluate(() => Reflect.deleteProperty(URL, "createObjectURL"));
  await page.getByRole("button", { name: "Areas de auditoria" }).click();
  await page.getByRole("button", { name: /^Tomas de inventario/ }).click();
  await page.getByRole("button", { name: "Exportar a Excel" }).click();
  await expect(page.getByText("No se pudo generar el Excel. Intenta de nuevo.")).toBeVisible();
  await page.getByRole("button", { name: "Ver acta" }).click();
  const count = page.getByRole("dialog", { name: "INV-2026-001" });
  await expect(count.getByRole("row")).toContainText(["Producto", "Leche evaporada", "Croissant"]);
});

test.describe("on a phone", () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });

  test("the way back leads to where somebody came from", async ({ page }) => {
    await page.clock.setFixedTime("2026-07-15T17:00:00Z");
    await enterWorkplace(page, "rol=ADMIN&auditoria&ventas=3");
    const tap = (name: string | RegExp) => page.getByRole("button", { name, exact: true }).tap();
    const heading = (name: string) => page.getByRole("heading", { name, exact: true });
    await tap("Omitir");
    await tap(/^Arqueos con diferencia/);
    await expect(heading("Cuadres y turnos de caja")).toBeVisible();
    await tap("Volver");
    await tap(/^SUNAT rechazados/);
    await expect(page.getByText("1–1 de 1 registros")).toBeVisible();
    await tap("Volver");

    await tap("Más");
    await tap(/^Auditoría Integral/);
    for (const goBack of [() => tap("Volver"), () => page.goBack()]) {
      await tap(/^Mermas y perdidas/);
      await expect(heading("Mermas, roturas y perdidas")).toBeVisible();
      await goBack();
      await expect(heading("Areas de auditoria")).toBeVisible();
    }
    await tap("Volver");
    await expect(heading("Más")).toBeVisible();
  });
});

/** Those between the header and the totals. */
async function exportedRows(page: Page, name: string) {
  const downloading = page.waitForEvent("download");
  await page.getByRole("button", { name: "Exportar a Excel" }).click();
  const download = await downloading;
  expect(download.suggestedFilename()).toBe(name);
  const [sheet] = readWorkbook(readFileSync(await download.path())).sheets;
  const rows = sheet?.rows ?? [];
  const header = rows.findIndex(([first]) => first === "Fecha");
  return rows.slice(header + 1, -1);
}

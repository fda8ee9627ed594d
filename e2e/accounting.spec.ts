import { readFileSync } from "node:fs";
import { expect, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { nothingMoreFetched } from "../testing/nothingMoreFetched";

/** The owner on the second of April, without connection. */
async function openAccounting(page: Page, settings = "contador") {
  await page.clock.setFixedTime("2026-04-02T15:00:00Z");
  await enterWorkplace(page, `rol=ADMIN&ventas=0&vista=ACCOUNTING&${settings}`);
  await expect(page.getByLabel("Mes del periodo")).toBeVisible();
  await nothingMoreFetched(page);
  await page.route("**/*", (route) => route.abort());
}

const choose = (page: Page, list: string, option: string) =>
  page.getByRole("combobox", { name: list }).selectOption(option);

async function download(page: Page, button: string) {
  const downloading = page.waitForEvent("download");
  await page.getByRole("button", { name: button }).click();
  const file = await downloading;
  return { name: file.suggestedFilename(), content: readFileSync(await file.path()) };
}

test("the owner sees what March costs, and takes it to her accountant", async ({ page }) => {
  await openAccounting(page);
  await choose(page, "Mes del periodo", "Marzo");
  const main = page.getByRole("main");
  for (const text of [
    "5 comprobantes · Base S/ 177.54",
    "1 facturas · Base S/ 50.00",
    "Renta S/ 1.78 · MYPE 1.0%",
    "Vence SUNAT: 17 de Abril de 2026",
    "Falta descontar 1 nota de crédito por S/ 118.00",
    "SUNAT aún no aceptó 1 comprobante por S/ 30.00, que está sumado aquí: revísalo en Ventas.",
    "1 compra del mes no entra en el registro ni da crédito fiscal: 1 sin RUC válido del proveedor.",
  ]) {
    await expect(main).toContainText(text);
  }
  await expect(main.getByRole("row", { name: /^Ventas facturadas/ })).toContainText("S/ 209.50");
  await choose(page, "Regimen tributario", "Regimen General (1.5%)");
  await expect(main).toContainText("Renta S/ 2.66 · GENERAL 1.5%");

  await page.getByRole("button", { name: "Ventas (RVIE) (5)" }).click();
  const dates = page.getByRole("table", { name: "Registro de ventas" }).locator("td:first-child");
  await expect(dates).toHaveText(["31/03/2026", ...Array(4).fill("10/03/2026")]);
  const excel = await download(page, "Excel");
  expect(excel.name).toBe("Registro_Ventas_Panadería_San_Martín_Marzo_2026.xlsx");

  await page.getByRole("button", { name: "Paquete para el contador" }).click();
  const bundle = await download(page, "Descargar paquete completo");
  expect(bundle.name).toBe("Paquete_Contable_20601234565_2026_03.zip");
  expect(bundle.content.toString()).toContain("Casilla 140): S/ 22.96 (A PAGAR)");
  await expect(page.getByText("Paquete mensual completo descargado con éxito")).toBeVisible();
});

test.describe("on a device of another time zone", () => {
  test.use({ timezoneId: "Asia/Tokyo" });
  test("the month is that of Lima", async ({ page }) => {
    await page.clock.setFixedTime("2026-03-31T20:00:00Z");
    await enterWorkplace(page, "rol=ADMIN&ventas=0&vista=ACCOUNTING&contador");
    await expect(page.getByLabel("Mes del periodo")).toHaveValue("3");
  });
});

test("on a slow device, what is shown and taken belongs to the last choice", async ({ page }) => {
  await openAccounting(page);
  await page.getByRole("button", { name: "Ventas (RVIE)" }).click();
  const device = await page.context().newCDPSession(page);
  await device.send("Emulation.setCPUThrottlingRate", { rate: 6 });
  for (const month of ["Marzo", "Febrero", "Marzo", "Abril", "Marzo"]) {
    await choose(page, "Mes del periodo", month);
  }
  const march = await download(page, "TXT RVIE");
  expect(march.name).toBe("LE2060123456520260300140400021111_1.txt");
  expect(march.content.toString().split("\r\n")).toHaveLength(5);
  await choose(page, "Mes del periodo", "Febrero");
  const february = await download(page, "TXT RVIE");
  expect([february.name, february.content.length]).toEqual([
    "LE2060123456520260200140400021111_1.txt",
    0,
  ]);
});

test.describe("on a phone", () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });

  test("the registers are rows, and a long name of a file keeps to the screen", async ({
    page,
  }) => {
    await openAccounting(page);
    await page.getByRole("button", { name: "Omitir" }).tap();
    await choose(page, "Mes del periodo", "Marzo");
    await download(page, "Exportar F621 (Excel)");
    const closesToast = page.getByRole("button", { name: "Cerrar aviso" });
    await expect(closesToast).toBeInViewport({ ratio: 1 });
    await closesToast.tap();
    await page.getByRole("button", { name: "Compras (RCE) (1)" }).click();
    const rows = page.getByRole("list", { name: "Registro de compras" }).getByRole("listitem");
    await expect(rows).toContainText(["LOS ANDES"]);

    await page.getByRole("button", { name: "Ventas (RVIE) (5)" }).click();
    const sales = page.getByRole("list", { name: "Registro de ventas" }).getByRole("listitem");
    await expect(sales.filter({ hasText: "S/ 30.00" })).toContainText("Enviado, sin respuesta");
    await expect(sales.filter({ hasText: "sin respuesta" })).toHaveCount(1);
  });
});

test("without a valid RUC there is nothing to take", async ({ page }) => {
  await openAccounting(page, "");
  await expect(
    page.getByText("Configure un RUC valido del negocio antes de exportar el SIRE"),
  ).toBeVisible();
  await page.getByRole("button", { name: "Ventas (RVIE)" }).click();
  await expect(page.getByRole("button", { name: /TXT|ZIP|Excel/ })).toHaveCount(0);
});

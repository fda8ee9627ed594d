import { expect, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

test("among 5,000 sales one is found by number, by product and by month", async ({ page }) => {
  await enterWorkplace(page, "rol=CASHIER&ventas=5000");
  await page.getByRole("button", { name: /^Ventas Historial/ }).click();
  const search = page.getByRole("searchbox");
  await search.fill("B001-000001"); // of months ago
  await page.getByRole("button", { name: "Buscar en todo el historial" }).click();
  await expect(page.getByRole("row", { name: "B001-000001" })).toBeVisible();
  await search.fill("");
  await expect(page.getByText("1–40 de 5000 registros · Página 1 de 125")).toBeVisible();
  await page.getByRole("button", { name: "125" }).click();
  await expect(page.getByRole("row", { name: "B001-000001" })).toBeVisible();

  await search.pressSequentially("b001-0042");
  await expect(page.getByText("1–40 de 100 registros · Página 1 de 3")).toBeVisible();
  await search.pressSequentially("17");
  await expect(page.getByText("1–1 de 1 registros")).toBeVisible();
  await page.getByRole("row", { name: "B001-004217" }).getByText("2 productos").click();
  const detail = page.getByRole("dialog", { name: "Comprobante B001-004217" });
  await expect(detail.getByRole("row", { name: /Empanada de carne/ })).toContainText("S/ 9.00");
  await detail.getByRole("button", { name: "Cerrar" }).last().click();

  await search.fill("torta");
  await expect(page.getByText("No se encontraron comprobantes")).toBeVisible();
  await search.fill("EMPANADA");
  await page.getByRole("button", { name: "Personalizado" }).click();
  await page.getByLabel("Mes").fill("");
  await expect(page.getByText("No se encontraron comprobantes")).toBeVisible();
});

test("a long shift is drawn while one scrolls, and starts at its top with every filter", async ({
  page,
}) => {
  await enterWithLongShift(page);
  await page.getByRole("button", { name: /^Arqueo/ }).click();
  const rows = page.getByRole("table", { name: "Ventas del turno" }).getByRole("row");
  await expect(rows).toHaveCount(41); // the headings are one
  await rows.last().scrollIntoViewIfNeeded();
  await expect(rows).toHaveCount(101);
  await page.getByRole("button", { name: "Efectivo", exact: true }).click();
  await expect(rows).toHaveCount(41);
});

test.describe("on a phone", () => {
  test.use({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });

  test("a sale is a row to press, with a menu for what else can be done", async ({ page }) => {
    await enterWithLongShift(page);
    await page.getByRole("button", { name: "Omitir" }).tap();
    await page.getByRole("button", { name: "Ver ventas" }).tap();
    await page.getByRole("button", { name: "Historial completo" }).tap();
    const search = page.getByRole("searchbox");
    await search.tap();
    await page.setViewportSize({ width: 390, height: 400 }); // the keyboard comes up
    await search.fill("B001-000061");
    const found = page.getByRole("button", { name: /^B001-000061/ });
    await expect(found).toBeInViewport({ ratio: 1 });
    await found.tap();
    await page.setViewportSize({ width: 390, height: 844 });
    const detail = page.getByRole("dialog", { name: "Comprobante B001-000061" });
    await detail.getByRole("button", { name: "Cerrar" }).last().tap();
    await expect(found).toBeInViewport({ ratio: 1 });

    await page.getByRole("button", { name: "Más acciones para B001-000061" }).tap();
    await page.getByRole("button", { name: "Anular comprobante" }).tap();
    await expect(page.getByRole("dialog", { name: /^Anular Venta/ })).toContainText("B001-000061");
  });
});

async function enterWithLongShift(page: Page) {
  await enterWorkplace(page, "rol=ADMIN&turno&ventas=100");
}

import { expect, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

test.beforeEach(async ({ page }) => {
  await page.clock.install({ time: "2026-07-15T17:00:00Z" });
});

const drawer = (page: Page) => page.getByRole("dialog", { name: "Pemi" });

async function openDrawer(page: Page) {
  await page.getByRole("button", { name: /^Pemi/ }).click();
  await expect(drawer(page)).toContainText("Hola, soy Pemi. Te ayudo con tus ventas");
}

async function ask(page: Page, question: string) {
  await drawer(page).getByLabel("Mensaje").fill(question);
  await page.keyboard.press("Enter");
}

test("without a network Pemi answers with the figures that the screens show", async ({
  page,
  context,
}) => {
  await enterWorkplace(page, "rol=ADMIN&ventas=300&fiados");
  await openDrawer(page);
  await context.setOffline(true);
  await drawer(page).getByRole("button", { name: "Resumir ventas del día" }).click();
  const summary = drawer(page).getByText(/^Ventas de hoy: S\//);
  await expect(summary).toBeVisible();
  const today = /S\/ (\d+)(\d{3})\.(\d\d)/.exec((await summary.textContent()) ?? "");
  await ask(page, "Hola, ¿quién me debe?");
  await expect(drawer(page)).toContainText("A quién cobrar primero:");
  await drawer(page).getByRole("button", { name: "Borrar conversación" }).click();
  await expect(drawer(page)).toContainText("Escríbeme o elige una opción:");
  await page.keyboard.press("Escape");
  await expect(drawer(page)).toBeHidden();
  await context.setOffline(false);

  await page.getByRole("button", { name: /^Metas de Ventas/ }).click();
  await page.getByLabel("Seleccionar día del mes").selectOption("15");
  const amount = today ? `S/ ${today[1]},${today[2]}.${today[3]}` : "no amount";
  await expect(page.getByText("Monto Vendido").locator("..")).toContainText(amount);
  await expect(page.getByText("Aún no has definido una meta mensual")).toHaveCount(2);
});

test("a baker learns nothing that his modules hide", async ({ page, context }) => {
  await enterWorkplace(page, "rol=BAKER&modulos=PRODUCTION&ventas=30&fiados");
  await openDrawer(page);
  await context.setOffline(true);
  await ask(page, "¿Quién me debe?");
  await expect(drawer(page).getByRole("log")).toContainText("Tu usuario no tiene acceso a Fiados");
});

test("what the server says is shown as text, and after each failure the field works again", async ({
  page,
}) => {
  await enterWorkplace(page, "rol=ADMIN&ventas=30");
  const answers: [number, string, string | RegExp][] = [
    [
      200,
      '{"reply":"**Hoy:**\\n- <b>Pan</b>: **12**\\n\\nAcción recomendada: hornear"}',
      "<b>Pan</b>: 12",
    ],
    [429, '{"code":"LIMIT","error":"Vuelve en un rato."}', "Vuelve en un rato."],
    [502, "<html>Bad gateway</html>", "Resumen Operativo de"],
  ];
  await openDrawer(page);
  for (const [status, body, shown] of answers) {
    await page.unrouteAll();
    await page.route("**/api/ai/chat", (route) => route.fulfill({ status, body }));
    await ask(page, "¿Cómo vamos?");
    await expect(drawer(page).getByRole("log")).toContainText(shown);
  }
  await page.unrouteAll();
  await page.route("**/api/ai/chat", () => {}); // never answers
  await ask(page, "¿Sigues ahí?");
  await expect(drawer(page).getByLabel("Pemi está escribiendo")).toBeVisible();
  await drawer(page).getByRole("button", { name: "Cerrar chat" }).click();
  await openDrawer(page);
});

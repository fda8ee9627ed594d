import { expect, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

test("a baker writes a recipe and bakes more of it than the flour allows", async ({ page }) => {
  await enterWorkplace(page, "rol=BAKER&modulos=PRODUCTION,PRODUCTS&taller");
  await page.getByRole("button", { name: /^Recetas & Producción/ }).click();
  await page.getByRole("button", { name: "Nueva receta" }).click();
  const recipe = page.getByRole("dialog", { name: "Nueva Ficha Tecnica / Receta" });
  await recipe.getByLabel("Producto Terminado *").selectOption("Ciabatta (Panes) - S/ 0.60");
  await recipe.getByLabel("Rendimiento de Hornada *").fill("60");
  await expect(recipe.getByRole("button", { name: "Guardar Receta" })).toBeDisabled();
  await recipe.getByRole("button", { name: "Agregar Insumo" }).click();
  await recipe.getByLabel("Materia Prima").selectOption("Harina especial (Stock: 8.00 KG)");
  await recipe.getByLabel("Cant. Requerida").fill("4,5");
  await expect(recipe.getByText("S/ 15.75")).toHaveCount(2);
  await recipe.getByRole("button", { name: "Guardar Receta" }).click();
  await expect(recipe).toBeHidden();

  await page.getByRole("button", { name: "Hornear Lote de Ciabatta" }).click();
  const run = page.getByRole("dialog", { name: "Lanzar Hornada / Lote de Produccion" });
  const bake = run.getByRole("button", { name: "Hornear y Cargar al Mostrador" });
  await run.getByLabel("Numero de Hornadas / Tandas").fill("");
  await bake.click();
  await expect(run.getByRole("alert")).toHaveText(
    "La cantidad de tandas / lotes debe ser mayor a cero.",
  );
  await run.getByLabel("Numero de Hornadas / Tandas").fill("61");
  await bake.click();
  const slip = page.getByRole("dialog", { name: "¿Hornear 61 tandas?" });
  await expect(slip).toContainText("Son 3660 unidades de Ciabatta");
  await slip.getByRole("button", { name: "Cancelar" }).click();
  await run.getByRole("button", { name: "2", exact: true }).click();
  await expect(run).toContainText("Stock actual en vitrina: 42 u -> Nuevo: 162 u");
  await expect(run.getByRole("row", { name: "Harina especial" })).toContainText("Falta 1.00");

  const question = page.getByRole("dialog", { name: "Insumos insuficientes" });
  await bake.click();
  await question.getByRole("button", { name: "Cancelar" }).click();
  await expect(question).toBeHidden();
  await expect(run).toBeVisible();
  await bake.click();
  await question.getByRole("button", { name: "Registrar hornada" }).click();
  await expect(run).toBeHidden();
  await expect(page.getByText("Hornada registrada: +120 unidades de Ciabatta.")).toBeVisible();

  await page.getByRole("button", { name: "Historial de Hornadas (1)" }).click();
  const [made] = await page.getByRole("row", { name: "Ciabatta" }).allInnerTexts();
  expect(made).toMatch(/2 tandas\s+\+120 u\s+S\/ 31\.50\s+S\/ 0\.263\s+Rosa Quispe/);
  await page.getByRole("button", { name: "Volver al inicio" }).click();
  await page.getByRole("button", { name: /^Productos & Precios/ }).click();
  await page.getByRole("button", { name: /^Insumos & Materias Primas/ }).click();
  await expect(page.getByRole("row", { name: "Harina especial" })).toContainText("-1.00 KG");
});

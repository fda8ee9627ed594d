/*
 * Takes a restaurant through its first evening in a browser: signing up with an e-mailed code,
 * laying out tables, writing the menu, assigning categories to kitchens, adding a question with a
 * surcharge, then ordering, charging and looking at the kitchen screen. It is one long test on one
 * page, and later stages use what earlier ones saved, so the blocks can't be reordered freely. The
 * prices typed into the menu are what the receipt total adds up near the end. The code for signing
 * up comes from the backend fixture, not from a mailbox.
 */
import { expect, type Page } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";

/**
 * Takes the first match, so a name shared by several buttons clicks the earliest in the page
 * instead of failing on ambiguity. The exact flag counts for string names; a regular expression is
 * matched as written, which is why names with a changing tail are passed as patterns.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true }).first().click();

/**
 * Works for dishes with a single price and starts from the menu screen. The more callback runs
 * while the form is still open, after the basic fields and before saving, so it can fill in extra
 * fields such as a promotion.
 */
async function addDish(
  page: Page,
  name: string,
  price: string,
  category: string,
  more = async () => {},
) {
  await press(page, "Nuevo plato");
  await page.getByLabel("Nombre", { exact: true }).fill(name);
  await page.getByLabel("Precio de venta").fill(price);
  await page.getByLabel("Categoría").selectOption(category);
  await more();
  await press(page, "Crear plato");
  await expect(page.getByText(name, { exact: true })).toBeVisible();
}

test("from signing up to the first charged table in one evening", async ({ page, backend }) => {
  const email = "ana@picanteria.pe";
  await page.goto("/");
  await press(page, "Crea tu negocio");
  await page.getByLabel("Nombre").fill("Ana");
  await page.getByLabel("Apellido").fill("Torres");
  await page.getByLabel("Correo electrónico").fill(email);
  await page.getByLabel("Celular").fill("+51 987 654 321");
  await page.getByLabel("Contraseña", { exact: true }).fill("una buena clave");
  await page.getByLabel("Empresa (opcional)").fill("Picantería Ana");
  await page.getByLabel("Rubro").selectOption("Restaurante");
  await page.getByLabel("Acepto los Términos y Condiciones").check();
  await page.getByLabel("Leí la Política de Privacidad").check();
  await press(page, "Crear mi negocio");
  await expect(page.getByLabel("Código del correo")).toBeVisible();
  // lastCode is read once, without retrying, so the wait for the code field has to come before it.
  await page.getByLabel("Código del correo").fill(backend.lastCode(email));
  await press(page, "Confirmar y entrar");

  await page
    .getByRole("main")
    .getByRole("button", { name: /^Salón/ })
    .click();
  await press(page, "Usar Cafetería");
  await expect(page.getByRole("button", { name: /^Mesa 1, Libre/ })).toBeVisible();

  // The menu: sizes, a happy hour past midnight, a lunch combo.
  await press(page, "2. Crea la carta");
  await addDish(page, "Lomo saltado", "32", "Platos de fondo");
  await addDish(page, "Ceviche", "35", "Entradas");
  await addDish(page, "Pisco sour", "24", "Bebidas", async () => {
    await page.getByLabel("Precio de promo").check();
    await page.getByLabel("Precio en promo").fill("12");
    await page.getByLabel("Solo en un horario (happy hour)").check();
    // From 00:01 round past midnight to 00:00 covers practically the whole day, so the promotional
    // price of 12 applies at whatever hour the test runs.
    await page.getByLabel("De", { exact: true }).fill("00:01");
    await page.getByLabel("A", { exact: true }).fill("00:00");
  });
  // This drink can't go through addDish, because its price depends on the size and there is no
  // single sale price to fill in.
  await press(page, "Nuevo plato");
  await page.getByLabel("Nombre", { exact: true }).fill("Chicha morada");
  await page.getByLabel("Categoría").selectOption("Bebidas");
  await press(page, "Opciones avanzadas");
  await page.getByText("Elegir tamaño").click();
  // The number in the labels is the position of the size in the form, counted from 1, so a row has
  // to be added before its fields can be found.
  for (const [place, size, price] of [
    [1, "Vaso", "6"],
    [2, "Jarra", "15"],
    [3, "Barril", "60"],
  ] as const) {
    await press(page, "Agregar tamaño");
    await page.getByLabel(`Nombre del tamaño ${place}`).fill(size);
    await page.getByLabel(`Precio del tamaño ${place}`).fill(price);
  }
  await press(page, "Crear plato");
  await press(page, "Nuevo combo");
  await page.getByLabel("Nombre del combo").fill("Almuerzo");
  // The combo has its own price: 50, against 35 + 32 = 67 for the two dishes ordered apart.
  await page.getByLabel("Precio del combo").fill("50");
  const found = page.getByRole("list", { name: "Resultados" });
  await found.getByRole("button", { name: /Ceviche/ }).click();
  await found.getByRole("button", { name: /Lomo saltado/ }).click();
  await press(page, "Crear combo");
  await press(page, "Volver al salón");

  // Two kitchens, and a question that goes with the steak.
  await press(page, "3. Indica dónde se prepara");
  // The first entry of a tuple is the kitchen and the rest are its categories. Both parts of the
  // lunch combo fall to Cocina, which the last check of the test builds on.
  for (const [kitchen, ...categories] of [
    ["Cocina", "Platos de fondo", "Entradas"],
    ["Bar", "Bebidas"],
  ] as const) {
    await press(page, "Nueva cocina");
    await page.getByLabel("Nombre", { exact: true }).fill(kitchen);
    for (const category of categories) await press(page, category);
    await press(page, "Guardar cocina");
  }
  await press(page, "Volver al salón");
  await press(page, "Configurar");
  await press(page, /^Opciones de platos/);
  await press(page, "Nueva opción");
  await page.getByLabel("Pregunta al pedir").fill("Guarnición");
  await press(page, "Agregar respuesta");
  await page.getByLabel("Respuesta 1", { exact: true }).fill("Papas nativas");
  await page.getByLabel("Recargo de la respuesta 1").fill("5");
  // Ties the question to a category, not to a dish. The steak is asked about because it was
  // created under this one.
  await press(page, "Platos de fondo");
  await press(page, "Guardar opción");
  await press(page, "Volver al salón");

  await press(page, /^Mesa 1, Libre/);
  await press(page, "Abrir mesa");

  const dishes = page.getByRole("region", { name: "Productos" });
  await dishes.getByRole("button", { name: /^Lomo saltado/ }).click();
  await press(page, /^Papas nativas/);
  await press(page, /^Agregar a la cuenta/);
  await dishes.getByRole("button", { name: /^Chicha morada/ }).click();
  await press(page, /^Jarra/);
  await press(page, /^Agregar a la cuenta/);
  // The pisco sour has neither sizes nor a question, so one click puts it on the bill with no
  // confirming step.
  await dishes.getByRole("button", { name: /^Pisco sour/ }).click();
  await dishes.getByRole("button", { name: /^Almuerzo/ }).click();
  await press(page, /^Agregar a la cuenta/);
  // The 4 counts lines of the bill: steak, chicha, pisco sour and lunch. The combo is one line
  // although it holds two dishes.
  await press(page, "Enviar a cocina (4)");
  await press(page, "Cobrar");
  await press(page, "Confirmar Apertura de Caja"); // nobody has opened the drawer yet
  await press(page, "Exacto");
  await press(page, "Validar");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  // 32 + 5 for the steak with its side, 15 for the jug, 12 for the pisco sour at its promotional
  // price and 50 for the lunch make 114.
  await expect(receipt).toContainText("S/ 114.00");
  for (const dish of [/Lomo saltado.*Papas nativas/i, /Chicha morada.*Jarra/i, /Almuerzo/i]) {
    await expect(receipt).toContainText(dish);
  }
  await receipt.getByRole("button", { name: "Cerrar" }).first().click();
  await expect(page.getByRole("button", { name: /^Mesa 1, Libre/ })).toBeVisible();

  await press(page, "Pantalla de cocina");
  await expect(page.getByText("Lomo saltado")).toHaveCount(2); // by itself, and in the lunch
});

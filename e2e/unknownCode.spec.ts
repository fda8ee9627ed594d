import { expect, type Page, test } from "@playwright/test";
import type { Product } from "#core/db/records/product";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { readStored } from "../testing/host/readStored";
import { nothingMoreFetched } from "../testing/nothingMoreFetched";
import { readCodes } from "../testing/readCodes";

const soap = "7750000000014"; // nobody has it
const candle = "7750000000038"; // nor this one
const bread = "7751234567892";

async function openCounter(page: Page, settings: string) {
  await enterWorkplace(page, `vista=POS&ventas=0&turno&tipo=BODEGA&${settings}`);
  await expect(page.getByRole("heading", { name: "Ticket vacio" })).toBeVisible();
}

const ticket = (page: Page) => page.getByRole("region", { name: "Ticket de Venta" });
const sheet = (page: Page) => page.getByRole("dialog", { name: "Agregar rápido" });
const gate = (page: Page) => page.getByRole("dialog", { name: "Crear producto nuevo" });

async function createFrom(page: Page, code: string) {
  await readCodes(page, [code]);
  await expect(page.getByText(`El código ${code} no existe`)).toBeVisible();
  await page.getByRole("button", { name: "Crear producto" }).click();
}

test("a manager creates what the reader didn't find, and it is sold at once", async ({
  page,
  context,
}) => {
  await openCounter(page, "rol=SUPERVISOR");
  await nothingMoreFetched(page);
  await context.setOffline(true);
  await createFrom(page, soap);
  await expect(sheet(page).getByLabel("Código de barras")).toHaveValue(soap);
  await expect(sheet(page).getByLabel("Nombre *")).toBeFocused();
  await page.keyboard.type("Jabón Bolívar", { delay: 80 });
  await sheet(page).getByLabel("Precio S/ *").fill("3,50");
  await page.keyboard.press("Enter");
  await expect(sheet(page).getByText("Guardado: Jabón Bolívar (1 en esta tanda)")).toBeVisible();

  // The next one turns out to be there already.
  await readCodes(page, [bread]);
  await expect(sheet(page).getByText('El codigo ya es de "Pan francés".')).toBeVisible();
  await sheet(page).getByRole("button", { name: "Abrir producto" }).click();
  await expect(sheet(page)).toBeHidden();
  await readCodes(page, [soap]);
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 7.30");

  // One that was made without a code gets it as soon as somebody reads it.
  await createFrom(page, candle);
  await sheet(page).getByLabel("Código de barras").fill("");
  await sheet(page).getByLabel("Nombre *").fill("Vela");
  await sheet(page).getByLabel("Precio S/ *").fill("1");
  await sheet(page).getByRole("button", { name: "Guardar", exact: true }).click();
  await expect(sheet(page)).toBeHidden();
  await createFrom(page, candle);
  await sheet(page).getByLabel("Nombre *").fill("vela");
  await sheet(page).getByRole("button", { name: "Abrir producto" }).click();
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 9.30");
  const { products } = await readStored<{ products: Product[] }>(page, ["products"]);
  expect(products.find(({ name }) => name === "Vela")?.barcode).toBe(candle);

  await page.keyboard.press("F9");
  await page.keyboard.type("20", { delay: 100 });
  await page.keyboard.press("Enter");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  await expect(receipt).toContainText("Jabón Bolívar");
});

test("the price of the one before is sold again only after somebody has seen it", async ({
  page,
}) => {
  await openCounter(page, "rol=SUPERVISOR");
  await createFrom(page, soap);
  const code = sheet(page).getByLabel("Código de barras");
  const name = sheet(page).getByLabel("Nombre *");
  const price = sheet(page).getByLabel("Precio S/ *");
  await name.fill("Chocolate");
  await price.fill("2.50");
  await page.keyboard.press("Enter");
  await expect(sheet(page).getByText("Guardado: Chocolate (1 en esta tanda)")).toBeVisible();
  await expect(code).toBeFocused();

  await readCodes(page, [candle]);
  await name.fill("Vela grande");
  await page.keyboard.press("Enter");
  await expect(price).toBeFocused();
  await expect(price).toHaveAccessibleDescription("Es el del anterior: confírmalo o cámbialo.");
  await page.keyboard.type("6", { delay: 80 });
  await page.keyboard.press("Enter");
  await expect(sheet(page).getByText("Guardado: Vela grande (2 en esta tanda)")).toBeVisible();
  await expect(code).toBeFocused();

  await name.fill("Vela roja");
  await sheet(page).getByRole("button", { name: "Guardar", exact: true }).click();
  await expect(price).toBeFocused();
  await sheet(page).getByRole("button", { name: "Guardar", exact: true }).click();
  await expect(sheet(page)).toBeHidden();
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 14.50"); // 2.50 + 6 + 6
});

test("a cashier calls a manager over, whose password the till knows", async ({ page, context }) => {
  await openCounter(page, "");
  await nothingMoreFetched(page);
  await context.setOffline(true);
  await createFrom(page, soap);
  await expect(gate(page).getByLabel("Encargado", { exact: true })).toHaveValue("boss");
  await page.keyboard.type("una buena clave");
  await page.keyboard.press("Enter");
  await sheet(page).getByLabel("Nombre *").fill("Jabón Bolívar");
  await sheet(page).getByLabel("Precio S/ *").fill("3.50");
  await sheet(page).getByRole("button", { name: "Guardar", exact: true }).click();
  await expect(sheet(page)).toBeHidden();
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 3.50");
});

test("without connection a password that the till doesn't know is not called wrong", async ({
  page,
}) => {
  await openCounter(page, "");
  await createFrom(page, soap);
  for (let attempt = 1; attempt <= 6; attempt++) {
    await gate(page).getByLabel("Contraseña del encargado").fill(`otra clave ${attempt}`);
    await gate(page).getByRole("button", { name: "Autorizar" }).click();
    await expect(gate(page).getByRole("alert")).toContainText("Error de conexión");
  }
  await gate(page).getByRole("button", { name: "Cancelar" }).click();
  await readCodes(page, [bread]);
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 0.30");
});

test("five wrong passwords lock the gate, also when it is opened again", async ({ page }) => {
  await page.route("**/auth/v1/token*", (route) =>
    route.fulfill({ status: 400, json: { code: 400, error_code: "invalid_credentials", msg: "" } }),
  );
  await openCounter(page, "");
  await createFrom(page, soap);
  const authorize = gate(page).getByRole("button", { name: "Autorizar" });
  const answer = gate(page).getByRole("alert");
  for (let attempt = 1; attempt <= 4; attempt++) {
    await gate(page).getByLabel("Contraseña del encargado").fill(`mala clave ${attempt}`);
    await authorize.click();
    await expect(answer).toHaveText("Contraseña incorrecta. Intenta de nuevo.");
  }
  await authorize.click();
  await expect(answer).toHaveText(
    "Demasiados intentos. Espera 5 minutos para volver a intentarlo.",
  );
  await expect(authorize).toBeDisabled();

  await gate(page).getByRole("button", { name: "Cancelar" }).click();
  await createFrom(page, soap);
  await expect(authorize).toBeDisabled();
});

test("a store that sells nothing without stock asks how many there are", async ({ page }) => {
  await openCounter(page, "rol=ADMIN&bloquear");
  await createFrom(page, soap);
  await sheet(page).getByLabel("Nombre *").fill("Jabón Bolívar");
  await sheet(page).getByLabel("Precio S/ *").fill("3.50");
  await sheet(page).getByRole("button", { name: "Guardar", exact: true }).click();
  await expect(
    sheet(page).getByText("Escribe cuántos tienes: esta tienda no vende sin stock."),
  ).toBeVisible();
  await sheet(page).getByLabel("Stock inicial").fill("24");
  await sheet(page).getByRole("button", { name: "Guardar", exact: true }).click();
  await expect(sheet(page)).toBeHidden();
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 3.50");
  await page.keyboard.press("F9");
  await page.keyboard.type("20", { delay: 100 });
  await page.keyboard.press("Enter");
  await expect(page.getByRole("dialog", { name: "Vista previa de impresión" })).toBeVisible();
});

test("the sale goes on while the notice waits, and it leaves by itself", async ({ page }) => {
  await openCounter(page, "");
  await readCodes(page, [soap, bread, "7750000000021", bread]);
  await expect(page.getByText(/^El código \d+ no existe$/)).toHaveText([
    `El código ${soap} no existe`,
    "El código 7750000000021 no existe",
  ]);
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 0.60");
  await expect(page.getByText(/no existe$/)).toHaveCount(0);
});

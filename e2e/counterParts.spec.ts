import { expect, type Page, test } from "@playwright/test";

const chosen = (page: Page) => page.getByRole("list", { name: "Elegidos" }).getByRole("listitem");
const searchField = (page: Page) => page.getByPlaceholder("Buscar por nombre o código...");

test("products are picked by code, by name and by touch, and ask what they need", async ({
  page,
}) => {
  await page.goto("/prueba-mostrador.html");
  const search = searchField(page);

  await search.fill("7751234567892");
  await search.press("Enter");
  await expect(search).toHaveValue("");
  await expect(chosen(page)).toHaveText(["Pan francés · 1"]);

  await search.fill("carne");
  await search.press("Enter");
  await search.fill("an");
  await search.press("Enter"); // Several have it: nobody knows which one is meant.
  await expect(chosen(page)).toHaveText(["Empanada de carne · 1", "Pan francés · 1"]);

  await search.fill("queso");
  await search.press("Enter");
  const quantity = page.getByRole("dialog", { name: "¿Cuántos kilos?" });
  await expect(quantity.getByRole("button", { name: "Agregar" })).toBeDisabled();
  await quantity.getByRole("textbox").pressSequentially("0,4555");
  await expect(quantity.getByText("S/ 10.92")).toBeVisible();
  await page.keyboard.press("Enter");

  await page.getByRole("button", { name: /^Torta de chocolate/ }).click();
  const sizes = page.getByRole("dialog", { name: "Tamaño de Torta de chocolate" });
  await sizes.getByRole("button", { name: "Mediana x8" }).click();
  await page.getByRole("button", { name: "Six pack x6" }).click();
  await expect(chosen(page)).toHaveText([
    "Gaseosa 500 ml · Six pack · 1",
    "Torta de chocolate · Mediana · 1",
    "Queso fresco · 0.455",
    "Empanada de carne · 1",
    "Pan francés · 1",
  ]);
});

test("a store that sells no more than it has offers no package that the stock doesn't hold", async ({
  page,
}) => {
  await page.goto("/prueba-mostrador.html?bloquear");
  const box = page.getByRole("button", { name: "Caja x24" }); // 25 bottles are there
  await page.getByRole("button", { name: "Unidad" }).click();
  await expect(box).toBeEnabled();
  await page.getByRole("button", { name: "Unidad" }).click();
  await expect(box).toBeDisabled();

  await searchField(page).fill("77500000024");
  await searchField(page).press("Enter");
  await expect(searchField(page)).toHaveValue("77500000024");
  await expect(chosen(page)).toHaveCount(2);
});

test("a reader's code is heard wherever the focus is, and leaves no trace in the field", async ({
  page,
}) => {
  await page.goto("/prueba-mostrador.html?productos=3000");
  await page.getByRole("checkbox", { name: "Escuchar al lector" }).check();
  await searchField(page).fill("Pan ");

  await readCodes(page, ["7751234567892", "20000002", "20002999"]);
  await expect(chosen(page)).toHaveText([
    "Alfajor relleno con manjar blanco y coco rallado 249 · 1",
    "Empanada de carne · 1",
    "Pan francés · 1",
  ]);
  await expect(searchField(page)).toHaveValue("Pan ");
});

/** Types as a reader does, 5 ms from key to key, however slow the machine is that runs the test. */
const readCodes = (page: Page, codes: readonly string[]) =>
  page.evaluate(
    (keys) => {
      for (const [index, key] of keys.entries()) {
        const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true });
        Object.defineProperty(event, "timeStamp", { value: 100_000 + index * 5 });
        const isLeftAlone = document.activeElement?.dispatchEvent(event);
        if (isLeftAlone && key.length === 1) document.execCommand("insertText", false, key);
      }
    },
    codes.flatMap((code) => [...code, "Enter"]),
  );

test("thousands of products are there when someone scrolls to them", async ({ page }) => {
  await page.goto("/prueba-mostrador.html?productos=3000");
  const cards = page.getByRole("region", { name: "Productos" }).getByRole("list");
  const farDown = page.getByRole("button", { name: /^Pan francés 20 / });
  await expect(farDown).toBeHidden();
  await expect(async () => {
    await cards.evaluate((list) => list.scrollTo(0, list.scrollHeight));
    await expect(farDown).toBeAttached({ timeout: 200 });
  }).toPass();

  await searchField(page).fill("Croissant 249");
  await expect(cards.getByRole("listitem")).toHaveText([/^Croissant 249/]);
});

test("a customer is found, or registered without leaving the counter", async ({ page }) => {
  await page.goto("/prueba-mostrador.html");
  await page.getByRole("button", { name: "Cliente" }).click();
  const picker = page.getByRole("dialog", { name: "Seleccionar Cliente" });
  const search = picker.getByPlaceholder("Buscar por nombre, DNI o RUC...");
  await search.fill("205");
  await picker.getByRole("button", { name: /^BODEGA EL SOL SAC RUC: 20512345678/ }).click();

  await page.getByRole("button", { name: "BODEGA EL SOL SAC" }).click();
  await expect(search).toHaveValue("205");
  await page.mouse.click(5, 5);
  await picker.getByRole("button", { name: "Nuevo" }).click();
  await picker.getByLabel("Nombre o Razón Social:").fill(" Ana Torres ");
  await picker.getByLabel("DNI (8) o RUC (11):").pressSequentially("4567a8912");
  await picker.getByRole("button", { name: "Guardar y Asignar" }).click();

  await expect(picker).toBeHidden();
  await expect(page.getByRole("button", { name: "Ana Torres" })).toBeVisible();
  await page.getByRole("button", { name: "Ana Torres" }).click();
  await picker.getByRole("button", { name: /^Público General/ }).click();
  await expect(page.getByRole("button", { name: "Cliente" })).toBeVisible();
});

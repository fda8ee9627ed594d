import { expect, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { readCodes } from "../testing/readCodes";

const ticketLines = (page: Page) =>
  page.getByRole("list", { name: "Productos del ticket" }).getByRole("listitem");
const searchField = (page: Page) => page.getByPlaceholder("Buscar por nombre o código...");

test("products are picked by code, by name and by touch, and ask what they need", async ({
  page,
}) => {
  await enterWorkplace(page, "vista=POS&turno");
  const search = searchField(page);

  await search.fill("7751234567892");
  await search.press("Enter");
  await expect(search).toHaveValue("");
  await expect(ticketLines(page)).toHaveText([/^Pan francés1 und/]);

  await search.fill("carne");
  await search.press("Enter");
  await search.fill("an");
  await search.press("Enter"); // Several have it: nobody knows which one is meant.
  await expect(ticketLines(page)).toHaveCount(2);

  await search.fill("queso");
  await search.press("Enter");
  const quantity = page.getByRole("dialog", { name: "¿Cuántos kilos?" });
  await expect(quantity.getByRole("button", { name: "Agregar" })).toBeDisabled();
  await quantity.getByRole("textbox").fill("2");
  await readCodes(page, ["7751234567892"]);
  await expect(quantity).toBeVisible(); // A code is no weight.
  await quantity.getByRole("textbox").fill("");
  await quantity.getByRole("textbox").pressSequentially("0,4555", { delay: 100 });
  await expect(quantity.getByText("S/ 10.92")).toBeVisible();
  await page.keyboard.press("Enter");

  await page.getByRole("button", { name: /^Torta de chocolate/ }).click();
  const sizes = page.getByRole("dialog", { name: "Tamaño de Torta de chocolate" });
  await sizes.getByRole("button", { name: "Mediana x8" }).click();
  await page.getByRole("button", { name: "Six pack x6" }).click();
  await expect(ticketLines(page)).toHaveText([
    /^Pan francés1 und x S\/ 0.30 \/ und/,
    /^Empanada de carne1 und/,
    /^Queso fresco0.455 kg x S\/ 24.00 \/ kg/,
    /^Torta de chocolate - Mediana x81 mediana/,
    /^Gaseosa 500 ml - Six pack x61 six pack/,
  ]);
});

test("a store that sells no more than it has offers no package that the stock doesn't hold", async ({
  page,
}) => {
  await enterWorkplace(page, "vista=POS&turno&bloquear");
  const box = page.getByRole("button", { name: "Caja x24" }); // 25 bottles are there
  await page.getByRole("button", { name: /^Unidad/ }).click();
  await expect(box).toBeEnabled();
  await page.getByRole("button", { name: /^Unidad/ }).click();
  await expect(box).toBeDisabled();

  await searchField(page).fill("77500000024");
  await searchField(page).press("Enter");
  await expect(searchField(page)).toHaveValue("77500000024");
  await expect(ticketLines(page)).toHaveText([/^Gaseosa 500 ml2 und/]);
  await readCodes(page, ["77500000024"]);
  await expect(page.getByText("Stock insuficiente para Caja de Gaseosa 500 ml")).toBeVisible();

  await page.getByRole("button", { name: "2", exact: true }).click();
  await page.getByRole("button", { name: "6", exact: true }).click();
  const shortage = 'Stock insuficiente para "Gaseosa 500 ml". Disponible: 25, Solicitado: ';
  await expect(page.getByText(`${shortage}26`)).toBeVisible();
  await page.getByRole("button", { name: /^Unidad/ }).click();
  await expect(page.getByText(`${shortage}27`)).toBeVisible();
  const plus = page.getByRole("button", { name: "Agregar una unidad de Gaseosa 500 ml" });
  await expect(plus).toBeDisabled();
});

test("a reader is heard wherever the focus is, as fast as it reads, and leaves no trace", async ({
  page,
}) => {
  await enterWorkplace(page, "vista=POS&turno&productos=3000");
  await searchField(page).fill("Pan ");

  await readCodes(page, ["7751234567892", "20002999", "000000"]);
  await expect(page.getByText('Codigo no encontrado: "000000"')).toBeVisible();
  await expect(ticketLines(page)).toHaveText([/^Pan francés1 und/, /^Alfajor relleno.* 2491 und/]);
  await expect(searchField(page)).toHaveValue("Pan ");

  await searchField(page).blur();
  await readCodes(page, Array<string>(40).fill("7751234567892"));
  await expect(ticketLines(page).first()).toHaveText(/^Pan francés41 und/);
});

test("thousands of products are there when someone scrolls to them", async ({ page }) => {
  await enterWorkplace(page, "vista=POS&turno&productos=3000");
  const cards = page.getByRole("region", { name: "Productos" }).getByRole("list");
  const farDown = page.getByRole("button", { name: /^Arroz extra 20 / });
  await expect(farDown).toBeHidden();
  await expect(async () => {
    await cards.evaluate((list) => list.scrollTo(0, list.scrollHeight));
    await expect(farDown).toBeAttached({ timeout: 200 });
  }).toPass();

  await searchField(page).fill("Alfajor relleno"); // Such a long name needs more room than others.
  const alfajor = cards.getByRole("listitem").filter({ hasText: "Alfajor relleno" }).first();
  await expect(alfajor.getByText("Sin foto")).toHaveCSS("height", "92px");

  await searchField(page).fill("Croissant 249");
  await expect(cards.getByRole("listitem")).toHaveText([/^Croissant 249/]);
});

test("a customer is found, or registered without leaving the counter", async ({ page }) => {
  await enterWorkplace(page, "vista=POS&turno");
  await page.getByRole("button", { name: "Cliente" }).click();
  const picker = page.getByRole("dialog", { name: "Seleccionar Cliente" });
  const search = picker.getByPlaceholder("Buscar por nombre, DNI o RUC...");
  await search.fill("205");
  await expect(
    picker.getByRole("button", { name: /^BODEGA EL SOL SAC RUC: 20512345671/ }),
  ).toBeVisible();
  await search.press("Enter");
  await expect(picker).toBeHidden();

  await page.getByRole("button", { name: "BODEGA EL SOL SAC" }).click();
  await expect(search).toHaveValue("205");
  await page.mouse.click(5, 5);
  await picker.getByRole("button", { name: "Nuevo" }).click();
  await picker.getByLabel("Nombre o Razón Social:").fill(" Ana Torres ");
  await picker.getByLabel("DNI (8) o RUC (11):").pressSequentially("4567a8912");
  await picker.getByRole("button", { name: "Guardar y Asignar" }).click();

  await expect(picker).toBeHidden();
  await page.getByRole("button", { name: "Ana Torres" }).click();
  await search.fill("");
  await expect(picker.getByRole("button", { name: /^Ana Torres DNI: 45678912/ })).toBeVisible();

  // Nobody has this number: it needn't be typed again, and the next one takes its place.
  const number = picker.getByLabel("DNI (8) o RUC (11):");
  await search.fill("40404040");
  await picker.getByRole("button", { name: "Nuevo" }).click();
  await expect(number).toHaveValue("40404040");
  await picker.getByLabel("Nombre o Razón Social:").fill("Luz");
  await picker.getByRole("button", { name: "Cancelar" }).click();
  await picker.getByRole("button", { name: "Nuevo" }).click();
  await expect(picker.getByLabel("Nombre o Razón Social:")).toHaveValue("Luz");
  await picker.getByRole("button", { name: "Cancelar" }).click();
  await search.fill("41414141");
  await picker.getByRole("button", { name: "Nuevo" }).click();
  await expect(number).toHaveValue("41414141");
  await expect(picker.getByLabel("Nombre o Razón Social:")).toHaveValue("");

  // He changes his mind, and the next one's number is typed where he left his.
  await page.keyboard.press("Escape");
  await page.keyboard.press("F4");
  await expect(number).toBeHidden();
  await expect(search).toBeFocused();
  await picker.getByRole("button", { name: /^Público General/ }).click();
  await expect(page.getByRole("button", { name: "Cliente" })).toBeVisible();
});

import { type Browser, chromium, expect, type Page } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";
import type { TestDevice } from "../testing/backend/testBackend";
import { findPageBrowser } from "../testing/browser";
import { writeBarcodeFilm } from "../testing/camera/barcodeFilm";
import { signIn, waitForShop } from "../testing/host/openDemoTill";
import { openTablet } from "../testing/host/openTablet";
import { openTill } from "../testing/host/openTill";
import { catchUp } from "../testing/host/signedIn";
import { readCodes } from "../testing/readCodes";

const water = "7750001000013";
const baguette = "7750002";

/**
 * Rosa's sales, worked out by hand. A dollar counts S/ 3.75.
 *
 *   12 breads 6.00, 2 baguettes 2.40, 0.350 kg at 22.00 = 7.70   16.10   cash 20.00, change 3.90
 *   3 waters 4.50, a six pack 8.00, discount 0.50                12.00   Yape 7.00, cash 10.00, change 5.00
 *   3 slices of cake 19.50, 3 coffees 10.50                      30.00   $ 10.00, change $ 2.00
 *   10 empanadas, with a factura                                 45.00   card
 *   2 croissants                                                  3.60   cash
 *   3 breads                                                      1.50   cash
 *
 * Sold: 108.20. In the drawer: a fund of 125.00, 26.20 of sales and 20.00 of small change make 171.20, and $ 8.00.
 */
test("a whole morning at two tills, half of it without a connection, adds up", async ({
  backend,
}) => {
  const shop = await backend.addDemoShop();
  const browser = await launchWithCamera([water]);
  const { page: rosa } = await openTablet(browser, backend.url, shop.till);
  await signIn(rosa, shop.cashier, shop.password);
  const diego = await openComputer(browser, backend.url, await backend.addDevice(shop.id));
  await signIn(diego, shop.secondCashier, shop.password);

  await press(rosa, "Caja");
  await pick(rosa, "Pan Francés");
  await press(rosa, "Pagos"); // Nobody sells without an open shift.
  await count(rosa, { "S/ 10.00": 5, "S/ 5.00": 10, "S/ 1.00": 20, "S/ 0.50": 10 });
  await expect(rosa.getByRole("dialog")).toContainText("Total contadoS/ 125.00");
  await press(rosa, "Confirmar Apertura de Caja");
  const checkout = rosa.getByRole("dialog", { name: "Cobro" }); // the charge goes on, but he wants more
  await checkout.getByRole("button", { name: "Atrás" }).click();

  await pressKeys(rosa, "12");
  await readCodes(rosa, [baguette, baguette]);
  await pick(rosa, "Bizcochos por kilo");
  await rosa.getByRole("dialog", { name: "¿Cuántos kilos?" }).getByRole("textbox").fill("0,350");
  await press(rosa, "Agregar");
  await press(rosa, "Pagos");
  await press(rosa, "+20");
  await expect(balance(rosa)).toHaveText(/^Vuelto \(Cambio\):S\/ 3.90/);
  await charge(rosa, "S/ 16.10");

  await diego.getByRole("main").getByRole("button", { name: "Punto de Venta" }).click();
  await expectNews(diego, { sales: 1, breads: 108 });
  await everythingFetched(rosa);
  await rosa.context().setOffline(true);

  await press(rosa, "Escanear con cámara");
  const scanner = rosa.getByRole("dialog", { name: "Escanear productos para la venta" });
  await expect(scanner.getByText("Agregado: Agua Mineral 625 ml")).toBeVisible();
  await scanner.getByRole("button", { name: /^Listo/ }).click();
  await pressKeys(rosa, "3"); // however often the film has shown it by now
  await press(rosa, /^Six pack/);
  await press(rosa, "Desc.");
  await rosa.getByLabel("Descuento general al ticket (S/)").fill("0,50");
  await press(rosa, "Aplicar");
  await press(rosa, "Pagos");
  await press(rosa, "Yape / Plin");
  await pressKeys(rosa, "7");
  await press(rosa, "Efectivo (Soles)");
  await pressKeys(rosa, "10"); // in place of what was missing
  await expect(balance(rosa)).toHaveText(/^Vuelto \(Cambio\):S\/ 5.00/);
  await charge(rosa, "S/ 12.00");

  await pick(rosa, "Torta de Chocolate");
  await pressKeys(rosa, "3");
  await pick(rosa, "Café Pasado");
  await pressKeys(rosa, "3");
  await press(rosa, "Pagos");
  await rosa.getByRole("radio", { name: "Dólares ($ USD)" }).check();
  await press(rosa, "+10");
  await expect(balance(rosa)).toHaveText(/^Vuelto \(Cambio\):S\/ 7.50/);
  await charge(rosa, "S/ 30.00");

  await pick(rosa, "Empanada de Carne");
  await pressKeys(rosa, "10");
  await press(rosa, "Pagos");
  await press(rosa, "Tarjeta (POS)");
  await press(rosa, "Exacto");
  await press(rosa, "Boleta");
  await rosa.getByLabel("Documento del cliente").fill("20512345671");
  await rosa.getByLabel("Razón Social:").fill("Comercial Andina SAC");
  expect(await charge(rosa, "S/ 45.00")).toMatch(/^F\w{3}-000001$/);

  await pick(rosa, "Croissant");
  await pressKeys(rosa, "2");
  await press(rosa, "Pagos");
  await press(rosa, "Exacto");
  await charge(rosa, "S/ 3.60");

  await expectNews(diego, { sales: 1, breads: 108 });
  await rosa.context().setOffline(false);
  await expectNews(diego, { sales: 5, breads: 108 });
  for (const left of ["63 UND", "8.15 KG", "15 UND"]) {
    await expect(diego.getByTitle(`Stock disponible: ${left}`)).toBeVisible();
  }

  await press(diego, "Abrir Turno");
  await count(diego, { "S/ 50.00": 1 });
  await press(diego, "Confirmar Apertura de Caja");
  for (const [till, breads] of [
    [rosa, "3"],
    [diego, "5"],
  ] as const) {
    await pick(till, "Pan Francés");
    await pressKeys(till, breads);
    await press(till, "Pagos");
    await press(till, "Exacto");
  }
  const numbers = await Promise.all([charge(rosa, "S/ 1.50"), charge(diego, "S/ 2.50")]);
  expect(numbers[0]?.slice(0, 4)).not.toBe(numbers[1]?.slice(0, 4)); // each till has its series
  await expectNews(diego, { sales: 7, breads: 100 });
  await expectNews(rosa, { breads: 100 });

  await press(rosa, "Inicio");
  await rosa.getByRole("button", { name: /^Retiro \/ Entrada/ }).click();
  await rosa.getByRole("radio", { name: /^Entrada/ }).check();
  await rosa.getByLabel("Monto en Soles (S/)").fill("20");
  await press(rosa, "Confirmar Ingreso");

  await rosa.getByRole("button", { name: /^Arqueo/ }).click();
  for (const button of await rosa.getByRole("button", { name: "Coincide con el sistema" }).all()) {
    await button.click();
  }
  await rosa.getByRole("button", { name: "Contar efectivo y cerrar caja" }).first().click();
  await count(rosa, { "S/ 100.00": 1, "S/ 50.00": 1, "S/ 10.00": 1, "S/ 2.00": 1, "S/ 1.00": 1 });
  await count(rosa, { "S/ 0.50": 1, "S/ 0.20": 1 });
  await press(rosa, /^Dólares/);
  await count(rosa, { "$ 10.00": 1 });
  const closing = rosa.getByRole("dialog", { name: "Cierre de caja" });
  await expect(closing.getByText("Cuadrado", { exact: true })).toHaveCount(3); // dollars, Yape, cards
  await press(rosa, "Cerrar caja y generar Corte Z");

  const report = rosa.getByRole("dialog", { name: "Arqueo de caja (Corte Z)" });
  for (const line of [
    "Tickets Emitidos:6",
    "Efectivo:S/ 26.20",
    "Dólares ($ 8.00):S/ 30.00",
    "Yape (Digital):S/ 7.00",
    "Tarjeta (POS):S/ 45.00",
    "TOTAL VENDIDO:S/ 108.20",
    "(+) Fondo Inicial:S/ 125.00",
    "(-) Vuelto de dólares:- S/ 7.50",
    "(+) Entradas de Efectivo:+ S/ 20.00",
    "(=) Efectivo Esperado:S/ 163.70",
    "CAJA CUADRADA (S/ 0.00)",
    "(=) Efectivo Esperado:$ 10.00",
    "CAJA CUADRADA ($ 0.00)",
  ]) {
    await expect(report).toContainText(line);
  }
  await browser.close();
});

const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true }).last().click();

/** On the keys of the ticket or of the checkout. */
async function pressKeys(page: Page, digits: string): Promise<void> {
  for (const digit of digits) await press(page, digit);
}

const pick = (page: Page, product: string) =>
  page
    .getByRole("region", { name: "Productos" })
    .getByRole("button", { name: new RegExp(`^${product}`) })
    .click();

/** How many there are of each coin and bill. */
async function count(page: Page, money: Readonly<Record<string, number>>): Promise<void> {
  for (const [value, pieces] of Object.entries(money)) {
    const name = new RegExp(`cantidad de ${value.replace(/[$./]/g, "\\$&")}$`);
    await page.getByLabel(name).first().fill(String(pieces));
  }
}

const balance = (page: Page) => page.getByRole("dialog", { name: "Cobro" }).getByRole("status");

/** Answers the number on the receipt. */
async function charge(page: Page, total: string): Promise<string> {
  await press(page, "Validar");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  await expect(receipt).toContainText(`IMPORTE TOTAL:${total}`);
  const [number = ""] = (await receipt.innerText()).match(/\w{4}-\d{6}/) ?? [];
  await press(page, "Cerrar");
  return number;
}

/** What the other till sold must arrive here. */
async function expectNews(page: Page, { sales, breads }: { sales?: number; breads: number }) {
  await expect(async () => {
    await catchUp(page);
    const stock = page.getByTitle(`Stock disponible: ${breads} UND`);
    await expect(stock).toBeVisible({ timeout: 2_000 });
    if (sales) await expect(page.getByRole("button", { name: `Ventas (${sales})` })).toBeVisible();
  }).toPass();
}

/** The scanner comes last of what a till fetches for the time without a connection. */
async function everythingFetched(page: Page): Promise<void> {
  const files = () =>
    page.evaluate(() => performance.getEntriesByType("resource").map((file) => file.name));
  await expect.poll(files).toContainEqual(expect.stringContaining("zxing"));
}

async function openComputer(browser: Browser, baseURL: string, device: TestDevice): Promise<Page> {
  const context = await browser.newContext({ baseURL, viewport: { width: 1366, height: 768 } });
  const page = await context.newPage();
  await openTill(page, device);
  await waitForShop(page);
  return page;
}

/** A browser that takes a film of these codes for its camera. */
function launchWithCamera(codes: readonly string[]): Promise<Browser> {
  const film = test.info().outputPath("film.y4m");
  writeBarcodeFilm(film, codes);
  return chromium.launch({
    executablePath: findPageBrowser(),
    args: [
      "--use-fake-ui-for-media-stream",
      "--use-fake-device-for-media-stream",
      `--use-file-for-fake-video-capture=${film}`,
    ],
  });
}

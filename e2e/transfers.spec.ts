/*
 * Checks transfers of goods between stores on the screen and then in the browser's stored records,
 * because a dispatch has to change the stock and the list of transfers together. enterWorkplace
 * opens the app with a role and sample data chosen by its query; readStores reads both tables
 * back. The tests cover sending and cancelling, receiving with differences, a role that may only
 * read, and a browser killed in the middle of writing.
 */
import { expect, type Page, test } from "@playwright/test";
import type { Product } from "#core/db/records/product";
import type { StoreTransfer } from "#core/db/records/transfer";
import { announceWriting, dieWhileWriting, openBrowserOn } from "../testing/host/dyingBrowser";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { readStored } from "../testing/host/readStored";
import { readCodes } from "../testing/readCodes";

/**
 * The keys are the names of the tables that readStores asks for, so the two have to be changed
 * together.
 */
interface Stored {
  readonly products: readonly Product[];
  readonly storeTransfers: readonly StoreTransfer[];
}

const readStores = (page: Page) => readStored<Stored>(page, ["products", "storeTransfers"]);

/**
 * Gives undefined for an unknown product, which then fails the comparison instead of passing for a
 * stock of zero.
 */
const stockOf = ({ products }: Stored, id: string) =>
  products.find((product) => product.id === id)?.currentStock;

const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

const rowOf = (page: Page, number: string | RegExp) =>
  page.getByRole("table", { name: "Traslados" }).getByRole("row", { name: number });

/**
 * Leaves a new transfer with one line filled in but not sent. The filter is typed without the
 * accent and must still find "Pan francés".
 */
async function chooseBread(page: Page, quantity: string) {
  await press(page, "Nuevo traslado");
  await page.getByPlaceholder("Filtrar por nombre o categoría...").fill("pan frances");
  await press(page, "Agregar: Pan francés");
  await page.getByLabel("Cantidad de Pan francés").fill(quantity);
}

test("goods leave for the other store, and return when the dispatch is cancelled", async ({
  page,
}) => {
  await enterWorkplace(page, "rol=ADMIN&traslados&productos=36");
  await page.getByRole("button", { name: /^Traslados de Tienda/ }).click();
  await chooseBread(page, "500");
  const quantity = page.getByLabel("Cantidad de Pan francés");
  // More than the 184 in stock is kept as typed and only commented on, not cut down.
  await expect(quantity).toHaveValue("500");
  await expect(page.getByText("Solo hay 184 UND.")).toBeVisible();
  await quantity.fill("");
  // Typed key by key, so the field passes through "0." on the way; fill would set the final value
  // at once and miss what happens in between.
  await quantity.pressSequentially("0.5");
  await quantity.blur();
  await expect(quantity).toHaveValue("0.5"); // and not 5
  await expect(page.getByText("Este producto va en unidades enteras.")).toBeVisible();
  await expect(page.getByRole("button", { name: "Confirmar Envío en Tránsito" })).toBeDisabled();
  await quantity.fill("24");
  await page.getByPlaceholder("Filtrar por nombre o categoría...").fill("martillo");
  await expect(page.getByText(/Para enviar desde otra, cámbiate a ella/)).toBeVisible();
  await page.getByPlaceholder("Filtrar por nombre o categoría...").fill("");
  await expect(page.getByText("Hay 3 más: usa el buscador.")).toBeVisible();
  await readCodes(page, ["20000009"]); // a reader finds it wherever the focus is
  // Rice may go in fractions, unlike the bread, whose 0.5 was refused above.
  await page.getByLabel("Cantidad de Arroz extra").fill("");
  await page.getByLabel("Cantidad de Arroz extra").pressSequentially("0.5");
  await quantity.press("Enter"); // a barcode reader presses it, too: nothing leaves by it
  await press(page, "Confirmar Envío en Tránsito");

  const guide = page.getByRole("dialog", { name: "Guía de Traslado Interno de Mercadería" });
  await expect(guide).toContainText(/TRF-\d{4}-0006/);
  await expect(guide.getByRole("row", { name: /^Pan francés/ })).toContainText(/24\s*-$/); // nothing arrived yet
  await expect(guide.getByRole("row", { name: /^Arroz extra/ })).toContainText("0.5");
  await guide.getByRole("button", { name: "Cerrar" }).last().click();
  // 184 less the 24 sent. The goods leave the stock at dispatch, not on arrival.
  expect(stockOf(await readStores(page), "product-00000")).toBe(160);

  const row = rowOf(page, /0006/);
  await row.getByRole("button", { name: "Cancelar Envío" }).click();
  await press(page, "Anular despacho");
  await expect(row).toContainText("Despacho anulado");
  // Cancelling puts the 24 back: 160 + 24 = 184.
  expect(stockOf(await readStores(page), "product-00000")).toBe(184);
  await page.getByRole("button", { name: "En tránsito", exact: true }).click();
  await expect(row).toBeHidden();
});

test("what arrives is counted, a new product is registered, and cost and unit are asked about", async ({
  page,
}) => {
  await enterWorkplace(page, "rol=ADMIN&traslados&vista=TRANSFERS");
  await press(page, "Recibir Mercadería");
  const form = page.getByRole("dialog", { name: /^Recepción Física de Mercadería/ });
  const confirm = form.getByRole("button", { name: "Confirmar Recepción & Sumar Stock" });
  await expect(form).toContainText("Panetón de la casa no está registrado en esta tienda.");
  await expect(confirm).toBeDisabled();

  const ciabattas = form.getByLabel("Recibido: Ciabatta");
  await ciabattas.click();
  await readCodes(page, ["7750005"]); // who checks the boxes has the reader at hand
  // The scanned digits must not end up in the quantity, although that field has the focus.
  await expect(ciabattas).toHaveValue("24");

  // Zero is allowed only with an explanation in the remarks; with 5 the test goes on to register
  // the product.
  await form.getByLabel("Recibido: Panetón de la casa").fill("0");
  await expect(form).toContainText("Explique en las observaciones por qué no se recibe");
  await form.getByLabel("Recibido: Panetón de la casa").fill("5");
  await form.getByRole("button", { name: "Sí, registrarlo" }).click();
  await form.getByRole("button", { name: "Usar S/ 0.31 (traslado)" }).click();
  await form.getByLabel("Observaciones de Llegada").fill("Un panetón aplastado");

  await expect(form).toContainText("En esta tienda su código es de «Arroz extra»");
  // The transfer counts the rice in another unit than this store does, so the amount in KG has to
  // be entered before the receipt can be confirmed.
  await expect(form).toContainText("Anote cuánto es lo recibido en KG.");
  await expect(confirm).toBeDisabled();
  await form.getByLabel("En KG: Arroz extra").fill("20");
  await form.getByRole("button", { name: "Usar S/ 4.30 (traslado)" }).click();
  await confirm.click();
  await expect(form).toBeHidden();
  await expect(rowOf(page, /0005/)).toContainText("Discrepancia");
  await rowOf(page, /0005/).getByRole("button", { name: "Guía" }).click();
  const guide = page.getByRole("dialog", { name: "Guía de Traslado Interno de Mercadería" });
  // The guide keeps both amounts: 4 in the unit of the transfer and the 20 KG added to the stock.
  await expect(guide.getByRole("row", { name: /^Arroz extra/ })).toContainText("4 (20 KG)");

  const stored = await readStores(page);
  const ciabatta = stored.products.find(({ id }) => id === "product-00001");
  // The 24 received are included in the 66, and the cost is the one accepted from the transfer.
  expect(ciabatta).toMatchObject({ currentStock: 66, costPrice: 0.31 });
  const rice = stored.products.find(({ id }) => id === "product-00009");
  // Of these 23, 20 are the KG entered, not the 4 counted in the unit of the transfer.
  expect(rice).toMatchObject({ currentStock: 23, costPrice: 4.3 });
  const registered = stored.products.filter(({ name }) => name === "Panetón de la casa");
  // Looked up by name, since the id of the new product isn't known beforehand. The 5 are the ones
  // just received; the other product of that name keeps its 9.
  expect(registered.map(({ currentStock }) => currentStock).sort()).toEqual([5, 9]);
});

test("the platform's owner reads transfers and changes none", async ({ page }) => {
  await enterWorkplace(page, "rol=SUPERADMIN&traslados&vista=TRANSFERS");
  // Comparing with a list of one also proves that the row has no other button, such as one to
  // receive or cancel.
  await expect(rowOf(page, /0005/).getByRole("button")).toHaveText(["Guía"]);
  await expect(page.getByRole("button", { name: "Nuevo traslado" })).toBeHidden();
});

// More of them, each at another moment: KILLS=40 npx playwright test transfers
const kills = Number(process.env.KILLS ?? 4);
/** A dispatch is written within this time. */
const writingMs = 20;

test("a browser that dies while goods are sent has sent all of them or none", async ({
  baseURL,
}) => {
  const profile = test.info().outputPath("profile");
  const table = "storeTransfers";

  for (let kill = 1; kill <= kills; kill += 1) {
    const browser = await openBrowserOn(profile, baseURL);
    // Set up before the workplace opens, so that the writing is already being watched when the
    // dispatch is confirmed.
    await announceWriting(browser.page, table);
    await enterWorkplace(browser.page, "rol=ADMIN&vista=TRANSFERS");
    await chooseBread(browser.page, "24");
    // The press is handed over as a function, so that the helper can start it itself and time the
    // kill against the writing. The number of the round goes along with the time span.
    await dieWhileWriting(browser, { table, ms: writingMs, kill }, () =>
      press(browser.page, "Confirmar Envío en Tránsito"),
    );

    // Opened on the same profile, this browser sees just what the killed one had brought to disk.
    const reopened = await openBrowserOn(profile, baseURL);
    await reopened.page.goto("/");
    const stored = await readStores(reopened.page);
    // Each stored transfer must have taken exactly 24 from the stock: none leaves 184, one leaves
    // 160. A transfer without its deduction, or a deduction without its transfer, breaks the
    // equation.
    expect(stockOf(stored, "product-00000")).toBe(184 - 24 * stored.storeTransfers.length);
    // The next round opens the same profile, so this browser has to let go of it first.
    await reopened.context.close();
  }
});

/*
 * Follows purchase orders through the screens of a demo shop, in three tests. The first takes one
 * order from the suggested quantities to its last delivery, each step building on the one before,
 * with prices and totals that can be worked out by hand. The second answers in place of the AI
 * service and checks how its proposals change the quantities. The third looks at an order in a
 * role without the right to change it, in a browser that refuses to share files.
 */
import { readFileSync } from "node:fs";
import { expect, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

test("what will run out is ordered, and received in two deliveries of which one is dearer", async ({
  page,
  context,
}) => {
  await enterWorkplace(page, "rol=ADMIN&pedidos");
  await page.getByRole("button", { name: /^Pedidos/ }).click();
  await page.getByRole("button", { name: "Nuevo pedido" }).click();
  await page.getByLabel("Proveedor", { exact: true }).selectOption("Del Norte");

  // 4 a day, give or take 2, for 9 days: 40.667. With 10 there and 12 on their way, 2 boxes of 12 are missing.
  const rice = page.getByRole("row", { name: /Arroz/ });
  await expect(rice).toContainText(/En camino 12.*4 \/ día.*2/);
  // 40.667 less the 22 leaves 18.667, which is 1.56 boxes. Only whole boxes can be ordered, so it
  // is rounded up to 2.
  await expect(page.getByLabel("Cantidad a pedir de Arroz")).toHaveValue("2");
  const ordered = page.getByLabel("Cantidad a pedir de Arroz");
  await ordered.fill("7750001000013"); // the reader was pointed at a box
  await page.keyboard.press("Tab");
  // The form doesn't shorten or clear the number. It keeps what was typed and objects when the
  // draft is saved.
  await expect(ordered).toHaveValue("7750001000013");
  await page.getByRole("button", { name: "Guardar borrador" }).click();
  await expect(page.getByText(/^Arroz.*: La cantidad es muy alta: puede ser/)).toBeVisible();
  await ordered.fill("4");
  await page.getByLabel("Cantidad a pedir de Fideos").fill("");
  // Four boxes of rice at 25.42 and one of oil at 73.22 make 174.90, and 425.10 more would make
  // 600.00. This is a hint and no barrier: the draft is saved right after it.
  await expect(page.getByText(/No llega al pedido mínimo.*faltan S\/ 425.10/)).toBeVisible();
  await page.getByRole("button", { name: "Guardar borrador" }).click();
  await expect(page.getByRole("heading", { name: "OC-000002" })).toBeVisible();
  // Pressed twice on purpose. The second click must not push the order a step further: it is still
  // a request for a quotation, and it can still be confirmed.
  await page.getByRole("button", { name: "Pedir presupuesto" }).dblclick();
  await expect(page.getByText("Documento: Solicitud de presupuesto")).toBeVisible();
  const confirm = page.getByRole("button", { name: "Confirmar orden de compra" });
  await expect(confirm).toBeEnabled();
  await expect(page.getByRole("button", { name: "Marcar como enviada" })).toBeVisible();
  // Confirmed straight after typing, with no saving in between. The note must be kept although the
  // field is locked from then on.
  await page.getByLabel("Notas").fill("Antes de las 10");
  await confirm.click();
  await expect(page.getByLabel("Notas")).toBeDisabled();
  await expect(page.getByLabel("Notas")).toHaveValue("Antes de las 10");
  await page.getByRole("button", { name: "Cancelar pedido" }).click();
  const question = page.getByRole("dialog", { name: "¿Cancelar el pedido OC-000002?" });
  // Going back must leave the order as it was, still a purchase order.
  await question.getByRole("button", { name: "Volver" }).click();
  await expect(page.getByText("Orden de compra", { exact: true })).toBeVisible();

  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "Descargar PDF" }).click();
  const file = await download;
  expect(file.suggestedFilename()).toBe("orden_compra_OC-000002.pdf");
  // Read as latin1, each byte becomes one character, so a PDF can be searched like a text. The
  // search stops before the ñ, so it doesn't depend on how that letter is written in the file.
  expect(readFileSync(await file.path(), "latin1")).toContain("Arroz Coste");
  const chat = await page.getByRole("link", { name: "WhatsApp" }).getAttribute("href");
  // Without a link the text is empty and the match fails. The s flag lets the dot run across line
  // breaks, from the greeting to the line with the rice.
  expect(decodeURIComponent(chat ?? "")).toMatch(
    /51987654321\?text=Hola Carmen, .*\n- 4 Caja x 12 Arroz Costeño 1 kg\n/s,
  );

  // The network stays off until the end of the test, so both deliveries are received without it.
  await context.setOffline(true);
  await page.getByRole("button", { name: "Recibir pedido" }).click();
  const truck = page.getByRole("dialog", { name: "Recibir OC-000002" });
  // One more than the 4 boxes ordered. It can't be registered, however the rest is filled in.
  await truck.getByLabel("Llegó de Arroz").fill("5");
  await expect(truck.getByText("Solo falta que llegue 4.")).toBeVisible();
  await expect(truck.getByRole("button", { name: "Registrar recepción" })).toBeDisabled();
  await truck.getByLabel("Llegó de Arroz").fill("2");
  await truck.getByLabel("Precio de Arroz").fill("26,20");
  // 26.20 is 0.78 more than 25.42, and that is 3.1%. The button below then says that the dearer
  // invoice is accepted.
  await expect(truck.getByRole("status")).toContainText(
    "S/ 26.20 contra S/ 25.42 del pedido (+3.1 %)",
  );
  // The oil has not come. It stays open for the second delivery.
  await truck.getByLabel("Llegó de Aceite").fill("0");
  const register = truck.getByRole("button", { name: "Registrar con la factura más alta" });
  await register.click();
  await expect(truck.getByRole("alert")).toHaveText("Escribe el número de factura o guía.");
  // Two boxes at 26.20 are 52.40, and with 18% IGV 61.83.
  await expect(truck).toContainText("Total con IGV: S/ 61.83");
  await truck.getByLabel("Factura o guía *").fill("gr-77");
  await register.click();
  await expect(truck).toBeHidden();
  await expect(page.getByText("Recibida parcial")).toBeVisible();
  // The same locator as at the beginning. It is looked up anew each time, so it finds the row that
  // is on the screen now.
  await expect(rice).toContainText("34"); // 10 and two boxes

  await page.getByRole("button", { name: "Recibir pedido" }).click();
  // Rice still lacks two boxes and the oil has not come at all, so both are asked for again.
  await expect(truck.getByRole("row")).toHaveCount(3);
  // The number of the first delivery in another spelling. Capitals and leading zeros make no
  // difference, so "gr-77" and "GR-00077" are the same document.
  await truck.getByLabel("Factura o guía *").fill("GR-00077");
  await expect(truck).toContainText(/Esta factura ya se registró el .* por S\/ 61.83/);
  await truck.getByLabel("Factura o guía *").fill("f001-78");
  await expect(truck).not.toContainText("Esta factura ya se registró");
  // Another number ends the first warning but brings a second one: these products already came
  // with a delivery note, so this may be the invoice for the same goods.
  await expect(truck).toContainText("ya trajo estos productos sin factura, con GR-77");
  // This one has the IGV in its prices: as dear as ordered, and no centimo is added.
  await truck.getByLabel("Precios sin IGV").uncheck();
  // 25.42 with 18% IGV is 29.9956, shown as 30.00.
  await expect(truck.getByLabel("Precio de Arroz")).toHaveValue("30.00");
  await truck.getByLabel("Precio de Arroz").fill("30.01");
  // Two boxes at 30.01 and the oil make 146.42. Divided by 1.18 that is 124.08.
  await expect(truck).toContainText("Total con IGV: S/ 146.42"); // with a box of oil for 86.40
  await expect(truck).toContainText("(sin IGV): S/ 124.08");
  // The button has its plain name again: one centimo more per box doesn't count as a dearer
  // invoice.
  await truck.getByRole("button", { name: "Registrar recepción" }).click();
  await expect(page.getByText("Recibida", { exact: true })).toBeVisible();
  await expect(page.getByRole("button", { name: "Recibir pedido" })).toBeHidden();

  await page.getByRole("button", { name: "Pedidos", exact: true }).click();
  // Exact, because "Recibida parcial" begins with the same word.
  await page.getByRole("button", { name: "Recibida", exact: true }).click();
  const orders = page.getByRole("table", { name: "Pedidos" });
  await expect(orders.getByRole("row")).toHaveCount(2);

  // An order at the end of a long list opens at its beginning.
  await page.setViewportSize({ width: 1366, height: 240 });
  // The wheel turns whatever is under the mouse, so the mouse has to be over the list first.
  await orders.hover();
  await page.mouse.wheel(0, 1000);
  // Makes sure that the list has really moved. Otherwise the check after opening the order would
  // prove nothing.
  await expect(page.getByRole("heading", { name: "Pedidos" })).not.toBeInViewport();
  await orders.getByRole("button", { name: "OC-000002" }).click();
  await expect(page.getByRole("heading", { name: "OC-000002" })).toBeInViewport();
});

test("a model's proposals are taken one by one, and people are told when there is none", async ({
  page,
}) => {
  await enterWorkplace(page, "rol=ADMIN&pedidos&vista=PURCHASE_ORDERS");
  await page.getByRole("button", { name: "Nuevo pedido" }).click();
  await page.getByLabel("Proveedor", { exact: true }).selectOption("Del Norte");
  // Can be called again in the middle of the test: Playwright asks the route that was added last
  // first, so a new answer replaces the one before.
  const answerWith = (status: number, json: object) =>
    page.route("**/api/ai/reorder-review", (route) => route.fulfill({ status, json }));
  const review = page.getByRole("button", { name: "Revisar con IA" });

  await answerWith(503, { ok: false, code: "AI_NOT_CONFIGURED" });
  await review.click();
  await expect(page.getByText("La revisión con IA no está disponible todavía.")).toBeVisible();

  // By what is needed most: noodles, rice, oil, and the others as they sell.
  const change = (ref: number, deltaPacks: number) => ({
    ref,
    deltaPacks,
    reason: "Viene feriado",
  });
  await answerWith(200, { ok: true, adjustments: [change(0, -5), change(1, 3), change(2, 1)] });
  const asked = page.waitForRequest("**/api/ai/reorder-review");
  await review.click();
  // Neither the product nor the supplier may be named in what is sent. The numbers in ref are what
  // ties the answer to the rows.
  expect((await asked).postData()).not.toMatch(/Arroz|norte/i);
  await expect(page.getByText("3 ajustes propuestos")).toBeVisible();
  // Taken alone, the proposal changes only its own row: five packs fewer leave the noodles at 0.
  // The other two stay open.
  await page.getByRole("button", { name: "Aceptar el ajuste de Fideos" }).click();
  await expect(page.getByLabel("Cantidad a pedir de Fideos")).toHaveValue("0");
  await page.getByRole("button", { name: "Descartar el ajuste de Aceite" }).click();
  await expect(page.getByRole("listitem").filter({ hasText: "Arroz" })).toContainText("+3 (2 a 5)");
  // Takes what is still open, and that is the rice: 2 + 3 = 5. The oil was turned down before and
  // must stay at 1.
  await page.getByRole("button", { name: "Aceptar todos" }).click();
  await expect(page.getByLabel("Cantidad a pedir de Arroz")).toHaveValue("5");
  await expect(page.getByLabel("Cantidad a pedir de Aceite")).toHaveValue("1");

  await answerWith(200, { ok: true, adjustments: [] });
  await review.click();
  // An empty list is a valid answer. People have to be told so, or it would look as if the press
  // had done nothing.
  await expect(page.getByText(/no propone cambios: el sugerido de 5 productos/)).toBeVisible();

  await page.getByRole("button", { name: "Pedidos", exact: true }).click();
  const question = page.getByRole("dialog", { name: "¿Salir sin guardar?" });
  // Cancelling the question keeps the page and the unsaved quantities; only the second answer
  // leaves them behind.
  await question.getByRole("button", { name: "Cancelar" }).click();
  await expect(page.getByLabel("Cantidad a pedir de Arroz")).toHaveValue("5");
  await page.getByRole("button", { name: "Pedidos", exact: true }).click();
  await question.getByRole("button", { name: "Salir sin guardar" }).click();
  await expect(page.getByRole("table", { name: "Pedidos" })).toBeVisible();
  await expect(question).toBeHidden();
});

test("who only looks changes no order, and gets its document also where the browser won't share", async ({
  page,
}) => {
  // Added before the page is opened, so the replaced functions are there when the app first asks
  // for them.
  await page.addInitScript(() => {
    // As browsers do when the press is a few seconds old.
    const refuse = () => Promise.reject(new DOMException("Too late", "NotAllowedError"));
    Object.assign(navigator, { canShare: () => true, share: refuse });
  });
  await enterWorkplace(page, "rol=SUPERADMIN&pedidos&vista=PURCHASE_ORDERS");
  await page.getByRole("button", { name: "OC-000001" }).click();
  // The app is told that sharing is possible and is then refused. The document has to come as a
  // download in its place.
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "Compartir" }).click();
  expect((await download).suggestedFilename()).toBe("orden_compra_OC-000001.pdf");
  // Looked for before the hidden ones: a button also counts as hidden while the page isn't drawn
  // yet.
  await expect(page.getByRole("button", { name: "Exportar a Excel" })).toBeEnabled();
  for (const name of ["Recibir pedido", "Cancelar pedido"]) {
    await expect(page.getByRole("button", { name })).toBeHidden();
  }
  await page.getByRole("button", { name: "Pedidos", exact: true }).click();
  await expect(page.getByRole("table", { name: "Pedidos" })).toBeVisible();
  await expect(page.getByRole("button", { name: "Nuevo pedido" })).toBeHidden();
});

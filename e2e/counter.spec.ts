import { type BrowserContext, expect, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { readCodes } from "../testing/readCodes";

const bread = "7751234567892"; // S/ 0.30

/** The counter as it opened, with nothing else to reach. */
async function openCounter(page: Page, context: BrowserContext, settings = "turno") {
  await enterWorkplace(page, `vista=POS&ventas=0&${settings}`);
  await expect(page.getByRole("heading", { name: "Ticket vacio" })).toBeVisible();
  await context.setOffline(true);
}

const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true }).last().click();
const ticket = (page: Page) => page.getByRole("region", { name: "Ticket de Venta" });
const checkout = (page: Page) => page.getByRole("dialog", { name: "Cobro" });
const receipt = (page: Page) => page.getByRole("dialog", { name: "Vista previa de impresión" });

test("rung up by reader, touch, weight and package, discounted, paid in cash", async ({
  page,
  context,
}) => {
  await openCounter(page, context);
  await readCodes(page, [bread]);
  await press(page, "1");
  await press(page, "2");
  await page.getByRole("button", { name: /^Empanada de carne/ }).click();
  await page.getByRole("button", { name: /^Queso fresco/ }).click();
  await page.getByRole("dialog").getByRole("button", { name: "1/2 kg" }).click();
  await press(page, "Agregar");
  await press(page, /^Six pack x6/);
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 39.10");
  await expect(ticket(page).getByText("Impuestos")).toContainText("S/ 5.97");
  await press(page, /^Pagos/);
  await expect(checkout(page).getByText("IGV (18%): S/ 5.97")).toBeVisible();
  await page.keyboard.press("Escape");

  await press(page, "Desc.");
  const discount = page.getByLabel("Descuento general al ticket (S/)");
  await discount.fill("1,200");
  await page.keyboard.press("Enter");
  await expect(discount).toHaveAccessibleDescription("Escribe los miles sin coma: 1200.");
  await discount.fill("1,10");
  await page.keyboard.press("Enter");
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 38.00");
  await expect(ticket(page).getByText("Descuento:")).toHaveText("Descuento:- S/ 1.10");

  await press(page, /^Pagos/);
  await press(page, "+50");
  await expect(checkout(page).getByRole("status")).toHaveText("Vuelto (Cambio):S/ 12.00");
  await press(page, "Validar");
  await expect(receipt(page)).toContainText("B001-000001");
  await expect(receipt(page)).toContainText("S/ 38.00");
  await press(page, "Cerrar");
  await expect(ticket(page)).toContainText("Ticket vacio");
  await expect(page.getByRole("button", { name: /^Pan francés/ })).toContainText("172");
});

test("keyboard and reader alone are enough, and a code read by mistake pays nothing", async ({
  page,
  context,
}) => {
  await openCounter(page, context);
  await page.keyboard.press("F2");
  await page.keyboard.type("croissant", { delay: 100 });
  await page.keyboard.press("Enter");
  await readCodes(page, [bread]);
  await page.keyboard.type("24", { delay: 100 });
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 10.20");
  await page.keyboard.press("Enter"); // until here Backspace corrects the quantity
  await page.keyboard.press("Backspace");
  await expect(page.getByText("Producto quitado: Pan francés")).toBeVisible();

  await page.keyboard.press("F9");
  await page.keyboard.type("5", { delay: 100 });
  await readCodes(page, [bread]);
  await expect(checkout(page).getByRole("status")).toHaveText("Vuelto (Cambio):S/ 2.00");
  await page.keyboard.press("Enter");
  await expect(receipt(page)).toContainText("Croissant");
  await page.keyboard.press("Escape");
  await readCodes(page, [bread]);
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 0.30");
});

test("payments are mixed, and a card gives no change", async ({ page, context }) => {
  await openCounter(page, context);
  await press(page, /^Caja x24/);
  await press(page, /^Pagos/);
  await press(page, "2");
  await press(page, "0");
  await press(page, "Yape / Plin");
  await press(page, "3");
  await press(page, "0");
  await press(page, "Tarjeta (POS)");
  await expect(checkout(page).getByRole("listitem")).toHaveText([
    "EfectivoS/ 20.00",
    "Yape / PlinS/ 30.00",
    "Tarjeta POSS/ 22.00",
  ]);
  await press(page, "9");
  await press(page, "9");
  await press(page, "Validar");
  await expect(checkout(page).getByRole("alert")).toHaveText(
    "El vuelto solo puede salir del efectivo",
  );
  await press(page, "Exacto");
  await press(page, "Validar");
  await expect(receipt(page)).toContainText("MIXTO (3)");
});

test("a customer pays in dollars", async ({ page, context }) => {
  await openCounter(page, context, "turno&dolares");
  await press(page, /^Caja x24/);
  await press(page, /^Pagos/);
  await page.getByRole("radio", { name: "Dólares ($ USD)" }).check();
  await expect(checkout(page).getByText("Equivalente:")).toHaveText(
    "Equivalente: S/ 72.00 PEN (TC: S/ 3.75)",
  );
  await press(page, "+20");
  await expect(checkout(page).getByRole("status")).toHaveText(
    "Vuelto (Cambio):S/ 3.00≈ $ 0.80 USD",
  );
  await press(page, "+50");
  await expect(checkout(page)).toContainText(
    "En la caja hay S/ 100.00: no alcanza para dar S/ 190.50 de vuelto.",
  );
  await press(page, "Validar");
  await expect(receipt(page)).toContainText("S/ 72.00");
  await receipt(page).getByRole("button", { name: "Cerrar", exact: true }).last().click();

  await press(page, /^Unidad/);
  await press(page, /^Pagos/);
  await page.getByRole("radio", { name: "Dólares ($ USD)" }).check();
  await press(page, "Transferencia / Zelle");
  await press(page, "Validar");
  await expect(receipt(page)).toContainText("Transferencia Bancaria");
  await receipt(page).getByRole("button", { name: "Cerrar", exact: true }).last().click();

  // The first one came by transfer, too.
  await context.setOffline(false); // the other module's files may not be here yet
  await press(page, "Atrás");
  await press(page, /^Arqueo/);
  await press(page, "Cambiar el método de pago de B001-000001");
  const correcting = page.getByRole("dialog", { name: "Corregir Método de Pago" });
  await correcting.getByLabel("Transferencia").check();
  await correcting.getByLabel("Motivo Obligatorio del Cambio *").fill("Llegó por Zelle");
  await press(page, "Confirmar Corrección");
  await expect(page.getByRole("row", { name: "B001-000001" })).toContainText("Transferencia");
});

test("a factura needs a RUC that exists", async ({ page, context }) => {
  await openCounter(page, context);
  await press(page, /^Unidad/);
  await press(page, /^Pagos/);
  await press(page, "Exacto");
  await checkout(page).getByRole("button", { name: "Cliente" }).click();
  const known = checkout(page).getByLabel(/^Seleccionar Cliente/);
  await known.selectOption("BODEGA EL SOL SAC");
  await expect(checkout(page).getByRole("button", { name: "Factura (RUC)" })).toBeVisible();
  await known.selectOption("-- Público General / Manual --");
  const ruc = checkout(page).getByLabel("Documento del cliente");
  await ruc.pressSequentially("20-512345678");
  await checkout(page).getByLabel("Razón Social:").fill("Comercial Andina SAC");
  await press(page, "Validar");
  await expect(checkout(page).getByRole("alert")).toHaveText(
    "RUC invalido: el digito verificador no corresponde.",
  );
  await ruc.fill("20512345671");
  await press(page, "Validar");
  await expect(receipt(page)).toContainText("F001-000001");
  await expect(receipt(page)).toContainText("20512345671");
});

test("the keys on the screen write what was touched last: a document, then the cash", async ({
  page,
  context,
}) => {
  await openCounter(page, context);
  await press(page, /^Empanada de carne/);
  await press(page, /^Pagos/);
  await checkout(page).getByRole("button", { name: "Cliente" }).click();
  for (const digit of "4587963") await press(page, digit);
  await page.keyboard.press("2");
  await press(page, "9"); // no DNI has nine digits
  await expect(checkout(page).getByLabel("Documento del cliente")).toHaveValue("45879632");
  await expect(checkout(page).getByRole("status")).toHaveText("Falta cubrir:S/ 4.50");

  await press(page, /^Efectivo S/);
  await press(page, "5");
  await expect(checkout(page).getByRole("status")).toHaveText("Vuelto (Cambio):S/ 0.50");
  await press(page, "Validar");
  await expect(receipt(page)).toContainText("45879632");
});

test("a store without electronic documents offers none", async ({ page, context }) => {
  await openCounter(page, context, "turno&notas");
  await press(page, /^Unidad/);
  await press(page, /^Pagos/);
  await expect(checkout(page).getByRole("button", { name: "Nota de venta" })).toBeDisabled();
  await press(page, "Exacto");
  await press(page, "Validar");
  await expect(receipt(page)).toContainText("N001-000001");
});

test("two quick presses charge once, and what another till sells meanwhile changes no payment", async ({
  page,
  context,
}) => {
  await enterWorkplace(page, "vista=POS&ventas=0&turno");
  await press(page, /^Unidad/);
  await press(page, /^Pagos/);
  await press(page, "2");
  await press(page, "0");

  const other = await context.newPage();
  await other.goto("/");
  await press(other, /^Punto de Venta/);
  await press(other, /^Unidad/);
  await press(other, /^Pagos/);
  await press(other, "Exacto");
  await checkout(other).getByRole("button", { name: "Validar" }).dblclick();
  await expect(receipt(other)).toContainText("B001-000001");

  await expect(page.getByTitle("Stock disponible: 24 UND")).toBeAttached();
  await expect(checkout(page).getByRole("status")).toHaveText("Vuelto (Cambio):S/ 16.50");
  await press(page, "Validar");
  await expect(receipt(page)).toContainText("B001-000002");
});

test("what the store lacks is said before the customer pays, and a refused sale loses neither ticket nor payment", async ({
  page,
  context,
}) => {
  await enterWorkplace(page, "vista=POS&ventas=0&turno&bloquear");
  await page.getByRole("button", { name: /^Café americano/ }).click(); // there is none
  const shortage = page.getByText(/^Stock insuficiente para "Café americano"/);
  await expect(shortage).toBeVisible();
  await expect(shortage).toBeHidden();
  for (const charge of [() => press(page, /^Pagos/), () => page.keyboard.press("F9")]) {
    await charge();
    await expect(shortage).toBeVisible();
    await expect(checkout(page)).toBeHidden();
    await expect(shortage).toBeHidden();
  }
  await press(page, "Quitar articulo");

  // The last ones are sold in another window while this customer pays.
  await page.getByRole("button", { name: /^Empanada de carne/ }).click();
  for (const key of ["1", "2"]) await press(page, key);
  await press(page, /^Pagos/);
  for (const key of ["6", "0"]) await press(page, key);
  const other = await context.newPage();
  await other.goto("/");
  await press(other, /^Punto de Venta/);
  await other.getByRole("button", { name: /^Empanada de carne/ }).click();
  await press(other, /^Pagos/);
  await press(other, "Exacto");
  await press(other, "Validar");
  await expect(receipt(other)).toBeVisible();

  await press(page, "Validar");
  await expect(checkout(page).getByRole("alert")).toHaveText(/^Error al registrar venta: .*stock/i);
  await expect(checkout(page).getByRole("status")).toHaveText("Vuelto (Cambio):S/ 6.00");
  await press(page, "Atrás");
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 54.00");
});

test("whoever lost the page during a charge learns that the sale is stored", async ({ page }) => {
  await enterWorkplace(page, "vista=POS&ventas=0&turno");
  await press(page, /^Unidad/);
  await press(page, /^Pagos/);
  await press(page, "Exacto");
  await press(page, "Validar");
  await expect(receipt(page)).toBeVisible();

  await page.reload();
  const lastSale = ticket(page).getByText(
    /^La última venta quedó registrada: B001-000001 por S\/ 3.50/,
  );
  await expect(lastSale).toBeVisible();
  await press(page, "Ver recibo");
  await expect(receipt(page)).toContainText("B001-000001");
  await press(page, "Cerrar");
  await press(page, /^Unidad/);
  await press(page, "Vaciar ticket");
  await expect(ticket(page)).toContainText("Ticket vacio");
  await expect(lastSale).toHaveCount(0);
});

test("a ticket of several products is emptied in two steps, and not by a double tap", async ({
  page,
  context,
}) => {
  await openCounter(page, context);
  await readCodes(page, [bread]);
  await press(page, /^Unidad/);
  await page.getByRole("button", { name: "Vaciar ticket", exact: true }).dblclick();
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 3.80");
  await press(page, "Vaciar ticket");
  await press(page, "Confirmar vaciar ticket");
  await expect(ticket(page)).toContainText("Ticket vacio");
});

test("selling below cost is asked about", async ({ page, context }) => {
  await openCounter(page, context);
  await readCodes(page, [bread]);
  await press(page, "Desc.");
  await page.keyboard.type("80", { delay: 150 });
  await page.getByRole("radio", { name: "Porcentaje (%)" }).click();
  await page.keyboard.type("100", { delay: 150 });
  await expect(page.getByRole("alert")).toHaveText(
    "El descuento no puede dejar el ticket en S/ 0.00. Baja el descuento para poder aplicarlo.",
  );
  await page.getByLabel("Descuento (%)").fill("80");
  await press(page, "Aplicar");
  const warning = page.getByRole("dialog", { name: "Vendes por debajo del costo" });
  await expect(warning).toContainText("Pan francés- S/ 0.06");
  await press(page, "Sí, aceptar");
  await expect(ticket(page).getByText("Total:")).toHaveText("Total:S/ 0.06");
});

test("without a shift one is asked for, and who only looks on can't charge", async ({
  page,
  context,
}) => {
  await enterWorkplace(page, "vista=POS");
  await expect(ticket(page)).toContainText("Ticket vacio");
  await readCodes(page, [bread]);
  await press(page, /^Pagos/);
  const opening = page.getByRole("dialog", { name: "Control de Efectivo - Apertura de Turno" });
  await opening.getByRole("button", { name: "Confirmar Apertura de Caja" }).click();
  await expect(opening).toBeHidden();
  await expect(checkout(page)).toBeVisible();

  await openCounter(page, context, "rol=SUPERADMIN&turno");
  await readCodes(page, [bread]);
  await expect(page.getByRole("button", { name: "Bloqueado" })).toBeDisabled();
});

test("a phone sends people elsewhere", async ({ browser }) => {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  });
  const page = await context.newPage();
  await enterWorkplace(page, "modulos=POS,RECEPTION&vista=POS&turno");
  await press(page, "Omitir");
  await expect(page.getByText("Cobrar se hace en tablet o PC")).toBeVisible();
  await expect(page.getByRole("button", { name: "Ventas del día" })).toHaveCount(0); // she may not see them
  await press(page, "Volver a las aplicaciones");
  await expect(page.getByRole("heading", { name: "Hola, Rosa" })).toBeVisible();
  await page.goBack();
  await press(page, "Recepción de mercadería");
  await expect(page.getByRole("heading", { name: /^Recepción/ }).first()).toBeVisible();

  await enterWorkplace(page, "modulos=CRM&fiados&vista=FIADOS"); // no shift could be opened for a new one
  await press(page, "Omitir");
  await expect(page.getByRole("button", { name: "Historial", exact: true })).toBeVisible();
  await expect(page.getByRole("button", { name: "Nuevo fiado" })).toHaveCount(0);
  await page
    .getByRole("button", { name: /^Abonar a la cuenta/ })
    .first()
    .click();
  const confirm = page.getByRole("button", { name: "Confirmar abono" });
  await expect(confirm).toBeEnabled();
  await page.getByRole("radio", { name: "Efectivo" }).check();
  await expect(page.getByText(/^Sin turno abierto solo se puede cobrar/)).toBeVisible();
  await expect(confirm).toBeDisabled();
  await press(page, "Cancelar");
  await press(page, "Historial");
  await page.getByLabel("Cliente del historial").selectOption({ label: "Café Barranco" });
  await press(page, "Devolver dinero");
  await expect(page.getByRole("radio", { name: "Yape / Plin" })).toBeChecked();
  const needsDrawer = page.getByText("Abra un turno de caja para devolver efectivo.");
  await expect(needsDrawer).toHaveCount(0);
  await page.getByRole("radio", { name: "Efectivo" }).check();
  await expect(needsDrawer).toBeVisible();
  await expect(page.getByRole("button", { name: "Confirmar devolución" })).toBeDisabled();
  await context.close();
});

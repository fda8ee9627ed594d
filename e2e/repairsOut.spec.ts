import { expect, type Page, test } from "@playwright/test";
import { currentVoidCode } from "#access/approvals/voidCode";
import type { Customer } from "#core/db/records/customer";
import type { Product } from "#core/db/records/product";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { readStored } from "../testing/host/readStored";
import { codeOfElena } from "../testing/pages/debts";

interface Stored {
  customers: Customer[];
  products: Product[];
  serviceOrders: ServiceOrder[];
}

const workshop =
  "modulos=POS,FIADOS,SHIFT_AUDIT,SERVICE_ORDERS&turno&fiados&ventas=0&reparaciones=0&vista=SERVICE_ORDERS";
const asAdministrator = "rol=ADMIN&turno&ventas=0&reparaciones=0&vista=SERVICE_ORDERS";

const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true }).click();

/** Enters with the settings, where the customer of a repair that is ready leaves an amount. */
async function leaveMoney(page: Page, settings: string, amount: string): Promise<void> {
  await enterWorkplace(page, settings);
  await press(page, /OS01-000004/);
  await press(page, "Dinero a cuenta");
  await page.getByLabel("Monto").fill(amount);
  await press(page, "Registrar");
}

test("the drawer buys a part, half is paid by card and the rest later, and the device comes back", async ({
  page,
}) => {
  await enterWorkplace(page, workshop);
  await press(page, /OS01-000001/);

  await press(page, "Agregar línea");
  const editor = page.getByRole("dialog", { name: "Agregar línea" });
  await editor.getByRole("button", { name: "Repuesto comprado afuera" }).click();
  await editor.getByLabel(/^Descripción/).fill("Marco");
  await editor.getByLabel("Precio unitario (S/)").fill("30");
  await editor.getByLabel(/^Costo unitario/).fill("12,5");
  await editor.getByRole("button", { name: "Caja", exact: true }).click();
  await editor
    .getByLabel("Código del administrador")
    .fill(await currentVoidCode(codeOfElena.voidCodeSecret));
  await editor.getByRole("button", { name: "Guardar línea" }).click();
  const lines = page.getByRole("list", { name: "Líneas" });
  const line = (name: string) => lines.getByRole("listitem").filter({ hasText: name });
  await expect(line("Marco")).toContainText("Pagado con caja S/ 12.50");

  await press(page, "Descuento");
  const discounts = page.getByRole("dialog", { name: "Descuento" });
  await discounts.getByLabel(/^Descuento general a la orden/).fill("27");
  await discounts.getByRole("button", { name: "Aplicar" }).click();
  await expect(page.getByText("Falta cobrar").locator("..")).toContainText("S/ 243.00");

  // Half of it by card. The phone stays: there is still something to pay.
  await press(page, "Cobrar");
  const charge = page.getByRole("dialog", { name: "Cobrar" });
  await charge.getByLabel("Pantalla Samsung A54").uncheck();
  await expect(charge.getByText("El cliente se lleva el equipo ahora")).toBeHidden();
  await charge.getByRole("button", { name: "Cobrar S/ 81.00" }).click();
  await press(page, "Tarjeta (POS)");
  await press(page, "Exacto");
  await press(page, "Validar");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  await expect(receipt).toContainText("Orden OS01-000001");
  await receipt.getByRole("button", { name: "Cerrar", exact: true }).last().click();
  await expect(line("Marco")).toContainText("Cobrada");

  // She owes the rest, and takes the phone along.
  await press(page, "Cobrar");
  await charge.getByLabel("El cliente se lleva el equipo ahora").check();
  await charge.getByRole("button", { name: "Fiar" }).click();
  await expect(receipt).toContainText("VENTA AL CRÉDITO");
  await receipt.getByRole("button", { name: "Cerrar", exact: true }).last().click();
  const record = page.getByRole("dialog", { name: "Constancia de entrega" });
  await expect(record).toContainText("- Marco");
  await page.keyboard.press("Escape");
  await expect(page.getByText("Carla Núñez todavía debe S/ 162.00 de esta orden.")).toBeVisible();

  const tables = ["customers", "products", "serviceOrders"] as const;
  const stored = await readStored<Stored>(page, tables);
  const inShop = <Row extends { id: string }>(rows: readonly Row[], id: string) =>
    rows.find((row) => row.id === id);
  expect(inShop(stored.serviceOrders, "received")).toMatchObject({ status: "ENTREGADO" });
  expect(inShop(stored.products, "screen-a54")).toMatchObject({ currentStock: 2 });
  expect(inShop(stored.customers, "carla")).toMatchObject({ currentBalance: 162 });

  // She pays it before she has left the shop.
  await press(page, "Cobrar saldo");
  await page.getByLabel("Yape / Plin").check();
  await press(page, "Confirmar abono");
  await expect(page.getByText("Carla Núñez todavía debe")).toBeHidden();

  // Three weeks later the screen flickers again.
  await press(page, "Reingreso por garantía");
  const reentry = page.getByRole("dialog", { name: "Reingreso por garantía" });
  await reentry.getByLabel("Falla que cuenta el cliente").fill("Parpadea");
  await reentry.getByRole("button", { name: "Crear reingreso" }).click();
  await expect(page.getByRole("heading", { name: "OS01-000007" })).toBeVisible();
  await expect(line("Garantía: Cambio de pantalla")).toContainText("S/ 0.00");

  await press(page, "Área administrativa");
  await press(page, /^Arqueo/);
  const sum = (label: string) => page.getByText(label, { exact: true }).locator("..");
  await expect(sum("Total esperado")).toContainText("S/ 87.50");
  await expect(sum("Repuesto orden OS01-000001: Marco")).toContainText("- S/ 12.50");
  await page
    .getByRole("row", { name: /81\.00/ })
    .getByRole("button")
    .first()
    .click();
  await expect(page.getByRole("region", { name: "Repuestos comprados afuera" })).toContainText(
    "Pagado con caja S/ 12.50",
  );
});

test("who left money before pays only the rest, and owes nothing", async ({ page }) => {
  await leaveMoney(page, workshop, "20");
  const sum = (label: string) => page.getByText(label, { exact: true }).locator("..");
  await expect(sum("Falta cobrar")).toContainText("S/ 25.00");

  await press(page, "Cobrar");
  await press(page, "Cobrar S/ 25.00");
  const rest = page.getByRole("dialog", { name: "Cobrar saldo" });
  await rest.getByRole("button", { name: "Cobrar S/ 25.00" }).click();
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  await expect(receipt).toContainText("S/ 45.00");
  await receipt.getByRole("button", { name: "Cerrar", exact: true }).last().click();
  await expect(page.getByRole("dialog", { name: "Constancia de entrega" })).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(sum("Cobrado")).toContainText("S/ 45.00");
  await expect(page.getByText("todavía debe")).toBeHidden();
});

test("what the customer left also pays a second time, after the sale of a delivered device was voided", async ({
  page,
}) => {
  await leaveMoney(page, asAdministrator, "45");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  await press(page, "Cobrar");
  await press(page, "Usar lo que dejó");
  await receipt.getByRole("button", { name: "Cerrar", exact: true }).last().click();
  await expect(page.getByRole("dialog", { name: "Constancia de entrega" })).toBeVisible();
  await page.keyboard.press("Escape");

  await press(page, "Área administrativa");
  await press(page, /^Ventas Historial/);
  await press(page, /^Más acciones para N001-/);
  await page.getByText(/^Anular/).click();
  await expect(page.getByText("ya pagó de este fiado queda a su favor")).toBeVisible();
  await press(page, "Confirmar Anulación");
  await expect(page.getByRole("dialog")).toBeHidden();
  await press(page, "Área administrativa");
  await press(page, /^Servicio técnico/);
  await press(page, "Cerradas");
  await press(page, /OS01-000004/);
  await press(page, "Cobrar");
  await press(page, "Usar lo que dejó");
  await expect(receipt).toContainText("S/ 45.00");
});

test("what the customer left beyond a price that was corrected stays his, and the till says so", async ({
  page,
}) => {
  await leaveMoney(page, asAdministrator, "45");
  await press(page, /^Corregir/);
  await page.getByLabel("Precio unitario (S/)").fill("25");
  await press(page, "Guardar línea");
  await press(page, "Cobrar");
  await expect(page.getByText("Quedan S/ 20.00 a su favor en Fiados.")).toBeVisible();
  await press(page, "Usar lo que dejó");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  await expect(receipt).toContainText("tiene S/ 20.00 a su favor en Fiados.");
});

test("who left money and needs a factura gets it back first, and pays all of it then", async ({
  page,
}) => {
  await leaveMoney(page, asAdministrator, "20");
  await press(page, "Cobrar");
  await expect(page.getByText("se descuenta, y sale una nota de venta")).toBeVisible();
  await press(page, "Ir a Fiados");
  await press(page, "Historial");
  await page.getByLabel("Cliente").selectOption({ index: 1 });
  const voidPayment = page.getByRole("button", { name: "Anular Abono en efectivo" });
  await expect(voidPayment).toBeVisible();
  await press(page, "Devolver dinero");
  await press(page, "Confirmar devolución");
  await expect(page.getByText("Devolución en efectivo")).toBeVisible();
  await expect(voidPayment).toBeHidden(); // it would pay the same money out again
  await press(page, "Área administrativa");
  await press(page, /^Servicio técnico/);
  await press(page, /OS01-000004/);
  await press(page, "Cobrar");
  await press(page, "Cobrar S/ 45.00");
  await expect(page.getByRole("button", { name: "Boleta" })).toBeVisible();
});

test("the owner decides when a device is given up, and sees what the workshop brought in", async ({
  page,
}) => {
  await enterWorkplace(page, asAdministrator);
  await press(page, "Ajustes");
  const days = page.getByLabel("Abandono desde los");
  await days.fill("20");
  await press(page, "Guardar ajustes");
  await expect(page.getByText(/^El abandono no puede llegar antes del aviso/)).toBeVisible();
  await days.fill("60");
  await expect(page.getByLabel("Texto impreso")).toHaveValue(/Pasados 60 días/);
  await press(page, "Guardar ajustes");
  await expect(page.getByText("Ajustes guardados.")).toBeVisible();
  await press(page, "Volver a órdenes");
  await press(page, "Ajustes");
  await expect(days).toHaveValue("60");
  await press(page, "Volver");

  await press(page, /OS01-000001/);
  await press(page, "Agregar línea");
  const editor = page.getByRole("dialog", { name: "Agregar línea" });
  await editor.getByRole("button", { name: "Repuesto comprado afuera" }).click();
  await editor.getByLabel(/^Descripción/).fill("Marco");
  await editor.getByLabel("Precio unitario (S/)").fill("30");
  await editor.getByLabel(/^Costo unitario/).fill("12,5");
  await editor.getByRole("button", { name: "Caja", exact: true }).click();
  await editor.getByRole("button", { name: "Guardar línea" }).click();
  await expect(editor).toBeHidden();
  await press(page, "Cobrar");
  await press(page, "Cobrar S/ 270.00");
  await press(page, "Exacto");
  await press(page, "Validar");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  await receipt.getByRole("button", { name: "Cerrar", exact: true }).last().click();
  await press(page, "Volver a órdenes");
  await press(page, "Resumen");
  const figure = (label: string) => page.getByText(label, { exact: true }).locator("..");
  await expect(figure("Mano de obra")).toContainText("S/ 60.00");
  await expect(figure("Total")).toContainText("S/ 270.00");
  await press(page, "Ayer");
  await expect(figure("Total")).toContainText("S/ 0.00");

  await press(page, "Área administrativa");
  await press(page, /^Reportes/);
  await press(page, /^Costos/);
  const outside = page.getByRole("row", { name: /^Servicio técnico: repuestos de afuera/ });
  await expect(outside).toContainText("S/ 12.50");
});

test("once the work has begun, nothing leaves unpaid without a manager", async ({ page }) => {
  await enterWorkplace(page, workshop);
  await press(page, /OS01-000001/);
  await press(page, "Cambiar estado");
  await press(page, "Listo para recoger");

  const approve = async (title: string, label: string) => {
    const dialog = page.getByRole("dialog", { name: title });
    await dialog.getByLabel("Contraseña del encargado").fill("una buena clave");
    await dialog.getByRole("button", { name: label }).click();
    await expect(dialog).toBeHidden();
  };
  const voidButtons = page
    .getByRole("list", { name: "Líneas" })
    .getByRole("button", { name: /^Anular / });
  for (let left = await voidButtons.count(); left > 0; left--) {
    await voidButtons.first().click();
    await page.getByLabel("Motivo").fill("No lo quiere");
    await approve("Anular línea", "Anular línea");
    await expect(voidButtons).toHaveCount(left - 1);
  }
  await expect(
    page.getByText(/Anulada por Rosa Quispe · Autorizó Elena Rojas · Motivo: No lo quiere/).first(),
  ).toBeVisible();

  await press(page, "Entregar");
  await approve("Entregar equipo", "Entregar");
  const handedOver = page.locator("dt", { hasText: /^Entregado$/ }).locator("..");
  await expect(handedOver).toContainText("por Rosa Quispe");
});

test("who refuses the budget takes his device home without a manager, and without a warranty", async ({
  page,
}) => {
  await enterWorkplace(page, workshop);
  await press(page, /OS01-000001/);
  await press(page, "Cambiar estado");
  await press(page, "No reparado");
  await press(page, "Cobrar");
  const budget = page.getByRole("dialog", { name: "Cobrar" }).getByRole("checkbox");
  await expect(budget).toHaveCount(2);
  for (const line of await budget.all()) await expect(line).not.toBeChecked();
  await press(page, "Volver");
  for (const name of ["Cambio de pantalla", "Pantalla Samsung A54"]) {
    await press(page, `Anular ${name}`);
    await page.getByRole("dialog").getByRole("button", { name: "Anular línea" }).click();
    await expect(page.getByRole("dialog")).toBeHidden();
  }
  await press(page, "Entregar");
  const delivery = page.getByRole("dialog", { name: "Entregar equipo" });
  await expect(delivery).toContainText("Sin garantía.");
  await delivery.getByRole("button", { name: "Entregar" }).click();
  const record = page.getByRole("dialog", { name: "Constancia de entrega" });
  await expect(record).toContainText("Se devuelve sin reparar");
  await expect(record).toContainText("Sin garantía");
});

test("a part whose cost nobody knew needs no manager, and the charge goes on once the shift is open", async ({
  page,
}) => {
  await enterWorkplace(page, workshop.replace("&turno", ""));
  await press(page, /OS01-000001/);
  await press(page, "Agregar línea");
  const editor = page.getByRole("dialog", { name: "Agregar línea" });
  await editor.getByRole("button", { name: "Repuesto comprado afuera" }).click();
  await editor.getByLabel(/^Descripción/).fill("Marco");
  await editor.getByLabel("Precio unitario (S/)").fill("45");
  await editor.getByRole("button", { name: "Guardar línea" }).click();
  await expect(editor).toBeHidden();
  await press(page, "Cambiar estado");
  await press(page, "Listo para recoger");

  await press(page, "Cobrar");
  const bought = page.getByRole("dialog", { name: "Ya lo compré" });
  await bought.getByLabel(/^Cuánto te costó/).fill("30");
  await bought.getByRole("button", { name: "Guardar" }).click();
  await press(page, "Cobrar S/ 285.00");
  await press(page, "Confirmar Apertura de Caja");
  await press(page, "Exacto");
  await press(page, "Validar");
  await expect(page.getByRole("dialog", { name: "Vista previa de impresión" })).toContainText(
    "Orden OS01-000001",
  );
});

test("a store that sells nothing below zero takes no money for a part that it lacks", async ({
  page,
}) => {
  await enterWorkplace(page, `${workshop}&bloquear`);
  await press(page, /OS01-000001/);
  await press(page, "Agregar línea");
  const editor = page.getByRole("dialog", { name: "Agregar línea" });
  await editor.getByRole("button", { name: "Repuesto", exact: true }).click();
  await editor.getByRole("combobox", { name: "Buscar en el inventario" }).fill("Batería");
  await editor.getByRole("option", { name: "Batería iPhone 11" }).click();
  await editor.getByRole("button", { name: "Guardar línea" }).click();

  await press(page, "Cobrar");
  const charge = page.getByRole("dialog", { name: "Cobrar" });
  await expect(charge.getByRole("alert")).toHaveText(
    'Stock insuficiente para "Batería iPhone 11". Disponible: 0, Solicitado: 1',
  );
  await expect(charge.getByRole("button", { name: /^Cobrar S/ })).toBeDisabled();
  await charge.getByLabel("Batería iPhone 11").uncheck();
  await expect(charge.getByRole("button", { name: /^Cobrar S/ })).toBeEnabled();
});

import { expect, type Page } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";
import { openRestaurant, restaurantPassword, table } from "../testing/host/openRestaurant";
import { catchUp, goHome, openModule } from "../testing/host/signedIn";
import { nothingMoreFetched } from "../testing/nothingMoreFetched";

test("a table that one till opens is taken on the other, and an account that both charge is told of until one sale is void", async ({
  browser,
  backend,
}) => {
  const { enter } = await openRestaurant(browser, backend);
  const [first, second] = [await enter("ana"), await enter("beto")];

  await table(first, /^Mesa 5, Libre/).click();
  await first.getByRole("button", { name: "Abrir mesa" }).click();
  await expect(first.getByRole("region", { name: "Cuenta" })).toContainText("Mesa 5");
  await expect(table(second, /^Mesa 5, Ocupada/)).toBeVisible(); // nobody asked for it
  await first.getByRole("button", { name: "Atrás" }).click();

  await nothingMoreFetched(second);
  await second.context().setOffline(true);
  const receipts = [await charge(first), await charge(second)];
  await second.context().setOffline(false);
  const alert = (till: Page) => till.getByRole("alert").filter({ hasText: "se cobró dos veces" });
  for (const till of [first, second]) {
    await expect(async () => {
      await catchUp(till);
      await expect(alert(till)).toBeVisible({ timeout: 2_000 });
    }).toPass();
    await expect(alert(till)).toContainText("Mesa 4 se cobró dos veces (");
    for (const receipt of receipts) await expect(alert(till)).toContainText(receipt);
  }

  await voidSale(second, receipts[1] ?? "");
  await expect(async () => {
    await catchUp(first);
    await expect(alert(first)).toBeHidden({ timeout: 2_000 });
  }).toPass();
});

test("what a device adds to an account that was paid meanwhile is owed, and nothing else", async ({
  browser,
  backend,
}) => {
  const { enter } = await openRestaurant(browser, backend);
  const [first, second] = [await enter("ana"), await enter("beto")];
  await nothingMoreFetched(second);
  await second.context().setOffline(true);
  await charge(first);
  await openAccount(second, /^Mesa 4, Ocupada/);
  await order(second, /^Lomo saltado/);
  const account = second.getByRole("region", { name: "Cuenta" });
  await expect(account.getByRole("status", { name: "Total" })).toHaveText("S/ 64.00");

  await second.context().setOffline(false);
  await expect(async () => {
    for (const till of [second, first]) await catchUp(till);
    await expect(account).toContainText("Reabierta: llegó consumo por cobrar", { timeout: 2_000 });
    await expect(table(first, /^Mesa 4, Ocupada.* S\/ 32.00/)).toBeVisible({ timeout: 2_000 });
  }).toPass();
  await expect(account.getByRole("status", { name: "Total" })).toHaveText("S/ 32.00");
});

test("an evening on two tills and two phones: the kitchen hears of everything, and the drawer holds what was paid", async ({
  browser,
  backend,
}) => {
  const { enter } = await openRestaurant(browser, backend);
  const till = await enter("ana");
  const kitchen = await enter("beto");
  const [lucia, renzo] = [await enter("lucia", "WAITER"), await enter("renzo", "WAITER")];
  const devices = [till, kitchen, lucia, renzo];
  await kitchen.getByRole("button", { name: "Pantalla de cocina" }).click();
  const onDisplay = (name: RegExp | string) => kitchen.getByRole("article", { name });

  // Lucía's guests order, and sit down elsewhere.
  await table(lucia, /^Mesa 5, Libre/).click();
  await lucia.getByRole("button", { name: "Abrir mesa" }).click();
  await order(lucia, /^Lomo saltado/);
  await send(lucia, 1);
  await expect(onDisplay("Comanda de Mesa 5 para Cocina")).toContainText("Lomo saltado");
  await lucia.getByRole("button", { name: "Atrás" }).click();
  await table(lucia, /^Mesa 5, Ocupada/).click();
  await lucia.getByRole("button", { name: "Cambiar de mesa" }).click();
  await table(lucia, /^Mesa 6, Libre/).click();
  await expect(onDisplay("Comanda de Mesa 5 para Cocina")).toContainText("Mesa 6");
  await table(lucia, /^Mesa 6, Ocupada/).click();
  await lucia.getByRole("button", { name: "Ver cuenta" }).click();
  await order(lucia, /^Causa/);
  await send(lucia, 1);
  await expect(onDisplay("Comanda de Mesa 6 para Cocina")).toContainText("Causa");

  // Renzo is out of reach and makes two of a dish, while the till sends the one that it knows.
  await nothingMoreFetched(renzo);
  await renzo.context().setOffline(true);
  await openAccount(renzo, /^Mesa 4, Ocupada/);
  await renzo.getByRole("button", { name: "Agregar uno de Lomo saltado" }).click();
  await openAccount(till, /^Mesa 4, Ocupada/);
  await send(till, 1);
  await renzo.context().setOffline(false);
  const total = (device: Page) =>
    device.getByRole("region", { name: "Cuenta" }).getByRole("status", { name: "Total" });
  await expect(async () => {
    for (const device of [renzo, till]) await catchUp(device);
    for (const device of [renzo, till]) {
      await expect(total(device)).toHaveText("S/ 64.00", { timeout: 2_000 });
    }
  }).toPass();
  await send(renzo, 1);
  await expect(onDisplay("Comanda de Mesa 4 para Cocina")).toHaveCount(2);

  // One of them is voided, the other one is paid, its sale voided, and paid again.
  await till.getByRole("button", { name: "Anular Lomo saltado" }).first().click();
  const voiding = till.getByRole("dialog", { name: "Anular Lomo saltado" });
  await voiding.getByLabel("Motivo").fill("Pidió otra cosa");
  await voiding.getByLabel("Contraseña del supervisor").fill(restaurantPassword);
  await voiding.getByRole("button", { name: "Anular plato" }).click();
  await expect(onDisplay("Anulación de Mesa 4 para Cocina")).toContainText("1 x Lomo saltado");
  await till.getByRole("button", { name: "Atrás" }).click();
  await voidSale(till, await charge(till));
  await openModule(till, "Salón");
  await table(till, /^Mesa 4, Ocupada.* S\/ 32.00/).click();
  await till.getByRole("button", { name: "Ver cuenta" }).click();
  await expect(till.getByText("Reabierta: se anuló la venta")).toBeVisible();
  await expect(till.getByRole("button", { name: /^Enviar a cocina/ })).toBeHidden();
  await till.getByRole("button", { name: "Atrás" }).click();
  await charge(till);
  await charge(till, 6);
  await till.getByRole("button", { name: /^Pedidos/ }).click();
  await till.getByRole("button", { name: /^Mesa 4, Cobrado/ }).click();
  const voided = till.getByRole("list", { name: "Platos anulados" });
  await expect(voided).toContainText("Motivo: Pidió otra cosa");
  await till.getByRole("button", { name: "Atrás" }).click();

  await goHome(till);
  await openModule(till, "Arqueo");
  const expected = till.getByText("Total esperado", { exact: true }).locator("..");
  await expect(expected).toContainText("S/ 182.00"); // 100 were in it
  for (const device of devices) await device.context().close();
});

async function order(device: Page, dish: RegExp): Promise<void> {
  const dishes = device.getByRole("region", { name: "Productos" });
  await dishes.getByRole("button", { name: dish }).click();
  await device.getByRole("button", { name: "Agregar a la cuenta" }).click();
}

/** What others order meanwhile is another comanda only once this one is on its way. */
async function send(device: Page, dishes: number): Promise<void> {
  const button = device.getByRole("button", { name: `Enviar a cocina (${dishes})` });
  await button.click();
  await expect(button).toBeHidden();
}

async function openAccount(device: Page, name: RegExp): Promise<void> {
  await table(device, name).click();
  await device.getByRole("button", { name: "Ver cuenta" }).click();
}

/** Takes the money for a table. Answers the receipt's number. */
async function charge(till: Page, number = 4): Promise<string> {
  await openAccount(till, new RegExp(`^Mesa ${number}, Ocupada`));
  await till.getByRole("button", { name: "Cobrar" }).click();
  const checkout = till.getByRole("dialog", { name: "Cobro" });
  await checkout.getByRole("button", { name: "Exacto" }).click();
  await checkout.getByRole("button", { name: "Validar" }).click();
  const receipt = till.getByRole("dialog", { name: "Vista previa de impresión" });
  const document = /[A-Z0-9]{4}-\d{6}/.exec(await receipt.innerText())?.[0] ?? "";
  await receipt.getByRole("button", { name: "Cerrar" }).last().click();
  await expect(table(till, new RegExp(`^Mesa ${number}, Libre`))).toBeVisible();
  return document;
}

async function voidSale(till: Page, document: string): Promise<void> {
  await goHome(till);
  await openModule(till, "Ventas Historial");
  // Sales notes of tills that were out of touch can have the same number.
  await till
    .getByRole("button", { name: `Más acciones para ${document}` })
    .first()
    .click();
  await till.getByRole("button", { name: "Anular comprobante" }).click();
  await till.getByRole("button", { name: "Confirmar Anulación" }).click();
  await expect(till.getByRole("button", { name: "Confirmar Anulación" })).toBeHidden();
  await goHome(till);
}

import { type Browser, expect, type Page } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";
import type { TestBackend } from "../testing/backend/testBackend";
import { catchUp, goHome, openModule, signedIn } from "../testing/host/signedIn";
import { nothingMoreFetched } from "../testing/nothingMoreFetched";
import { testProduct, testShift, testTenant } from "../testing/records";
import { testOrder, testOrderLine, testTable } from "../testing/salonRecords";

const password = "una buena clave";
const table = (till: Page, name: RegExp) => till.getByRole("button", { name });

test("a table that one till opens is taken on the other, and an account that both charge is told of until one sale is void", async ({
  browser,
  backend,
}) => {
  const [first, second] = await openRestaurant(browser, backend);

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

  await goHome(second);
  await openModule(second, "Ventas Historial");
  // Sales notes of tills that were out of touch can have the same number.
  await second
    .getByRole("button", { name: `Más acciones para ${receipts[1]}` })
    .first()
    .click();
  await second.getByRole("button", { name: "Anular comprobante" }).click();
  await second.getByRole("button", { name: "Confirmar Anulación" }).click();
  await expect(async () => {
    await catchUp(first);
    await expect(alert(first)).toBeHidden({ timeout: 2_000 });
  }).toPass();
});

test("what a device adds to an account that was paid meanwhile is owed, and nothing else", async ({
  browser,
  backend,
}) => {
  const [first, second] = await openRestaurant(browser, backend);
  await nothingMoreFetched(second);
  await second.context().setOffline(true);
  await charge(first);
  await table(second, /^Mesa 4, Ocupada/).click();
  await second.getByRole("button", { name: "Ver cuenta" }).click();
  await second
    .getByRole("region", { name: "Productos" })
    .getByRole("button", { name: /^Lomo saltado/ })
    .click();
  await second.getByRole("button", { name: "Agregar a la cuenta" }).click();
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

/** Takes the money for table 4. Answers the receipt's number. */
async function charge(till: Page): Promise<string> {
  await table(till, /^Mesa 4, Ocupada/).click();
  await till.getByRole("button", { name: "Ver cuenta" }).click();
  await till.getByRole("button", { name: "Cobrar" }).click();
  const checkout = till.getByRole("dialog", { name: "Cobro" });
  await checkout.getByRole("button", { name: "Exacto" }).click();
  await checkout.getByRole("button", { name: "Validar" }).click();
  const receipt = till.getByRole("dialog", { name: "Vista previa de impresión" });
  const number = /[A-Z0-9]{4}-\d{6}/.exec(await receipt.innerText())?.[0] ?? "";
  await receipt.getByRole("button", { name: "Cerrar" }).last().click();
  await expect(table(till, /^Mesa 4, Libre/)).toBeVisible();
  return number;
}

/** Two tills in the salon of a restaurant, where somebody sits at table 4. */
async function openRestaurant(browser: Browser, backend: TestBackend): Promise<[Page, Page]> {
  const [tenantId = ""] = await backend.addBusiness();
  const store = { tenantId, storeId: tenantId };
  const idOf = (name: string) => `${tenantId}-${name}`;
  await backend.addRecord(tenantId, "tenants", {
    ...testTenant({ id: tenantId, businessType: "RESTAURANTE" }),
  });
  const dish = { id: idOf("lomo"), name: "Lomo saltado", price: 32, isMenuItem: true };
  await backend.addRecord(tenantId, "products", { ...testProduct({ ...dish, tenantId }) });
  const area = { ...store, id: idOf("area"), name: "Salón", sortOrder: 0, active: true };
  const updatedAt = new Date().toISOString();
  await backend.addRecord(tenantId, "diningAreas", { ...area, updatedAt });
  for (const number of [4, 5]) {
    const fields = {
      id: idOf(`table-${number}`),
      areaId: area.id,
      label: `Mesa ${number}`,
      number,
    };
    await backend.addRecord(tenantId, "diningTables", { ...testTable({ ...store, ...fields }) });
  }
  const order = { ...store, id: idOf("order"), tableId: idOf("table-4"), openedAt: updatedAt };
  await backend.addRecord(tenantId, "openOrders", { ...testOrder(order) });
  const line = { id: idOf("line"), orderId: order.id, productId: dish.id, unitPriceCents: 3200 };
  await backend.addRecord(tenantId, "orderLines", { ...testOrderLine({ ...store, ...line }) });

  const openTill = async (name: string): Promise<Page> => {
    const device = await backend.addDevice(tenantId);
    const shift = { id: idOf(name), tenantId, terminalId: device.deviceId };
    await backend.addRecord(tenantId, "cashShifts", { ...testShift(shift) });
    const email = `${name}@${tenantId}.pe`;
    await backend.addManager(tenantId, password, { email, name });
    const till = await signedIn(browser, device, email, password);
    await openModule(till, "Salón");
    await expect(table(till, /^Mesa 4, Ocupada/)).toBeVisible();
    return till;
  };
  return [await openTill("ana"), await openTill("beto")];
}

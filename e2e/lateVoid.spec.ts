import { type Browser, expect, type Page } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";
import type { TestBackend } from "../testing/backend/testBackend";
import { catchUp, goHome, openModule, signedIn } from "../testing/host/signedIn";
import { nothingMoreFetched } from "../testing/nothingMoreFetched";
import { testProduct, testSale, testSaleItem, testShift } from "../testing/records";

const password = "una buena clave";

test.describe.configure({ timeout: 180_000 }); // passwords are slow to check on purpose
test.use({ actionTimeout: 20_000 });

test("two tills without a connection void one cash sale: it counts once, and both drawers are explained", async ({
  browser,
  backend,
}) => {
  const { storeId, tills } = await openShop(browser, backend);
  for (const till of tills) {
    await openModule(till, "Ventas Historial");
    await expect(saleRow(till)).toContainText("Cobrado");
    await nothingMoreFetched(till);
    await till.context().setOffline(true);
  }
  for (const till of tills) await voidSale(till);
  for (const till of tills) {
    await till.context().setOffline(false);
    await expect(till.getByRole("status", { name: "Sincronización" })).toHaveText("Sincronizado");
  }

  const stored = (entity: string) =>
    backend.database.query<{ data: Record<string, unknown> }>(
      `select data from sync_records where tenant_id = $1 and entity = $2 and data is not null
      order by id`,
      [storeId, entity],
    );
  await expect(async () => {
    for (const till of tills) await catchUp(till);
    expect(await stored("cashMovements")).toHaveLength(1);
    expect(await stored("saleCancellations")).toHaveLength(1);
  }).toPass();
  const [movement] = await stored("cashMovements");
  expect(movement?.data).toMatchObject({
    amount: 9,
    notes: "Devolución de B001-000001: otra caja ya la había anulado",
  });
  const shifts = (await stored("cashShifts")).map(({ data }) => data);
  expect(shifts.map(({ expectedCash }) => expectedCash)).toEqual([100, 91]);

  for (const till of tills) {
    await goHome(till);
    await openModule(till, "Punto de Venta");
    await expect(async () => {
      await catchUp(till);
      const card = till.getByRole("button", { name: /^Empanada de carne/ });
      await expect(card).toContainText("10", { timeout: 1_000 });
    }).toPass();
  }
});

/** A shop that sold two empanadas, and an administrator at each of its two tills. */
async function openShop(browser: Browser, backend: TestBackend) {
  const [tenantId = ""] = await backend.addBusiness();
  const devices = [await backend.addDevice(tenantId), await backend.addDevice(tenantId)];
  const product = testProduct({ id: `${tenantId}-empanada`, tenantId, currentStock: 8 });
  await backend.addRecord(tenantId, "products", { ...product });
  const sold = { cashSales: 9, totalSales: 9, salesCount: 1, expectedCash: 109 };
  for (const [index, { deviceId }] of devices.entries()) {
    const shift = testShift({ id: `${tenantId}-${index}`, tenantId, terminalId: deviceId });
    await backend.addRecord(tenantId, "cashShifts", { ...shift, ...(index === 0 && sold) });
  }
  const id = `${tenantId}-venta`;
  const items = [testSaleItem({ saleId: id, productId: product.id })];
  const of = { tenantId, shiftId: `${tenantId}-0`, createdAt: new Date().toISOString() };
  await backend.addRecord(tenantId, "sales", { ...testSale({ id, items, ...of }) });

  const tills: Page[] = [];
  for (const [index, device] of devices.entries()) {
    const email = `jefa-${index}@${tenantId}.pe`;
    await backend.addManager(tenantId, password, { email, name: `Jefa ${index}` });
    tills.push(await signedIn(browser, device, email, password));
  }
  return { storeId: tenantId, tills };
}

const saleRow = (till: Page) => till.getByRole("row", { name: "B001-000001" });

async function voidSale(till: Page) {
  await till.getByRole("button", { name: "Más acciones para B001-000001" }).click();
  await till.getByRole("button", { name: "Anular comprobante" }).click();
  const dialog = till.getByRole("dialog", { name: "Anular Venta & Devolver Stock" });
  await dialog.getByRole("button", { name: "Confirmar Anulación" }).click();
  await expect(saleRow(till)).toContainText("Anulado");
}

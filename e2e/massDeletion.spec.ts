import { expect, type Page } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";
import type { TestBackend } from "../testing/backend/testBackend";
import { press } from "../testing/host/alikeSales";
import { signIn } from "../testing/host/openDemoTill";
import { openTablet } from "../testing/host/openTablet";
import { catchUp, signedIn } from "../testing/host/signedIn";
import { testProduct } from "../testing/records";

const password = "una buena clave";

test("thirty products deleted offline wait for a yes, and every sale arrives", async ({
  browser,
  backend,
}) => {
  const shop = await openYoungShop(backend);
  const { page: till } = await openTablet(browser, backend.url, await backend.addDevice(shop.id));
  await signIn(till, shop.boss, password);
  await press(till, "Caja");
  await pick(till, "Producto 40");
  await press(till, "Pagos");
  await press(till, "Confirmar Apertura de Caja");
  await charge(till);
  await expect.poll(() => shop.count("sales")).toBe(1);

  await press(till, "Más");
  await press(till, /^Productos/);
  await till.context().setOffline(true);
  await expect(till.getByText("Sin conexión. Todo se guarda en este equipo.")).toBeVisible();
  for (let number = 1; number <= 30; number++) {
    const name = `Producto ${String(number).padStart(2, "0")}`;
    await press(till, `Eliminar ${name}`);
    await till.getByRole("dialog").getByRole("button", { name: "Eliminar", exact: true }).click();
    await expect(till.getByRole("dialog")).toBeHidden();
  }
  await press(till, "Caja");
  await sell(till, "Producto 39");

  await till.context().setOffline(false);
  const question = till.getByRole("dialog", { name: "¿Eliminar 30 productos?" });
  await question.getByRole("button", { name: "Responder después" }).click();
  const strip = till.getByRole("status").filter({ hasText: "Sin sincronizar" });
  await expect(strip).toContainText("30 registros eliminados esperan a que un administrador");
  await sell(till, "Producto 38");
  await strip.getByRole("button", { name: "Reintentar" }).click();
  await expect.poll(() => shop.count("sales")).toBe(3);
  expect(await shop.count("products")).toBe(40);

  const office = await signedIn(browser, await backend.addDevice(shop.id), shop.partner, password);
  await press(office, "Notificaciones: 1 por revisar");
  const asked = office.getByRole("region", { name: "Notificaciones" });
  await expect(asked).toContainText("Eliminar 30 productos");
  await asked.getByRole("button", { name: "Aprobar" }).click();
  await expect(asked).toContainText("No hay notificaciones.");
  await expect(async () => {
    await catchUp(till);
    expect(await shop.count("products")).toBe(10);
  }).toPass();
  await expect(strip).toBeHidden();
});

/** A business with two administrators and 40 products. */
async function openYoungShop(backend: TestBackend) {
  const [id = ""] = await backend.addBusiness();
  const [boss, partner] = [`elena@${id}.pe`, `luis@${id}.pe`];
  await backend.addManager(id, password, { email: boss, name: "Elena Rojas" });
  await backend.addManager(id, password, { email: partner, name: "Luis Díaz" });
  for (let number = 1; number <= 40; number++) {
    const name = `Producto ${String(number).padStart(2, "0")}`;
    await backend.addRecord(id, "products", {
      ...testProduct({ id: `${id}-${number}`, tenantId: id, name }),
    });
  }
  const count = async (entity: string) => {
    const rows = await backend.database.query(
      "select id from sync_records where tenant_id = $1 and entity = $2 and deleted_at is null",
      [id, entity],
    );
    return rows.length;
  };
  return { id, boss, partner, count };
}

const pick = (page: Page, product: string) =>
  page.getByRole("button", { name: new RegExp(`^${product}`) }).click();

async function sell(page: Page, product: string) {
  await pick(page, product);
  await press(page, "Pagos");
  await charge(page);
}

async function charge(page: Page) {
  await press(page, "Exacto");
  await press(page, "Validar");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  await receipt.getByRole("button", { name: "Cerrar" }).last().click();
}

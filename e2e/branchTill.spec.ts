import { expect, type Page } from "@playwright/test";
import type { CashShift } from "#core/db/records/cashShift";
import type { Sale } from "#core/db/records/sale";
import { createPasswordHash } from "#core/device/passwordHash";
import { test } from "../testing/backend/backendFixture";
import type { TestBackend } from "../testing/backend/testBackend";
import { openShift, press } from "../testing/host/alikeSales";
import { goHome, openModule, signedIn, signIn } from "../testing/host/signedIn";
import { nothingMoreFetched } from "../testing/nothingMoreFetched";
import { testProduct } from "../testing/records";

const password = "una buena clave";
const [admin, helper, own] = ["elena@sucursal.pe", "diego@sucursal.pe", "nadia@sucursal.pe"];

/** A business with a branch, each with an address and a price of its own. */
async function openStores(backend: TestBackend) {
  const [main = "", branch = ""] = await backend.addBusiness({ branches: 1 });
  const places = [
    [main, "Av. Grau 100", 0.5],
    [branch, "Jr. Parque 200", 0.6],
  ] as const;
  for (const [store, address, price] of places) {
    await backend.database.query(
      "update sync_records set data = data || jsonb_build_object('address', $2::text, 'storeName', $2::text) where id = $1",
      [store, address],
    );
    await backend.addRecord(store, "products", {
      ...testProduct({ id: `${store}-pan`, tenantId: store, name: "Pan francés", price }),
    });
  }
  return { main, branch };
}

test("whoever takes a turn at a branch's till sells for the branch, also after a reload and offline", async ({
  browser,
  backend,
}) => {
  const { main, branch } = await openStores(backend);
  const hash = await createPasswordHash(password);
  await backend.addManager(main, password, { email: admin, name: "Elena Rojas" });
  await backend.addStaff(main, { email: helper, name: "Diego Paz", ...hash });
  await backend.addStaff(branch, { email: own, name: "Nadia Campos", ...hash });

  const till = await signedIn(browser, await backend.addDevice(branch), helper, password);
  await takeTurn(till);
  await signIn(till, own, password);
  await takeTurn(till);
  await signIn(till, admin, password);
  await takeTurn(till);

  const sent = async <Row>(entity: string) =>
    backend.database.query<{ tenant_id: string; data: Row }>(
      "select tenant_id, data from sync_records where entity = $1 and tenant_id in ($2, $3)",
      [entity, main, branch],
    );
  const shifts = async () =>
    (await sent<CashShift>("cashShifts")).map(({ tenant_id, data: { status, salesCount } }) => [
      tenant_id,
      status,
      salesCount,
    ]);
  await expect.poll(shifts).toEqual(Array(3).fill([branch, "CLOSED", 2]));
  const sales = await sent<Sale>("sales");
  expect(sales.map(({ tenant_id, data }) => [tenant_id, data.tenantId, data.totalAmount])).toEqual(
    Array(6).fill([branch, branch, 0.6]),
  );
});

test("an administrator stays in the store that she changed to, and leaves no drawer open in another", async ({
  browser,
  backend,
}) => {
  const { main, branch } = await openStores(backend);
  const boss = "ana@sucursal.pe";
  await backend.addManager(main, password, { email: boss, name: "Ana Torres" });
  const till = await signedIn(browser, await backend.addDevice(branch), boss, password);
  await openModule(till, "Punto de Venta");
  await openShift(till);

  await goHome(till);
  await openModule(till, "Administrar Tiendas");
  const other = till.getByRole("article", { name: "Av. Grau 100" });
  await other.getByRole("button", { name: "Cambiar a esta Tienda" }).click();
  await till.getByLabel("Contraseña de Ana Torres").fill(password);
  await press(till, "Autorizar y Cambiar");
  await openModule(till, "Administrar Tiendas");
  await expect(other).toContainText("Activa Ahora");
  await till.reload();
  await expect(other).toContainText("Activa Ahora");

  await goHome(till);
  await press(till, "Cerrar sesión");
  const warning = till.getByRole("dialog", { name: "Caja de Ventas Abierta" });
  await expect(warning).toContainText("Jr. Parque 200");
  await warning.getByRole("button", { name: "Cambiar a esa Tienda" }).click();
  await warning.getByRole("button", { name: "Realizar Arqueo y Cierre de Caja" }).click();
  await expect(till.getByRole("dialog", { name: "Cierre de caja" })).toBeVisible();
});

/** A shift with a sale before and one after the connection is lost. */
async function takeTurn(till: Page) {
  await openModule(till, "Punto de Venta");
  await openShift(till);
  await sellBread(till);
  await till.reload();
  await nothingMoreFetched(till);
  await till.context().setOffline(true);
  await sellBread(till);
  await till.context().setOffline(false);

  await goHome(till);
  await openModule(till, "Arqueo");
  await press(till, "Contar efectivo y cerrar caja");
  const closing = till.getByRole("dialog", { name: "Cierre de caja" });
  for (const coin of ["S/ 1.00", "S/ 0.20"]) await closing.getByLabel(coin).fill("1");
  await closing.getByRole("button", { name: "Cerrar caja y generar Corte Z" }).click();
  const report = till.getByRole("dialog", { name: "Arqueo de caja (Corte Z)" });
  await report.getByRole("button", { name: "Cerrar" }).last().click();
  await goHome(till);
  await press(till, "Cerrar sesión");
  await expect(till.getByRole("button", { name: "Iniciar Sesión" })).toBeVisible();
}

async function sellBread(till: Page) {
  await till.getByRole("button", { name: /^Pan francés/ }).click();
  await press(till, "Pagos");
  await press(till, "Exacto");
  await press(till, "Validar");
  const receipt = till.getByRole("dialog", { name: "Vista previa de impresión" });
  await expect(receipt).toContainText("Jr. Parque 200");
  await receipt.getByRole("button", { name: "Cerrar", exact: true }).last().click();
}

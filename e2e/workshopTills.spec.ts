import { type Browser, expect, type Page } from "@playwright/test";
import { test } from "../testing/backend/backendFixture";
import type { TestBackend } from "../testing/backend/testBackend";
import { catchUp, openModule, signedIn } from "../testing/host/signedIn";
import { testTenant } from "../testing/records";
import { testServiceOrder } from "../testing/serviceRecords";

const password = "una buena clave";

test("what one till notes of a phone's code and photographs, the other one sees, and the server can't read the code", async ({
  browser,
  backend,
}) => {
  const { tenantId, tills } = await openWorkshop(browser, backend);
  const [first, second] = tills;
  for (const till of tills) {
    await till.getByRole("region", { name: "Recibido" }).getByRole("button").click();
  }

  await first.getByRole("button", { name: "Agregar", exact: true }).click();
  const editor = first.getByRole("dialog", { name: "Desbloqueo del equipo" });
  await editor.getByRole("button", { name: "PIN o clave" }).click();
  await editor.getByLabel("PIN o clave").fill("clave-4821");
  await editor.getByRole("button", { name: "Guardar desbloqueo" }).click();
  await expect(editor).toBeHidden();
  await first
    .getByLabel("Elegir foto del equipo")
    .setInputFiles({ name: "frente.png", mimeType: "image/png", buffer: await first.screenshot() });
  await expect(first.getByAltText("Foto 1 del equipo")).toBeVisible();

  await expect(async () => {
    for (const till of tills) await catchUp(till);
    await expect(second.getByAltText("Foto 1 del equipo")).toBeVisible({ timeout: 2_000 });
  }).toPass();
  await second.getByRole("button", { name: "Ver desbloqueo" }).click();
  await expect(second.getByText("clave-4821")).toBeVisible();

  const kept = await backend.database.query(
    `select data::text as text from sync_records where tenant_id = $1
    union all select was::text || sent::text from private.record_changes where tenant_id = $1`,
    [tenantId],
  );
  expect(JSON.stringify(kept)).toContain("unlock");
  expect(JSON.stringify(kept)).not.toContain("4821");
});

/** Two tills of a workshop that has one phone to repair. */
async function openWorkshop(browser: Browser, backend: TestBackend) {
  const [tenantId = ""] = await backend.addBusiness();
  const modules = { activeModules: ["POS", "SALES", "CRM", "SERVICE_ORDERS"] };
  await backend.addRecord(tenantId, "tenants", {
    ...testTenant({ id: tenantId, businessType: "TECNOLOGIA", ...modules }),
  });
  const order = { id: `${tenantId}-order`, tenantId, storeId: tenantId };
  await backend.addRecord(tenantId, "serviceOrders", { ...testServiceOrder(order) });

  const openTill = async (name: string): Promise<Page> => {
    const email = `${name}@${tenantId}.pe`;
    await backend.addManager(tenantId, password, { email, name });
    const till = await signedIn(browser, await backend.addDevice(tenantId), email, password);
    await openModule(till, "Servicio técnico");
    return till;
  };
  return { tenantId, tills: [await openTill("ana"), await openTill("beto")] as const };
}

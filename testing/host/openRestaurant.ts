import { type Browser, expect, type Page } from "@playwright/test";
import type { Tenant } from "#core/db/records/tenant";
import type { TestBackend } from "../backend/testBackend";
import { testProduct, testShift, testTenant } from "../records";
import { testOrder, testOrderLine, testStation, testTable } from "../salonRecords";
import { openModule, signedIn } from "./signedIn";

export const restaurantPassword = "una buena clave";

/** The button of a table on the floor plan. */
export const table = (device: Page, name: RegExp) => device.getByRole("button", { name });

/** A restaurant where somebody sits at table 4. `enter` opens its salon to one of its people, on a device of his own. */
export async function openRestaurant(
  browser: Browser,
  backend: TestBackend,
  settings: Partial<Tenant> = {},
) {
  const [tenantId = ""] = await backend.addBusiness();
  const store = { tenantId, storeId: tenantId };
  const idOf = (name: string) => `${tenantId}-${name}`;
  await backend.addRecord(tenantId, "tenants", {
    ...testTenant({ id: tenantId, businessType: "RESTAURANTE", ...settings }),
  });
  const dishes = [
    { id: idOf("lomo"), name: "Lomo saltado", price: 32 },
    { id: idOf("causa"), name: "Causa limeña", price: 18 },
  ];
  for (const dish of dishes) {
    const product = testProduct({ ...dish, tenantId, isMenuItem: true });
    await backend.addRecord(tenantId, "products", { ...product });
  }
  const kitchen = testStation({
    ...{ ...store, id: idOf("kitchen"), name: "Cocina" },
    printerTarget: "10.0.0.50:9100",
  });
  await backend.addRecord(tenantId, "stations", { ...kitchen, categories: ["Bocaditos"] });
  const area = { ...store, id: idOf("area"), name: "Salón", sortOrder: 0, active: true };
  const updatedAt = new Date().toISOString();
  await backend.addRecord(tenantId, "diningAreas", { ...area, updatedAt });
  for (const number of [4, 5, 6]) {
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
  const line = { id: idOf("line"), orderId: order.id, productId: idOf("lomo") };
  await backend.addRecord(tenantId, "orderLines", {
    ...testOrderLine({ ...store, ...line, unitPriceCents: 3200, isDish: true }),
  });

  async function enter(name: string, deviceClass = "POS"): Promise<Page> {
    const device = await backend.addDevice(tenantId, { deviceClass });
    const shift = { id: idOf(name), tenantId, terminalId: device.deviceId };
    if (deviceClass === "POS") {
      await backend.addRecord(tenantId, "cashShifts", { ...testShift(shift) });
    }
    const email = `${name}@${tenantId}.pe`;
    await backend.addManager(tenantId, restaurantPassword, { email, name });
    const page = await signedIn(browser, device, email, restaurantPassword);
    await openModule(page, "Salón");
    await expect(table(page, /^Mesa 4, Ocupada/)).toBeVisible();
    return page;
  }
  return { storeId: tenantId, enter };
}

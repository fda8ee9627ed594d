import { expect, type Page } from "@playwright/test";
import { createPasswordHash } from "#core/device/passwordHash";
import { test } from "../testing/backend/backendFixture";
import type { TestBackend } from "../testing/backend/testBackend";
import { catchUp, goHome, openModule, signedIn } from "../testing/host/signedIn";
import { testSale, testSaleItem, testShift } from "../testing/records";

const password = "una buena clave";

test("what a cashier did in the evening stands in the owner's audit, with the figures of her report", async ({
  browser,
  backend,
}) => {
  const shop = await openBakery(backend);
  const [rosa, elena] = await Promise.all([
    signedIn(browser, shop.till, shop.cashier, password),
    signedIn(browser, shop.office, shop.boss, password),
  ]);
  await openModule(elena, "Personal & Cajeros");
  await elena.getByRole("button", { name: "Generar codigo" }).click();
  const code = await elena.getByRole("status", { name: "Codigo de anulacion" }).innerText();

  await openModule(rosa, "Retiro / Entrada");
  await rosa.getByLabel("Monto en Soles (S/)").fill("20");
  await rosa.getByLabel("Detalle / Observacion / N Recibo").fill("Huevos");
  await rosa.getByRole("button", { name: "Confirmar Retiro" }).click();
  await expect(rosa.getByText("Retiro registrado: S/ 20.00")).toBeVisible();

  await openModule(rosa, "Ventas Historial");
  await rosa.getByRole("button", { name: "Historial completo" }).click();
  await rosa.getByRole("button", { name: "Más acciones para B001-000001" }).click();
  await rosa.getByRole("button", { name: "Anular comprobante" }).click();
  const voiding = rosa.getByRole("dialog", { name: "Anular Venta & Devolver Stock" });
  await voiding.getByRole("button", { name: "Tengo el codigo del administrador" }).click();
  await expect(async () => {
    for (const page of [elena, rosa]) await catchUp(page); // the code comes from the office
    await voiding.getByLabel("Codigo del administrador").fill(code, { timeout: 1_000 });
    await voiding.getByRole("button", { name: "Confirmar Anulación" }).click();
    await expect(voiding).toBeHidden({ timeout: 2_000 });
  }).toPass();

  await goHome(rosa);
  await openModule(rosa, "Arqueo");
  await rosa.getByRole("button", { name: "Contar efectivo y cerrar caja" }).first().click();
  // 100 - 20 - 9 must be there, and 25 dollars.
  await count(rosa, { "S/ 50.00": 1, "S/ 5.00": 1, "S/ 2.00": 1, "S/ 1.00": 1 });
  await count(rosa, { "S/ 0.50": 1, "S/ 0.10": 1 });
  await rosa.getByRole("button", { name: "Dólares" }).click();
  await count(rosa, { "$ 20.00": 1 });
  await rosa.getByRole("button", { name: "Cerrar caja y generar Corte Z" }).click();
  const report = rosa.getByRole("dialog", { name: "Arqueo de caja (Corte Z)" });
  await expect(report).toContainText("(=) Efectivo Esperado:S/ 71.00(~) Dinero Contado:S/ 58.60");
  await expect(report).toContainText("FALTANTE EFECTIVO: S/ -12.40");

  await goHome(elena);
  await openModule(elena, "Auditoría Integral");
  await expect(async () => {
    for (const page of [rosa, elena]) await catchUp(page);
    await elena.getByRole("button", { name: "Actualizar" }).click();
    const shifts = elena.getByRole("button", { name: /^Cuadres de caja 2 2 turnos cerrados/ });
    await expect(shifts).toBeVisible({ timeout: 1_000 });
  }).toPass();
  await elena.getByRole("button", { name: /^Cuadres de caja/ }).click();
  await elena.getByRole("button", { name: "Detalles" }).first().click();

  const shift = elena.getByRole("dialog", { name: /^Abrió/ });
  for (const figure of [
    "Esperado en cajaS/ 71.00",
    "DiferenciaS/ -12.40",
    "DólaresFalta $ 5.00",
    "Ventas en efectivo+ S/ 0.00Devoluciones de otros turnos- S/ 9.00",
  ]) {
    await expect(shift).toContainText(figure);
  }
  await shift.getByRole("button", { name: /^Alertas/ }).click();
  await expect(shift.getByRole("listitem")).toContainText([
    "Faltante de efectivo al cierre: S/ 12.40",
    "Faltante de dólares al cierre: $ 5.00",
    "Venta anulada: S/ 9.00 (Efectivo)",
    "Retiro de caja sin autorizacion de administrador: S/ 20.00",
  ]);
});

/** Yesterday Rosa sold two empanadas; today her drawer began with 100 soles and 25 dollars. */
async function openBakery(backend: TestBackend) {
  const [tenantId = ""] = await backend.addBusiness();
  await backend.addRecord(tenantId, "tenants", {
    id: tenantId,
    businessName: "PANADERIA DE PRUEBA SAC",
    tradeName: "Panadería de Prueba",
    businessType: "PANADERIA",
    enableDualCurrency: true,
    cashierPermissions: { CASH_WITHDRAWAL: "FREE" },
    createdAt: "2026-07-01T13:00:00.000Z",
    updatedAt: new Date().toISOString(),
  });
  const till = await backend.addDevice(tenantId, { name: "Caja 1" });
  const office = await backend.addDevice(tenantId, { name: "Oficina" });
  const cashier = `rosa@${tenantId}.pe`;
  const boss = `elena@${tenantId}.pe`;
  const hash = await createPasswordHash(password);
  const cashierId = await backend.addStaff(tenantId, { email: cashier, ...hash });
  await backend.addManager(tenantId, password, { email: boss, name: "Elena Rojas" });

  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
  const ofRosa = { tenantId, cashierId, terminalId: till.deviceId };
  const yesterday = testShift({
    ...ofRosa,
    id: `${tenantId}-ayer`,
    status: "CLOSED",
    openedAt: hoursAgo(30),
    closedAt: hoursAgo(20),
    cashSales: 9,
    expectedCash: 109,
    actualCash: 109,
    difference: 0,
  });
  const today = testShift({
    ...ofRosa,
    id: `${tenantId}-hoy`,
    openedAt: hoursAgo(3),
    initialCashUSD: 25,
    expectedCashUSD: 25,
  });
  for (const shift of [yesterday, today]) {
    await backend.addRecord(tenantId, "cashShifts", { ...shift });
  }
  const saleId = `${tenantId}-venta`;
  const sale = { id: saleId, tenantId, cashierId, shiftId: yesterday.id, createdAt: hoursAgo(25) };
  const items = [testSaleItem({ saleId })];
  await backend.addRecord(tenantId, "sales", { ...testSale({ ...sale, items }) });
  return { till, office, cashier, boss };
}

/** How many there are of each coin and bill. */
async function count(page: Page, money: Readonly<Record<string, number>>): Promise<void> {
  for (const [value, pieces] of Object.entries(money)) {
    const name = new RegExp(`cantidad de ${value.replace(/[$./]/g, "\\$&")}$`);
    await page.getByLabel(name).first().fill(String(pieces));
  }
}

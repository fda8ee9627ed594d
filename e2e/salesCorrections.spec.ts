import { expect, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

test("a cashier corrects a payment, puts change into the drawer and asks to take money out", async ({
  page,
}) => {
  await enterWorkplace(page, "turno&ventas=1");
  await page.getByRole("button", { name: /^Arqueo/ }).click();
  const sum = (label: string) => page.getByText(label, { exact: true }).locator("..");
  await expect(sum("Total esperado")).toContainText("S/ 109.00");

  await page.getByRole("button", { name: /^Cambiar el método de pago/ }).click();
  const correcting = page.getByRole("dialog", { name: "Corregir Método de Pago" });
  await correcting.getByLabel("Efectivo").check();
  await correcting.getByRole("button", { name: "Confirmar Corrección" }).click();
  await expect(correcting.getByRole("alert")).toHaveText(/distinto al actual/);
  await correcting.getByLabel("Tarjeta (POS)").check();
  await expect(correcting.getByRole("alert")).toBeHidden();
  const reason = correcting.getByLabel("Motivo Obligatorio del Cambio *");
  await expect(reason).toHaveValue(""); // the usual one speaks of Yape
  await reason.fill("Pagó con tarjeta");
  await correcting.getByRole("button", { name: "Confirmar Corrección" }).click();
  await expect(correcting).toBeHidden();
  await expect(sum("Total esperado")).toContainText("S/ 100.00");
  await expect(page.getByRole("row", { name: "B001-000001" })).toContainText("Tarjeta");

  const move = page.getByRole("button", { name: "Retiro / Entrada" });
  await move.click();
  const movement = page.getByRole("dialog", { name: /de Efectivo/ });
  await movement.getByLabel("Entrada (Ingreso a Caja)").check();
  await movement.getByLabel("Monto en Soles (S/)").fill("20,5");
  await movement.getByRole("button", { name: "Confirmar Ingreso" }).click();
  await expect(movement).toBeHidden();
  await expect(sum("Total esperado")).toContainText("S/ 120.50");

  await move.click();
  await expect(movement).toContainText("Disponible en Caja 1: S/");
  await page.keyboard.type("150", { delay: 120 }); // the amount waits for it
  await expect(movement.getByLabel("Monto en Soles (S/)")).toHaveValue("150");
  await movement.getByLabel("Detalle / Observacion / N Recibo").fill("Harina");
  await movement.getByRole("button", { name: "Enviar solicitud" }).click();
  await expect(movement.getByRole("alert")).toHaveText(/No puede retirar mas del efectivo/);
  await movement.getByLabel("Monto en Soles (S/)").fill("50");
  await movement.getByRole("button", { name: "Enviar solicitud" }).click();
  const sent = page.getByRole("dialog", { name: "Solicitud enviada" });
  await sent.getByRole("button", { name: "Entendido" }).click();
  await expect(sum("Total esperado")).toContainText("S/ 120.50");
  await expect(page.getByRole("button", { name: "Notificaciones: 1 por revisar" })).toBeVisible();
  await move.click();
  await expect(movement).toContainText("Un retiro de S/ 50.00 espera respuesta. No pidas el mismo");
  await movement.getByRole("button", { name: "Cancelar" }).click();

  await page.getByRole("button", { name: "Contar efectivo y cerrar caja" }).first().click();
  const closing = page.getByRole("dialog", { name: "Cierre de caja" });
  await expect(closing).toContainText("Un retiro de S/ 50.00 espera respuesta");
});

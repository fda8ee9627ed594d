import { expect, type Page, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

async function openTable(page: Page, name: RegExp): Promise<void> {
  await page.getByRole("button", { name }).click();
  await page.getByRole("button", { name: "Ver cuenta" }).click();
}

test("an account that changes while it is paid keeps payment and customer, and its dishes reach the kitchen", async ({
  page,
  context,
}) => {
  await enterWorkplace(page, "restaurante&turno&ventas=0&vista=SALON");
  await openTable(page, /^Mesa 2, Ocupada/);
  await expect(page.getByRole("button", { name: "Enviar a cocina (2)" })).toBeVisible();
  await page.getByRole("button", { name: "Cobrar" }).click();
  const checkout = page.getByRole("dialog", { name: "Cobro" });
  await checkout.getByRole("button", { name: "Boleta" }).click();
  await checkout.getByLabel("Documento del cliente").fill("20512345671");
  await checkout.getByLabel("Razón Social:").fill("Comercial Andina SAC");
  await checkout.getByRole("button", { name: "+50" }).dblclick();

  const other = await context.newPage();
  await other.goto("/");
  await other
    .getByRole("button", { name: /^Salón/ })
    .first()
    .click();
  await openTable(other, /^Mesa 2, Ocupada/);
  await other.getByRole("button", { name: "Agregar uno de Lomo saltado" }).click();

  await expect(checkout).toContainText("La cuenta cambió: ahora S/");
  await checkout.getByRole("button", { name: "Validar" }).click();
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  await expect(receipt).toContainText("F001-000001");
  await expect(receipt).toContainText("Comercial Andina SAC");
  await receipt.getByRole("button", { name: "Cerrar" }).first().click();

  await page.getByRole("button", { name: "Pantalla de cocina" }).click();
  await expect(page.getByText("Mesa 2").first()).toBeVisible();
  await expect(page.getByText("Lomo saltado").first()).toBeVisible();
});

test("after the pre-bill a drink leaves the account with a supervisor's password, and a voided account says why", async ({
  page,
}) => {
  await enterWorkplace(page, "restaurante&turno&ventas=0&vista=SALON");
  await openTable(page, /^Mesa 2, Ocupada/);
  await page.getByRole("button", { name: "Precuenta" }).click();
  await page.getByRole("button", { name: "Cerrar la precuenta" }).click();
  await expect(page.getByRole("button", { name: "Quitar Lomo saltado" })).toBeHidden();

  // What comes after it is a line of its own, which its waiter takes off again.
  const more = page.getByRole("region", { name: "Productos" });
  await more.getByRole("button", { name: /^Chicha morada/ }).dblclick();
  await page.getByRole("button", { name: "Quitar uno de Chicha morada" }).click();
  await page.getByRole("button", { name: "Quitar Chicha morada", exact: true }).click();
  await page.getByRole("button", { name: "Confirmar quitar Chicha morada" }).click();
  await expect(page.getByRole("button", { name: "Anular Chicha morada" })).toHaveCount(1);

  const agree = async (dialog: string, button: string) => {
    const voiding = page.getByRole("dialog", { name: dialog });
    await expect(voiding).toContainText("Lo que se anula ya estaba en la precuenta.");
    await voiding.getByLabel("Motivo").fill("Se fueron sin comer");
    await voiding.getByLabel("Supervisor", { exact: true }).selectOption("Elena Rojas");
    await voiding.getByLabel("Contraseña del supervisor").fill("una buena clave");
    await voiding.getByRole("button", { name: button }).click();
    await expect(voiding).toBeHidden();
  };
  await page.getByRole("button", { name: "Anular Chicha morada" }).click();
  await agree("Anular 2 x Chicha morada", "Anular plato");
  await page.getByRole("button", { name: "Más opciones de la cuenta" }).click();
  await page.getByRole("button", { name: "Anular cuenta" }).click();
  await page.getByRole("button", { name: "Sí, anular cuenta" }).click();
  await agree("Anular la cuenta", "Anular cuenta");

  await page.getByRole("button", { name: /^Pedidos/ }).click();
  await page.getByRole("button", { name: /^Mesa 2, Anulado/ }).click();
  const voided = page.getByRole("list", { name: "Platos anulados" });
  await expect(voided.getByRole("listitem")).toHaveCount(3); // and the one that its waiter took off
  await expect(voided).toContainText("Motivo: Se fueron sin comer");
  await expect(voided).toContainText("Autorizó Elena Rojas");
});

test("whoever opens the shift in order to charge goes on with the payment", async ({ page }) => {
  await enterWorkplace(page, "restaurante&ventas=0&vista=SALON");
  await openTable(page, /^Mesa 2, Ocupada/);
  await page.getByRole("button", { name: "Cobrar" }).click();
  const opening = page.getByRole("dialog", { name: "Control de Efectivo - Apertura de Turno" });
  await opening.getByRole("button", { name: "Confirmar Apertura de Caja" }).click();
  const checkout = page.getByRole("dialog", { name: "Cobro" });
  await expect(opening).toBeHidden();
  await page.keyboard.type("80");
  await page.keyboard.press("Enter");
  await expect(checkout).toBeHidden();
  await expect(page.getByRole("dialog", { name: "Vista previa de impresión" })).toBeVisible();
});

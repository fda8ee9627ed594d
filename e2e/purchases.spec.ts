import { expect, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

test("a supplier is entered, changed, set aside, and found where a product needs one", async ({
  page,
}) => {
  await enterWorkplace(page, "rol=ADMIN&compras=60");
  await page.getByRole("button", { name: /^Proveedores/ }).click();
  const rows = page.getByRole("table", { name: "Proveedores" }).getByRole("row");
  await expect(rows).toHaveCount(4); // whom the receipts name, and the headings

  await page.getByRole("button", { name: "Nuevo proveedor" }).click();
  const form = page.getByRole("dialog", { name: "Nuevo proveedor" });
  await form.getByLabel("Razón social *").fill("Mercado Mayorista SAC");
  await form.getByLabel("RUC").fill("20100047219");
  await form.getByLabel("Pedido mínimo (S/)").fill("150,5");
  await form.getByRole("button", { name: "Vie" }).click();
  await form.getByRole("button", { name: "Lun" }).click();
  await form.getByRole("button", { name: "Guardar proveedor" }).click();
  await expect(form.getByLabel("RUC")).toHaveAccessibleDescription(/RUC no es válido/);
  await form.getByLabel("RUC").fill("20100047218");
  await form.getByRole("button", { name: "Guardar proveedor" }).click();
  await expect(form.getByRole("alert")).toHaveText("Ya existe el proveedor Mercado Mayorista.");
  await form.getByLabel("Razón social *").fill("Lácteos del Valle SAC");
  await form.getByLabel("Celular de WhatsApp").pressSequentially("+51 987 654 321");
  await form.getByRole("button", { name: "Guardar proveedor" }).click();
  await expect(form).toBeHidden();
  const added = rows.filter({ hasText: "Lácteos del Valle SAC" });
  await expect(added).toContainText("20100047218");
  await expect(added).toContainText("987654321");
  await expect(added).toContainText("Visita Lun, Vie");
  await expect(added).toContainText("S/ 150.50");

  await page.getByRole("button", { name: "Editar Lácteos del Valle SAC" }).click();
  const editing = page.getByRole("dialog", { name: "Editar proveedor" });
  await editing.getByLabel("Nombre comercial").fill("El Valle");
  await editing.getByRole("button", { name: "Guardar proveedor" }).click();
  await page.getByRole("button", { name: "Desactivar Molinos del Sur" }).click();
  await expect(rows).toHaveCount(4);
  await page.getByRole("button", { name: "Inactivos" }).click();
  await page.getByRole("button", { name: "Molinos del Sur", exact: true }).click();
  const detail = page.getByRole("dialog", { name: "Molinos del Sur" });
  await expect(detail.getByRole("row", { name: /^Producto 1 S\/ 2.00/ })).toBeVisible();
  await detail.getByRole("button", { name: "Cerrar" }).click();

  await page.getByRole("button", { name: "Volver al inicio" }).click();
  await page.getByRole("button", { name: /^Productos & Precios/ }).click();
  await page.getByRole("button", { name: "Nuevo Producto" }).click();
  const product = page.getByRole("dialog", { name: "Nuevo Producto para la Venta" });
  const main = product.getByLabel("Proveedor principal");
  await expect(main.getByRole("option")).toHaveText([
    ...["Sin proveedor", "Distribuidora Andina", "El Valle", "Mercado Mayorista"],
    "Nuevo proveedor...",
  ]);
  await main.selectOption("Nuevo proveedor...");
  await form.getByLabel("Razón social *").fill("Granja Azul");
  await form.getByRole("button", { name: "Guardar proveedor" }).click();
  await expect(main.getByRole("option", { selected: true })).toHaveText("Granja Azul");
});

test("invoices are found by day, product and number; what was sold before its invoice stands beside them", async ({
  page,
}) => {
  await page.clock.setFixedTime("2026-07-15T17:00:00Z"); // three a day, the last one at noon
  await enterWorkplace(page, "rol=ADMIN&entrega&compras=60");
  await page.getByRole("button", { name: /^Facturas Proveedores/ }).click();
  await expect(page.getByText("2 factura(s) en este periodo")).toBeVisible();
  await page.getByRole("button", { name: "Día específico" }).click();
  await page.getByLabel("Día", { exact: true }).fill("2026-07-10");
  await expect(page.getByText("3 factura(s) en este periodo")).toBeVisible();
  await page.getByRole("button", { name: "Todas" }).click();
  await page.getByRole("searchbox").fill("f001-000058");
  const found = page.getByRole("row", { name: /F001-000058/ });
  await found.getByRole("button", { name: "Ver Detalle" }).click();
  const detail = page.getByRole("dialog", { name: "Factura N° F001-000058" });
  await expect(detail.getByRole("row", { name: /^Producto 3 / })).toContainText(
    "2 Caja x12 (24 unidades)",
  );
  await detail.getByRole("button", { name: "Cerrar" }).last().click();

  await page.getByRole("button", { name: "Productos en negativo" }).click();
  const negative = page.getByRole("dialog", { name: "Productos en negativo" });
  await expect(negative.getByRole("listitem")).toHaveText([/Arroz.*Desde hoy.*-3 UND/]);
  await negative.getByLabel("7 días").click();
  await expect(negative.getByRole("status")).toHaveText("Guardado");
  await expect(negative.getByLabel("7 días")).toBeChecked();
});

test("who only looks sees what is below zero, and changes nothing", async ({ page }) => {
  await enterWorkplace(page, "rol=SUPERADMIN&entrega&compras=60&vista=INVOICES");
  await page.getByRole("button", { name: "Productos en negativo" }).click();
  const negative = page.getByRole("dialog", { name: "Productos en negativo" });
  await expect(negative.getByRole("listitem")).toHaveCount(1);
  await expect(negative.getByLabel("No avisar")).toBeDisabled();
  await negative.getByRole("button", { name: "Cerrar" }).click();
  await expect(page.getByRole("button", { name: "Exportar a Excel" })).toBeHidden();
});

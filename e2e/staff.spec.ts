import { expect, test } from "@playwright/test";
import { enterWorkplace } from "../testing/host/enterWorkplace";

test("credentials are changed only after the administrator's own password", async ({ page }) => {
  await enterWorkplace(page, "rol=ADMIN&vista=USERS");
  // A password that the till doesn't know is asked of the backend, which doesn't know it either.
  await page.route("**/auth/v1/token?grant_type=password", (route) =>
    route.fulfill({ status: 400, json: { error_code: "invalid_credentials", msg: "" } }),
  );

  const edit = page.getByRole("button", { name: "Editar a Luis Rojas" });
  await edit.click();
  const unlocking = page.getByRole("dialog", { name: "Autorización de Administrador" });
  const ownPassword = unlocking.getByLabel("Contraseña de Administrador (Rosa Quispe)");
  await ownPassword.fill("otra clave");
  await ownPassword.press("Enter");
  await expect(unlocking.getByRole("alert")).toHaveText(
    "Contraseña de administrador incorrecta. Intente nuevamente.",
  );
  await ownPassword.fill("una buena clave");
  await ownPassword.press("Enter");

  const form = page.getByRole("dialog", { name: "Editar Datos del Cajero / Colaborador" });
  await expect(form.getByLabel("Nombre del Colaborador")).toHaveValue("Luis Rojas");
  await expect(form.getByRole("button", { name: "Jefe de tienda" })).toHaveCount(0);
  await form.getByRole("button", { name: "Panadero" }).click();
  await form.getByLabel("Ventas & Facturas").uncheck();
  await form.getByRole("button", { name: "Guardar Cambios" }).click();
  await expect(form).toBeHidden();
  const luis = page.getByRole("row", { name: /Luis Rojas/ });
  await expect(luis).toContainText("Panadero");
  await expect(luis).not.toContainText("Ventas & Facturas");

  await edit.click();
  await form.getByRole("button", { name: "Cancelar" }).click();
  await page.getByRole("button", { name: "Bloquear edición" }).click();
  await edit.click();
  await unlocking.getByRole("button", { name: "Cancelar" }).click();

  await page.getByRole("button", { name: "Eliminar a Luis Rojas" }).click();
  const removing = page.getByRole("dialog", { name: "Eliminar usuario" });
  await removing.getByRole("button", { name: "Eliminar usuario" }).click();
  await expect(luis).toHaveCount(0);
  await expect(page.getByRole("button", { name: /^Eliminar a/ })).toHaveCount(1); // not himself
});

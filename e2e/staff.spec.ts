/*
 * These browser tests work the staff page of a till against the `backend` fixture. Each test first
 * writes a business, its manager and its staff into the backend, then signs in on a device of that
 * business and acts through roles and labels as a user would. One test goes through unlocking,
 * editing and removing on a single page. The other keeps two signed-in pages open, so that a
 * removal at one reaches a sale still in hand at the other. Steps within a test build on one
 * another and can't be reordered.
 */
import { expect } from "@playwright/test";
import { createPasswordHash } from "#core/device/passwordHash";
import { test } from "../testing/backend/backendFixture";
import { catchUp, knowsPerson, openModule, signedIn, signIn } from "../testing/host/signedIn";
import { testProduct, testShift } from "../testing/records";

const password = "una buena clave";

test("credentials are changed only after the administrator's own password", async ({
  browser,
  backend,
}) => {
  const [store = ""] = await backend.addBusiness();
  const boss = "elena@personal.pe";
  await backend.addManager(store, password, { email: boss, name: "Elena Rojas" });
  // Spreading this hash into Rosa's record gives her a password. Inés and Luis get none, and their
  // rows are compared below.
  const hash = await createPasswordHash(password);
  await backend.addStaff(store, { email: "rosa@personal.pe", name: "Rosa Quispe", ...hash });
  await backend.addStaff(store, {
    email: "ines@personal.pe",
    name: "Inés Paz",
    role: "SUPERVISOR",
  });
  await backend.addStaff(store, { email: "luis@personal.pe", name: "Luis Soto" });
  const page = await signedIn(browser, await backend.addDevice(store), boss, password);
  await openModule(page, "Personal & Cajeros");

  // Whether a manager has a password only the backend knows.
  const person = (name: string) => page.getByRole("row", { name: new RegExp(name) });
  // Neither of these two was given a hash. Luis is reported as not set up, while Inés, a
  // supervisor, is not, because the page can't tell that about her.
  await expect(person("Luis Soto")).toContainText("Sin configurar");
  await expect(person("Inés Paz")).not.toContainText("Sin configurar");

  const edit = page.getByRole("button", { name: "Editar a Rosa Quispe" });
  await edit.click();
  const unlocking = page.getByRole("dialog", { name: "Autorización de Administrador" });
  const ownPassword = unlocking.getByLabel("Contraseña de Administrador (Elena Rojas)");
  // A wrong password must leave the dialog open with its field usable, since the same field is
  // filled again with the right one.
  await ownPassword.fill("otra clave");
  await ownPassword.press("Enter");
  await expect(unlocking.getByRole("alert")).toHaveText(
    "Contraseña de administrador incorrecta. Intente nuevamente.",
  );
  await ownPassword.fill(password);
  await ownPassword.press("Enter");

  // Nobody presses the edit button again: the right password goes straight on to the form that was
  // asked for, already holding Rosa's data.
  const form = page.getByRole("dialog", { name: "Editar Datos del Cajero / Colaborador" });
  await expect(form.getByLabel("Nombre del Colaborador")).toHaveValue("Rosa Quispe");
  await form.getByRole("button", { name: "Panadero" }).click();
  await form.getByLabel("Ventas & Facturas").uncheck();
  await form.getByRole("button", { name: "Guardar Cambios" }).click();
  await expect(form).toBeHidden();
  const rosa = person("Rosa Quispe");
  await expect(rosa).toContainText("Panadero");
  await expect(rosa).not.toContainText("Ventas & Facturas");

  // This second edit reaches the form with no password, so one unlock lasts until the lock button
  // is pressed. After that the same button brings back the password dialog.
  await edit.click();
  await form.getByRole("button", { name: "Cancelar" }).click();
  await page.getByRole("button", { name: "Bloquear edición" }).click();
  await edit.click();
  await unlocking.getByRole("button", { name: "Cancelar" }).click();

  // Editing is locked at this point, and removal goes through its own confirmation dialog.
  await page.getByRole("button", { name: "Eliminar a Rosa Quispe" }).click();
  const removing = page.getByRole("dialog", { name: "Eliminar usuario" });
  await removing.getByRole("button", { name: "Eliminar usuario" }).click();
  await expect(rosa).toHaveCount(0);
  await expect(page.getByRole("button", { name: "Eliminar a Elena Rojas" })).toHaveCount(0); // not himself

  const reminder = page.getByText("Los demás equipos siguen aprobados");
  await expect(reminder).toContainText("Rosa Quispe");
  // Locators are looked up anew at each use, so `removing` and `reminder` serve for this second
  // removal too.
  await page.getByRole("button", { name: "Eliminar a Inés Paz" }).click();
  await removing.getByRole("button", { name: "Eliminar usuario" }).click();
  await expect(reminder).toContainText("Inés Paz");
  await page.getByRole("button", { name: "Ver los equipos" }).click();
  await expect(page.getByRole("heading", { name: "Terminales y Cajas" })).toBeVisible();
});

test("whoever is removed finishes the sale in hand and is signed out", async ({
  browser,
  backend,
}) => {
  const [tenantId = ""] = await backend.addBusiness();
  const boss = "elena@despide.pe";
  const rosa = { email: "rosa@despide.pe", name: "Rosa Quispe" };
  await backend.addManager(tenantId, password, { email: boss, name: "Elena Rojas" });
  const hash = await createPasswordHash(password);
  // The id is kept because the shift below must belong to Rosa for her to sell with it.
  const cashierId = await backend.addStaff(tenantId, { ...rosa, ...hash });
  await backend.addRecord(tenantId, "products", {
    ...testProduct({ id: `${tenantId}-empanada`, tenantId }),
  });
  await backend.addRecord(tenantId, "cashShifts", {
    ...testShift({ id: `${tenantId}-turno`, tenantId, cashierId }),
  });
  const till = await signedIn(browser, await backend.addDevice(tenantId), rosa.email, password);
  await openModule(till, "Punto de Venta");
  // The product goes into the sale before the office removes her; otherwise there would be no sale
  // in hand to finish.
  await till.getByRole("button", { name: /^Empanada de carne/ }).click();

  const office = await signedIn(browser, await backend.addDevice(tenantId), boss, password);
  await openModule(office, "Personal & Cajeros");
  await office.getByRole("button", { name: "Eliminar a Rosa Quispe" }).click();
  const removing = office.getByRole("dialog", { name: "Eliminar usuario" });
  await removing.getByRole("button", { name: "Eliminar usuario" }).click();
  await expect(office.getByRole("row", { name: /Rosa Quispe/ })).toHaveCount(0);
  // The removal may not have arrived at the first attempt. `knowsPerson` gives a plain value that
  // `expect` checks only once, so fetching and checking are repeated together until the till has
  // forgotten her.
  await expect(async () => {
    await catchUp(till);
    expect(await knowsPerson(till, rosa.email)).toBe(false);
  }).toPass();

  await till.getByRole("button", { name: "Pagos" }).click();
  await till.getByRole("button", { name: "Exacto" }).click();
  await till.getByRole("button", { name: "Validar" }).click();
  const receipt = till.getByRole("dialog", { name: "Vista previa de impresión" });
  await expect(receipt).toContainText("Empanada de carne");
  await receipt.getByRole("button", { name: "Cerrar" }).last().click();
  // Sign-out shows up once the receipt is closed, not while she is still charging.
  await expect(till.getByRole("button", { name: "Iniciar Sesión" })).toBeVisible();

  // The drawer that she left open is closed by an administrator, with that sale in it.
  await signIn(till, boss, password);
  await openModule(till, "Arqueo");
  await expect(till.getByText("Cajero: Rosa Quispe")).toBeVisible();
  // The empanada adds 4.50, the price that sync.spec.ts sees for the same test product, to the
  // 100.00 the shift already counted: 104.50. The step to the parent is needed because the amount
  // stands beside the label, not inside it.
  await expect(till.getByText("Total esperado").locator("..")).toContainText("S/ 104.50");
});

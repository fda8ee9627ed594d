import { type Browser, expect, type Page } from "@playwright/test";
import type { TestBackend, TestDevice } from "../backend/testBackend";
import { openTill } from "./openTill";

/** A computer of its own, on which somebody of the business has signed in and stands at the home. */
export async function signedIn(
  browser: Browser,
  device: TestDevice,
  email: string,
  password: string,
): Promise<Page> {
  const page = await (await browser.newContext()).newPage();
  await openTill(page, device);
  await expect(page.getByRole("button", { name: "Iniciar Sesión" })).toBeVisible();
  await expect
    .poll(async () => {
      await catchUp(page);
      return knowsPerson(page, email);
    })
    .toBe(true);
  await signIn(page, email, password);
  return page;
}

export async function signIn(page: Page, email: string, password: string): Promise<void> {
  await page.getByLabel("Correo electrónico").fill(email);
  await page.getByLabel("Contraseña", { exact: true }).fill(password);
  await page.getByRole("button", { name: "Iniciar Sesión" }).click();
  await expect(centre(page)).toBeVisible();
}

/** Somebody signed in with a password alone, and does what takes a code: he is asked for it, and it goes on. */
export async function confirmByCode(page: Page, backend: TestBackend, email: string) {
  const asking = page.getByRole("dialog", { name: "Confirma que eres tú" });
  await expect(asking).toContainText(email);
  await asking.getByLabel("Código").fill(backend.lastCode(email));
  await asking.getByRole("button", { name: "Verificar y seguir" }).click();
  await expect(asking).toBeHidden();
}

const centre = (page: Page) => page.getByRole("heading", { name: "Centro de administración" });

export async function openModule(page: Page, name: string) {
  await page
    .getByRole("main")
    .getByRole("button", { name: new RegExp(`^${name}`) })
    .click();
}

export async function goHome(page: Page) {
  await page.getByRole("button", { name: "Área administrativa" }).click();
  await expect(centre(page)).toBeVisible();
}

/** Lets the computer ask at once what the others did: by itself it asks every half minute. */
export const catchUp = (page: Page) => page.evaluate(() => dispatchEvent(new Event("online")));

/** Whether somebody's record has come to this computer: until then he is a stranger. */
export const knowsPerson = (page: Page, email: string) =>
  page.evaluate(
    (wanted) =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open("Cirvanta_LocalDB");
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const users = opening.result.transaction("users").objectStore("users").getAll();
          users.onerror = () => reject(users.error);
          users.onsuccess = () => {
            opening.result.close();
            resolve(users.result.some((user) => user.email === wanted));
          };
        };
      }),
    email,
  );

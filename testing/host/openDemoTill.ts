import { expect, type Page } from "@playwright/test";
import type { TestBackend } from "../backend/testBackend";
import { openTill } from "./openTill";

/** Opens the till of a demo shop of the test's own. Nobody is signed in yet. */
export async function openDemoTill(page: Page, backend: TestBackend) {
  const shop = await backend.addDemoShop();
  const host = await openTill(page, shop.till);
  await waitForShop(page);
  return { ...shop, host };
}

/** Until the first download is over, a till knows nobody who could sign in. */
export async function waitForShop(page: Page) {
  await expect(page.getByRole("button", { name: "Iniciar Sesión" })).toBeVisible();
  await expect.poll(() => countStaff(page)).toBeGreaterThan(0);
  await expect(page.getByRole("dialog", { name: "Preparando este equipo" })).toBeHidden();
}

export async function signIn(page: Page, email: string, password: string) {
  await page.getByLabel("Correo electrónico").fill(email);
  await page.getByLabel("Contraseña", { exact: true }).fill(password);
  await page.getByRole("button", { name: "Iniciar Sesión" }).click();
}

/** How many people the till's own database knows. */
const countStaff = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve, reject) => {
        const opening = indexedDB.open("Cirvanta_LocalDB");
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const count = opening.result.transaction("users").objectStore("users").count();
          count.onsuccess = () => {
            opening.result.close();
            resolve(count.result);
          };
        };
      }),
  );

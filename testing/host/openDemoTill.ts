import { expect, type Page } from "@playwright/test";
import type { TestBackend } from "../backend/testBackend";
import { openTill } from "./openTill";
import { readStored } from "./readStored";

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
  await expect.poll(() => hasShop(page)).toBe(true);
}

export async function signIn(page: Page, email: string, password: string) {
  await page.getByLabel("Correo electrónico").fill(email);
  await page.getByLabel("Contraseña", { exact: true }).fill(password);
  await page.getByRole("button", { name: "Iniciar Sesión" }).click();
}

const hasShop = async (page: Page) => {
  const { appMeta } = await readStored<{ appMeta: { key: string }[] }>(page, ["appMeta"]);
  return appMeta.some(({ key }) => key.startsWith("sync:hydrated:"));
};

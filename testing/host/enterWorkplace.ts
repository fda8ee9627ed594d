import type { Page } from "@playwright/test";

/**
 * Opens the application at the till of a bakery that can't reach its backend, as somebody who works there. The settings
 * are described in `testing/pages/enterWorkplace.ts`.
 */
export async function enterWorkplace(page: Page, settings: string): Promise<void> {
  await page.goto(`/testing/pages/enterWorkplace.html?${settings}`);
  await page.waitForURL((address) => address.pathname === "/");
}

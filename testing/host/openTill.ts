import type { Page } from "@playwright/test";
import type { TestDevice } from "../backend/testBackend";
import { installDesktopHost } from "./playwrightHosts";

/** Opens the application in the desktop shell, as a device that the backend may know already. */
export async function openTill(page: Page, device?: TestDevice, path = "/") {
  if (device) {
    await page.addInitScript((identity) => {
      localStorage.setItem("hostDouble.identity", JSON.stringify(identity));
    }, device);
  }
  const host = await installDesktopHost(page);
  await page.goto(path);
  return host;
}

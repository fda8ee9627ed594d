import type { Browser } from "@playwright/test";
import type { TestDevice } from "../backend/testBackend";
import { waitForShop } from "./openDemoTill";
import { installAndroidHost } from "./playwrightHosts";

/** A tablet with the Android application, as a device that the backend knows. Nobody is signed in yet. */
export async function openTablet(browser: Browser, baseURL: string, device: TestDevice) {
  const viewport = { width: 1180, height: 820 };
  const context = await browser.newContext({ baseURL, viewport, isMobile: true, hasTouch: true });
  const page = await context.newPage();
  await page.addInitScript((identity) => {
    localStorage.setItem("hostDouble.identity", JSON.stringify(identity));
    performance.setResourceTimingBufferSize(2_000); // by itself a page remembers only the first 250 files
  }, device);
  const host = await installAndroidHost(page);
  await page.goto("/");
  await waitForShop(page);
  return { page, host };
}

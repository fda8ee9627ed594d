import { expect, type Page } from "@playwright/test";

/** Waits until the page has asked for nothing during a whole second: from then on it must do without connection. */
export async function nothingMoreFetched(page: Page): Promise<void> {
  let lastRequestAt = Date.now();
  page.on("request", () => {
    lastRequestAt = Date.now();
  });
  const quietMs = () => Date.now() - lastRequestAt;
  await expect.poll(quietMs, { timeout: 30_000, intervals: [100] }).toBeGreaterThan(1000);
}

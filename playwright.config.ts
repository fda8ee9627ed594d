import { defineConfig } from "@playwright/test";
import { findChromium } from "./testing/browser";
import { freePort } from "./testing/freePort";

// The workers load this file again and inherit the port from here.
process.env.E2E_PORT ??= freePort();
const port = process.env.E2E_PORT;
const address = `http://127.0.0.1:${port}`;

export default defineConfig({
  testDir: "e2e",
  outputDir: "test-results",
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  reporter: [["list"]],
  globalSetup: "./testing/browser.ts",
  use: {
    baseURL: address,
    locale: "es-PE",
    timezoneId: "America/Lima",
    viewport: { width: 1366, height: 768 },
    trace: "retain-on-failure",
    launchOptions: { executablePath: findChromium() },
  },
  webServer: {
    command: `npx vite preview --outDir dist/test-app --host 127.0.0.1 --port ${port} --strictPort`,
    url: address,
    reuseExistingServer: false,
  },
});

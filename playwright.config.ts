import { defineConfig } from "@playwright/test";
import { findChromium } from "./testing/browser";

export default defineConfig({
  testDir: "e2e",
  outputDir: "test-results",
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  reporter: [["list"]],
  globalSetup: ["./testing/browser.ts", "./testing/backend/serverOfRun.ts"],
  use: {
    baseURL: process.env.E2E_ADDRESS ?? "",
    locale: "es-PE",
    timezoneId: "America/Lima",
    viewport: { width: 1366, height: 768 },
    trace: "retain-on-failure",
    launchOptions: { executablePath: findChromium() },
  },
});

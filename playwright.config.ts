import { defineConfig } from "@playwright/test";
import { findPageBrowser } from "./testing/browser";

export default defineConfig({
  testDir: "e2e",
  outputDir: "test-results",
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  // A page that loads keeps more than one core busy: with a test for each, tests only wait for each other.
  workers: "75%",
  // A busy machine is slow, not wrong: no test needs a patience of its own, unless it is told to kill more tills.
  timeout: process.env.KILLS ? 0 : 600_000,
  expect: { timeout: 120_000, toPass: { timeout: 120_000 } },
  // A test that needs its second try is listed as flaky: look into it.
  retries: process.env.CI ? 1 : 0,
  reporter: [["list"]],
  globalSetup: ["./testing/browser.ts", "./testing/pageServer.ts"],
  use: {
    baseURL: process.env.E2E_ADDRESS ?? "",
    locale: "es-PE",
    timezoneId: "America/Lima",
    viewport: { width: 1366, height: 768 },
    actionTimeout: 120_000,
    trace: "on-first-retry", // recording every test would cost a fifth of the time
    // A page's own helpers would only take the cores from the other tests.
    launchOptions: { executablePath: findPageBrowser(), args: ["--js-flags=--single-threaded"] },
  },
});

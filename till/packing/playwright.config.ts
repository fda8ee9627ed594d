import { defineConfig } from "@playwright/test";
import usual from "../../playwright.config";

/** The part of `npm run test:till` that sells with the built program. */
export default defineConfig(usual, {
  testDir: ".",
  testMatch: "*.slow.spec.ts",
  outputDir: "../../test-results",
  globalSetup: "../../testing/browser.ts",
  workers: 2,
});

import { test as base } from "@playwright/test";
import { startTestBackend, type TestBackend } from "./testBackend";

/** Browser tests with a server: each worker has one, which also serves the application. */
export const test = base.extend<object, { backend: TestBackend }>({
  backend: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures it needs from here.
    async ({}, use) => {
      const backend = await startTestBackend();
      await use(backend);
      await backend.stop();
    },
    { scope: "worker", timeout: 120_000 },
  ],
  baseURL: async ({ backend }, use) => use(backend.url),
});

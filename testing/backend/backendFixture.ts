import { test as base } from "@playwright/test";
import { startTestTaxAuthority } from "../../backend/server/demo/taxAuthority/testTaxAuthority";
import { startTestBackend, type TestBackend } from "./testBackend";

interface Servers {
  /** Where the server takes electronic documents. */
  taxAuthority: Awaited<ReturnType<typeof startTestTaxAuthority>>;
  backend: TestBackend;
}

/** Browser tests with a server: each worker has one, which also serves the application. */
export const test = base.extend<object, Servers>({
  taxAuthority: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures it needs from here.
    async ({}, use) => {
      const authority = await startTestTaxAuthority();
      await use(authority);
      await authority.stop();
    },
    { scope: "worker" },
  ],
  backend: [
    async ({ taxAuthority }, use) => {
      const backend = await startTestBackend({ taxAuthority: taxAuthority.addresses });
      await use(backend);
      await backend.stop();
    },
    { scope: "worker" },
  ],
  baseURL: async ({ backend }, use) => use(backend.url),
});

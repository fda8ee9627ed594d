import { afterAll, beforeAll, beforeEach, describe } from "vitest";
import { startTestBackend, type TestBackend } from "./testBackend";
import { startTestPostgres, type TestPostgres } from "./testPostgres";

const startMs = 120_000;
// Passwords are slow to check on purpose, and every other test may be running at the same time.
const timeout = 30_000;

/**
 * Tests that hold on both databases: the embedded one and, where it is installed, PostgreSQL. All of
 * them share one server, so each takes a business of its own.
 */
export function describeBackend(name: string, define: (backend: () => TestBackend) => void): void {
  describe.each(["embedded database", "PostgreSQL"])(`${name} (%s)`, { timeout }, (kind) => {
    let postgres: TestPostgres | null = null;
    let backend: TestBackend | undefined;

    beforeAll(async () => {
      if (kind === "PostgreSQL") {
        postgres = await startTestPostgres();
        if (!postgres) return;
      }
      backend = await startTestBackend({ databaseUrl: await postgres?.createDatabase() });
    }, startMs);
    beforeEach(({ skip }) => skip(!backend, "PostgreSQL is not installed."));
    afterAll(async () => {
      await backend?.stop();
      postgres?.stop();
    });

    define(() => {
      if (!backend) throw new Error("The server is reached only inside a test.");
      return backend;
    });
  });
}

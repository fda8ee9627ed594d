import { beforeAll, beforeEach, describe } from "vitest";
import { embeddedBackend, postgresBackend } from "./runningBackends";
import type { TestBackend } from "./testBackend";

const backends = {
  "embedded database": embeddedBackend,
  PostgreSQL: postgresBackend,
};

/** Tests that hold on both databases: the embedded one and, where it is installed, PostgreSQL. */
export function describeBackend(name: string, define: (backend: () => TestBackend) => void): void {
  describe.each(Object.entries(backends))(`${name} (%s)`, (_kind, start) => {
    let backend: TestBackend | null = null;
    beforeAll(async () => {
      backend = await start();
    });
    beforeEach(({ skip }) => skip(!backend, "PostgreSQL is not installed."));

    define(() => {
      if (!backend) throw new Error("The server is reached only inside a test.");
      return backend;
    });
  });
}

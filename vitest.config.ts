import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";

// Tests write times as a shop's clock shows them.
process.env.TZ = "America/Lima";

const source = fileURLToPath(new URL("./src/", import.meta.url));

const rules = ["src/**/*Rules.test.ts", "src/core/db/money/*.test.ts"];
const withServer = testsWithServer();
const setupFiles = ["./testing/unitSetup.ts"];
const globalSetup = ["./testing/backend/databasesOfRun.ts"];

/** What takes minutes. Begun as one of the last, everybody would wait for it. */
const longest = /\/(simulation|attacks|durability|folderLock)\.test\.ts$/;

class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: TestSpecification) => longest.test(moduleId);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}

export default defineConfig({
  resolve: { alias: [{ find: /^#/, replacement: source }] },
  test: {
    // A busy machine is slow, not wrong: no test needs a patience of its own.
    testTimeout: 600_000,
    hookTimeout: 600_000,
    expect: { poll: { timeout: 60_000 } },
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        // The server's own. Files share a process, so that the databases are opened once for many of them.
        extends: true,
        test: {
          name: "backend",
          include: ["backend/**/*.test.ts"],
          setupFiles,
          globalSetup,
          isolate: false,
        },
      },
      {
        extends: true,
        test: { name: "connected", include: withServer, setupFiles, globalSetup },
      },
      {
        // One process for many files is fast, and newPage.ts keeps them apart: nothing of one file is left to the next.
        extends: true,
        test: {
          name: "features",
          include: ["{src,scripts,testing,till}/**/*.test.{ts,tsx}"],
          exclude: [...rules, ...withServer],
          setupFiles: ["./testing/newPage.ts"],
          isolate: false,
        },
      },
      {
        // Values in, values out: nothing to set up, and nothing that one file could leave to the next.
        extends: true,
        test: { name: "rules", include: rules, isolate: false },
      },
    ],
  },
});

/** The tests of the application that speak to a server. */
function testsWithServer(): string[] {
  return readdirSync(source, { recursive: true, encoding: "utf8" })
    .filter((file) => file.endsWith(".test.ts"))
    .filter((file) => readFileSync(join(source, file), "utf8").includes("testing/backend/"))
    .map((file) => `src/${file.replaceAll("\\", "/")}`);
}

import { spawn } from "node:child_process";
import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { freshDataFolder } from "./freshData";
import { startTestPostgres } from "./testPostgres";

/**
 * What all tests of a run share that need a server: one PostgreSQL, whose address is in TEST_POSTGRES (empty where it
 * isn't installed), and TEST_FOLDER for their data.
 */
export default async function prepareDatabases(): Promise<(() => void) | undefined> {
  if (process.env.TEST_POSTGRES !== undefined) return; // several projects ask for it
  const postgres = await startTestPostgres();
  // A worker is ended without a chance to tidy up.
  const folder = mkdtempSync(join(tmpdir(), "zelto-tests-"));
  // The workers inherit both.
  Object.assign(process.env, { TEST_POSTGRES: postgres?.address ?? "", TEST_FOLDER: folder });
  await freshDataFolder(); // makes the original that the workers copy
  return () => {
    delete process.env.TEST_POSTGRES; // while one watches, there can be another run
    postgres?.stop();
    removeLater(folder);
  };
}

/** Thousands of files: nobody should have to wait until they are gone. */
function removeLater(folder: string): void {
  const script = "require('fs').rmSync(process.argv[1], { recursive: true, maxRetries: 5 })";
  spawn(process.execPath, ["-e", script, folder], { detached: true, stdio: "ignore" }).unref();
}

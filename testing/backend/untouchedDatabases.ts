/*
 * Runs one set of tests against both kinds of database, handing them a function that opens a new
 * one. Cleanup is tied to the running test, so that function must be called inside a test, not
 * while tests are being defined.
 */
import { rmSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, describe, onTestFinished } from "vitest";
import type { Database } from "../../backend/server/database/database";
import { openEmbeddedDatabase } from "../../backend/server/database/embeddedDatabase";
import { openPostgresDatabase } from "../../backend/server/database/postgresDatabase";
import { untouchedDataFolder } from "./freshData";
import { createDatabase } from "./testPostgres";

const postgres = process.env.TEST_POSTGRES;

const kinds = { "embedded database": openEmbedded, PostgreSQL: openPostgres };

/** Tests that begin before the first start of a server: `open` answers a new database in which nothing has happened. */
export function describeUntouched(define: (open: () => Promise<Database>) => void): void {
  describe.each(Object.entries(kinds))("%s", (_kind, open) => {
    // Without TEST_POSTGRES the PostgreSQL tests show up as skipped, and the embedded ones still
    // run.
    beforeEach(({ skip }) =>
      skip(open === openPostgres && !postgres, "PostgreSQL is not installed."),
    );
    define(open);
  });
}

async function openEmbedded(): Promise<Database> {
  const folder = await untouchedDataFolder();
  const database = await openEmbeddedDatabase(join(folder, "database"));
  onTestFinished(async () => {
    // Closing comes first because the database's files lie in the folder removed next.
    await database.close();
    rmSync(folder, { recursive: true });
  });
  return database;
}

async function openPostgres(): Promise<Database> {
  // The fallback only satisfies the type: beforeEach has already skipped the test if the setting
  // is missing.
  const database = await openPostgresDatabase(await createDatabase(postgres ?? "", "template1"));
  onTestFinished(() => database.close());
  return database;
}

import { startTestBackend, type TestBackend } from "./testBackend";
import { createDatabase } from "./testPostgres";

// Started once in each process, and never stopped: several tests share them, so each takes a business of its own.

let embedded: Promise<TestBackend> | undefined;
let onPostgres: Promise<TestBackend | null> | undefined;

/** A server as most shops run it. */
export const embeddedBackend = () => (embedded ??= startTestBackend());

/** The same on PostgreSQL, or null where it isn't installed. */
export const postgresBackend = () => (onPostgres ??= startOnPostgres());

/** For tests of the application, to which both are the same: whichever starts sooner. */
export const runningBackend = async () => (await postgresBackend()) ?? embeddedBackend();

async function startOnPostgres(): Promise<TestBackend | null> {
  const server = process.env.TEST_POSTGRES;
  return server ? startTestBackend({ databaseUrl: await createDatabase(server) }) : null;
}

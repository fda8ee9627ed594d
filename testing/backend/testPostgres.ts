import { execFileSync, spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { chownSync, existsSync, mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import pg from "pg";
import { migrate } from "../../backend/server/database/migrations";
import { openPostgresDatabase } from "../../backend/server/database/postgresDatabase";
import { installDebianPackages } from "../debianPackages";
import { freePort } from "../freePort";

const debianFolder = "/usr/lib/postgresql";
const original = "migrated";

export interface TestPostgres {
  readonly address: string;
  stop(): void;
}

/**
 * A PostgreSQL server in a temporary folder, for a whole test run. Where none is installed and none can be, it says so
 * and answers null: the same tests pass on the embedded database.
 */
export async function startTestPostgres(): Promise<TestPostgres | null> {
  const programs = findPrograms() ?? installPrograms();
  if (!programs) {
    console.warn("PostgreSQL 15 or later is not installed: its tests are left out.");
    return null;
  }
  const user = postgresUser();
  const folder = mkdtempSync(join(tmpdir(), "zelto-postgres-"));
  if (user) chownSync(folder, user.uid, user.gid);
  const data = join(folder, "data");
  const options = { ...user, cwd: folder, stdio: "ignore" as const };
  execFileSync(
    join(programs, "initdb"),
    ["-D", data, "-U", "postgres", "-A", "trust", "-E", "UTF8", "--locale=C.UTF-8", "-N"],
    options,
  );
  const port = freePort();
  const server = spawn(
    join(programs, "postgres"),
    ["-D", data, "-p", port, "-k", folder, "-h", "127.0.0.1", "-N", "300", "-c", "fsync=off"],
    options,
  );
  const stop = () => {
    server.kill("SIGQUIT");
    rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 });
  };
  process.once("exit", stop);
  const address = `postgres://postgres@127.0.0.1:${port}`;
  await waitFor(address);
  await createOriginal(address);
  return {
    address,
    stop: () => {
      process.off("exit", stop);
      stop();
    },
  };
}

/** The address of a database of the caller's own, which is up to date and empty unless it copies another one. */
export async function createDatabase(server: string, template = original): Promise<string> {
  const name = `test_${randomUUID().replaceAll("-", "")}`;
  await runOnce(server, `create database ${name} template ${template}`);
  return `${server}/${name}`;
}

/** Copying a database takes a tenth of the time that making one takes. */
async function createOriginal(server: string): Promise<void> {
  await runOnce(server, `create database ${original}`);
  const database = await openPostgresDatabase(`${server}/${original}`);
  await migrate(database);
  await database.close();
}

/** The folder with the programs of the newest version, 15 at least. */
function findPrograms(): string | undefined {
  const versions = existsSync(debianFolder) ? readdirSync(debianFolder).map(Number) : [];
  const newest = Math.max(...versions.filter((version) => version >= 15));
  const programs = join(debianFolder, String(newest), "bin");
  return existsSync(join(programs, "initdb")) ? programs : undefined;
}

const installPrograms = (): string | undefined =>
  installDebianPackages("postgresql") ? findPrograms() : undefined;

/** PostgreSQL refuses to run as root. */
function postgresUser(): { uid: number; gid: number } | undefined {
  if (process.getuid?.() !== 0) return undefined;
  const idOf = (flag: string) =>
    Number(execFileSync("id", [flag, "postgres"], { encoding: "utf8" }));
  return { uid: idOf("-u"), gid: idOf("-g") };
}

async function waitFor(server: string): Promise<void> {
  for (let attempt = 0; ; attempt++) {
    try {
      return await runOnce(server, "select 1");
    } catch (error) {
      if (attempt === 100) throw error;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  }
}

async function runOnce(server: string, statement: string): Promise<void> {
  const client = new pg.Client({ connectionString: `${server}/postgres` });
  await client.connect();
  await client.query(statement);
  await client.end();
}

import { join } from "node:path";
import { freeBytes } from "../diskSpace";
import type { Database } from "./database";
import { openEmbeddedDatabase } from "./embeddedDatabase";
import { lockFolder } from "./folderLock";
import { copyOnceANight } from "./nightlyCopies";

const hour = 3_600_000;
const megabyte = 1024 ** 2;
/** With less room the database may not open. */
const scarceBytes = 200 * megabyte;

/** The embedded database of a data folder: this process has the folder for itself, and copies it once a night. */
export async function openDataFolder(folder: string): Promise<Database> {
  const { lock, database } = await open(folder).catch(async (cause: Error) => {
    const full = await describeFullDisk(folder);
    if (!full) throw cause;
    throw new Error(
      `The database didn't open: ${cause.message}\n${full} Make room and start again: what was stored is still there.`,
    );
  });
  const upkeep = setInterval(async () => {
    await copyOnceANight(folder, database);
    const full = await describeFullDisk(folder);
    if (full) console.warn(full);
  }, hour).unref();
  return {
    ...database,
    close: async () => {
      clearInterval(upkeep);
      await database.close();
      lock.release();
    },
  };
}

async function open(folder: string) {
  const lock = await lockFolder(folder);
  try {
    return { lock, database: await openEmbeddedDatabase(join(folder, "database"), lock.keep) };
  } catch (error) {
    lock.release();
    throw error;
  }
}

async function describeFullDisk(folder: string): Promise<string | null> {
  const free = await freeBytes(folder).catch(() => Number.POSITIVE_INFINITY);
  if (free >= scarceBytes) return null;
  return `The disk with ${folder} is nearly full: ${Math.floor(free / megabyte)} MB are free.`;
}

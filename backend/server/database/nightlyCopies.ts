import { copyFile, cp, link, mkdir, readdir, rename, rm } from "node:fs/promises";
import { dirname, join, relative } from "node:path";
import { hasDayForm, limaDate } from "#core/calendar";
import { folderSize, freeBytes, nullIfMissing } from "../diskSpace";
import type { EmbeddedDatabase } from "./embeddedDatabase";

/** Until four in the morning it is still the night before. */
const nightEndsAfterMs = 4 * 3_600_000;
/** What a copy must leave free on the disk. */
const reserveBytes = 500 * 1024 ** 2;

/**
 * Keeps the last two nights in `copies`, for the operator to take away: the database and the photos, but no secrets. Asked
 * every hour, so that a computer that is off at night makes its copy in the morning.
 */
export async function copyOnceANight(folder: string, database: EmbeddedDatabase): Promise<void> {
  // A copy of files that are being written is torn: it opens, and holds half of some sales.
  await database
    .whileStill(() => copy(folder))
    .catch((error) => console.warn(`The nightly copy of ${folder} failed:`, error));
}

async function copy(folder: string): Promise<void> {
  const copies = join(folder, "copies");
  const today = limaDate(Date.now());
  await mkdir(copies, { recursive: true });
  const days = (await readdir(copies)).filter((name) => hasDayForm(name) && name <= today);
  const [newest = "", ...older] = days.sort().reverse();
  if (newest >= limaDate(Date.now() - nightEndsAfterMs)) return;

  const unfinished = join(copies, "unfinished");
  await rm(unfinished, { recursive: true, force: true });
  const removeOlder = () =>
    Promise.all(older.map((day) => rm(join(copies, day), { recursive: true, force: true })));
  const needed = (await folderSize(join(folder, "database"))) + reserveBytes;
  if ((await freeBytes(copies)) < needed) await removeOlder();
  if ((await freeBytes(copies)) < needed) {
    const megabytes = Math.ceil(needed / 1024 ** 2);
    console.warn(`No nightly copy: the disk with ${folder} lacks the ${megabytes} MB for it.`);
    return;
  }
  await cp(join(folder, "database"), join(unfinished, "database"), { recursive: true });
  await linkPhotos(join(folder, "photos"), join(unfinished, "photos"));
  await rename(unfinished, join(copies, today));
  await removeOlder();
}

/** A photo never changes: a second name for it takes no room. */
async function linkPhotos(from: string, to: string): Promise<void> {
  const options = { recursive: true, withFileTypes: true } as const;
  for (const entry of (await readdir(from, options).catch(nullIfMissing)) ?? []) {
    if (!entry.isFile()) continue;
    const photo = join(entry.parentPath, entry.name);
    const copied = join(to, relative(from, photo));
    await mkdir(dirname(copied), { recursive: true });
    // Not every file system has links, and a photo may just have been removed.
    await link(photo, copied).catch(() => copyFile(photo, copied).catch(nullIfMissing));
  }
}

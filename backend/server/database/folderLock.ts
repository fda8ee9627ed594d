import { randomUUID } from "node:crypto";
import { existsSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

const beatMs = 5_000;
const staleAfterMs = 30_000;

export interface FolderLock {
  /** To be called before the database touches its files: ends this process where the folder has become another's. */
  keep(): void;
  release(): void;
}

/**
 * Keeps a second server out of the data folder: two of them at once would destroy the database. Only its heartbeat says
 * whether the other one lives: process numbers mean nothing in another container.
 */
export async function lockFolder(folder: string): Promise<FolderLock> {
  const path = join(folder, "server.lock");
  const name = randomUUID();
  if (!create(path, name)) await takeOver(path, name, folder);

  let lastBeat = Date.now();
  const beat = () => {
    lastBeat = Date.now();
    try {
      create(path, name); // whoever removes it must not let a second server in
      if (readFileSync(path, "utf8") === name) return utimesSync(path, new Date(), new Date());
    } catch (error) {
      return console.warn(`The lock ${path} can't be kept:`, error);
    }
    console.error(`Another server has taken over the folder ${folder}: this one ends.`);
    process.exit(1); // closing the database would write into what is the other one's
  };
  const heart = setInterval(beat, beatMs).unref();
  const release = () => {
    clearInterval(heart);
    process.off("exit", release);
    if (isOwn(path, name)) rmSync(path);
  };
  process.once("exit", release);
  return {
    // Timers stand still while the database works, or the whole process.
    keep: () => {
      if (Date.now() - lastBeat > beatMs) beat();
    },
    release,
  };
}

/** A killed server leaves its lock behind. */
async function takeOver(path: string, name: string, folder: string): Promise<void> {
  const refusal = `Another server is using the folder ${folder}. Stop it first.`;
  const before = lastBeatOf(path);
  if (Date.now() - before < staleAfterMs) {
    console.log(`A server used ${folder} a moment ago. Making sure that it has ended…`);
    await sleep(2 * beatMs + 1000);
    if (create(path, name)) return;
    if (lastBeatOf(path) !== before) throw new Error(refusal);
  }
  writeFileSync(path, name);
  // Several may have found the same dead lock: the last one to write has it.
  await sleep(1000);
  if (!isOwn(path, name)) throw new Error(refusal);
}

function create(path: string, name: string): boolean {
  try {
    writeFileSync(path, name, { flag: "wx" });
    return true;
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === "EEXIST") return false;
    if (code === "ENOSPC") rmSync(path, { force: true }); // it is there, but empty
    throw error;
  }
}

/** 0 when there is no lock. */
const lastBeatOf = (path: string): number =>
  statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;

const isOwn = (path: string, name: string): boolean =>
  existsSync(path) && readFileSync(path, "utf8") === name;

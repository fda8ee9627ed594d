import { readFileSync, rmSync, statSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const beatMs = 5_000;
const staleAfterMs = 30_000;

/** Keeps a second server out of the data folder: two of them at once would destroy the database. */
export function lockFolder(folder: string): () => void {
  const path = join(folder, "server.lock");
  if (isHeld(path)) {
    throw new Error(`Another server is using the folder ${folder}. Stop it first.`);
  }
  rmSync(path, { force: true });
  writeFileSync(path, String(process.pid), { flag: "wx" });
  const heart = setInterval(() => beat(path), beatMs);
  heart.unref();
  return () => {
    clearInterval(heart);
    rmSync(path, { force: true });
  };
}

function beat(path: string): void {
  try {
    utimesSync(path, new Date(), new Date());
  } catch (error) {
    console.warn(`The lock ${path} is gone:`, error);
  }
}

/** A killed server leaves its lock behind, and its process number may belong to another program by now. */
function isHeld(path: string): boolean {
  try {
    const owner = Number(readFileSync(path, "utf8"));
    if (owner === process.pid || Date.now() - statSync(path).mtimeMs > staleAfterMs) return false;
    process.kill(owner, 0);
    return true;
  } catch (error) {
    return error instanceof Error && "code" in error && error.code === "EPERM";
  }
}

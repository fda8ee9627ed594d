import { closeSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";

/** Puts the content in the file's place whole or not at all, also when the power goes in the middle. */
export function writeWhole(path: string, content: string | Uint8Array): void {
  const unfinished = `${path}.nuevo`;
  try {
    writeSynced(unfinished, content);
    rename(unfinished, path);
  } catch (error) {
    rmSync(unfinished, { force: true });
    throw error;
  }
  syncFolder(dirname(path));
}

export const isDiskFull = (error: unknown): boolean =>
  ["ENOSPC", "EDQUOT"].includes((error as NodeJS.ErrnoException).code ?? "");

/** On Windows an antivirus may still read what was just written, and keeps it from moving for a moment. */
export function rename(from: string, to: string): void {
  for (let attempt = 1; ; attempt++) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (process.platform !== "win32" || attempt === 20) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 100); // waits 100 ms
    }
  }
}

/** Writes a file that only this user can read, and waits until the disk has it. */
export function writeSynced(path: string, content: string | Uint8Array): void {
  const file = openSync(path, "w", 0o600);
  try {
    writeFileSync(file, content);
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}

/** Waits until the disk knows which files the folder has. */
export function syncFolder(path: string): void {
  if (process.platform === "win32") return; // it opens no folders, and keeps their order itself
  const folder = openSync(path, "r");
  try {
    fsyncSync(folder);
  } finally {
    closeSync(folder);
  }
}

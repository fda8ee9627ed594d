import { spawn } from "node:child_process";
import { chmodSync, copyFileSync, renameSync, rmSync, statSync } from "node:fs";
import { join } from "node:path";
import { addLinuxIcons } from "./linuxIcons";
import { addWindowsIcons } from "./windowsIcons";

const isWindows = process.platform === "win32";
const programIn = (folder: string) => join(folder, isWindows ? "Zelto.exe" : "zelto");

/** Whether this is the installed program itself. Its path can be written in several ways. */
export function isInstalled(folder: string): boolean {
  const numberOf = (path: string) => statSync(path, { bigint: true, throwIfNoEntry: false })?.ino;
  return numberOf(process.execPath) === numberOf(programIn(folder));
}

/** Copies the downloaded program to its place, in place of an older one, and opens the till from there. */
export function installProgram(folder: string): void {
  const program = programIn(folder);
  const copy = `${program}.nuevo`;
  try {
    copyFileSync(process.execPath, copy);
    chmodSync(copy, 0o755);
    replaceProgram(copy, program);
  } catch (error) {
    rmSync(copy, { force: true }); // half of it may fill the disk
    throw error;
  }
  try {
    if (isWindows) addWindowsIcons(program);
    else addLinuxIcons(program, folder);
  } finally {
    spawn(program, { detached: true, stdio: "ignore" }).unref();
  }
}

function replaceProgram(copy: string, program: string): void {
  try {
    renameSync(copy, program);
  } catch {
    // Windows replaces no program that runs, but lets it have another name. The new one counts from the next start on.
    const old = `${program}.anterior`;
    rmSync(old, { force: true });
    renameSync(program, old);
    renameSync(copy, program);
  }
}

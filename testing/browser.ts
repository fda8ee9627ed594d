import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";
import { installDebianPackages } from "./debianPackages";

const names = ["chromium", "chromium-browser", "google-chrome-stable", "google-chrome"];
const installedByDebian = "/usr/bin/chromium";

/** The browser that the tests use: the one in the setting CHROMIUM, else the one on PATH. */
export function findChromium(): string {
  const folders = (process.env.PATH ?? "").split(delimiter);
  const found = folders.flatMap((folder) => names.map((name) => join(folder, name))).find(canRun);
  return process.env.CHROMIUM ?? found ?? installedByDebian;
}

/** Installs the browser where that is possible, and says in one line what to do where it isn't. */
export default function ensureChromium(): void {
  if (canRun(findChromium()) || installDebianPackages("chromium")) return;
  throw new Error(
    "Install Chromium, or name it in the setting CHROMIUM (CHROMIUM=/path/to/it npm test).",
  );
}

function canRun(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

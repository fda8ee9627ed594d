import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";
import { installDebianPackages } from "./debianPackages";

const names = ["chromium", "chromium-browser", "google-chrome-stable", "google-chrome"];
const installedByDebian = "/usr/bin/chromium";
const windowless = "chromium-headless-shell";

/** The whole browser, for tills and denied cameras: the one in the setting CHROMIUM, else the one on PATH. */
export const findChromium = (): string =>
  process.env.CHROMIUM ?? findProgram(...names) ?? installedByDebian;

/** The browser for ordinary pages. One that draws no windows shows them with half the work. */
export const findPageBrowser = (): string =>
  process.env.CHROMIUM ?? findProgram(windowless) ?? findChromium();

/** Installs both where that is possible, and says in one line what to do where there is none. */
export default function ensureChromium(): void {
  const hasChromium = canRun(findChromium());
  if (hasChromium && (process.env.CHROMIUM || findProgram(windowless))) return;
  if (installDebianPackages("chromium", windowless) || hasChromium) return;
  if (installDebianPackages("chromium")) return; // older systems don't have the other one
  throw new Error(
    "Install Chromium, or name it in the setting CHROMIUM (CHROMIUM=/path/to/it npm test).",
  );
}

function findProgram(...wanted: readonly string[]): string | undefined {
  const folders = (process.env.PATH ?? "").split(delimiter);
  return folders.flatMap((folder) => wanted.map((name) => join(folder, name))).find(canRun);
}

function canRun(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

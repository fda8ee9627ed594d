import { existsSync } from "node:fs";
import { dirname, join } from "node:path";

/** The folder with package.json: built and unbuilt, this file lies in different places below it. */
export const projectFolder = above(import.meta.dirname);

function above(folder: string): string {
  if (existsSync(join(folder, "package.json"))) return folder;
  const parent = dirname(folder);
  if (parent === folder) throw new Error("package.json was not found above the server's code.");
  return above(parent);
}

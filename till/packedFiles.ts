import { closeSync, fstatSync, openSync, readFileSync, readSync } from "node:fs";
import { join } from "node:path";
import { getAsset, isSea } from "node:sea";
import { describeFile, listFiles } from "./application/release";
import type { ReleaseSource } from "./application/versions";
import { readServerMark } from "./serverMark";

// The shop gets the program as one file, with everything that it needs inside.

export const isOneFile = isSea();

/** A file that was packed into the program; undefined when it runs from the project. */
export const packedFile = (name: string): Uint8Array | undefined =>
  isOneFile ? new Uint8Array(getAsset(name)) : undefined;

/** The version of the application with which the program was made. */
export function packedApplication(): ReleaseSource {
  const list = packedFile("aplicacion.json");
  if (list) {
    const paths: readonly string[] = JSON.parse(Buffer.from(list).toString());
    const contentOf = (path: string) => packedFile(path) as Uint8Array;
    const files = paths.map((path) => describeFile(path, contentOf(path)));
    return { files, read: async ({ path }) => contentOf(path) };
  }
  const built = process.env.APP_FOLDER ?? "dist/app";
  return { files: listFiles(built), read: async ({ path }) => readFileSync(join(built, path)) };
}

/** The server that handed this program out. */
export function packedServer(): string | undefined {
  if (!isOneFile) return undefined;
  const file = openSync(process.execPath, "r");
  try {
    const end = Buffer.alloc(512);
    const start = Math.max(0, fstatSync(file).size - end.length);
    const text = end.toString("latin1", 0, readSync(file, end, 0, end.length, start));
    return readServerMark(text);
  } finally {
    closeSync(file);
  }
}

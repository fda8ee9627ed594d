import { createHash } from "node:crypto";
import { readdirSync, readFileSync, statSync } from "node:fs";
import { join, sep } from "node:path";

/** A file of the built application. */
export interface ReleaseFile {
  readonly path: string;
  readonly size: number;
  readonly sha256: string;
}

export const sha256 = (content: string | Uint8Array): string =>
  createHash("sha256").update(content).digest("hex");

/** All files below a folder, in an order that depends on nothing but their names. */
export function listFiles(folder: string): readonly ReleaseFile[] {
  const paths = readdirSync(folder, { recursive: true, encoding: "utf8" })
    .filter((path) => statSync(join(folder, path)).isFile())
    .map((path) => path.split(sep).join("/"))
    .sort();
  return paths.map((path) => describeFile(path, readFileSync(join(folder, path))));
}

export const describeFile = (path: string, content: Uint8Array): ReleaseFile => ({
  path,
  size: content.length,
  sha256: sha256(content),
});

/** Equal for equal files, whatever number the version has. */
export const releaseId = (files: readonly ReleaseFile[]): string =>
  sha256(
    files
      .map((file) => `${file.path} ${file.sha256}`)
      .sort()
      .join("\n"),
  ).slice(0, 16);

/** Names that our builds give. Anything else could lead out of the folder. */
export const isReleasePath = (path: string): boolean =>
  /^([\w-][\w.-]*\/)*[\w-][\w.-]*$/.test(path);

import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync } from "node:fs";
import { dirname, join } from "node:path";
import { rename, syncFolder, writeSynced, writeWhole } from "../files";
import { listFiles, type ReleaseFile, releaseId, sha256 } from "./release";

/** Where a version comes from: the program itself, or the shop's server. */
export interface ReleaseSource {
  readonly files: readonly ReleaseFile[];
  readonly read: (path: string) => Promise<Uint8Array>;
}

const unfinished = ".parte";

/**
 * The application's files on this computer. Each version has a folder of its own, and one file names the version that
 * counts: whenever the power goes, there is one whole version.
 */
export class Versions {
  private readonly versions: string;
  private readonly pointer: string;

  constructor(folder: string) {
    this.versions = join(folder, "aplicacion");
    this.pointer = join(folder, "version");
    mkdirSync(this.versions, { recursive: true });
  }

  /** The folder of the version in use; undefined before the first one. */
  current(): string | undefined {
    if (!existsSync(this.pointer)) return undefined;
    const folder = join(this.versions, readFileSync(this.pointer, "utf8"));
    return existsSync(join(folder, "index.html")) ? folder : undefined;
  }

  isCurrent(files: readonly ReleaseFile[]): boolean {
    const folder = this.current();
    return folder !== undefined && releaseId(listFiles(folder)) === releaseId(files);
  }

  /** From now on this version counts. A broken-off attempt goes on where it stopped. */
  async take({ files, read }: ReleaseSource): Promise<void> {
    const id = releaseId(files);
    const part = join(this.versions, id + unfinished);
    this.remove((name) => name.endsWith(unfinished) && join(this.versions, name) !== part);
    mkdirSync(part, { recursive: true });
    const folders = new Set([this.versions, part]);
    for (const file of files) {
      const path = join(part, file.path);
      mkdirSync(dirname(path), { recursive: true });
      for (let folder = dirname(path); !folders.has(folder); folder = dirname(folder)) {
        folders.add(folder);
      }
      if (holds(path, file)) continue;
      const content = await read(file.path);
      if (content.length !== file.size || sha256(content) !== file.sha256) {
        throw new Error(`El archivo ${file.path} llegó dañado. Vuelve a intentarlo más tarde.`);
      }
      writeSynced(path, content);
    }
    for (const folder of folders) syncFolder(folder);
    const name = `${id}-${randomBytes(4).toString("hex")}`;
    rename(part, join(this.versions, name));
    syncFolder(this.versions);
    writeWhole(this.pointer, name);
  }

  /** Only while no page is open: it may still ask for files of the version that it began with. */
  removeOld(): void {
    const current = this.current();
    this.remove((name) => !name.endsWith(unfinished) && join(this.versions, name) !== current);
  }

  private remove(isOld: (name: string) => boolean): void {
    for (const name of readdirSync(this.versions).filter(isOld)) {
      rmSync(join(this.versions, name), { recursive: true, force: true });
    }
  }
}

const holds = (path: string, { size, sha256: expected }: ReleaseFile): boolean =>
  existsSync(path) && statSync(path).size === size && sha256(readFileSync(path)) === expected;

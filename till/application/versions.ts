import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync } from "node:fs";
import { dirname, join } from "node:path";
import { isDiskFull, rename, syncFolder, writeSynced, writeWhole } from "../files";
import { listFiles, type ReleaseFile, releaseId, sha256 } from "./release";

/** Where a version comes from: the program itself, or the shop's server. */
export interface ReleaseSource {
  readonly files: readonly ReleaseFile[];
  readonly read: (file: ReleaseFile) => Promise<Uint8Array>;
}

/** A version whose pages nobody has seen at work yet. */
interface Trial {
  readonly version: string;
  /** The last one that worked: the same one, when this is only another start of it. */
  readonly before: string | undefined;
}

const unfinished = ".parte";

/**
 * The application's files on this computer. Each version has a folder of its own, and one file names the version that
 * counts: whenever the power goes, there is one whole version. A version that brings up no page gives way at the next
 * start.
 */
export class Versions {
  private readonly versions: string;
  private readonly pointer: string;
  private readonly trialNote: string;
  private readonly refusedNote: string;

  constructor(folder: string) {
    this.versions = join(folder, "aplicacion");
    this.pointer = join(folder, "version");
    this.trialNote = join(folder, "version-a-prueba");
    this.refusedNote = join(folder, "version-rechazada");
    mkdirSync(this.versions, { recursive: true });
  }

  /**
   * Chooses the version for this start: the last one, unless it brought up no page; else the one before, or `packed`.
   * Answers whether the start before this one brought up a page.
   */
  async start(packed: ReleaseSource): Promise<boolean> {
    const name = this.currentName();
    const trial = this.trial();
    if (!name) {
      await this.take(packed);
    } else if (trial) {
      if (trial.before !== name) writeWhole(this.refusedNote, idOf(name));
      if (!trial.before || !this.isUndamaged(trial.before)) await this.take(packed);
      else if (trial.before !== name) writeWhole(this.pointer, trial.before);
    }
    const version = this.currentName();
    try {
      if (version && !this.trial()) this.tryOut({ version, before: version });
    } catch {
      // Without the note it counts as one that works.
    }
    return trial === undefined;
  }

  /** A page of the version in use has come up. */
  confirm(): void {
    removeIfPossible(this.trialNote);
  }

  /** The folder of the version in use; undefined before the first one. */
  current(): string | undefined {
    const name = this.currentName();
    return name && join(this.versions, name);
  }

  /** Whether there is a reason to take these files: they are others than those in use, and didn't fail here before. */
  wants(files: readonly ReleaseFile[]): boolean {
    const folder = this.current();
    const id = releaseId(files);
    if (folder && releaseId(listFiles(folder)) === id) return false;
    return !existsSync(this.refusedNote) || readFileSync(this.refusedNote, "utf8") !== id;
  }

  /** From now on this version counts. A broken-off attempt goes on where it stopped. */
  async take({ files, read }: ReleaseSource): Promise<void> {
    const id = releaseId(files);
    const part = join(this.versions, id + unfinished);
    const name = `${id}-${randomBytes(4).toString("hex")}`;
    const trial = this.trial();
    const before = trial ? trial.before : this.currentName();
    this.remove((other) => other.endsWith(unfinished) && join(this.versions, other) !== part);
    try {
      await writeFiles(part, files, read);
      rename(part, join(this.versions, name));
      syncFolder(this.versions);
      this.tryOut({ version: name, before });
      writeWhole(this.pointer, name);
    } catch (error) {
      // With its files on a full disk, the till itself would find no room to start.
      if (isDiskFull(error)) this.remove((other) => [name, id + unfinished].includes(other));
      throw error;
    }
  }

  /** Only while no page is open: it may still ask for files of the version that it began with. */
  removeOld(): void {
    const needed = [this.currentName(), this.trial()?.before];
    this.remove((name) => !name.endsWith(unfinished) && !needed.includes(name));
  }

  removeUnfinished(): void {
    this.remove((name) => name.endsWith(unfinished));
  }

  private currentName(): string | undefined {
    if (!existsSync(this.pointer)) return undefined;
    const name = readFileSync(this.pointer, "utf8");
    return existsSync(join(this.versions, name, "index.html")) ? name : undefined;
  }

  private trial(): Trial | undefined {
    try {
      const trial: Trial = JSON.parse(readFileSync(this.trialNote, "utf8"));
      return trial.version === this.currentName() ? trial : undefined;
    } catch {
      return undefined; // none, or the power went before its version counted
    }
  }

  private tryOut(trial: Trial): void {
    writeWhole(this.trialNote, JSON.stringify(trial));
  }

  private isUndamaged(name: string): boolean {
    try {
      return releaseId(listFiles(join(this.versions, name))) === idOf(name);
    } catch {
      return false; // gone, or on a damaged place of the disk
    }
  }

  private remove(isOld: (name: string) => boolean): void {
    for (const name of readdirSync(this.versions).filter(isOld)) {
      removeIfPossible(join(this.versions, name));
    }
  }
}

/** What stays, because another program holds it, must not keep the till closed. */
function removeIfPossible(path: string): void {
  try {
    rmSync(path, { recursive: true, force: true });
  } catch (error) {
    console.error(error);
  }
}

const idOf = (name: string): string => name.split("-")[0] ?? "";

async function writeFiles(
  target: string,
  files: readonly ReleaseFile[],
  read: ReleaseSource["read"],
): Promise<void> {
  mkdirSync(target, { recursive: true });
  const folders = new Set([dirname(target), target]);
  for (const file of files) {
    const path = join(target, file.path);
    mkdirSync(dirname(path), { recursive: true });
    for (let folder = dirname(path); !folders.has(folder); folder = dirname(folder)) {
      folders.add(folder);
    }
    if (holds(path, file)) continue;
    const content = await read(file);
    if (content.length !== file.size || sha256(content) !== file.sha256) {
      throw new Error(`El archivo ${file.path} llegó dañado. Vuelve a intentarlo más tarde.`);
    }
    writeSynced(path, content);
  }
  for (const folder of folders) syncFolder(folder);
}

const holds = (path: string, { size, sha256: expected }: ReleaseFile): boolean =>
  existsSync(path) && statSync(path).size === size && sha256(readFileSync(path)) === expected;

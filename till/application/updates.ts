/*
 * Fetches the shop server's list of files and passes it to Versions, which decides whether it is
 * wanted and stores it. Both check and install fetch the list anew, so install may take another
 * version than check named. Versions asks for each file that it still lacks and compares size and
 * checksum itself; here only the amount read is limited.
 */
import { isDiskFull } from "../files";
import { isReleasePath, type ReleaseFile } from "./release";
import type { Versions } from "./versions";

interface PublishedRelease {
  readonly version: string;
  readonly files: readonly ReleaseFile[];
}

/** No file of a version is larger. */
const mostBytes = 50_000_000;

/** The application's newer versions, which the shop's server hands out. */
export class Updates {
  constructor(
    private readonly versions: Versions,
    private readonly server: () => string,
  ) {}

  /** The server's version, if it is another one than this till's and didn't fail here before. */
  async check(): Promise<{ version: string } | null> {
    const { version, files } = await this.published();
    return this.versions.wants(files) ? { version } : null;
  }

  async install(): Promise<void> {
    try {
      const { files } = await this.published();
      await this.versions.take({ files, read: (file) => this.download(file) });
    } catch (error) {
      // Versions.take has already removed the unfinished files by then. Other errors keep their
      // own message.
      throw isDiskFull(error)
        ? new Error("No queda espacio en el disco para la actualización.")
        : error;
    }
  }

  private async published(): Promise<PublishedRelease> {
    const list = await readUpTo(mostBytes, await this.fetch("/api/desktop/latest"));
    return parseRelease(Buffer.from(list).toString());
  }

  private async download({ path, size }: ReleaseFile): Promise<Uint8Array> {
    return readUpTo(size, await this.fetch(`/${path}`));
  }

  private async fetch(path: string): Promise<Response> {
    // This catches only a failed connection; an answer with an error status arrives normally and
    // is refused below.
    const response = await fetch(this.server() + path).catch(failWithoutConnection);
    if (response.ok) return response;
    throw new Error("El servidor no tiene ahora ninguna actualización completa.");
  }
}

function failWithoutConnection(): never {
  throw new Error(
    "La actualización no se pudo descargar: no hay conexión con el servidor. Vuelve a intentarlo más tarde.",
  );
}

/** The whole answer, or a little more than `size` bytes of one that doesn't end there. */
async function readUpTo(size: number, { body }: Response): Promise<Uint8Array> {
  const parts: Uint8Array[] = [];
  let length = 0;
  try {
    for await (const part of body ?? []) {
      parts.push(part);
      length += part.length;
      // Exactly `size` bytes pass. With size 5 and a first part of 1,000 bytes, all 1,000 are
      // returned, and Versions.take refuses the file for its length.
      if (length > size) break; // which also ends the connection
    }
  } catch {
    // A connection that breaks in the middle of the body fails here, not in fetch.
    failWithoutConnection();
  }
  return Buffer.concat(parts);
}

function parseRelease(text: string): PublishedRelease {
  const { version, files } = readJson(text) as Partial<PublishedRelease>;
  // A missing size compares as false and spoils the list. Without index.html, Versions wouldn't
  // count the folder as a version.
  const isWhole =
    typeof version === "string" &&
    Array.isArray(files) &&
    files.every(
      ({ path, size }) => typeof path === "string" && isReleasePath(path) && size <= mostBytes,
    ) &&
    files.some(({ path }) => path === "index.html");
  if (!isWhole) throw new Error("El servidor ofrece una actualización que no se entiende.");
  return { version, files };
}

function readJson(text: string): object {
  try {
    // JSON may be a plain null, which can't be taken apart into fields.
    return JSON.parse(text) ?? {};
  } catch {
    return {};
  }
}

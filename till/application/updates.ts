import { isReleasePath, type ReleaseFile } from "./release";
import type { Versions } from "./versions";

interface PublishedRelease {
  readonly version: string;
  readonly files: readonly ReleaseFile[];
}

/** The application's newer versions, which the shop's server hands out. */
export class Updates {
  constructor(
    private readonly versions: Versions,
    private readonly server: string,
  ) {}

  /** The server's version, if it is another one than this till's. */
  async check(): Promise<{ version: string } | null> {
    const { version, files } = await this.published();
    return this.versions.isCurrent(files) ? null : { version };
  }

  async install(): Promise<void> {
    try {
      const { files } = await this.published();
      await this.versions.take({ files, read: (path) => this.download(path) });
    } catch (error) {
      const isFull = (error as NodeJS.ErrnoException).code === "ENOSPC";
      throw isFull ? new Error("No queda espacio en el disco para la actualización.") : error;
    }
  }

  private async published(): Promise<PublishedRelease> {
    const response = await this.fetch("/api/desktop/latest");
    return parseRelease(await response.json());
  }

  private async download(path: string): Promise<Uint8Array> {
    const response = await this.fetch(`/${path}`);
    return response.bytes().catch(failWithoutConnection);
  }

  private async fetch(path: string): Promise<Response> {
    const response = await fetch(this.server + path).catch(failWithoutConnection);
    if (response.ok) return response;
    throw new Error("El servidor no tiene ahora ninguna actualización completa.");
  }
}

function failWithoutConnection(): never {
  throw new Error(
    "La actualización no se pudo descargar: no hay conexión con el servidor. Vuelve a intentarlo más tarde.",
  );
}

function parseRelease(answer: unknown): PublishedRelease {
  const { version, files } = (answer ?? {}) as Partial<PublishedRelease>;
  const isWhole =
    typeof version === "string" &&
    Array.isArray(files) &&
    files.every(({ path }) => typeof path === "string" && isReleasePath(path)) &&
    files.some(({ path }) => path === "index.html");
  if (!isWhole) throw new Error("El servidor ofrece una actualización que no se entiende.");
  return { version, files };
}

import { readStreamFully, tooLargeText } from "#documents/zipArchive";

/** A file inside an archive, as the archive's directory tells of it. */
export interface ZipEntry {
  readonly name: string;
  readonly method: number;
  readonly compressedSize: number;
  readonly headerOffset: number;
}

export const invalidWorkbookText =
  "El archivo no es un Excel valido. Guardalo de nuevo como .xlsx.";

const endRecordLength = 22;
const longestComment = 0xffff;
const mostEntries = 2000;
const largestEntry = 20 * 1024 * 1024;

/** What an archive holds, by name. Nothing is unpacked yet: a workbook full of pictures costs no more than another. */
export function readZipDirectory(file: Uint8Array): ReadonlyMap<string, ZipEntry> {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength);
  const end = findEndRecord(view);
  const count = view.getUint16(end + 10, true);
  if (count > mostEntries) throw new Error(invalidWorkbookText);

  const entries = new Map<string, ZipEntry>();
  let offset = view.getUint32(end + 16, true);
  for (let index = 0; index < count; index++) {
    requireRecord(view, offset, 46, 0x02014b50);
    const nameLength = view.getUint16(offset + 28, true);
    const nameStart = offset + 46;
    const name = new TextDecoder().decode(file.subarray(nameStart, nameStart + nameLength));
    entries.set(name, {
      name,
      method: view.getUint16(offset + 10, true),
      compressedSize: view.getUint32(offset + 20, true),
      headerOffset: view.getUint32(offset + 42, true),
    });
    const extraLength = view.getUint16(offset + 30, true);
    offset = nameStart + nameLength + extraLength + view.getUint16(offset + 32, true);
  }
  return entries;
}

/** The archive's last record. Only a comment may come after it. */
function findEndRecord(view: DataView): number {
  const last = view.byteLength - endRecordLength;
  for (let offset = last; offset >= Math.max(0, last - longestComment); offset--) {
    if (view.getUint32(offset, true) === 0x06054b50) return offset;
  }
  throw new Error(invalidWorkbookText);
}

function requireRecord(view: DataView, offset: number, length: number, signature: number): void {
  const isThere = offset + length <= view.byteLength && view.getUint32(offset, true) === signature;
  if (!isThere) throw new Error(invalidWorkbookText);
}

const storeMethod = 0;
const deflateMethod = 8;

/** The content of an entry, unpacked. */
export async function readZipEntry(
  file: Uint8Array<ArrayBuffer>,
  { headerOffset, method, compressedSize }: ZipEntry,
): Promise<Uint8Array> {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength);
  requireRecord(view, headerOffset, 30, 0x04034b50);
  const nameLength = view.getUint16(headerOffset + 26, true);
  const start = headerOffset + 30 + nameLength + view.getUint16(headerOffset + 28, true);
  const data = file.subarray(start, start + compressedSize);
  if (method === storeMethod) return data;
  if (method === deflateMethod) return inflate(data);
  throw new Error(invalidWorkbookText);
}

async function inflate(data: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const stream = openInflater();
  const writer = stream.writable.getWriter();
  const [output] = await Promise.all([
    readStreamFully(stream.readable, largestEntry),
    writer.write(data).then(() => writer.close()),
  ]).catch((cause: Error) => {
    // The browser's own complaint about damaged data is none for people.
    throw cause.message === tooLargeText ? cause : new Error(invalidWorkbookText, { cause });
  });
  return output;
}

function openInflater(): DecompressionStream {
  try {
    return new DecompressionStream("deflate-raw");
  } catch {
    throw new Error("Este equipo no puede abrir archivos de Excel. Guarda la plantilla como CSV.");
  }
}

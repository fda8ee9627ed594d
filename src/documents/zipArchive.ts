import { Turns } from "#core/inTurns";

// Writes plain ZIP archives in memory: no ZIP64, no encryption, no comments.

export interface ZipPart {
  /** The path inside the archive, with "/" between folders. */
  readonly name: string;
  readonly content: string | Uint8Array<ArrayBuffer>;
}

/** Compresses every part that gets smaller by it. The screen can answer meanwhile. */
export async function zipParts(parts: readonly ZipPart[]): Promise<Uint8Array<ArrayBuffer>> {
  const turns = new Turns();
  const entries: Entry[] = [];
  for (const { name, content } of parts) {
    const slices: Uint8Array[] = [];
    let crc = startCrc;
    for (const slice of byteSlices(content)) {
      slices.push(slice);
      crc = updateCrc(crc, slice);
      if (turns.isOver) await turns.next();
    }
    const data = joinBytes(slices);
    const entry = { name: toBytes(name), data, crc: finishCrc(crc), uncompressedSize: data.length };
    const deflated = await deflate(data, turns);
    entries.push(
      deflated && deflated.length < data.length
        ? { ...entry, data: deflated, method: deflateMethod }
        : { ...entry, method: storeMethod },
    );
  }
  return assemble(entries);
}

export const zipStored = (parts: readonly ZipPart[]): Uint8Array<ArrayBuffer> =>
  assemble(
    parts.map(({ name, content }) => {
      const data = toBytes(content);
      const uncompressedSize = data.length;
      return { name: toBytes(name), data, crc: crc32(data), uncompressedSize, method: storeMethod };
    }),
  );

interface Entry {
  readonly name: Uint8Array;
  /** As it is written, compressed or not. */
  readonly data: Uint8Array<ArrayBuffer>;
  readonly crc: number;
  readonly uncompressedSize: number;
  readonly method: number;
}

const storeMethod = 0;
const deflateMethod = 8;

const toBytes = (content: ZipPart["content"]): Uint8Array<ArrayBuffer> =>
  typeof content === "string" ? new TextEncoder().encode(content) : content;

const sliceLength = 262_144;

function* byteSlices(content: ZipPart["content"]): Generator<Uint8Array<ArrayBuffer>> {
  for (let start = 0, end = 0; start < content.length; start = end) {
    end = start + sliceLength;
    if (typeof content !== "string") {
      yield content.subarray(start, end);
      continue;
    }
    if (isHighSurrogate(content.charCodeAt(end - 1))) end -= 1; // both halves of a character go together
    yield toBytes(content.slice(start, end));
  }
}

const isHighSurrogate = (code: number): boolean => code >= 0xd800 && code <= 0xdbff;

/** Null where it isn't possible: older browsers have no compressor of this kind. */
async function deflate(
  data: Uint8Array<ArrayBuffer>,
  turns: Turns,
): Promise<Uint8Array<ArrayBuffer> | null> {
  if (data.length === 0) return null;
  try {
    const compressor = new CompressionStream("deflate-raw");
    const [output] = await Promise.all([
      readStreamFully(compressor.readable),
      writeInSlices(data, compressor.writable.getWriter(), turns),
    ]);
    return output;
  } catch {
    return null;
  }
}

/** Browsers compress on the thread of the screen: a large part at once would hold it up. */
async function writeInSlices(
  data: Uint8Array<ArrayBuffer>,
  writer: WritableStreamDefaultWriter<BufferSource>,
  turns: Turns,
): Promise<void> {
  for (const slice of byteSlices(data)) {
    await writer.write(slice);
    if (turns.isOver) await turns.next();
  }
  await writer.close();
}

export const tooLargeText = "El archivo descomprimido es demasiado grande.";

/** All bytes of a stream. A compressed file can hold a thousand times its size: give a limit for one from outside. */
export async function readStreamFully(
  stream: ReadableStream<Uint8Array>,
  limit = Number.POSITIVE_INFINITY,
): Promise<Uint8Array<ArrayBuffer>> {
  const reader = stream.getReader();
  const chunks: Uint8Array[] = [];
  let length = 0;
  for (;;) {
    const { done, value } = await reader.read();
    if (done) return joinBytes(chunks);
    chunks.push(value);
    length += value.length;
    if (length > limit) {
      await reader.cancel().catch(() => {});
      throw new Error(tooLargeText);
    }
  }
}

function joinBytes(pieces: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let offset = 0;
  for (const piece of pieces) {
    bytes.set(piece, offset);
    offset += piece.length;
  }
  return bytes;
}

// The records of the format

const mostEntries = 0xffff;
const largestSize = 0xffffffff;

function assemble(entries: readonly Entry[]): Uint8Array<ArrayBuffer> {
  const local: Uint8Array[] = [];
  const central: Uint8Array[] = [];
  let offset = 0;
  for (const entry of entries) {
    const record = localRecord(entry);
    local.push(record);
    central.push(centralRecord(entry, offset));
    offset += record.length;
  }
  if (entries.length > mostEntries || offset > largestSize) {
    throw new Error("El archivo ZIP es demasiado grande. Expórtelo por partes.");
  }
  const directory = joinBytes(central);
  return joinBytes([...local, directory, endRecord(entries.length, directory.length, offset)]);
}

const zipVersion = 20;
/** Without this flag "Panadería" is unreadable once it is unpacked. */
const utf8Name = 0x0800;

type Field = readonly [width: 2 | 4, value: number];

/** What both records of an entry say about it. */
const entryFields = ({ name, data, crc, uncompressedSize, method }: Entry): Field[] => [
  [2, zipVersion],
  [2, name.some((byte) => byte > 0x7f) ? utf8Name : 0],
  [2, method],
  [4, 0], // time and date
  [4, crc],
  [4, data.length],
  [4, uncompressedSize],
  [2, name.length],
  [2, 0], // extra field
];

const localRecord = (entry: Entry): Uint8Array =>
  joinBytes([fields([4, 0x04034b50], ...entryFields(entry)), entry.name, entry.data]);

function centralRecord(entry: Entry, offset: number): Uint8Array {
  const start = fields(
    [4, 0x02014b50],
    [2, zipVersion],
    ...entryFields(entry),
    [2, 0], // comment
    [2, 0], // disk
    [2, 0], // internal attributes
    [4, 0], // external attributes
    [4, offset],
  );
  return joinBytes([start, entry.name]);
}

const endRecord = (count: number, directoryLength: number, directoryOffset: number): Uint8Array =>
  fields(
    [4, 0x06054b50],
    [2, 0], // disk
    [2, 0], // disk of the directory
    [2, count],
    [2, count],
    [4, directoryLength],
    [4, directoryOffset],
    [2, 0], // comment
  );

function fields(...values: readonly Field[]): Uint8Array {
  const bytes = new Uint8Array(values.reduce((length, [width]) => length + width, 0));
  const view = new DataView(bytes.buffer);
  let offset = 0;
  for (const [width, value] of values) {
    if (width === 2) view.setUint16(offset, value, true);
    else view.setUint32(offset, value, true);
    offset += width;
  }
  return bytes;
}

const crcTable = Uint32Array.from({ length: 256 }, (_, index) => {
  let value = index;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  return value;
});

export const crc32 = (bytes: Uint8Array): number => finishCrc(updateCrc(startCrc, bytes));

const startCrc = 0xffffffff;

function updateCrc(register: number, bytes: Uint8Array): number {
  let updated = register;
  // Counted, because iterating takes three times as long.
  for (let index = 0; index < bytes.length; index++) {
    updated = (crcTable[(updated ^ (bytes[index] ?? 0)) & 0xff] ?? 0) ^ (updated >>> 8);
  }
  return updated;
}

const finishCrc = (register: number): number => (register ^ 0xffffffff) >>> 0;

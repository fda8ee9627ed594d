/*
 * Checks the archives byte by byte, reading header fields at the offsets that the ZIP format gives
 * them, and then the limit for reading a stream.
 */
import { expect, test } from "vitest";
import { crc32, readStreamFully, zipParts, zipStored } from "./zipArchive";

/**
 * ZIP stores its numbers with the lowest byte first, hence the `true`.
 */
const read = (zip: Uint8Array, offset: number, width: 2 | 4): number => {
  const view = new DataView(zip.buffer, zip.byteOffset);
  return width === 2 ? view.getUint16(offset, true) : view.getUint32(offset, true);
};

test.each([
  ["", 0],
  ["123456789", 0xcbf43926],
])("the checksum of %j", (text, crc) => {
  expect(crc32(new TextEncoder().encode(text))).toBe(crc);
});

// The local header takes 30 bytes, the directory entry 46 and the closing record 22. "añ" has two
// letters but three bytes, so the archive has 37 + 49 + 22 = 108.
test("an archive is laid out to the byte, with the name's length in bytes", () => {
  const zip = zipStored([{ name: "añ", content: "hola" }]);
  const directory = 30 + 3 + 4;
  expect(zip.length).toBe(directory + 46 + 3 + 22);
  expect(read(zip, 26, 2)).toBe(3);
  expect(read(zip, directory, 4)).toBe(0x02014b50);
  expect(read(zip, directory + 42, 4)).toBe(0);
  expect(read(zip, zip.length - 6, 4)).toBe(directory);
  // The flag that marks a name as UTF-8, in both headers. A plain ASCII name goes without it.
  expect([read(zip, 6, 2), read(zip, directory + 8, 2)]).toEqual([0x0800, 0x0800]);
  expect(read(zipStored([{ name: "an", content: "" }]), 6, 2)).toBe(0);
  expect(zipStored([])).toHaveLength(22);
});

test("only what gets smaller is compressed, and without a compressor nothing is", async () => {
  const parts = [
    { name: "long", content: "<c/>".repeat(1000) },
    { name: "short", content: "ab" },
    { name: "empty", content: "" },
  ];
  const zip = await zipParts(parts);
  expect(read(zip, 8, 2)).toBe(8);
  expect(read(zip, 14, 4)).toBe(crc32(new TextEncoder().encode(parts[0]?.content)));
  expect(read(zip, 22, 4)).toBe(4000);
  // The second part begins after the first one's header, its four-letter name and its compressed
  // size.
  const second = 30 + 4 + read(zip, 18, 4);
  expect(read(zip, second + 8, 2)).toBe(0);
  expect(read(zip, second + 30 + 5 + 2 + 8, 2)).toBe(0);

  const { CompressionStream } = globalThis;
  Reflect.deleteProperty(globalThis, "CompressionStream");
  try {
    expect(await zipParts(parts)).toEqual(zipStored(parts));
  } finally {
    // Put back even when the check fails, or later tests would run without a compressor.
    globalThis.CompressionStream = CompressionStream;
  }
});

test("a stream is read up to its limit and not a byte further", async () => {
  // Made anew for each reading, since a stream can be read only once. Six bytes fit a limit of
  // exactly 6.
  const stream = () => new Blob(["abc", "def"]).stream();
  expect(new TextDecoder().decode(await readStreamFully(stream(), 6))).toBe("abcdef");
  await expect(readStreamFully(stream(), 5)).rejects.toThrow(
    "El archivo descomprimido es demasiado grande.",
  );
});

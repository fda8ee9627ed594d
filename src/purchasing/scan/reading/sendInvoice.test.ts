/*
 * Tests the way of an invoice file from its preparation to the server's answer, without a real
 * picture codec or network. codecOf gives a codec that notes each try, and ask puts a function in
 * the place of fetch before it calls requestInvoiceScan. The global is put back after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { ImageCodec } from "#catalog/photos/browserImageCodec";
import { prepareInvoiceFile } from "./prepareInvoiceFile";
import { requestInvoiceScan } from "./requestInvoiceScan";

const megabyte = 1024 * 1024;
const photo = new Blob(["foto"], { type: "image/png" });

/** Writes pictures that weigh this many bytes, by their quality. */
function codecOf(sizes: Readonly<Record<number, number>>) {
  // Holds width, height and quality in the order of the tries. A quality that sizes does not name
  // gives an empty picture.
  const written: unknown[] = [];
  const close = vi.fn();
  const codec: ImageCodec = {
    decode: async () => ({ size: { width: 4000, height: 3000 }, source: {} as never, close }),
    encodeJpeg: async (_source, size, quality) => {
      written.push([size.width, size.height, quality]);
      return new Blob([new Uint8Array(sizes[quality] ?? 0)]);
    },
  };
  return { codec, written, close };
}

test("a photo that is still too heavy is written coarser, until it can't be", async () => {
  // 4000 × 3000 fits into 1600 as 1600 × 1200. The first try is over the 4 MB limit; the second is
  // three zero bytes, which are "AAAA" in Base64.
  const { codec, written, close } = codecOf({ 0.8: 5 * megabyte, 0.65: 3 });
  expect(await prepareInvoiceFile(photo, codec)).toEqual({
    ok: true,
    value: { mimeType: "image/jpeg", data: "AAAA" },
  });
  expect(written).toEqual([
    [1600, 1200, 0.8],
    [1600, 1200, 0.65],
  ]);
  // Too heavy at each quality, so smallJpeg runs out of tries and gives null, which becomes SIZE.
  const heavy = codecOf({ 0.8: 5 * megabyte, 0.65: 5 * megabyte, 0.5: 5 * megabyte });
  expect(await prepareInvoiceFile(photo, heavy.codec)).toMatchObject({ reason: "SIZE" });
  // The picture is closed once in either case, with a result or without.
  expect([close, heavy.close].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

test("a broken photo says so, and a PDF goes as it is", async () => {
  // Only decode is replaced. It fails before there is a picture, so there is nothing to close.
  const codec = { ...codecOf({}).codec, decode: () => Promise.reject(new Error("broken")) };
  // Keeps the warning that prepareInvoiceFile writes on this path out of the test's output.
  vi.spyOn(console, "warn").mockImplementation(() => {});
  expect(await prepareInvoiceFile(photo, codec)).toMatchObject({ reason: "DECODE" });
  const pdf = new Blob(["%PDF-"], { type: "application/pdf" });
  // No codec is passed, as a PDF returns before one is used. Its data is the plain Base64 of the
  // same bytes.
  expect(await prepareInvoiceFile(pdf)).toEqual({
    ok: true,
    value: { mimeType: "application/pdf", data: btoa("%PDF-") },
  });
});

afterEach(() => void vi.unstubAllGlobals());

/**
 * The default signal is never aborted, so a test that wants CANCELLED must bring its own.
 */
const ask = (answer: () => Promise<Response>, signal = new AbortController().signal) => {
  vi.stubGlobal("fetch", answer);
  return requestInvoiceScan({ mimeType: "image/jpeg", data: "" }, "tenant-1", signal);
};

const json = (body: object, status = 200) => Response.json(body, { status });

// toMatchObject compares only the fields named here. The first reading sends no confidence and
// gets LOW from the parser; the second shows that a total of 5 as a number is refused, though
// decimalText would take it.
test.each<[string, () => Response, object]>([
  [
    "a reading",
    () => json({ ok: true, scan: { lines: [], total: "5.00" } }),
    { ok: true, value: { total: "5.00", confidence: { totals: "LOW" } } },
  ],
  [
    "a total that is no text",
    () => json({ ok: true, scan: { lines: [], total: 5 } }),
    { code: "BAD_RESPONSE" },
  ],
  [
    "a known refusal",
    () => json({ code: "RATE_LIMIT" }, 429),
    { error: "Demasiados escaneos seguidos. Espera un minuto." },
  ],
  [
    "its own words",
    () => json({ code: "BAD_FILE", error: "Está roto." }, 400),
    { error: "Está roto." },
  ],
  ["an unknown refusal", () => json({ code: "OTHER" }, 500), { code: "BAD_RESPONSE" }],
  ["a page of a proxy", () => new Response("<html>"), { code: "BAD_RESPONSE" }],
])("the server answers with %s", async (_case, answer, expected) => {
  expect(await ask(async () => answer())).toMatchObject(expected);
});

test("no network is something else than changing one's mind", async () => {
  // Both calls fail with the same error, so the state of the signal alone makes the difference.
  const fails = () => Promise.reject(new TypeError("Failed to fetch"));
  expect(await ask(fails)).toMatchObject({ code: "OFFLINE" });
  expect(await ask(fails, AbortSignal.abort())).toMatchObject({ code: "CANCELLED" });
});

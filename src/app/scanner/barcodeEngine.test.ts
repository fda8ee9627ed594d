/*
 * Checks which decoder getBarcodeEngine chooses and how long it keeps it. The ZXing reader is
 * replaced by a mock that returns the string "zxing". The engine lives in a module variable, so
 * the modules are reset before each test, and each test imports barcodeEngine anew.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createZxingReader } from "./zxingReader";

vi.mock("./zxingReader", () => ({ createZxingReader: vi.fn(() => "zxing") }));

beforeEach(() => vi.resetModules());
afterEach(() => vi.unstubAllGlobals());

function offerDetector(supported: () => Promise<string[]>) {
  class BarcodeDetector {
    static getSupportedFormats = supported;
    /**
     * Keeps the options as a field, where the test can read which formats were asked for.
     */
    constructor(readonly options: { formats: string[] }) {}
  }
  vi.stubGlobal("BarcodeDetector", BarcodeDetector);
}

test("the web view's detector reads the formats that it knows of ours", async () => {
  offerDetector(async () => ["code_128", "pdf417", "ean_13"]);
  const { getBarcodeEngine } = await import("./barcodeEngine");
  // "pdf417" is not in scanFormats and drops out; the order is that of scanFormats, not of the
  // detector's answer.
  expect(await getBarcodeEngine()).toMatchObject({ options: { formats: ["ean_13", "code_128"] } });
});

test.each<[string, () => Promise<string[]>]>([
  ["lacks Code 128", async () => ["ean_13", "qr_code"]],
  ["fails", async () => Promise.reject(new Error("service unavailable"))],
])("another decoder takes over when the detector %s", async (_case, supported) => {
  offerDetector(supported);
  const { getBarcodeEngine } = await import("./barcodeEngine");
  expect(await getBarcodeEngine()).toBe("zxing");
});

test("a decoder that could not be prepared is tried again, a prepared one is kept", async () => {
  const create = vi.mocked(createZxingReader);
  // Drops the calls that earlier tests made on this shared mock.
  create.mockClear();
  create.mockImplementationOnce(() => {
    throw new Error("offline");
  });
  const { getBarcodeEngine } = await import("./barcodeEngine");
  await expect(getBarcodeEngine()).rejects.toThrow("offline");
  expect(await getBarcodeEngine()).toBe(await getBarcodeEngine());
  // One call failed and one succeeded; the last getBarcodeEngine call reused the engine.
  expect(create).toHaveBeenCalledTimes(2);
});

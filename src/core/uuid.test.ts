import { afterEach, expect, test, vi } from "vitest";
import { generateUuid, installUuidFallback } from "./uuid";

const wellFormed = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;
const secureSource = { getRandomValues: (bytes: Uint8Array) => bytes.fill(0xff) };

afterEach(() => vi.unstubAllGlobals());

test.each<[string, unknown]>([
  ["the platform's own", globalThis.crypto],
  [
    "own way fails",
    {
      ...secureSource,
      randomUUID: () => {
        throw new Error("not now");
      },
    },
  ],
  ["only random bytes", secureSource],
  ["no secure source at all", undefined],
])("an id is well formed: %s", (_platform, crypto) => {
  vi.stubGlobal("crypto", crypto);
  expect(generateUuid()).toMatch(wellFormed);
});

test("random bytes are written as hexadecimal with version and variant", () => {
  vi.stubGlobal("crypto", secureSource);
  expect(generateUuid()).toBe("ffffffff-ffff-4fff-bfff-ffffffffffff");
});

test("a page without randomUUID gets one that answers fresh ids; an existing one stays", () => {
  const page: { crypto?: Partial<Crypto> } = {};
  installUuidFallback(page);
  vi.stubGlobal("crypto", page.crypto);
  const ids = new Set([crypto.randomUUID(), crypto.randomUUID(), generateUuid()]);
  expect(ids.size).toBe(3);

  const randomUUID = () => "own" as never;
  const modernPage = { crypto: { randomUUID } };
  installUuidFallback(modernPage);
  expect(modernPage.crypto.randomUUID).toBe(randomUUID);
});

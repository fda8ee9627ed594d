import { afterEach, expect, test, vi } from "vitest";
import { secureToken } from "./secureRandom";

afterEach(() => vi.unstubAllGlobals());

test("32 random bytes give 43 characters that fit into an address", () => {
  const tokens = Array.from({ length: 50 }, () => secureToken(32));
  expect(new Set(tokens).size).toBe(50);
  for (const token of tokens) expect(token).toMatch(/^[A-Za-z0-9_-]{43}$/);
});

test.each([undefined, {}])("a secret is never made from a weak source: crypto is %o", (crypto) => {
  vi.stubGlobal("crypto", crypto);
  expect(() => secureToken(32)).toThrow("no puede crear claves seguras");
});

import { afterEach, expect, test, vi } from "vitest";
import { resolveAppUrl } from "./nativeHost";

afterEach(() => vi.unstubAllGlobals());

test.each<[string, object, string, string]>([
  ["a browser", {}, "https://zelto.example", "/api/ai/chat"],
  [
    "the desktop shell",
    { __TAURI_INTERNALS__: {} },
    "https://zelto.example//",
    "https://zelto.example/api/ai/chat",
  ],
  [
    "the Android host",
    { androidBridge: {} },
    "https://zelto.example",
    "https://zelto.example/api/ai/chat",
  ],
  ["a host without the setting", { androidBridge: {} }, "", "/api/ai/chat"],
])("finds our own API from %s", (_host, page, origin, address) => {
  vi.stubGlobal("window", page);
  expect(resolveAppUrl("/api/ai/chat", origin)).toBe(address);
});

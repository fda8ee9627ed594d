import { expect, test, vi } from "vitest";
import { collectDeviceInfo, deviceFingerprint } from "./deviceInfo";

test("the terminal code is made of the first 12 digits", () => {
  const id = "3f2a9c1e-7b4d-4e2a-0000-000000000000";
  expect(deviceFingerprint(id)).toBe("TERM-3F2A-9C1E-7B4D");
});

test.each([
  ["(Windows NT 10.0) Chrome/120 Safari/537 Edg/120", "Windows", "Microsoft Edge"],
  ["(Linux; Android 13) Chrome/120 Safari/537", "Android", "Google Chrome"],
  ["(iPhone; CPU iPhone OS 17 like Mac OS X) Version/17 Safari/604", "iOS", "Apple Safari"],
  ["curl", "Sistema desconocido", "Navegador web"],
])("%s", (userAgent, osInfo, browserInfo) => {
  vi.stubGlobal("window", {});
  vi.stubGlobal("navigator", { userAgent, hardwareConcurrency: 0 });
  const hardwareSummary = "Grafica generica";
  expect(collectDeviceInfo()).toEqual({ osInfo, browserInfo, hardwareSummary, platform: "WEB" });
  vi.unstubAllGlobals();
});

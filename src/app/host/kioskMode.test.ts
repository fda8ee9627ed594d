import { beforeEach, expect, test, vi } from "vitest";
import { readKioskFlag, restoreKioskMode, startKioskMode, stopKioskMode } from "./kioskMode";
import { callZeltoPlugin } from "./zeltoPlugins";

vi.mock("./zeltoPlugins", () => ({ hasZeltoPlugin: () => true, callZeltoPlugin: vi.fn() }));

const plugin = vi.mocked(callZeltoPlugin);

beforeEach(() => {
  const stored = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  plugin.mockReset().mockResolvedValue({ active: true, deviceOwner: true });
});

test("the wish to be locked is kept only once the device is locked, and goes before it is freed", async () => {
  plugin.mockRejectedValueOnce(new Error("Falta permiso"));
  await expect(startKioskMode()).rejects.toThrow("Falta permiso");
  expect(readKioskFlag()).toBe(false);

  expect(await startKioskMode()).toEqual({ active: true, deviceOwner: true });
  expect(readKioskFlag()).toBe(true);

  plugin.mockRejectedValueOnce(new Error("No responde"));
  await expect(stopKioskMode()).rejects.toThrow("No responde");
  expect(readKioskFlag()).toBe(false);
});

test("a restart locks the device again; when that fails the next start tries once more", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  await restoreKioskMode();
  expect(plugin).not.toHaveBeenCalled();

  await startKioskMode();
  plugin.mockRejectedValueOnce(new Error("No responde"));
  await restoreKioskMode();
  expect(log).toHaveBeenCalledWith(
    "[kioskMode] no se pudo volver al modo kiosco",
    expect.any(Error),
  );
  expect(readKioskFlag()).toBe(true);
});

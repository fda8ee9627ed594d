import Dexie from "dexie";
import { expect, test, vi } from "vitest";
import { errorMessage } from "./errorMessage";

test("a worded failure is shown as it is, any other is logged and shown as one general sentence", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(errorMessage(new Error("Abra el turno antes de cobrar."))).toBe(
    "Abra el turno antes de cobrar.",
  );
  expect(log).not.toHaveBeenCalled();

  for (const fault of [new TypeError("x is undefined"), new Error(""), "text", null]) {
    expect(errorMessage(fault)).toMatch(/^No se pudo completar la operación/);
    expect(log).toHaveBeenLastCalledWith(expect.any(String), fault);
  }
  log.mockRestore();
});

test("a disk without room is named", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const full = new DOMException("full", "QuotaExceededError");
  for (const fault of [full, new Dexie.AbortError(full)]) {
    expect(errorMessage(fault)).toMatch(/este equipo ya no tiene espacio/);
  }
  log.mockRestore();
});

import { expect, test, vi } from "vitest";
import { errorMessage } from "./errorMessage";

test("a worded failure is shown as it is, any other is logged and shown as one general sentence", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(errorMessage(new Error("Abra el turno antes de cobrar."))).toBe(
    "Abra el turno antes de cobrar.",
  );
  expect(log).not.toHaveBeenCalled();

  const faults = [new TypeError("x is undefined"), new DOMException("full", "QuotaExceededError")];
  for (const fault of [...faults, new Error(""), "text", null]) {
    expect(errorMessage(fault)).toMatch(/^No se pudo completar la operación/);
    expect(log).toHaveBeenLastCalledWith(expect.any(String), fault);
  }
  log.mockRestore();
});

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dismissToast, getToasts, showToast, subscribeToToasts } from "./toasts";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test("a message goes by itself, an error waits until someone has read it", () => {
  const seen: string[][] = [];
  const unsubscribe = subscribeToToasts(() => seen.push(getToasts().map((one) => one.message)));
  showToast("Venta guardada");
  const problem = showToast("La impresora no responde", "ERROR");
  vi.advanceTimersByTime(60_000);
  dismissToast(problem);
  unsubscribe();
  showToast("Nadie escucha");

  expect(seen).toEqual([
    ["Venta guardada"],
    ["Venta guardada", "La impresora no responde"],
    ["La impresora no responde"],
    [],
  ]);
});

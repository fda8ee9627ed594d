/*
 * Checks how long a refused row is held and which message people get, with fake timers instead of
 * waiting.
 */
import { expect, test, vi } from "vitest";
import { HeldRows } from "./heldRows";

test("a refused row is held until it changes or 10 minutes have passed", () => {
  vi.useFakeTimers();
  const held = new HeldRows();
  held.hold("a", "hash-1", "sin permiso");
  expect(held.message).toBe("1 registro no subio: sin permiso");
  held.hold("b", "hash-2", "otro");
  // Setting a key again keeps its place in the Map, so "a" still leads the message, with its new
  // text.
  held.hold("a", "hash-1", "todavía sin permiso");
  expect(held.message).toBe("2 registros no subieron: todavía sin permiso");

  expect([held.isHeld("a", "hash-1"), held.isHeld("b", "changed")]).toEqual([true, false]);
  // At exactly 600,000 ms the hold is over, and asking drops the row. "b" went when its hash
  // differed.
  vi.advanceTimersByTime(600_000);
  expect(held.isHeld("a", "hash-1")).toBe(false);
  expect(held.message).toBeNull();
  vi.useRealTimers();
});

test("a photo that found no room is told of until it has one", () => {
  const held = new HeldRows();
  held.notePhoto("a", "sin espacio");
  // Clears rows only; photos have their own map.
  held.releaseAllBut(new Set());
  expect(held.message).toBe("1 foto no subio: sin espacio");
  held.notePhoto("a", null);
  expect(held.message).toBeNull();
});

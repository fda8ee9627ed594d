import { useEffectEvent, useLayoutEffect, useRef, useState } from "react";

interface BackCloseEntry {
  readonly id: number;
  readonly close: () => void;
}

const openOverlays: BackCloseEntry[] = [];
let lastId = 0;
let tellOpened = () => {};

export const countOpenOverlays = (): number => openOverlays.length;

/** Calls `listener` whenever an overlay opens. There is one for the whole page; the answer takes it away again. */
export function onOverlayOpened(listener: () => void): () => void {
  tellOpened = listener;
  return () => {
    tellOpened = () => {};
  };
}

const nextId = (): number => {
  lastId += 1;
  return lastId;
};

/**
 * Puts an overlay on top of those that a back press closes, or back in its place below those that opened after it.
 * Gives back the way to take it off again.
 */
export function registerBackClose(close: () => void, id = nextId()): () => void {
  openOverlays.push({ id, close });
  openOverlays.sort((one, other) => one.id - other.id);
  tellOpened();
  return () => {
    const index = openOverlays.findIndex((entry) => entry.id === id);
    if (index >= 0) openOverlays.splice(index, 1);
  };
}

/** A back press: closes the newest overlay. False when none is open and the press is for the navigation. */
export function popBackHandler(): boolean {
  const newest = openOverlays.pop();
  newest?.close();
  return newest !== undefined;
}

/** While active, a back press calls `close`. */
export function useBackClose(active: boolean, close: () => void) {
  const [presses, setPresses] = useState(0);
  const id = useRef<number | null>(null);
  const pressBack = useEffectEvent(() => {
    setPresses((count) => count + 1);
    close();
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a press takes the entry off the stack; an overlay that stayed open (it was busy, or asks first) needs it again, or the next press would leave the screen under it.
  useLayoutEffect(() => {
    if (!active) {
      id.current = null;
      return;
    }
    id.current ??= nextId();
    return registerBackClose(() => pressBack(), id.current);
  }, [active, presses]);
}

import { useEffectEvent, useLayoutEffect, useState } from "react";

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

/** Puts an overlay on top of those that a back press closes. Gives back the way to take it off again. */
export function registerBackClose(close: () => void): () => void {
  lastId += 1;
  const id = lastId;
  openOverlays.push({ id, close });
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
  const pressBack = useEffectEvent(() => {
    setPresses((count) => count + 1);
    close();
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a press takes the entry off the stack; an overlay that stayed open (it was busy) needs a new one, or the next press would leave the screen under it.
  useLayoutEffect(() => {
    if (active) return registerBackClose(() => pressBack());
  }, [active, presses]);
}

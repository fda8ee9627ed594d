import { type MouseEvent, useLayoutEffect, useRef } from "react";

/** Within this time a finger can't have meant what is under it now. */
const reactionMs = 400;

/**
 * Takes taps away that nobody meant: the second of a double tap, as drops of water make them, and those that meet a card
 * which just slid under the finger. `places` says which cards stand where.
 */
export function useWetGlass(places: string) {
  const shown = useRef(places);
  const movedAt = useRef(Number.NEGATIVE_INFINITY);
  const lastTap = useRef<{ button: Element | null; at: number }>({ button: null, at: 0 });

  useLayoutEffect(() => {
    if (shown.current !== places) movedAt.current = performance.now();
    shown.current = places;
  }, [places]);

  return (event: MouseEvent) => {
    if (event.detail === 0) return; // made by a key
    const button = (event.target as Element).closest("button");
    const { timeStamp: at } = event;
    const isSecond = lastTap.current.button === button && at - lastTap.current.at < reactionMs;
    lastTap.current = { button, at };
    if (isSecond || at - movedAt.current < reactionMs) event.stopPropagation();
  };
}

import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";

export interface KeyTaker {
  /** Something inside the dialog whose keys these are; without it, those of the page below all dialogs. */
  readonly within?: RefObject<HTMLElement | null>;
  /** Few places have a use for codes. Without it they are refused, as in every dialog that says nothing. */
  readonly onScan?: (code: string) => void;
  /** A digit, ".", "Backspace" or "Enter" that no field and no button gets. */
  readonly onKey?: (key: string) => void;
  /** Remembers what keys change, and gives back the way to put it back: they may turn out to be a code. */
  readonly remember?: () => () => void;
  /** The longest number that makes sense here: more digits are a code. */
  readonly maxDigits?: number;
}

const takers = new Set<RefObject<KeyTaker>>();

/** Gives the keys to the ticket or the payment, wherever the cashier has tapped last. */
export function useTillKeyboard(options: KeyTaker): void {
  const latest = useRef(options);
  useLayoutEffect(() => {
    latest.current = options;
  });
  useEffect(() => addKeyTaker(latest), []);
}

/** Answers the way to take it out again. */
export function addKeyTaker(taker: RefObject<KeyTaker>): () => void {
  takers.add(taker);
  return () => {
    takers.delete(taker);
  };
}

/** Who takes the keys in a dialog, or on the page below all of them. */
export const keyTakerOf = (dialog: Element | null): KeyTaker | undefined =>
  [...takers]
    .map(({ current }) => current)
    .findLast(({ within }) => (within ? within.current?.closest("dialog") : null) === dialog);

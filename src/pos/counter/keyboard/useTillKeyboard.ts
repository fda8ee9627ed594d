import { type RefObject, useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { setFieldValue } from "#catalog/scanBuffer";
import { openDialog } from "./openDialog";
import { createTillKeys, type KeyPlace, slowCodeMinLength } from "./tillKeys";

interface TillKeyboardOptions {
  /** Something inside the dialog whose keys these are; without it, those of the page below all dialogs. */
  readonly within?: RefObject<HTMLElement | null>;
  /** A barcode reader that types like a keyboard, or a code that a person typed. */
  readonly onScan: (code: string) => void;
  /** Which texts below eight digits are codes too, typed by hand or by a weak reader. */
  readonly isShortCode?: (text: string) => boolean;
  /** A digit, ".", "Backspace" or "Enter" that no field and no button gets. */
  readonly onKey: (key: string) => void;
  /** Remembers what keys change, and gives back the way to put it back: they may turn out to be a code. */
  readonly remember?: () => () => void;
}

/** Longer than a reader waits between two keys, and too short for a person to notice. */
const pauseMs = 80;

/**
 * Gives the keys to the ticket or the payment, wherever the cashier has tapped last. Digits are held back for a moment:
 * a reader's code must not even flash by as a quantity.
 */
export function useTillKeyboard(options: TillKeyboardOptions): void {
  const { within, onScan, onKey, isShortCode, remember } = options;
  const reportScan = useEffectEvent(onScan);
  const reportKey = useEffectEvent(onKey);
  const isKnown = useEffectEvent((text: string) => isShortCode?.(text) ?? false);
  const rememberTill = useEffectEvent(() => remember?.());

  useEffect(() => {
    const keys = createTillKeys<(() => void) | undefined>((text) => isKnown(text));
    let held: string[] = [];
    let timer: ReturnType<typeof setTimeout>;
    const ownDialog = () => within?.current?.closest("dialog") ?? null;

    function drop() {
      clearTimeout(timer);
      held = [];
    }

    function release() {
      const waiting = held;
      drop();
      // Each key must meet what the one before it has changed.
      for (const key of waiting) flushSync(() => reportKey(key));
    }

    /** So many keys at such a pace come from a reader that ends its codes with nothing. */
    function releaseUnlessCode() {
      if (held.length < slowCodeMinLength) release();
      else drop();
    }

    function handleKeyDown(event: KeyboardEvent) {
      const dialog = ownDialog();
      const focused = document.activeElement;
      if (openDialog() !== dialog) {
        keys.forget();
        drop();
        return;
      }
      if (event.repeat) {
        if (event.key === "Enter") event.preventDefault(); // held down it still counts once
        return;
      }
      if (event.ctrlKey || event.altKey || event.metaKey) return;

      const meaning = keys.read({
        key: event.key,
        time: event.timeStamp,
        place: placeOf(focused, dialog !== null),
        before: isField(focused) ? rememberField(focused) : rememberTill(),
      });
      if (meaning.kind === "other") {
        // A function key counts on what was typed before it; a code's capital letter doesn't.
        if (event.key.length > 1 && event.key !== "Shift") release();
        return;
      }
      event.preventDefault();
      if (meaning.kind === "code") {
        event.stopPropagation();
        drop();
        meaning.before?.();
        reportScan(meaning.code);
        return;
      }
      held.push(meaning.key);
      clearTimeout(timer);
      if (meaning.key === "Enter") release();
      else timer = setTimeout(releaseUnlessCode, pauseMs);
    }

    function handlePointerDown() {
      keys.forget();
      release();
    }

    /** After a tap the keys are the till's again: Enter must not press the same button once more. */
    function handleClick(event: MouseEvent) {
      const isByKeyboard = event.detail === 0;
      const dialog = ownDialog();
      if (isByKeyboard || openDialog() !== dialog) return;
      if (!(event.target instanceof Element && event.target.closest("button, a"))) return;
      if (dialog) dialog.focus();
      else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    }

    // Before any field or button sees them: the Enter that ends a code must press nothing.
    window.addEventListener("keydown", handleKeyDown, true);
    window.addEventListener("pointerdown", handlePointerDown, true);
    window.addEventListener("click", handleClick, true);
    return () => {
      window.removeEventListener("keydown", handleKeyDown, true);
      window.removeEventListener("pointerdown", handlePointerDown, true);
      window.removeEventListener("click", handleClick, true);
      drop();
    };
  }, [within]);
}

function placeOf(focused: Element | null, isInDialog: boolean): KeyPlace {
  if (isField(focused)) return isInDialog && focused.inputMode !== "decimal" ? "text" : "field";
  if (focused instanceof HTMLSelectElement) return "text";
  return focused?.matches("button, a") ? "button" : "till";
}

type Field = HTMLInputElement | HTMLTextAreaElement;

const isField = (element: Element | null): element is Field =>
  element?.matches("input:not([type=radio], [type=checkbox]), textarea") === true;

function rememberField(field: Field): () => void {
  const { value } = field;
  return () => setFieldValue(field, value);
}

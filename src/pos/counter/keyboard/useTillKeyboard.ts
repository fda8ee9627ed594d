import { type RefObject, useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { createScanBuffer, removeScannedSuffix, scanMinLength } from "#catalog/scanBuffer";
import { openDialog } from "./openDialog";

interface TillKeyboardOptions {
  /** Something inside the dialog whose keys these are; without it, those of the page below all dialogs. */
  readonly within?: RefObject<HTMLElement | null>;
  /** A barcode reader that types like a keyboard, wherever the focus is. */
  readonly onScan: (code: string) => void;
  /** A key that a person pressed while no field had the focus. */
  readonly onKey: (key: string) => void;
}

/** Longer than a reader waits between two keys, and too short for a person to notice. */
const pauseMs = 80;

/**
 * Tells a reader's codes from what a person types. Both arrive as digits, so they are held back for a moment: a code
 * must never end up as a quantity or as a payment.
 */
export function useTillKeyboard({ within, onScan, onKey }: TillKeyboardOptions): void {
  const reportScan = useEffectEvent(onScan);
  const reportKey = useEffectEvent(onKey);

  useEffect(() => {
    const buffer = createScanBuffer();
    let held: string[] = [];
    let timer: ReturnType<typeof setTimeout>;

    function forget() {
      clearTimeout(timer);
      held = [];
    }

    function release() {
      const keys = held;
      forget();
      if (keys.length >= scanMinLength) return; // a reader that sends no Enter
      // Each key must meet what the one before it has changed.
      for (const key of keys) flushSync(() => reportKey(key));
    }

    function handleKeyDown(event: KeyboardEvent) {
      const ownDialog = within?.current?.closest("dialog") ?? null;
      if (openDialog() !== ownDialog) {
        buffer.reset();
        forget();
        return;
      }
      const focused = document.activeElement;
      const code = buffer.handleKey(event.key, event.timeStamp);
      if (code !== null) {
        forget();
        event.preventDefault();
        event.stopPropagation();
        if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) {
          removeScannedSuffix(focused, code);
        }
        reportScan(code);
      } else if (!isMeantFor(focused, event)) {
        held.push(event.key);
        clearTimeout(timer);
        timer = setTimeout(release, pauseMs);
      }
    }

    // Before any field or button sees the key: the Enter that ends a code must press nothing.
    window.addEventListener("keydown", handleKeyDown, true);
    return () => {
      window.removeEventListener("keydown", handleKeyDown, true);
      forget();
    };
  }, [within]);
}

/** Whether the key does something by itself where the focus is. */
function isMeantFor(focused: Element | null, event: KeyboardEvent): boolean {
  if (event.ctrlKey || event.altKey || event.metaKey) return true;
  const controls = "input, textarea, select, [contenteditable=true]";
  const isPress = event.key === "Enter" || event.key === " ";
  return focused?.matches(isPress ? `${controls}, button, a` : controls) ?? false;
}

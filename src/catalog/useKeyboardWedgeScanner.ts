/*
 * Listens to the keys of the whole window while enabled and reports a code once the scan buffer
 * recognises one. Each key goes to the buffer, which answers null until a code is complete; the
 * key that completes it is then kept from the page. Fields that carry the marker attribute are
 * left to read for themselves.
 */
import { useEffect, useEffectEvent } from "react";
import { createScanBuffer, removeScannedSuffix } from "./scanBuffer";

/** A field with this attribute takes the reader's keys itself. */
export const barcodeInputMarker = "data-barcode-input";

interface KeyboardWedgeScannerOptions {
  readonly enabled: boolean;
  readonly onScan: (code: string) => void;
}

/** Hears a barcode reader that types like a keyboard, wherever the focus is. */
export function useKeyboardWedgeScanner({ enabled, onScan }: KeyboardWedgeScannerOptions): void {
  // Calls the latest onScan without being a dependency, so a new callback on each render does not
  // replace the listener and lose a half-read code.
  const reportScan = useEffectEvent(onScan);

  useEffect(() => {
    if (!enabled) return;
    const buffer = createScanBuffer();

    function handleKeyDown(event: KeyboardEvent) {
      const focused = document.activeElement;
      if (focused?.hasAttribute(barcodeInputMarker)) {
        if (event.key === "Enter") event.preventDefault();
        buffer.reset();
        return;
      }

      const code = buffer.handleKey(event.key, event.timeStamp);
      if (code === null) return;
      event.preventDefault();
      event.stopPropagation();
      // The reader's characters have already landed in the focused field, so they are taken out
      // before the code is reported.
      if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) {
        removeScannedSuffix(focused, code);
      }
      reportScan(code);
    }

    window.addEventListener("keydown", handleKeyDown, true);
    return () => window.removeEventListener("keydown", handleKeyDown, true);
  }, [enabled]);
}

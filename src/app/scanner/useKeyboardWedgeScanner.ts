import { useEffect, useEffectEvent } from "react";
import { openDialog } from "./openDialog";
import { addKeyTaker } from "./useTillKeyboard";

/** A field with this attribute takes the reader's keys itself. */
export const barcodeInputMarker = "data-barcode-input";

interface KeyboardWedgeScannerOptions {
  readonly enabled: boolean;
  readonly onScan: (code: string) => void;
}

/** Gets what a barcode reader reads in the dialog that opens with this, or on the page, wherever the focus is. */
export function useKeyboardWedgeScanner({ enabled, onScan }: KeyboardWedgeScannerOptions): void {
  const reportScan = useEffectEvent(onScan);

  useEffect(() => {
    if (!enabled) return;
    const dialog = openDialog();
    return addKeyTaker({
      current: {
        ...(dialog && { within: { current: dialog } }),
        onScan: (code) => reportScan(code),
      },
    });
  }, [enabled]);
}

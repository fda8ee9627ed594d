import type { Page } from "@playwright/test";

/** Types as a barcode reader does, 5 ms from key to key, however slow the machine is that runs the test. */
export const readCodes = (
  page: Page,
  codes: readonly string[],
  end: readonly string[] = ["Enter"],
): Promise<void> =>
  page.evaluate(
    (keysOfCodes) => {
      let time = performance.now() + 1_000;
      for (const keys of keysOfCodes) {
        time += 100;
        for (const key of keys) {
          time += 5;
          const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true });
          Object.defineProperty(event, "timeStamp", { value: time });
          const isLeftAlone = document.activeElement?.dispatchEvent(event);
          if (isLeftAlone && key.length === 1) document.execCommand("insertText", false, key);
        }
      }
    },
    codes.map((code) => [...code, ...end]),
  );

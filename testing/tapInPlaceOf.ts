import type { Locator } from "@playwright/test";

/** Presses a button that goes away with what it lies on, and taps what comes up in its place. */
export const tapInPlaceOf = (button: Locator): Promise<void> =>
  button.evaluate((pressed: HTMLElement) => {
    const { right, y, height } = pressed.getBoundingClientRect();
    const at = { clientX: right - 9, clientY: y + height / 2 };
    return new Promise<void>((resolve) => {
      const finger = new MutationObserver(() => {
        if (pressed.isConnected) return;
        finger.disconnect();
        const next = document.elementFromPoint(at.clientX, at.clientY);
        next?.dispatchEvent(new MouseEvent("click", { ...at, bubbles: true, detail: 1 }));
        resolve();
      });
      finger.observe(document.body, { childList: true, subtree: true });
      pressed.click();
    });
  });

import type { Locator, Page } from "@playwright/test";

interface Presses {
  /** Where the finger comes down each time, whatever lies there by then. Without it, Enter is pressed. */
  readonly on?: Locator | undefined;
  readonly times: number;
  readonly pauseMs: number;
  /** How many times slower the computer is than this one. */
  readonly slowness: number;
}

/** Presses as people do who wait for nothing: at their own pace, however late the page hears of it. */
export async function pressBlindly(page: Page, presses: Presses): Promise<void> {
  const { on, times, pauseMs, slowness } = presses;
  await on?.scrollIntoViewIfNeeded();
  const box = await on?.boundingBox();
  const finger = box && { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const browser = await page.context().newCDPSession(page);
  await browser.send("Emulation.setCPUThrottlingRate", { rate: slowness });

  const start = Date.now();
  const heard: Promise<unknown>[] = [];
  for (let count = 0; count < times; count++) {
    const at = start + count * pauseMs;
    await new Promise((resolve) => setTimeout(resolve, at - Date.now()));
    const timestamp = at / 1000;
    if (finger) {
      heard.push(
        browser.send("Input.dispatchTouchEvent", {
          type: "touchStart",
          touchPoints: [finger],
          timestamp,
        }),
        browser.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [], timestamp }),
      );
    } else {
      const enter = { key: "Enter", code: "Enter", windowsVirtualKeyCode: 13, timestamp };
      heard.push(
        browser.send("Input.dispatchKeyEvent", { type: "keyDown", text: "\r", ...enter }),
        browser.send("Input.dispatchKeyEvent", { type: "keyUp", ...enter }),
      );
    }
  }
  await Promise.all(heard);
  await browser.send("Emulation.setCPUThrottlingRate", { rate: 1 });
  await browser.detach();
}
